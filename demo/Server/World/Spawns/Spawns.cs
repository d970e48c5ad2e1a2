/*
 * Fills the world and keeps it filled. Populate adds what all players share, and Bury replaces a
 * fallen monster after its time. Stage compares a hero's step with the table of roles and adds or
 * removes only the difference, so it can be called again whenever the step changes; hero.Cast
 * remembers which roles are on. Dismiss undoes Stage for one hero. Actors with a Viewer belong to
 * that hero, while followers have none and are found by their Master.
 */
using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>Brings actors into the world and takes them out: those whom all share, and each hero's own cast, followers and drops.</summary>
internal sealed class Spawns(GameWorld world)
{
    private const uint Burst = 305;
    private const float WalkingSpeed = 1.5f, DropSeconds = 60;

    /// <summary>
    /// Offsets are from the hero. The general's is the only one beyond -2 in X, so he is the one
    /// whom Heel sends to the end of the line when a procession is near.
    /// </summary>
    private static readonly (string Feature, ActorType Type, int MonsterId, Vector2 Offset)[] s_followers =
    [
        (Feature.Pet, ActorType.ePet, Monster.Duck, new(-1.3f, -1.5f)),
        (Feature.General, ActorType.eWujiang, Monster.General, new(-2.9f, 0.4f)),
        (Feature.Lantern, ActorType.eAdvanceBF, Monster.Lantern, new(1.3f, -1.5f)),
    ];

    /// <summary>The effect with which a figure comes or goes.</summary>
    public static void Flash(Actor actor) =>
        actor.Show(new S2CBattle.WorldEffect(actor.Id, actor.Id, Burst, 0, 0, AtTarget: 0, Scale: 100, Alpha: 100, Duration: 100));

    /// <summary>
    /// Adds without looking at what is there, so a second call would double everything.
    /// </summary>
    public void Populate()
    {
        GameData data = world.Data;
        foreach (NpcRow npc in data.Npcs.Where(npc => npc.ToStep == 0))
            world.Add(new Figure(world, npc.nSceneId, new Vector2(npc.nPosX, npc.nPosZ), ActorType.eFunNpc, npc.nId));
        foreach (GateRow gate in data.Gates)
            world.Add(new Thing(world, gate.nSceneId, gate.Place, SceneObjType.eGate, gate.nId));
        foreach (SpawnRow spawn in data.Spawns)
            AddMonster(spawn.nSceneId, new Vector2(spawn.nPosX, spawn.nPosZ), data.Monsters[spawn.nMonsterId]);
        foreach (NeighbourRow neighbour in data.Neighbours)
            world.Add(new Neighbour(world, neighbour.SceneId, neighbour.Name, neighbour, Cells.Points(neighbour.Way)));
        PlaceRow spot = data.Places["FishingSpot"], watcher = data.Places["RingWatcher"];
        world.Add(new Thing(world, spot.SceneId, spot.Place, SceneObjType.eFish, 1));
        // The difference of the two places is the direction from the watcher to the ring.
        world.Add(new AbsentPlayer(world, watcher.SceneId, watcher.Place)).Face(data.Places["Ring"].Place - watcher.Place);
    }

    /// <summary>Takes a dead monster away, and brings a new one if its kind returns.</summary>
    public void Bury(Monster dead, float returnsAfter)
    {
        world.Remove(dead);
        // Must come before the timers: for a kind that doesn't return, Monster.Fall passes 0 - 2.5
        // seconds.
        if (dead.Row.ReturnSeconds == 0)
            return;
        // The delay is what remains after dissolving: a kind that returns in 30 seconds is buried
        // at 2.5 and comes back 27.5 later. It appears at its home, not where it fell, and as a
        // new object with full health and no attackers.
        world.After(returnsAfter, () => AddMonster(dead.SceneId, dead.Home, dead.Row));
        if (dead.Row.IsBoss)
        {
            // The stone is told the moment of the return and goes after the same delay.
            Tombstone stone = world.Add(new Tombstone(world, dead.SceneId, dead.Home, dead.Row.Id, world.Now + returnsAfter));
            world.After(returnsAfter, () => world.Remove(stone));
        }
    }

    public void Scatter(Hero hero, Vector2 centre, int itemId, int count)
    {
        float spread = count == 1 ? 0.8f : 3;
        // Item 0 means no drop, and the loop then doesn't run.
        for (int i = 0; itemId != 0 && i < count; i++)
        {
            // Clipped from the centre outwards, so that ground and walls limit how far a drop can
            // land: within 0.8 on each axis for a single one, 3 for several.
            Vector2 place = hero.Ground.Clip(centre, centre + new Vector2(world.Between(-spread, spread), world.Between(-spread, spread)));
            Drop drop = world.Add(new Drop(world, hero.SceneId, place, world.Data.Items[itemId]) { Viewer = hero });
            world.After(DropSeconds, () => world.Remove(drop));
        }
    }

    /// <summary>Gives a hero the cast and the followers of his step.</summary>
    /// <param name="withEffects">Whether he is there to see them come and go.</param>
    public void Stage(Hero hero, bool withEffects)
    {
        List<Actor> newcomers = [];
        foreach (RoleRow role in world.Data.Roles)
        {
            // Both ends count: a role from step 3 to 5 is on at 3, 4 and 5. A role in the
            // character's Spent stays off even then.
            bool wanted = role.SceneId == hero.SceneId && hero.Step.Id >= role.FromStep && hero.Step.Id <= role.ToStep
                && !hero.Character.Spent.Contains(role);
            // One that is on already is left as it stands, with its place and wounds.
            if (wanted && !hero.Cast.ContainsKey(role))
            {
                newcomers.Add(hero.Cast[role] = world.Add(Play(hero, role)));
            }
            else if (!wanted && hero.Cast.Remove(role, out Actor? actor))
            {
                // Flashes first, while the actor is still in the world.
                Flash(actor);
                world.Remove(actor);
            }
        }
        foreach ((string feature, ActorType type, int monsterId, Vector2 offset) in s_followers)
        {
            // Between the booths, general and lantern would only stand before the keepers.
            if (hero.Has(feature) && (!hero.IsAtFair || feature == Feature.Pet)
                && !world.Actors.Any(actor => actor is Follower follower && follower.Master == hero && follower.Type == type))
                newcomers.Add(world.Add(new Follower(hero, type, monsterId, offset)));
        }

        // Comes before the flashes, since each names its actor by id and the hero's client has to
        // know the actor by then. Monsters are left out because they announce their own birth in
        // Describe.
        hero.View.Update();
        if (withEffects)
            newcomers.FindAll(actor => actor is not Monster).ForEach(Flash);
    }

    /// <summary>Takes away all that was in the scene only for a hero. Mei finds her own way.</summary>
    public void Dismiss(Hero hero)
    {
        // Without this the next Stage would take the removed actors for present and not bring them
        // back.
        hero.Cast.Clear();
        // Copied to an array, because removing actors while the world's own collection is being
        // read would break the loop.
        foreach (Actor actor in world.Actors.Where(actor => actor.Viewer == hero || (actor as Follower)?.Master == hero).ToArray())
        {
            // Her Viewer is the hero too, so the search finds her and she has to be spared by
            // name.
            if (actor != hero.Mei)
                world.Remove(actor);
        }
    }

    /// <summary>
    /// The row decides the class, and IsBoss is asked first. Populate and Bury both come through
    /// here, so a boss that returns is a Boss again and can call a new brood.
    /// </summary>
    private void AddMonster(int sceneId, Vector2 home, MonsterRow row) => world.Add(row switch
    {
        { IsBoss: true } => new Boss(world, sceneId, home, row),
        { Id: Monster.StrawMan } => new StrawMan(world, sceneId, home, row),
        _ => new Monster(world, sceneId, home, row),
    });

    /// <summary>
    /// Only builds the actor; Stage adds it to the world and to the cast. For roles not listed in
    /// the switch, ConfigId is a row of Monsters; for the others it is the id given to the figure,
    /// thing, cart or procession.
    /// </summary>
    private Actor Play(Hero hero, RoleRow role)
    {
        (int scene, Vector2 place, int id) = (role.SceneId, new Vector2(role.X, role.Z), role.ConfigId);
        Actor actor = role.Role switch
        {
            RoleKind.Npc => new Figure(world, scene, place, ActorType.eFunNpc, id) { Viewer = hero },
            RoleKind.Drover => new Figure(world, scene, place, ActorType.eTaskNpc, id) { Viewer = hero },
            RoleKind.Totem => new Figure(world, scene, place, ActorType.eTotom, id) { Viewer = hero },
            RoleKind.Collection => new Thing(world, scene, place, SceneObjType.eCollect, id) { Viewer = hero },
            RoleKind.Bonfire => new Thing(world, scene, place, SceneObjType.eBonFire, id) { Viewer = hero },
            RoleKind.Roast => new Thing(world, scene, place, SceneObjType.eFamilyRoast, id) { Viewer = hero },
            RoleKind.Cart => new Cart(world, scene, place, id) { Viewer = hero },
            RoleKind.Procession => new Procession(world, scene, place, id) { Viewer = hero },
            _ => new Monster(world, scene, place, world.Data.Monsters[id]) { Viewer = hero },
        };
        if (role.Role is RoleKind.Cart or RoleKind.Drover or RoleKind.Procession)
        {
            actor.SetSpeed(WalkingSpeed);
            // A procession faces west, the way it walks; cart and drover face along positive Y.
            actor.Face(role.Role == RoleKind.Procession ? -Vector2.UnitX : Vector2.UnitY);
        }
        return actor;
    }
}
