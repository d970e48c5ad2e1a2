/*
 * Checks the plate over an actor's head and the speech bubble above it: layout, bars, icons,
 * fading casts, placement on the screen, reuse by the pool and cost per frame. Most tests take the
 * plate from an actor's headTitleComp, change it through its methods and read the widgets of its
 * View. Parts are often hidden by moving them out of place instead of switching them off, so
 * IsValidPos tells whether they show. Where the timing of loads matters, World.Content holds files
 * back until the plate has changed hands.
 */
using System.Numerics;
using Client.Tests.Ui;
using Corelay.Formats;
using Engine;

namespace Client.Tests.ActorKinds;

[Collection("Runtime")]
public sealed class PlateTests : Stage
{
    /// <summary>
    /// Lines are 25 apart and the bar lifts them by 12, so with it they stand at 12, 37 and 62. An
    /// empty line leaves no gap: in the last row the celebrity line sits right above the name. The
    /// height is 87 with the bar, with or without a union, and 25 more with a celebrity. Without
    /// the bar 12 falls away: 87 + 25 - 12 = 100.
    /// </summary>
    [Theory]
    [InlineData(true, "", "", 12, null, null, 87)]
    [InlineData(true, "Oak", "", 12, 37, null, 87)]
    [InlineData(true, "Oak", "Star", 12, 37, 62, 112)]
    [InlineData(false, "", "Star", 0, null, 25, 100)]
    public void Lines_are_stacked_over_the_bar(
        bool hp, string union, string celebrity, int nameY, int? unionY, int? celebrityY, uint height)
    {
        HeadTitleController plate = SpawnMonster().headTitleComp!;
        plate.ShowHp(hp);
        plate.UpdateName("Toad", union, celebrity);

        PlateView view = plate.View!;
        Assert.Equal((nameY, unionY, celebrityY, height), (Row(view.Name), Row(view.Union), Row(view.Celebrity), plate.Height));

        // A hidden line has no valid position and counts as null, so a stale coordinate is not
        // mistaken for a shown line.
        static int? Row(Text line) => line.Transform.IsValidPos() ? (int)line.Transform.AnchoredPosition.Y : null;
    }

    /// <summary>
    /// A maximum of -1 keeps the known one, so 250 of 1000 gives 0.25. Very small shares, and zero
    /// too, are raised to 0.035 so that a sliver stays visible.
    /// </summary>
    [Theory]
    [InlineData(500, 1000, 0.5f)]
    [InlineData(1, 1000, 0.035f)]
    [InlineData(0, 1000, 0.035f)]
    [InlineData(250, -1, 0.25f)]
    public void The_bar_shows_the_share_of_health_but_is_never_empty(float hp, float max, float fill)
    {
        HeadTitleController plate = SpawnMonster().headTitleComp!;
        plate.updateHp(hp, max);
        Image shown = plate.View!.HpFill;
        // The fill can differ in width from the bar around it, so the visible length is measured
        // against the whole bar.
        Assert.Equal(fill, shown.FillAmount * shown.Transform.Rect.Width / plate.View.HpBar.Transform.Rect.Width, 0.0001f);
    }

    [Fact]
    public void The_shield_bar_shows_while_there_is_a_maximum()
    {
        PlateView view = World.Hero.headTitleComp!.View!;
        Assert.False(view.ShieldHolder.IsValidPos());
        World.Hero.UpdateHuDunInfo(100, 400);
        // Again -1 keeps the last maximum: 200 of 400 is 0.5. A real 0 as maximum hides the shield
        // bar below.
        World.Hero.UpdateHuDunInfo(200, -1);
        Assert.Equal((true, 0.5f), (view.ShieldHolder.IsValidPos(), view.ShieldBar.Value));
        World.Hero.UpdateHuDunInfo(0, 0);
        Assert.False(view.ShieldHolder.IsValidPos());
    }

    [Fact]
    public void Plate_and_bubble_stay_on_their_actor_in_every_frame_while_he_and_the_camera_move()
    {
        Monster toad = SpawnMonster();
        toad.Say("Croak", 10, 0, 1, 0);
        World.Receive(new S2C.MoveBegin(toad.globalId, 2100, 2100, 1800, 2300, 300));
        Vector3 cameraBefore = Camera.Main!.Transform.Position;
        // Each frame is checked for itself, because a plate that lags one frame behind would look
        // right again once all stands still.
        for (int frame = 1; frame <= 20; frame++)
        {
            World.Hero.SetPosition(20 + (frame * 0.1f), 20);
            World.Frames(1);
            // The world camera and the UI camera differ, so head and follower are both turned into
            // screen points before they are compared.
            Vector2 head = Camera.Main.WorldToScreen(toad.GetPositon() + Vector3.UnitY).AsVector2();
            Transform[] followers = [toad.headTitleComp!.View!.Labels.Transform, toad.talkController!.GetUITransform()!];
            foreach (Transform follower in followers)
            {
                Assert.InRange(Vector2.Distance(head, UiRoots.Instance.UiCamera!.WorldToScreen(follower.Position).AsVector2()), 0, 1.5f);
                // Whole coordinates keep the text sharp, which is why the distance above may be
                // off by up to 1.5.
                Assert.Equal(Vector2.Round(follower.AnchoredPosition), follower.AnchoredPosition);
            }
        }

        // If neither camera nor toad had moved, the loop would have proved nothing.
        Assert.NotEqual(cameraBefore, Camera.Main.Transform.Position);
        Assert.True(toad.GetPositon().X < 20);
    }

    [Fact]
    public void A_crowd_of_plates_takes_few_draw_calls_and_moves_without_garbage_or_new_meshes()
    {
        // Five rows of eight toads stand close together, so that their plates overlap and could
        // break the batches.
        uint[] ids =
            [.. Enumerable.Range(0, 40).Select(i => World.Announce(ActorType.eMonster, 18 + (i % 8 * 0.5f), 20 + (i / 8 * 0.3f), Toad))];
        World.Settle();
        HeadTitleController[] plates = [.. ids.Select(id => Actor<Monster>(id).headTitleComp!)];
        // Bars, names and anger differ from plate to plate, so the batches cannot profit from
        // equal content.
        foreach ((int i, HeadTitleController plate) in plates.Index())
        {
            plate.initHpInfo((HpBarType)(1 + (i % 4)), i, 40);
            plate.UpdateName($"Toad {i}", "Marsh", "Star");
            plate.ShowAnger((sbyte)i);
            plate.ShowCastProgress(100, 1);
        }

        MeshCounter[] counters = [.. plates.Select(plate => plate.View!.Name.SceneObject.AddComponent<MeshCounter>())];
        World.Frames(3);
        // The counts are taken once the plates have come to rest. They may not be zero, which
        // shows that the counters work, and may not grow while the plates move.
        int[] builds = [.. counters.Select(counter => counter.Builds)];
        long garbage = 0;
        for (int frame = 0; frame < 10; frame++)
        {
            // The actors are moved ahead of the measurement, so that the bytes counted come from
            // onUpdate alone. The frame that follows is left out as well.
            Array.ForEach(ids, id => ActorMgr.GetActor(id)!.TF.Position += new Vector3(0.03f, 0, 0));
            long before = GC.GetAllocatedBytesForCurrentThread();
            foreach (HeadTitleController plate in plates)
                plate.onUpdate();
            garbage += GC.GetAllocatedBytesForCurrentThread() - before;
            World.Frames(1);
        }

        Assert.Equal(0, garbage);
        Assert.DoesNotContain(0, builds);
        Assert.Equal(builds, counters.Select(counter => counter.Builds));
        Transform layers = UiRoots.Instance.HeadTitle!.Transform;
        // Forty plates have to share two or three batches, so a widget with a texture or material
        // of its own would show up here.
        Assert.InRange(
            World.Runtime.Drawing.UiLists.SelectMany(list => list.Batches).Count(batch => batch.Transform!.IsChildOf(layers)), 2, 3);
    }

    [Fact]
    public void A_plate_shows_up_to_30_units_from_the_hero_and_not_before_its_first_placement()
    {
        Monster toad = Actor<Monster>(World.Announce(ActorType.eMonster, 21, 21, Toad));
        // The actor is there but has not been placed yet, and a plate shown now would flash at a
        // wrong spot.
        Assert.Equal("", Plate(toad));
        World.Settle();
        Assert.Equal("[hp] | Toad Lv3", Plate(toad));

        // The camera stays, so that only the distance counts.
        foreach ((float distance, bool shows) in ((float, bool)[])[(30, true), (30.01f, false), (29, true)])
        {
            World.Hero.TF.Position = toad.GetPositon() - new Vector3(distance, 0, 0);
            // The plate is updated by hand, since a whole frame would let the camera follow the
            // hero. Exactly 30 still shows, 30.01 does not, and 29 brings the plate back.
            toad.headTitleComp!.onUpdate();
            Assert.Equal(shows, Plate(toad) != "");
        }
    }

    [Fact]
    public void A_title_shines_again_after_the_plates_were_switched_off()
    {
        Start(content => content.AddRows("configs/title/titleConfig.csv", "nId=900;nEffectId=9001"));
        World.Hero.headTitleComp!.SetTitleEffect(900);
        // The effect is set once, before the switching. It must come back by itself with the
        // layer, and not twice.
        foreach (bool isOn in (bool[])[true, false, true])
        {
            UiRoots.Instance.HeadTitle!.SetActive(isOn);
            World.Settle();
        }
        Assert.Equal([9001u], Effects());
    }

    [Fact]
    public void A_reused_plate_has_nothing_of_its_last_actor_and_refuses_his_late_icons()
    {
        Start(content => content.AddRows("configs/title/titleConfig.csv", "nId=900;nEffectId=9001"));
        Player player = Spawn<Player>(ActorType.ePlayer, TestWorld.HeroJob);
        HeadTitleController plate = player.headTitleComp!;
        PlateView view = plate.View!;
        plate.SetTitleEffect(900);
        World.Settle();
        Assert.Equal([9001u], Effects());

        // Icons are held back so that they are still on their way when the player goes.
        World.Content.Holds = path => path.StartsWith("icons/", StringComparison.Ordinal);
        // Every call from here on leaves something on the plate that its next owner must not
        // inherit.
        plate.UpdateName("Mei", "Oak", "Star");
        plate.ShowMilitaryName(" Captain");
        plate.UpdateNameColor("FF0000");
        plate.SetGradientColor("FF0000", "00FF00");
        plate.SetHpBarColor(HpBarType.eYellow);
        plate.SetTouxianIconId(3);
        plate.ShowOtherImage("dropOwner");
        plate.ShowAnger(5);
        plate.ShowCastProgress(10, 1);
        plate.SetShowCanvasGroupAlpha(0.2f);
        World.Frames(2);
        // The two held files are the rank icon and the other image. Without this check the late
        // arrival below might test nothing.
        Assert.Equal(2, World.Content.Held.Count);
        Remove(player.globalId);

        Monster toad = SpawnMonster();
        // The icons arrive now that the plate belongs to the toad. They must be dropped, and the
        // files under icons/other must end without a user.
        World.Content.ReleaseAll();
        World.Settle();
        // The rest has meaning because this is the very same plate and not a fresh one.
        Assert.Same(plate, toad.headTitleComp);
        Assert.Equal("[hp] | Toad Lv3", Plate(toad));
        Assert.Equal((Util.HexToColor("FEF0CB"), "hpBar2", 1f), (view.Name.Color, view.HpFill.Sprite!.Name, view.Labels.Alpha));
        Assert.Equal(view.DefaultGradient, (view.Gradient!.topColor, view.Gradient.bottomColor));
        Assert.All(
            [view.RankIcon.SceneObject, view.StatusImage.SceneObject, view.AngerIcon, view.Anger.SceneObject],
            part => Assert.False(part.IsActive));
        Assert.False(view.CastBar.Transform.IsValidPos());
        Assert.Empty(Effects());
        Assert.DoesNotContain(World.Content.Users, file => file.Key.StartsWith("icons/other", StringComparison.Ordinal) && file.Value > 0);
    }

    /// <summary>
    /// An icon of 40 counts in full, one of 120 as 75. The name moves right by half of that less
    /// 10: 10 in the first case and 27.5 in the second.
    /// </summary>
    [Theory]
    [InlineData(40, 40)]
    [InlineData(120, 75)]
    public void The_rank_icon_stands_left_of_the_name_which_makes_room(int iconWidth, float countedWidth)
    {
        Start(content => content.Add("icons/touxian/7.png", new Texture(iconWidth, 20, readable: true).ToPng()));
        World.Hero.headTitleComp!.SetTouxianIconId(7);
        World.Settle();
        // The name changes after the icon has come, so the icon has to move along with the start
        // of the longer text.
        World.Hero.SetName("A much longer name");

        PlateView view = World.Hero.headTitleComp.View!;
        float nameStart = view.Name.Transform.AnchoredPosition.X - (view.Name.PreferredWidth / 2);
        Assert.Equal((countedWidth / 2) - 10, view.Name.Transform.AnchoredPosition.X);
        Assert.Equal(new Vector2(nameStart + 20 - (countedWidth * 1.5f), -25.5f), view.RankIcon.Transform.AnchoredPosition);
    }

    [Fact]
    public void A_second_cast_starts_the_bar_over_and_the_first_one_no_longer_hides_it()
    {
        Slider bar = World.Hero.headTitleComp!.View!.CastBar;
        World.Hero.ShowCastProgress(1, 1);
        World.Advance(0.8f);
        // The first cast would end 0.2 seconds from now. At the next look 0.5 seconds have passed
        // since this call, so the bar stands at 0.5 and is still there. After 1.1 seconds it is
        // gone.
        World.Hero.ShowCastProgress(1, 1);
        World.Advance(0.5f);
        Assert.Equal(0.5f, bar.Value, 0.04f);
        Assert.True(bar.Transform.IsValidPos());
        World.Advance(0.6f);
        Assert.False(bar.Transform.IsValidPos());
    }

    [Fact]
    public void A_name_that_a_player_chose_is_no_markup_on_his_plate_or_on_his_pet()
    {
        World.Hero.SetName("<size=90>Big</size>");
        // The pet's plate carries its owner's name, so the same text reaches the screen by a
        // second way.
        Pet pet = Spawn<Pet>(ActorType.ePet, Toad, owner: Hero);
        foreach (CustomActor actor in (CustomActor[])[World.Hero, pet])
        {
            Text name = actor.headTitleComp!.View!.Name;
            Assert.Contains("size=90>Big", name.Value, StringComparison.Ordinal);
            // Read as markup, size 90 would make the line far higher than 25.
            Assert.InRange(name.PreferredHeight, 1, 25);
        }
    }

    [Fact]
    public void Clearing_memory_frees_idle_plates_down_to_the_reserve_and_never_makes_any()
    {
        Monster toad = SpawnMonster();
        HeadTitleControllerPool pool = HeadTitleControllerPool.singleton;
        pool.minReserveCount = 0;
        pool.minReserveCount = 3;
        // Five plates are taken out and the pool is left empty. Clearing must not fill it up to
        // the reserve of 3.
        HeadTitleController[] taken = [.. Enumerable.Range(0, 5).Select(_ => pool.Get()!)];
        Util.ClearMemory();
        Assert.Equal(0, pool.Count);

        Array.ForEach(taken, pool.Put);
        Util.ClearMemory();
        // Of the five plates put back three are kept. The other two have lost their View, while
        // the toad's plate, which is in use, is untouched.
        Assert.Equal((3, 3), (pool.Count, taken.Count(plate => plate.View != null)));
        Assert.Equal("[hp] | Toad Lv3", Plate(toad));
    }

    /// <summary>
    /// Each character is one second, # for shown. The line stays for 2 seconds with a pause of 1
    /// between, and a count of 0 goes on repeating for all the eight seconds watched.
    /// </summary>
    [Theory]
    [InlineData(1, "##......")]
    [InlineData(2, "##.##...")]
    [InlineData(0, "##.##.##")]
    public void A_line_is_shown_so_many_times_with_pauses_between(uint count, string seconds)
    {
        World.Lua($"Export2Lua.ActorSay({Hero}, 'Hello', 2, 1, {count}, 0)");
        // Half a second of offset puts each look into the middle of a second, away from the
        // moments when the bubble changes.
        World.Advance(0.5f);
        Assert.Equal(seconds, string.Concat(seconds.Select(_ =>
        {
            bool isShown = World.Hero.talkController!.View!.Root.IsActive;
            World.Advance(1);
            return isShown ? '#' : '.';
        })));
    }

    [Fact]
    public void The_bubble_fits_its_text_climbs_with_the_plate_and_hides_behind_the_camera()
    {
        Monster toad = SpawnMonster();
        toad.Say("A long line that a toad has to say", 10, 0, 1, 0);
        TalkController.BubbleView bubble = toad.talkController!.View!;
        // The balloon is the text plus a fixed border, 30 in width and 18 in height.
        Assert.Equal(new Vector2(bubble.Text.PreferredWidth + 30, bubble.Text.PreferredHeight + 18), bubble.Balloon.SizeDelta);
        float before = bubble.Panel.AnchoredPosition.Y;
        toad.SetName("Toad", "King");
        // A union line raises the bubble by 25 and a celebrity line by another 25, the same steps
        // as in the stack of lines.
        Assert.Equal(before + 25, bubble.Panel.AnchoredPosition.Y);
        toad.SetName("Toad", "King", "Star");
        Assert.Equal(before + 50, bubble.Panel.AnchoredPosition.Y, 5f);

        Transform camera = Camera.Main!.Transform;
        // A point behind the camera can still be projected onto the screen, so the bubble has to
        // be moved away explicitly.
        toad.TF.Position = camera.Position - (camera.Forward * 5);
        World.Frames(1);
        Assert.False(bubble.Root.Transform.IsValidPos());
    }

    [Fact]
    public void The_head_point_on_the_screen_is_that_of_the_highest_line()
    {
        Monster toad = SpawnMonster();
        HeadTitleController plate = toad.headTitleComp!;
        Vector3 feet = UiRoots.Instance.UiCamera!.WorldToScreen(plate.GetUITransform()!.Position);
        toad.SetName("Toad", "King");
        // The union line is the highest here and stands 37 above the foot of the plate: 12 for the
        // bar and 25 for the name. Depth is left out of the comparison.
        AssertNear(feet + new Vector3(0, 37, 0), plate.GetHeadScreenPos(out float halfHeight) with { Z = feet.Z }, 0.5f);
        Assert.Equal(plate.View!.Union.Transform.Rect.Height / 2, halfHeight);

        // A hidden plate has no head point, and callers get zero instead of an old position.
        plate.SetVisible(false);
        Assert.Equal(Vector3.Zero, plate.GetHeadScreenPos(out _));
    }
}
