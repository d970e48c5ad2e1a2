using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>Checks what clients report of their walks and jumps, shows it to the others, and takes heroes from scene to scene.</summary>
internal sealed class Movement(GameWorld world)
{
    private const float LongestJump = 8, SecondsOfLeap = 1.2f, TriggerReach = 6, GateReach = 8, MiddleOfGate = 1;

    /// <summary>False when the message is about something else.</summary>
    public bool TryHandle(Hero hero, ByteBuffer message)
    {
        if (message.TryRead(out C2S.MoveBegin begin))
            Walk(hero, begin.SceneMemId, Point(begin.X, begin.Z), Point(begin.EndX, begin.EndZ));
        else if (message.TryRead(out C2S.ChangePath change))
            Walk(hero, change.SceneMemId, Point(change.X, change.Z), Point(change.EndX, change.EndZ));
        else if (message.TryRead(out C2S.MoveEnd end))
            Stop(hero, end);
        else if (message.TryRead(out C2S.ChangeDir turn))
            hero.ShowOthers(new S2C.SetDirection(hero.Id, WireUnits.ToDegrees(MathF.Cos(turn.Radians), MathF.Sin(turn.Radians))));
        else if (message.TryRead(out C2S.SetPos place))
            Direct(hero, place.ActorId, new Vector2(place.X, place.Z), walks: false);
        else if (message.TryRead(out C2S.Move move))
            Direct(hero, move.ActorId, new Vector2(move.X, move.Z), walks: true);
        else if (message.TryRead(out C2SBattle.Jump jump))
            Jump(hero, jump);
        else if (message.TryRead(out C2SBattle.BigJump leap))
            Leap(hero, leap);
        else if (message.TryRead(out C2SBattle.Trigger trigger))
            StepOn(hero, trigger.TriggerId);
        else
            return false;
        return true;
    }

    public void EnterGate(Hero hero, int gateId)
    {
        GateRow? gate = world.Data.Gates.FirstOrDefault(gate => gate.nId == gateId && gate.nSceneId == hero.SceneId);
        if (gate is null || hero.DistanceTo(gate.Place) > GateReach)
            return;
        if (hero.Step.Id < gate.FromStep)
            hero.Notify(TextId.GoalComesFirst);
        else
            Travel(hero, gate.nTargetSceneId, gate.Arrival);
    }

    /// <summary>A client reports no gate in which it finds itself, or which it enters just after loading. Its way ends in there.</summary>
    public void TakeFromGate(Hero hero)
    {
        GateRow? gate = world.Data.Gates.FirstOrDefault(gate =>
            gate.nSceneId == hero.SceneId && hero.Step.Id >= gate.FromStep && hero.DistanceTo(gate.Place) < MiddleOfGate);
        if (gate is not null && !hero.IsWalking)
            Travel(hero, gate.nTargetSceneId, gate.Arrival);
    }

    public void Travel(Hero hero, int sceneId, Vector2 place)
    {
        LeaveScene(hero);
        Load(hero, sceneId, place);
    }

    /// <summary>Ends all that he had going where he is.</summary>
    public void LeaveScene(Hero hero)
    {
        world.Fairground.EndDuel(hero, won: false);
        hero.Fair = new FairVisit();
        hero.Interrupt();
        hero.ClearBuffs();
        hero.SetState(PlayerState.None);
        hero.FollowSpeed = 0;
        hero.GetOffTheStones();
        world.Spawns.Dismiss(hero);
        hero.Character.RestartEscort();
    }

    public void Load(Hero hero, int sceneId, Vector2 place)
    {
        hero.IsLoading = true;
        hero.SceneId = sceneId;

        // He may have left from the edge of a blocked cell, out of which his client could not take a step.
        place = hero.Ground.FreeSpotAt(place) ?? place;
        hero.Slide(place);
        hero.View.Clear();
        hero.Call(new ToClient.LoadScene(sceneId, InstanceOf(sceneId), place.X, place.Y));
    }

    /// <summary>His client has loaded the scene. It has put him on whole units, so he is placed once more.</summary>
    public void Arrive(Hero hero)
    {
        hero.IsLoading = false;
        hero.Place(hero.Position);
        hero.Send(new S2C.ReadyForRun());
        hero.TellState();
        hero.TellForm();
        world.Story.Begin(hero, advanced: false);
        // The scene that he left has taken the screen along on which he could rise.
        if (hero.IsDead)
            hero.Call(new ToClient.Fell());
    }

    /// <summary>Each scene exists once. What a client sent from the scene before carries another number.</summary>
    public static uint InstanceOf(int sceneId) => (uint)sceneId;

    private static Vector2 Point(uint x, uint z) => new(WireUnits.FromPixels((int)x), WireUnits.FromPixels((int)z));

    /// <summary>Takes a reported place, or puts him back where he was last believed.</summary>
    private static bool Believe(Hero hero, Vector2 place)
    {
        // A cut-scene walks him at any speed.
        if (hero.Ground.IsNearlyFree(place, Walls.OpenAreas(hero)) && (hero.Pace.TryReach(place) || hero.Step.Kind == StepTask.Watch))
        {
            hero.Position = place;
            return true;
        }
        hero.Place(hero.Pace.Reported);
        return false;
    }

    private static void Walk(Hero hero, uint instance, Vector2 from, Vector2 to)
    {
        if (instance != InstanceOf(hero.SceneId) || !Believe(hero, from))
            return;
        hero.SetState(PlayerState.None);
        hero.Pace.IsUnderWay = true;
        hero.Walk([hero.Ground.LastNearlyFree(from, to, Walls.OpenAreas(hero))]);
    }

    private static void Stop(Hero hero, C2S.MoveEnd end)
    {
        if (end.SceneMemId == InstanceOf(hero.SceneId) && Believe(hero, Point(end.X, end.Z)))
            hero.EndWalk(hero.Position);
    }

    private static void Jump(Hero hero, C2SBattle.Jump jump)
    {
        Vector2 from = Point(jump.StartX, jump.StartZ), to = Point(jump.EndX, jump.EndZ);
        if (!Believe(hero, from))
            return;
        if (!hero.Pace.TryJump(hero.World.Now) || Vector2.Distance(from, to) > LongestJump
            || hero.Ground.LastNearlyFree(from, to, Walls.OpenAreas(hero)) != to)
        {
            hero.Place(from);
            return;
        }
        hero.SetState(PlayerState.None);
        hero.SetRiding(false);
        hero.Slide(to);
        hero.ShowOthers(new S2CBattle.Jump(hero.Id, jump.StartX, jump.StartZ, hero.X, hero.Z));
    }

    /// <summary>A leg is believed when it leads from a ring that is on, or from one of its stones, to the next one.</summary>
    private void Leap(Hero hero, C2SBattle.BigJump leap)
    {
        Vector2 to = Point(leap.EndX, leap.EndZ);
        Vector2[]? route = Walls.JumpTriggers(hero).Where(trigger => Walls.IsOn(hero, trigger)).Select(Stops).FirstOrDefault(stops =>
            stops.Zip(stops[1..]).Any(leg => hero.DistanceTo(leg.First) <= TriggerReach && Vector2.Distance(leg.Second, to) < 0.5f));
        if (route is null)
        {
            hero.Place(hero.Pace.Reported);
            return;
        }

        var shown = new S2CBattle.BigJump(
            hero.Id, leap.StartX, leap.StartZ, leap.EndX, leap.EndHeight, leap.EndZ, leap.JumpUpIndex, leap.JumpReadyIndex);
        hero.SetRiding(false);
        hero.Slide(to);
        hero.LandsAt = world.Now + (leap.LastLeg ? SecondsOfLeap : 3 * SecondsOfLeap);
        hero.FarBank = leap.LastLeg ? null : route[^1];
        hero.ShowOthers(shown);
        hero.Mei.LeapAfter(shown, SecondsOfLeap);

        static Vector2[] Stops(TriggerRow ring) =>
            [ring.Place, new(ring.Data[1], ring.Data[3]), new(ring.Data[4], ring.Data[6]), new(ring.Data[7], ring.Data[9])];
    }

    private void StepOn(Hero hero, int triggerId)
    {
        TriggerRow? trigger = world.Data.Triggers.FirstOrDefault(trigger => trigger.nId == triggerId && trigger.nSceneId == hero.SceneId);
        if (trigger?.Data is [TriggerRow.Buff, float buff, float seconds] && trigger.DistanceTo(hero.Position) <= TriggerReach)
            hero.AddBuff((Buff)buff, seconds);
    }

    /// <summary>A cut-scene places or walks the hero, or an NPC. The NPC moves on his screen only.</summary>
    private void Direct(Hero hero, uint actorId, Vector2 place, bool walks)
    {
        bool inCutScene = hero.Step.Kind == StepTask.Watch || hero.IsAtFair;
        if (!inCutScene || world.Find(actorId) is not { } actor || !hero.Sees(actor) || (actor is Hero && actor != hero))
            return;
        if (actor == hero)
        {
            if (hero.Ground.Way(hero.Position, place).Count == 0)
                return;
            if (walks)
                hero.EndWalk(place);
            else
                hero.Place(place);
        }
        if (walks)
        {
            (uint x, uint z) = (WireUnits.ToPixels(place.X), WireUnits.ToPixels(place.Y));
            float speed = actor.Speed > 0 ? actor.Speed : Person.RunSpeed;
            hero.Send(new S2C.RemoteLineMove(actorId, actor.X, actor.Z, x, z, (short)WireUnits.ToHundredths(speed)));
        }
    }
}
