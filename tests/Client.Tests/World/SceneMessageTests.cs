using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Client.Tests.World;

[Collection("Runtime")]
public sealed class SceneMessageTests : IDisposable
{
    private readonly TestWorld _world = new();

    public void Dispose() => _world.Dispose();

    [Fact]
    public void The_server_moves_the_others_and_only_places_the_local_player()
    {
        LocalPlayer hero = _world.SpawnHero(10, 10);
        CustomActor other = _world.Spawn(ActorType.ePlayer, 12, 10);
        foreach (uint id in (uint[])[hero.globalId, other.globalId])
        {
            _world.Receive(new S2C.MoveBegin(id, 0, 0, 1500, 1000, Speed: 500));
            _world.Receive(new S2C.ChangePath(id, 1500, 1200));
        }
        _world.Advance(2);
        Assert.Equal((new Vector2(10, 10), new Vector2(15, 12)), (hero.GetPlanePositon(), other.GetPlanePositon()));

        _world.Receive(new S2C.MoveEnd(other.globalId, 1500, 1200, Facing: 180));
        _world.Receive(new S2C.SetDirection(other.globalId, 0));
        _world.Receive(new S2C.SetPos(hero.globalId, 500, 600));
        _world.Advance(1);
        Assert.Equal(-1, other.TF.Forward.X, 0.001f);
        Assert.Equal(new Vector2(5, 6), hero.GetPlanePositon());
    }
}
