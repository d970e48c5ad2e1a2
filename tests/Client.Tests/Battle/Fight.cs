/*
 * Sets up a TestWorld for the battle tests and shortens the calls they make most. The constructor
 * writes the basic skill tables, then the rows of the test, and spawns the hero last; Spawn adds
 * further actors and returns them once they can be seen. The tests must dispose of it, which
 * disposes of the world.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Client.Tests.Battle;

/// <summary>A world in which the hero stands at (20, 20) and faces north.</summary>
internal sealed class Fight : IDisposable
{
    public const uint HeroId = TestWorld.HeroId;

    public Fight(Action<SkillTables>? tables = null, string? ground = null, float secondsPerFrame = 1 / 30f)
    {
        World = new TestWorld(
            content =>
            {
                var skills = new SkillTables(content);
                tables?.Invoke(skills);
            },
            ground, secondsPerFrame);
        // Spawn turns actors north too, so shapes and casts that depend on the facing have a known
        // direction.
        World.SpawnHero().SetDirection(Vector3.UnitZ, true);
    }

    public TestWorld World { get; }

    public LocalPlayer Hero => World.Hero;

    public SkillModule Skills => Hero.skillModule;

    /// <summary>The active objects whose names begin like this.</summary>
    public static Transform[] Shown(string name) =>
        [.. SceneObject.FindComponents<Transform>().Where(node => node.Name.StartsWith(name, StringComparison.Ordinal))];

    /// <summary>
    /// The name is compared by its beginning only, so Effects(90) would also find fx901.
    /// </summary>
    public static Transform[] Effects(int id) => Shown($"fx{id}");

    public CustomActor Toad(float x, float z, ushort configId = SkillTables.Toad) => Spawn(ActorType.eMonster, x, z, configId);

    public CustomActor Spawn(ActorType kind, float x, float z, ushort configId = 0, uint owner = 0)
    {
        // The actor is announced as the server would do it. Loading takes frames, so the world
        // runs until the actor is visible; checks made earlier could meet one without a model.
        CustomActor actor = ActorMgr.GetActor(World.Announce(kind, x, z, configId, owner))!;
        World.Settle();
        World.Until(actor.IsVisible);
        actor.SetDirection(Vector3.UnitZ, true);
        return actor;
    }

    /// <summary>The server makes anybody cast a whole skill to the north.</summary>
    public void Order(CustomActor caster, uint skillId, CustomActor? target = null) =>
        World.Receive(new S2CBattle.RemoteSkill(caster.globalId, 0, 100, skillId, 1, target?.globalId ?? 0));

    public void Receive<T>(T message) where T : struct, IMessage<T> => World.Receive(message);

    public void Advance(float seconds) => World.Advance(seconds);

    public void Dispose() => World.Dispose();
}
