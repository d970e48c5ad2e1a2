/*
 * Checks which drops the hero's search finds and when a pick-up is asked for again. The
 * constructor replaces the Lua item functions with fixed answers and puts the hero at (1, 1). Drop
 * then lays items along the x axis at exact distances from him, and the tests query ActorMgr or
 * read the recorded Lua calls.
 */
using Corelay.Formats;

namespace Client.Tests.Actors;

[Collection("Runtime")]
public sealed class DropSearchTests : IDisposable
{
    private const int Common = 1, Rare = 2;

    /// <summary>
    /// Lists the wanted qualities; one that is missing here, such as Common, is passed over.
    /// </summary>
    private static readonly Dictionary<int, bool> s_onlyRare = new() { [Rare] = true };

    private readonly TestWorld _world = Cast.World(content =>
        content.SetRows("configs/itemclient/itemTypeModel.csv", "nType=10100;nQuality=1"));

    private uint _lastId = 1000;

    public DropSearchTests()
    {
        // Here an item's id is its quality.
        _world.Lua("""
            function GetItemType() return 1 end
            function GetItemQuality() return 1 end
            function ItemIsEquip() return false end
            function GetItemNameAndColorQualityByType(_, id) return "Pearl", "FFFFFF", id, 0 end
            """);
        _world.SpawnHero(1, 1);
        // Well below the distances used here: the search for drops must reach beyond the range for
        // targets.
        SkillModule.MAX_SEARCH_TARGET_DISTANCE = 10;
    }

    public void Dispose() => _world.Dispose();

    [Fact]
    public void He_fetches_the_nearest_drop_that_he_wants_and_may_take_from_up_to_a_hundred_units()
    {
        // Three drops, each failing for one reason: unwanted quality, another character's
        // property, and a distance just over 100. Together they give null.
        Drop(Common, distance: 15);
        DropObj strangers = Drop(Rare, distance: 20);
        _world.Receive(new S2C.DropDesc(strangers.globalId, 0, 0, CharId: 999, 0, 0, 0));
        Drop(Rare, distance: 101);
        Assert.Null(ActorMgr.GetNearestDrop(0, s_onlyRare, 0));

        DropObj far = Drop(Rare, distance: 60);
        DropObj near = Drop(Rare, distance: 50);

        Assert.Same(near, ActorMgr.GetNearestDrop(0, s_onlyRare, 0));
        // A drop named by its id is preferred to a nearer one.
        Assert.Same(far, ActorMgr.GetNearestDrop(far.globalId, s_onlyRare, 0));
        List<DropObj> within = [];
        // The radius of 55 lies between the two drops at 50 and 60; the stranger's at 20 is left
        // out here too.
        ActorMgr.GetDrops(s_onlyRare, within, 55);
        Assert.Equal([near], within);
    }

    [Fact]
    public void A_drop_at_his_feet_is_asked_for_again_when_the_bag_has_room()
    {
        _world.Record("PlayerPickDrop");
        _world.Hero.SetPickUpTypes("01");
        DropObj drop = Drop(Rare, distance: 0);
        // Asking twice in a row reaches the script once. Calls empties the notes, so the last
        // check sees just the request that ChangePickUpState caused.
        drop.PickUp(_world.Hero);
        drop.PickUp(_world.Hero);
        Assert.Single(_world.Calls());

        ActorMgr.ChangePickUpState(true);

        Assert.Equal([$"PlayerPickDrop {drop.globalId}"], _world.Calls());
    }

    private DropObj Drop(int quality, float distance)
    {
        // The description goes first and the placing second, under the same id. Quality is sent as
        // the item id, which the Lua stub hands back as quality.
        _world.Receive(new S2C.SceneObjDesc(++_lastId, (uint)quality, SceneObjType.eDrop, ConfigType: 1));
        _world.Receive(new S2C.CreateStaticFollower(_lastId, WireUnits.ToPixels(1 + distance), 100));
        return ActorMgr.GetActor<DropObj>(_lastId)!;
    }
}
