/*
 * Measures in frames how soon the client reacts to keys, hits and rewards. FeelTest's default of
 * 60 frames a second applies, and its even dice keep misses and critical hits out of the counts.
 * The tests set up a scene on the server, send a key or a script call, and then step frame by
 * frame, noting when effects, sounds and movement appear on the client.
 */
using System.Numerics;
using Corelay.Demo.Server;
using Demo.Tests.LongPlay;
using Engine;
using Monster = Corelay.Demo.Server.Monster;

namespace Demo.Tests.Feel;

/// <summary>How soon the game answers a key, a hit and a find.</summary>
public sealed class ResponseTests : FeelTest
{
    private const string HitSound = "00002.wav", Chime = "chime.ogg";
    /// <summary>
    /// At 60 frames a second, 6 frames are 0.1 s.
    /// </summary>
    private const int FramesInATenth = 6;

    [Fact]
    public void A_key_acts_in_the_frame_after_it_is_read_and_its_button_shows_it()
    {
        Enter("F2");
        foreach (Key key in (Key[])[Key.W, Key.A, Key.S, Key.D, Key.J, Key.Digit1, Key.Digit2, Key.Digit3, Key.Digit4, Key.Digit5])
        {
            UntilFree();
            Tap(key);
            // Tap has already run the frame in which the key is read; this is the one after it.
            Game.Frames(1);
            Assert.True(key switch
            {
                Key.J => Self.IsJumping(),
                >= Key.Digit1 and <= Key.Digit5 => Self.IsAttacking(),
                _ => Self.CurAction == CustomActor.ActionType.Run,
            }, $"{key} hasn't acted");
        }

        IEnumerable<string> shown = ActorController.battlePanel!.GetComponentsInChildren<Text>()
            .Where(text => text.Transform.Parent!.Name == "Key").Select(text => text.Value);
        // All seven labels must be on the panel, and others may be there too.
        Assert.Superset(new HashSet<string> { "1", "2", "3", "4", "5", "J", "Tab" }, shown.ToHashSet());
    }

    [Fact]
    public void A_skill_answers_its_key_as_soon_as_it_has_opened()
    {
        const uint Firefly = 203;
        Enter("8");
        Hero.Place(Game.Server.Actors.OfType<Monster>().Where(Hero.Sees).MinBy(Hero.DistanceTo)!.Position - (6 * Vector2.UnitY));
        // The experience is what opens the skill; the key is tapped as soon as the client reports
        // it as released.
        Hero.GainExperience(20);
        Game.Until("it has opened", () => Self.skillModule.GetCastedSkill(Firefly) is { release: true });
        Tap(Key.Digit3);
        Game.Frames(1);
        Assert.True(Self.skillModule.IsInSkillCD(Firefly));
    }

    [Fact]
    public void Spark_sound_and_shake_of_a_hit_start_in_one_frame_and_flash_and_number_follow_within_a_tenth_of_a_second()
    {
        Enter("F2");
        CustomActor straw = ActorMgr.GetMonster(Monster.StrawMan)!;
        AttachCamera camera = LogicManager.cameraRoot!.GetComponent<AttachCamera>()!;
        // Without Mei on the server, the effects noted below can't come from its blows.
        Game.Server.Remove(Hero.Mei);
        foreach (Key key in (Key[])[Key.Digit1, Key.Digit2, Key.Digit3, Key.Digit4, Key.Digit5])
        {
            // Longer than the host keeps a sound that nobody plays.
            Game.Wait(key == Key.Digit2 ? 35 : 3);
            Hero.Place(PlaceOf(straw) + new Vector2(0, 2.6f));
            Game.Frames(3);
            Tap(key);
            Dictionary<string, int> began = [];
            // 150 frames give each skill 2.5 s to show all its signs.
            for (int frame = 0; frame < 150; frame++)
            {
                Game.Frames(1);
                Note("spark", Effects(key == Key.Digit5 ? "burst" : "hit").Length > 0);
                Note("sound", Hears(HitSound));
                Note("shake", camera.IsShaking);
                Note("flash", straw.model!.GetComponentsInChildren<Renderer>().Any(part => part.Material?.GetFloat("_HighLight") > 0));
                Note("number", UiRoots.Instance.PanelFloat!.GetComponentsInChildren<Animation>().Any(tip => tip.IsPlaying("shanghai")));

                // TryAdd keeps the first frame in which a sign is seen and ignores the later ones.
                void Note(string what, bool isSo) => _ = isSo && began.TryAdd(what, frame);
            }

            string seen = $"{key}: {string.Join(", ", began)}";
            Report(seen);
            // The count is checked first, because looking up a sign that never came would throw.
            Assert.True(began.Count == 5 && began["sound"] == began["spark"] && began["shake"] == began["spark"], seen);
            // With the spark in frame 20, the flash and the number may begin in frames 14 to 26.
            Assert.True(began.Values.All(frame => Math.Abs(frame - began["spark"]) <= FramesInATenth), seen);
        }
    }

    [Fact]
    public void A_small_toad_falls_in_three_hits()
    {
        Enter("8");
        Monster toad = Game.Server.Actors.OfType<Monster>().Where(Hero.Sees).MinBy(Hero.DistanceTo)!;
        Hero.Place(toad.Position - (2 * Vector2.UnitY));
        Game.Frames(2);
        // The key stays down, so he slashes on until the toad is dead, and the count of attacks is
        // the count of blows it took.
        Hold(Key.Digit1);
        Game.Until("it has fallen", () => toad.IsDead);
        Assert.Equal(3, Game.Attacks);
    }

    [Theory]
    [InlineData("4")] // a gift
    [InlineData("6")] // a peach
    [InlineData("8")] // a drop
    public void A_reward_flies_to_the_hero_and_chimes(string station)
    {
        Enter(station);
        int carried = Hero.Character.Bag.Values.Sum();
        // At station 8 the drop is scattered 3 units beside him. At the others he pursues his
        // goal, and the condition below moves each dialogue on until the bag holds more than
        // before.
        if (station == "8")
            Game.Server.Spawns.Scatter(Hero, Hero.Position + new Vector2(3, 0), itemId: 6, count: 1);
        else
            Game.Script("Goal.Pursue()");
        Game.Until("he has it", () =>
        {
            if (DemoGame.Shows("Dialogue"))
                Game.Script("Events.Emit('EnterKey')");
            return Hero.Character.Bag.Values.Sum() > carried;
        });

        List<float> distances = [];
        bool hasChimed = false;
        for (int frame = 0; frame < 150; frame++)
        {
            Game.Frames(1);
            // Only the first 6 frames count, so a chime that comes later fails the test.
            hasChimed |= frame < FramesInATenth && Hears(Chime);
            // Measured to a point one unit above his position, not to his feet.
            if (Effects("reward") is [var light, ..])
                distances.Add(Vector3.Distance(light.Position, Self.GetPositon() + Vector3.UnitY));
        }
        Report($"{distances.Count} frames, from {distances.DefaultIfEmpty().Max():0.0} to {distances.DefaultIfEmpty().Min():0.0} units");
        Assert.True(hasChimed);
        // The light must be seen for more than 12 frames, start beyond 1.5 units and come nearer
        // than 1.2. The count comes first because Max and Min throw on an empty list.
        Assert.True(distances.Count > 2 * FramesInATenth && distances.Max() > 1.5f && distances.Min() < 1.2f);
    }

    private void UntilFree()
    {
        // Gives the last key two frames to take effect; otherwise he could still look idle from
        // before it.
        Game.Frames(2);
        Game.Until("he is free", () => Self.CurAction == CustomActor.ActionType.Idle && !Self.IsJumping());
    }
}
