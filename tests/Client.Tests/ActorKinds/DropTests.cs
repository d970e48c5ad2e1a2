/*
 * Follows drops from their appearance to pick-up or removal, mostly by advancing the world's clock
 * to just before and just after a deadline. The constructor supplies the show-way table and the
 * falling clip, defines the script function that describes an item, and spies on the script
 * functions that a drop calls. Drop announces one to the client, and Calls hands out what the
 * spies have recorded and empties the record. Answer has to come before the Drop that it is meant
 * for.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Client.Tests.ActorKinds;

[Collection("Runtime")]
public sealed class DropTests : Stage
{
    private const string FallArchive = "Props/Art/Other/Drop";
    /// <summary>
    /// Moves the model from height 3 to 0 within one second, so a local Y above 1 means that it is
    /// still falling.
    /// </summary>
    private const string Fall = """{"tracks": [{"path": "", "of": "position", "times": [0, 1], "keys": [[0, 3, 0], [0, 0, 0]]}]}""";
    private const string Model = "Props/Prefabs/Character/Other/00900.prefab";

    /// <summary>Too big for an actor's config id.</summary>
    private const uint Item = 70_001;

    public DropTests()
    {
        Start(content =>
        {
            content.SetRows("configs/itemclient/itemTypeModel.csv", "nType=20000;nQuality=0");
            // The fourth value of the scripts' answer picks the row by nId. Row 2 turns nScale 500
            // into a scale of 0.5, while row 1 has 1500 and the tests expect 1, so the scale stops
            // there.
            content.SetRows(
                "configs/itemclient/DropShowWay.csv",
                "nId=1;nModelId=900;nScale=1500;nHeight=0.5;nAppearEffectId=9001;nNoramlEffectID=9002",
                "nId=2;nModelId=900;nScale=500;nHeight=0.5",
                "nId=3;nModelId=900;nAppearEffectId=9001;nNoramlEffectID=9003");
            content.AddArchive(FallArchive, ("Fall.clip.json", Fall));
        });
        Answer("'Purse', '00FF00FF', 1, 1");
        Spy("PlayerPickDrop", "StartPlayerPickDrop", "DropAppear");
    }

    [Fact]
    public void A_fresh_drop_falls_then_shows_its_name_and_outlasts_an_early_removal()
    {
        DropObj drop = Drop(fresh: true, module: 4);
        uint id = drop.globalId;
        // The second call passes nil for the same drop. The one Gone() at the end requires that
        // the first handler survives it.
        World.Lua($"spy('Gone'); Export2Lua.AddDropDestroyHandle({id}, Gone); Export2Lua.AddDropDestroyHandle({id}, nil)");
        Assert.Equal($"DropAppear(4,{id},true)", Calls());
        // Arrives during the fall and has to wait: the drop must still land, show its name and
        // stay for a moment before it goes.
        Remove(id);
        World.Until(() => drop.model is { IsActive: true, Transform.LocalPosition.Y: > 1 });
        Assert.Equal("", Plate(drop));

        World.Advance(1.4f);
        Assert.Equal(("Purse", new Color(0, 1, 0), Item), (Plate(drop), drop.headTitleComp!.View!.Name.Color, drop.ConfigBigId));
        Assert.Contains(9002u, Effects());
        World.Advance(0.4f);
        Assert.Null(ActorMgr.GetActor(id));
        Assert.Equal("Gone()", Calls());
        Assert.Empty(Effects());
    }

    /// <summary>
    /// The seconds are the time until the drop must have landed: 1 when the art fails, 4 when no
    /// answer comes, each with 0.2 to spare.
    /// </summary>
    [Theory]
    [InlineData(Model, false, 1)]
    [InlineData(FallArchive, false, 1)]
    [InlineData(Model, true, 4)]
    [InlineData(FallArchive, true, 4)]
    public void A_drop_whose_art_fails_or_never_comes_lands_all_the_same(string path, bool hangs, float seconds)
    {
        if (hangs)
            World.Content.Holds = wanted => wanted == path;
        else
            World.Content.Fails = wanted => wanted == path;
        DropObj drop = Drop(fresh: true);
        World.Advance(seconds + 0.2f);
        Assert.Equal("Purse", Plate(drop));
        // A missing model gives null and passes; what fails is a model that was loaded but left
        // hidden.
        Assert.NotEqual(false, drop.model?.IsActive);
        Remove(drop.globalId);
        Assert.Equal(0, ActorMgr.GetAllDropsCount());
        World.TakeErrors();
    }

    /// <summary>
    /// The answer may be several values or one table. An unreadable colour and the unknown row 99
    /// still leave the name and a scale of 1; an answer with the name alone gives an empty label.
    /// </summary>
    [Theory]
    [InlineData("'Purse', 'FFFFFF', 1, 1", "Purse", 1)]
    [InlineData("{'Purse', 'FFFFFF', 1, 2}", "Purse", 0.5f)]
    [InlineData("'Purse', 'red', 1, 99", "Purse", 1)]
    [InlineData("'Purse'", "", 1)]
    public void Whatever_the_scripts_say_of_the_item_it_is_asked_for_once_when_the_hero_steps_on_it(
        string answer, string label, float scale)
    {
        Answer(answer);
        DropObj drop = Drop();
        World.Settle();
        Assert.Equal((label, scale), (Plate(drop), drop.TF.LocalScale.X));
        // The drop lies at x 24, so the hero steps close, away and close again; the second
        // approach must not ask once more.
        foreach (float x in (float[])[23, 20, 23])
            MoveHero(x, 20);
        Assert.Equal($"PlayerPickDrop({drop.globalId})", Calls());
    }

    [Fact]
    public void The_own_drop_flies_to_the_hero_after_a_while_once_he_is_near_enough()
    {
        uint near = Drop(owner: World.Hero.nCharId).globalId, far = Drop(owner: World.Hero.nCharId, x: 30).globalId;
        uint foreign = Drop(owner: 99).globalId;
        World.Advance(1.9f);
        Assert.Equal("", Calls());
        World.Advance(1);
        Assert.Equal($"StartPlayerPickDrop({near})", Calls());
        // Brings the hero to about 4.5 from the far drop at (30, 20), from sqrt(2² + 4²). Its
        // waiting time is already over, so it flies without a further wait.
        MoveHero(28, 24);
        Assert.Equal($"StartPlayerPickDrop({far})", Calls());
        Assert.Equal([foreign], ((uint[])[near, far, foreign]).Where(id => ActorMgr.GetActor(id) != null));
    }

    [Fact]
    public void A_drop_picked_from_afar_flies_a_second_later_wherever_the_hero_is()
    {
        DropObj drop = Drop();
        drop.ChangeDropDistance(5);
        World.Frames(1);
        // About 24 away from the drop at (24, 20), far more than the distance of 5 just set, so
        // the flight can't depend on where he stands now.
        MoveHero(5, 5);
        World.Advance(1);
        Assert.Equal($"StartPlayerPickDrop({drop.globalId})", Calls());
    }

    [Fact]
    public void A_teams_drop_may_be_asked_for_again_every_two_seconds_after_its_protection()
    {
        DropObj drop = Drop();
        drop.SetDropExt(1, protectTime: 100, 99, 0, 0, teamPersonal: 1);
        MoveHero(24, 20);
        (float Wait, ulong ServerTime)[] steps = [(2.1f, 101), (2.1f, 102), (1, 103), (1.1f, 104)];
        // False means that the drop may be asked for. After the false at server time 102 comes
        // true 1 second later and false again after 2.1 seconds in all. Select is lazy, so the
        // waits happen while Assert.Equal takes the elements in order.
        Assert.Equal([true, false, true, false], steps.Select(step =>
        {
            World.Advance(step.Wait);
            return drop.HasPicked(step.ServerTime);
        }));
    }

    [Fact]
    public void Only_so_many_drops_are_seen_and_a_refused_one_frees_no_place()
    {
        DropObj.SetShowDropModelNum(2);
        DropObj[] drops = [Drop(), Drop()];
        // Announced by hand, because this config type is refused with an error and gives no actor
        // to return.
        World.Receive(new S2C.SceneObjDesc(66, Item, SceneObjType.eDrop, ConfigType: 9));
        Assert.StartsWith("modelInfo not find", Assert.Single(World.TakeErrors()), StringComparison.Ordinal);
        DropObj third = Drop();
        World.Advance(1);
        Assert.Equal(("", null), (Plate(third), third.model));

        Remove(drops[0].globalId);
        // The removal freed one place; the first of these two drops takes it and the second finds
        // none.
        Assert.Equal([true, false], [Drop().bShowModel, Drop().bShowModel]);
    }

    [Fact]
    public void A_pooled_drop_has_nothing_of_its_last_life()
    {
        DropObj first = Drop(fresh: true, module: 4, owner: World.Hero.nCharId, x: 30);
        World.Lua($"spy('Gone'); Export2Lua.AddDropDestroyHandle({first.globalId}, Gone)");
        World.Advance(3);
        MoveHero(30, 20);
        Assert.Equal(0, ActorMgr.GetAllDropsCount());
        Calls();

        Answer("'Stone', 'FFFFFF', 0, 2");
        DropObj second = Drop(x: 33);
        World.Advance(3);
        // The checks that follow prove something only if the pool really gave back the same
        // object.
        Assert.Same(first, second);
        Assert.Equal(("Stone", "", Vector3.Zero), (Plate(second), Calls(), second.model!.Transform.LocalPosition));
        Assert.Null(second.m_ActorAnimation!["Fall"]);
        Assert.Empty(Effects());
        Assert.Equal(0, World.Content.Users.GetValueOrDefault(FallArchive));
        MoveHero(33, 20);
        // A handler left from the first life would add Gone() to the calls here.
        Remove(second.globalId);
        Assert.Equal($"PlayerPickDrop({second.globalId})", Calls());
    }

    [Fact]
    public void Drops_that_lie_around_do_not_use_up_the_flash_of_later_ones()
    {
        for (int i = 0; i < EffectManager.MaxAllocSize; i++)
            Drop();
        World.Advance(1);
        Answer("'Sword', 'FFFFFF', 3, 3");
        Drop();
        World.Settle();
        // Effect 9003 belongs to row 3 alone, so it can't come from the many drops of row 1.
        Assert.Contains(9003u, Effects());
    }

    [Fact]
    public void A_drop_that_comes_back_into_view_before_it_had_gone_stays()
    {
        uint id = Drop().globalId;
        Remove(id);
        // The same id is announced again while its removal is still pending, which must cancel it.
        World.Receive(new S2C.SceneObjDesc(id, Item, SceneObjType.eDrop, ConfigType: 2));
        World.Receive(new S2C.DataEnd(id));
        World.Advance(2);
        Assert.NotNull(ActorMgr.GetActor(id));
    }

    [Fact]
    public void The_drop_under_the_hero_is_asked_for_again_when_his_bag_has_room()
    {
        DropObj underfoot = Drop(x: 20.5f);
        Drop(x: 30);
        World.Lua("Export2Lua.SetBagFull(true)");
        World.Frames(2);
        // Discards earlier requests, so that the assertion sees what SetBagFull(false) itself sets
        // off.
        Calls();
        World.Lua("Export2Lua.SetBagFull(false)");
        Assert.Equal($"PlayerPickDrop({underfoot.globalId})", Calls());
    }

    [Fact]
    public void A_drop_that_is_marked_as_picked_waits_two_seconds_before_it_flies()
    {
        DropObj drop = Drop(owner: World.Hero.nCharId);
        World.Advance(1.5f);
        // Starts the wait anew: 1.5 + 1.9 is 3.4 seconds after the appearance, when an unmarked
        // own drop would have flown already.
        drop.bPick = true;
        World.Advance(1.9f);
        Assert.Equal("", Calls());
        World.Advance(0.2f);
        Assert.StartsWith("StartPlayerPickDrop", Calls(), StringComparison.Ordinal);
    }

    /// <summary>
    /// The text is pasted behind "return" as Lua code, so strings need their own quotes.
    /// </summary>
    private void Answer(string values) => World.Lua($"function GetItemNameAndColorQualityByType() return {values} end");

    private DropObj Drop(bool fresh = false, ushort module = 0, ulong owner = 0, float x = 24) =>
        Actor<DropObj>(AnnounceThing(SceneObjType.eDrop, Item, x, 20, id =>
        {
            World.Receive(new S2C.DropDesc(id, 0, 0, owner, 0, fresh ? (byte)1 : (byte)0, 0));
            if (module != 0)
                World.Receive(new S2C.SceneObjModuleId(id, module));
        }));
}
