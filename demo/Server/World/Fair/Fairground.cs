using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>What one hero has going on the fairground.</summary>
internal sealed class FairVisit
{
    public Robot? Robot { get; set; }

    public int TricksShown { get; set; }

    /// <summary>The weather house's sky, in place of the story's.</summary>
    public ToClient.Sky? Sky { get; set; }

    public List<Actor> Crowd { get; } = [];
}

/// <summary>The booths that need the server: ring, straw man and weather house.</summary>
internal sealed class Fairground(GameWorld world)
{
    private const float RingHalfWidth = 4, LockSeconds = 2, TrickSeconds = 5;
    private const int CrowdSize = 40, PlacesTried = 8, Night = 45, Day = 100, LastWeather = 2;
    private const uint SecondWind = 1;

    private static readonly Action<Hero>[] s_tricks = [Absorb, Heal, Silence, Grow, FirePassiveSkill, BecomeToad];

    public int SceneId { get; } = world.Data.Places["Fair"].SceneId;

    public void Visit(Hero hero, bool there)
    {
        if (there == hero.IsAtFair)
            return;
        if (!there)
        {
            world.Movement.Travel(hero, hero.Character.WayBack.SceneId, hero.Character.WayBack.Place);
        }
        else if (hero.IsFighting || !hero.IsExposed)
        {
            hero.Notify(TextId.NotNow);
        }
        else
        {
            hero.Character.WayBack = (hero.SceneId, hero.Position);
            world.Movement.Travel(hero, SceneId, world.Data.Places["Fair"].Place);
        }
    }

    /// <summary>The scripts draw the walls around where he stands, so he begins in the middle.</summary>
    public void BeginDuel(Hero hero)
    {
        if (hero.Fair.Robot is not null)
            return;
        Vector2 centre = world.Data.Places["Ring"].Place;
        Robot robot = hero.Fair.Robot = world.Add(new Robot(hero, centre - new Vector2(RingHalfWidth - 1, 0)));
        hero.SetState(PlayerState.None);
        hero.Place(centre);
        hero.Heal(hero.MaxHp);
        hero.SetCamp(CampDefine.PvpA);
        hero.View.Update();
        Spawns.Flash(robot);
        hero.Call(new ToClient.DuelBegan(robot.Id, RingHalfWidth));

        // While the lock holds, his client slashes by itself and he can't walk. So it only opens the duel.
        hero.Send(new S2C.LockTarget(robot.Id));
        world.After(LockSeconds, () =>
        {
            if (hero.Fair.Robot == robot)
                hero.Send(new S2C.LockTarget(0));
        });
    }

    /// <summary>Nobody dies of a duel.</summary>
    public void EndDuel(Hero hero, bool won)
    {
        if (hero.Fair.Robot is not { } robot)
            return;
        hero.Fair.Robot = null;
        hero.Send(new S2C.LockTarget(0));
        hero.SetCamp(CampDefine.Player);
        hero.Heal(hero.MaxHp);
        hero.Call(new ToClient.DuelEnded(won));
        if (!won)
            Spawns.Flash(robot);
        world.After(won ? 2.5 : 0, () => world.Remove(robot));
    }

    public void NextTrick(Hero hero)
    {
        int trick = hero.Fair.TricksShown++ % s_tricks.Length;
        hero.ClearBuffs();
        hero.Call(new ToClient.Trick(trick + 1, world.Data.Texts[TextId.FirstTrick + trick]));
        s_tricks[trick](hero);
    }

    public void SetSky(Hero hero, ToServer.SetSky sky) =>
        hero.Fair.Sky = new ToClient.Sky(Math.Clamp(sky.WeatherId, 1, LastWeather), sky.Night ? Night : Day);

    public void CallCrowd(Hero hero, bool come)
    {
        hero.Fair.Crowd.ForEach(world.Remove);
        hero.Fair.Crowd.Clear();
        NeighbourRow[] walkers = [.. world.Data.Neighbours.Where(row => row.Pastime == "Stroll")];
        for (int i = 0; come && i < CrowdSize; i++)
        {
            NeighbourRow row = walkers[i % walkers.Length];

            // Long rounds would all cross in the middle, where the crowd would stand in one heap.
            Vector2 home = Enumerable.Range(0, PlacesTried).Select(_ => Anywhere()).MaxBy(RoomAt);
            Vector2 turn = hero.Ground.Clip(home, home + new Vector2(world.Between(-1.5f, 1.5f), world.Between(-1.5f, 1.5f)));
            hero.Fair.Crowd.Add(world.Add(new Neighbour(world, SceneId, $"{row.Name} {i + 1}", row, [home, turn]) { Viewer = hero }));
        }

        float RoomAt(Vector2 place) => hero.Fair.Crowd.Select(other => other.DistanceTo(place)).Append(hero.DistanceTo(place)).Min();

        Vector2 Anywhere()
        {
            Vector2 centre = world.Data.Places["Fair"].Place, point;
            do
                point = centre + new Vector2(world.Between(-12, 12), world.Between(-6, 4));
            while (!hero.Ground.IsFree(point));
            return point;
        }
    }

    private static void Absorb(Hero hero)
    {
        hero.AddBuff(Buff.Absorb, TrickSeconds);
        hero.Show(new S2CBattle.XiShou(hero.Id, hero.Id, 88));
    }

    private static void Heal(Hero hero)
    {
        hero.Show(new S2CBattle.SyncHP(hero.Id, 0, hero.Hp = hero.MaxHp / 2, hero.MaxHp));
        hero.Heal(hero.MaxHp / 3);
    }

    private static void Silence(Hero hero)
    {
        hero.Show(new S2CBattle.AddBattleState(hero.Id, BattleState.eCanNotUseSkill));
        hero.AddBuff(Buff.Silence, TrickSeconds, () => hero.Show(new S2CBattle.RemoveBattleState(hero.Id, BattleState.eCanNotUseSkill)));
    }

    private static void Grow(Hero hero)
    {
        hero.Show(new S2C.Scale(hero.Id, 1600));
        hero.AddBuff(Buff.Grown, TrickSeconds, () => hero.Show(new S2C.Scale(hero.Id, 1000)));
    }

    private static void FirePassiveSkill(Hero hero) => hero.Send(new S2CBattle.FirePassiveSkill(SecondWind));

    // A client treats every form as the warden's: it opens it with his skill unless that is forbidden by then, and afterwards
    // leaves his button grey until a wait has run out.
    private static void BecomeToad(Hero hero)
    {
        hero.AddBuff(Buff.Toad, TrickSeconds, () =>
        {
            hero.SetForm(0);
            double wait = hero.Cooldowns.GetValueOrDefault(Casts.Transformation) - hero.World.Now;
            hero.Send(new S2CBattle.ChangeShowWaitCD(hero.Id, (uint)Math.Max(Math.Ceiling(wait), 1)));
        });
        hero.View.Update();
        hero.SetForm(Monster.SmallToad);
    }
}
