using System.Numerics;
using Engine;

namespace Corelay.Plot;

/// <summary>A walk that takes the time that the plot gives it. The server isn't asked.</summary>
public sealed class PlotEventCharacterMove : PlotEventCharacter
{
    private Vector3 _target;
    private string? _clip;

    public static void PlayActorRunAction(CustomActor actor, string? name)
    {
        if (name is not ("Run" or "FightRun" or "Walk"))
            return;
        int run = CustomActor.RunName.IndexOf(name);
        if (actor.CurAction != CustomActor.ActionType.Run || actor.currentActionParam != run)
            actor.SetAction(CustomActor.ActionType.Run, run, 0, CustomActor.s_CrossTime, loopAnimation: true);
    }

    public override void OnFire()
    {
        (_target, _clip) = (event_data.GetVector("pos"), event_data.GetString("action_name"));
        float seconds = event_data.GetFloat("time");
        if (seconds <= 0)
        {
            EndEarlierWalks();
            OnRelease();
        }
        if (seconds <= 0 || Actor is not { } actor || !SetOut(actor))
        {
            Finish();
            return;
        }
        Character!.SetWalkSpeed(Vector2.Distance(actor.GetPlanePositon(), new Vector2(_target.X, _target.Z)) / seconds);
        PlayActorRunAction(actor, _clip);
    }

    /// <summary>The player falls into his usual run at each corner of a path.</summary>
    public override void OnUpdate()
    {
        if (Actor is LocalPlayer { UnderPathing: true } hero && hero.pathTargetPos == _target with { Y = 0 })
            PlayActorRunAction(hero, _clip);
    }

    public override void OnRelease()
    {
        if (Actor is not { } actor)
            return;
        (actor as LocalPlayer)?.StopPathing();
        actor.StopRemoteMove();
        Character!.RestoreSpeed();
        if (IsInSameScene)
            actor.SetPosition(_target.X, _target.Z);
    }

    private protected override void GiveWay()
    {
        Character?.RestoreSpeed();
        Finish();
    }

    private bool SetOut(CustomActor actor)
    {
        if (actor is LocalPlayer hero && !StartPath(hero, _target.X, _target.Z, Arrive))
            return false;
        EndEarlierWalks();
        if (actor is LocalPlayer)
            return true;
        actor.StartRemoteMove(_target.X, _target.Z, Player.MoveAcceleratorTime, initiative: true);
        return actor.IsPathing;
    }

    private void Arrive()
    {
        if (IsDestroyed)
            return;
        // With his controls off, nothing else ends the player's last leg.
        Actor?.StopMove(true);
        Character?.RestoreSpeed();
        Finish();
    }
}

/// <summary>An event that takes as long as it takes. With "block_event" it holds the plot's clock meanwhile.</summary>
public abstract class PlotEventBlocking : PlotEventCharacter
{
    private bool _isHolding;

    public void End(bool resume)
    {
        if (IsDestroyed)
            return;
        Finish();
        event_data.Complete();
        if (resume && _isHolding)
            manager.ResumeTime();
    }

    private protected void HoldIfAsked()
    {
        if (_isHolding = event_data.GetBool("block_event"))
            manager.PauseTime();
    }

    private protected void EndIf(bool isDone)
    {
        if (!isDone && HasWaitedTooLong)
        {
            Log.Warning($"Plot {manager.playingId}: event {event_data.index} ({event_data.Type}) took too long, and is settled");
            OnRelease();
        }
        if (isDone || HasWaitedTooLong)
            End(resume: true);
    }
}

/// <summary>A walk in the real world: the player finds his path, and the server is asked to move anybody else.</summary>
public sealed class PlotEventCharacterMoveReal : PlotEventBlocking
{
    /// <summary>The server takes whole numbers for the target.</summary>
    private const float Reach = 1;

    private float _x, _z;

    public override void OnFire()
    {
        (_x, _z) = (event_data.GetFloat("pos_x"), event_data.GetFloat("pos_z"));
        // The ending only places him. The server's answer to a request would set him walking after the plot.
        if (Actor is not { } actor || manager.IsEnding)
        {
            End(resume: false);
            return;
        }
        HoldIfAsked();
        bool hasSetOut = actor is LocalPlayer hero
            ? StartPath(hero, _x, _z, Arrive)
            : actor.RemoteMove(_x, _z, 0, initiative: true);
        if (hasSetOut)
            EndEarlierWalks();
        else
            End(resume: true);
    }

    /// <summary>Who has left the world will never arrive, and a path that is cut off doesn't call back.</summary>
    public override void OnUpdate() => EndIf(Actor switch
    {
        null => true,
        LocalPlayer hero => !hero.UnderPathing,
        var walker => Character is PlotEventCharacterAdopt && IsAtTarget(walker.GetPositon()),
    });

    public override void OnRelease()
    {
        if (IsInSameScene)
            PlotEventCharacterSetPositionReal.Place(Actor, _x, _z);
    }

    private protected override void GiveWay() => End(resume: true);

    private bool IsAtTarget(Vector3 place) => MathF.Abs(place.X - _x) <= Reach && MathF.Abs(place.Z - _z) <= Reach;

    private void Arrive()
    {
        if (!IsDestroyed)
            Actor?.StopMove(true);
        End(resume: true);
    }
}

/// <summary>Places a character at once, and tells the server if it knows him.</summary>
public sealed class PlotEventCharacterSetPositionReal : PlotEventCharacter
{
    public override void OnFire()
    {
        EndEarlierWalks();
        Place(Actor, event_data.GetFloat("pos_x"), event_data.GetFloat("pos_z"));
        Finish();
    }

    internal static void Place(CustomActor? actor, float x, float z)
    {
        (actor as LocalPlayer)?.StopPathing();
        actor?.StopRemoteMove();
        actor?.SetRemotePos(x, z);
    }
}

/// <summary>He turns at his own pace.</summary>
public sealed class PlotEventCharacterRotate : PlotEventCharacter
{
    public override void OnFire()
    {
        if (Actor is LocalPlayer hero)
            hero.SetRemoteDirection(ReadDirection("rot"), false);
        else if (Actor is { } actor)
            actor.SetDirection(ReadDirection("rot"), false);
        else
            Finish();
    }

    public override void OnRelease() => Actor?.SetDirection(ReadDirection("rot"), true);
}

public sealed class PlotEventCharacterFaceToTarget : PlotEventBlocking
{
    private const float ToleranceInDegrees = 1;

    private Vector3 _direction;

    public override void OnFire()
    {
        if (Actor is { } actor && manager.GetChar(event_data.GetInt("char_id_target"))?.GetActor() is { } target)
            _direction = (target.GetPositon() - actor.GetPositon()) with { Y = 0 };
        if (_direction.IsZero())
        {
            End(resume: false);
            return;
        }
        Actor!.SetDirection(_direction, false);
        HoldIfAsked();
    }

    public override void OnUpdate()
    {
        // A walk may have turned him elsewhere meanwhile.
        if (Actor is { IsPathing: false } standing)
            standing.SetDirection(_direction, false);
        EndIf(Actor is not { } actor || Vector3.Angle(actor.GetDir(), _direction) <= ToleranceInDegrees);
    }

    public override void OnRelease()
    {
        if (!_direction.IsZero())
            Actor?.SetDirection(_direction, true);
    }
}
