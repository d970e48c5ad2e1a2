using System.Globalization;
using Engine;
using ActionType = Corelay.Actors.CustomActor.ActionType;

namespace Corelay.Plot;

/// <summary>Plays an action or a clip. The player and his copy can also play clips, and hold props, that only cut-scenes load.</summary>
public sealed class PlotEventCharacterAnimate : PlotEventCharacter
{
    public const float PlotFadeTime = 0.3f;

    private const string AttackPrefix = "Attack";
    private const ushort WomansJob = 3;

    private string _clip = "";
    private float _speed;
    private float _fadeSeconds;
    private bool _loops;

    /// <summary>Who was lent a clip or a prop, which he gives back when he goes on to something else.</summary>
    private Player? _borrower;
    private ActorPart? _prop;

    /// <summary>The body that got the clip. He may wear another by the time it is taken back.</summary>
    private Animation? _body;

    /// <summary>Restarts the first of the clips that the animation has.</summary>
    public static AnimationState? Play(Animation animation, float cross, float speed, bool loop, params string[] names)
    {
        if (names.Select(name => animation[name]).FirstOrDefault(found => found is not null) is not { } state)
            return null;
        (state.Time, state.Speed) = (0, speed);
        if (loop)
            state.End = ClipEnd.Loop;
        animation.CrossFade(state.Name, cross);
        return state;
    }

    public override void OnFire()
    {
        (_clip, _speed, _loops) = (event_data.GetString("clip_name") ?? "", ReadSpeed(), event_data.GetBool("loop"));
        _fadeSeconds = event_data.GetBool("is_fade") ? PlotFadeTime : 0;
        // A plot that ends early may settle this event while his model is still loading.
        if (Actor is not { } actor || !Character!.IsExistAnim())
            return;

        if (PlayOwn(actor))
        {
            if (!_loops)
                Finish();
        }
        else if (actor is Player player && (Character!.IsLocal() || Character.IsPlayerModel()))
        {
            Load(player);
        }
        else
        {
            Fail();
        }
    }

    public override void OnUpdate()
    {
        if (_borrower is null || _prop is { bPlayed: false } || _borrower.CurActionName == _clip)
            return;
        TakeBack();
        Finish();
    }

    public override void OnRelease()
    {
        TakeBack();
        Actor?.SetAnimationCullingType(AnimationCulling.OnlyWhileRendered);
        if (Actor is { } actor && !actor.IsDead())
            actor.SetAction(ActionType.Idle, 0, 0, _fadeSeconds, loopAnimation: true);
    }

    private static (ActionType Type, int Param)? ActionNamed(string name) => name switch
    {
        "Idle" => (ActionType.Idle, (int)CustomActor.IdleType.Idle),
        "FightIdle" => (ActionType.Idle, (int)CustomActor.IdleType.FightIdle),
        "Jump" => (ActionType.Jump, 0),
        "Die" => (ActionType.Die, 0),
        "HurtBack" => (ActionType.HurtBack, 0),
        "Hurt" => (ActionType.Hurt, 0),
        _ when name.StartsWith(AttackPrefix, StringComparison.Ordinal)
            && int.TryParse(name.AsSpan(AttackPrefix.Length), CultureInfo.InvariantCulture, out int number) => (ActionType.Attack, number),
        _ => null,
    };

    /// <summary>False when the name is neither an action nor a clip of his body.</summary>
    private bool PlayOwn(CustomActor actor)
    {
        if (ActionNamed(_clip) is var (type, param))
        {
            if (actor.GetActionTime(actor.GetActionName(type, param)) is > 0 and var seconds)
                actor.SetAction(type, param, seconds / _speed, _fadeSeconds, _loops);
        }
        else if (_clip == "SitDown")
        {
            (actor as LocalPlayer)?.Sitdown();
        }
        else if (!_clip.StartsWith(AttackPrefix, StringComparison.Ordinal))
        {
            return PlayClip(actor);
        }
        return true;
    }

    private bool PlayClip(CustomActor actor)
    {
        if (!actor.HasAction(_clip))
            return false;
        actor.SetAction(ActionType.Spec, _clip, actor.GetActionTime(_clip) / _speed, _fadeSeconds, _loops);
        // The clip may carry him into view.
        actor.SetAnimationCullingType(AnimationCulling.AlwaysAnimate);
        return true;
    }

    private void Load(Player player)
    {
        string archive = $"Props/Art/Character/Role/Animation/{(ActorMgr.localPlayer?.configId == WomansJob ? "nv" : "nan")}/juqing";
        if (event_data.GetString("sPartPath") is { Length: > 0 } prop)
        {
            FreeHand(player);
            string bone = event_data.GetString("sBone") ?? "";
            player.PlayActorPartAction(prop, bone, archive, _clip, 0, _fadeSeconds, _loops, Character!.MoveToPlotLayer);
            (_borrower, _prop) = (player, player.oActorPart);
            return;
        }

        manager.resCache!.Load<AnimationClip>(archive, _clip, clip =>
        {
            if (IsDestroyed || Actor != player)
                return false;
            if (clip is null)
            {
                Fail();
                return false;
            }
            player.AddDynamicAnima(clip);
            _body = player.ActorAnimation;
            PlayClip(_borrower = player);
            return true;
        });
    }

    /// <summary>He may still hold the prop of an earlier event, and rests until the next one is there.</summary>
    private static void FreeHand(Player player)
    {
        if (player.oActorPart is not { } held)
            return;
        held.OnDestroy();
        if (held.bPlayed)
            player.setToIdleAction();
    }

    private void TakeBack()
    {
        _prop?.OnDestroy();
        _body?.RemoveClip(_clip);
        (_borrower, _prop, _body) = (null, null, null);
    }

    private void Fail()
    {
        Log.Error($"play action error {CharId} {_clip}");
        Finish();
    }
}
