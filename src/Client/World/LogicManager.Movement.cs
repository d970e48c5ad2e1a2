/*
 * Turns the server's movement messages into calls on actors, changing pixels to world units and
 * hundredths to speeds. Handlers that start or bend a walk find their actor through OtherActor,
 * which leaves out the local player; the rest use ActorMgr.GetActor and so reach him too. Moves
 * for an actor that comes into view pass through SetMoveInfo, which can also store them in a
 * delayed record. Facings pass through Face, which ignores a value that gives no direction.
 */
using System.Numerics;
using Corelay.Formats;
using static Corelay.Formats.WireUnits;

// The server moves the others. The local player walks by himself: only placing, stopping and a line move apply to him.
public partial class LogicManager
{
    /// <summary>
    /// Time handed to StartRemoteMove for the last short stretch, when an actor isn't quite where
    /// the server says he stopped.
    /// </summary>
    private const float SecondsToSettle = 0.2f;

    /// <summary>
    /// Null for the local player as well as for a missing id, so callers need one check for both.
    /// </summary>
    private static CustomActor? OtherActor(uint id) => id == ActorMgr.localPlayerId ? null : ActorMgr.GetActor(id);

    private static void syncMoveBegin(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.MoveBegin>();
        if (OtherActor(m.ActorId) is not { } actor)
            return;
        // The speed is set before the move starts, so the move begins with the new one.
        actor.Speed = FromHundredths(m.Speed);
        // Only real players speed up gradually; others get 0 and have no such phase.
        float secondsToSpeed = actor.actorType == ActorType.ePlayer ? Player.MoveAcceleratorTime : 0;
        actor.StartRemoteMove(FromPixels(m.EndX), FromPixels(m.EndY), secondsToSpeed, false);
    }

    private static void syncMoveEnd(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.MoveEnd>();
        if (OtherActor(m.ActorId) is not { } actor)
            return;
        var end = new Vector2(FromPixels(m.EndX), FromPixels(m.EndY));
        // The comparison is exact, so even a tiny difference leads to the settling move and not to
        // a stop.
        if (actor.GetPlanePositon() == end)
            actor.StopRemoteMove();
        else
            actor.StartRemoteMove(end.X, end.Y, SecondsToSettle, false);
        // Comes after the move is started or stopped, so the server's facing is the last one set.
        Face(actor, m.Facing);
    }

    private static void syncChangedPath(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.ChangePath>();
        // Only the destination changes: the speed stays as it was, and 0 means no time for
        // speeding up.
        OtherActor(m.ActorId)?.StartRemoteMove(FromPixels(m.EndX), FromPixels(m.EndY), 0, false);
    }

    private static void syncChangedDir(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.ChangeDirection>();
        OtherActor(m.ActorId)?.StartRemoteMove(FromPixels(m.EndX), FromPixels(m.EndY), 0, false);
    }

    private static void syncStopMove(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.StopMove>();
        if (ActorMgr.GetActor(m.ActorId) is not { } actor)
            return;
        // GetActor is used on purpose here, so the local player is put in his place too.
        actor.SetPosition(FromPixels(m.X), FromPixels(m.Y));
        actor.StopMove(false);
    }

    private static void syncSetPos(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.SetPos>();
        if (ActorMgr.GetActor(m.ActorId) is not { } actor)
            return;
        // Here the stop comes before the placing, and with the other flag than in syncStopMove.
        actor.StopMove(true);
        actor.SetPosition(FromPixels(m.X), FromPixels(m.Y));
    }

    private static void syncCreateStaticFollower(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.CreateStaticFollower>();
        // A standing actor has only an end point; start and speed keep their defaults.
        SetMoveInfo(m.ActorId, new ActorMoveInfo
        {
            endX = FromPixels(m.X),
            endY = FromPixels(m.Y),
            moveType = ActorMoveInfo.MoveType.eStatic,
        });
    }

    private static void syncCreateMovingFollower(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.CreateMovingFollower>();
        SetMoveInfo(m.ActorId, new ActorMoveInfo
        {
            startX = FromPixels(m.StartX),
            startY = FromPixels(m.StartY),
            endX = FromPixels(m.EndX),
            endY = FromPixels(m.EndY),
            speed = m.Speed,
            moveType = ActorMoveInfo.MoveType.eMoving,
        });
    }

    private static void syncSetSpeed(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.SetSpeed>();
        // This lookup includes the local player, so his speed follows the server as well.
        ActorMgr.GetActor(m.ActorId)?.Speed = FromHundredths(m.Speed);
    }

    private static void syncSkillSpeedup(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.SkillSpeedUp>();
        ActorMgr.GetActor(m.ActorId)?.SkillSpeedUp = FromHundredths(m.Hundredths);
    }

    private static void syncRemoteLineMove(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.RemoteLineMove>();
        if (ActorMgr.GetActor(m.ActorId) is not { } actor)
            return;
        // The line move carries its own speed, which stays on the actor afterwards.
        actor.Speed = FromHundredths(m.Speed);
        actor.StartRemoteMove(FromPixels(m.EndX), FromPixels(m.EndY), 0, false);
    }

    private static void syncSetDir(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.SetDirection>();
        Face(ActorMgr.GetActor(m.ActorId), m.Facing);
    }

    private static void changeDirection(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.ChangeDirection2>();
        // Same effect as syncSetDir, but the message has its own structure and id.
        Face(ActorMgr.GetActor(m.ActorId), m.Facing);
    }

    // The server sends these two, and they mean nothing to the client.
    private static void syncGetControl(ByteBuffer buffer) { }

    private static void syncReleaseControl(ByteBuffer buffer) { }

    private static void Face(CustomActor? actor, short degrees)
    {
        // When TryFacing refuses the degrees, the actor keeps his present direction. A null actor
        // is allowed, so callers needn't check.
        if (TryFacing(degrees, out Vector3 direction))
            actor?.SetDirection(direction, true);
    }

    private static void SetMoveInfo(uint id, ActorMoveInfo move)
    {
        // A live actor gets the move now. Otherwise it is stored in the delayed record, replacing
        // an earlier one, and is lost if there is no record either.
        if (ActorMgr.GetActor(id) is { } actor)
            actor.SetMoveInfo(move);
        else
            ActorMgr.GetDelayCreateActor(id)?.actorMoveInfo = move;
    }
}
