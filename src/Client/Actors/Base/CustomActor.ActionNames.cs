using System.Collections.Immutable;

namespace Corelay.Actors;

// What an actor can be doing, and the clip that shows it.
public abstract partial class CustomActor
{
    /// <summary>By <see cref="IdleType"/>. Digging and gathering share a clip.</summary>
    public static readonly ImmutableArray<string> IdleName =
        ["Idle", "FightIdle", "SitLoop", "RideIdle", "ToIdle", "ToFight", "CollectLoop", "CollectLoop"];

    /// <summary>By <see cref="RunType"/>.</summary>
    public static readonly ImmutableArray<string> RunName = ["Run", "FightRun", "RideRun", "Walk"];

    /// <summary>By <see cref="ActionType"/>. The action's parameter goes in for "{0}".</summary>
    public static readonly ImmutableArray<string> ActionName =
    [
        "None", "Idle", "Run", "Die", "HurtBack", "Hurt", "Jump", "SitDown", "Attack{0}", "Spec", "CollectDown", "CollectDown", "Born{0}",
        "DiaoYu{0}", "ju_qing{0}", "Jump{0}", "RideWedding{0}", "JumpReady{0}",
    ];

    /// <summary>The clips that the server has named in place of the usual ones.</summary>
    public string? m_idleName, m_runName;

    public enum ActionType
    {
        None,
        Idle,
        Run,
        Die,
        HurtBack,
        Hurt,
        Jump,
        SitDown,
        Attack,

        /// <summary>A clip that the server or a script names.</summary>
        Spec,
        Dig,
        Collect,
        Born,

        /// <summary>Fishing.</summary>
        DiaoYu,

        /// <summary>In a cut-scene.</summary>
        JuQing,
        SkillJump,
        eRideWedding,
        JumpReady,
        Count,
    }

    public enum IdleType
    {
        Idle,
        FightIdle,
        SitLoop,
        RideIdle,
        ToIdle,
        ToFight,
        DigLoop,
        CollectLoop,
        Count,
    }

    public enum RunType
    {
        Run,
        FightRun,
        RideRun,
        Walk,
        Count,
    }

    public enum JumpType
    {
        Up = 1,
        Fall = 2,
        End = 3,
    }

    public enum JumpState
    {
        None,
        Ready,
        Rest,
    }

    public string GetActionName(ActionType type, int param) => (type, param) switch
    {
        (ActionType.Idle, 0) when !string.IsNullOrEmpty(m_idleName) => m_idleName,
        (ActionType.Idle, > 0 and < (int)IdleType.Count) => IdleName[param],
        (ActionType.Idle, _) => GetIdleActionName(),
        (ActionType.Run, 0) or (ActionType.eRideWedding, 0 or 2 or 3) when !string.IsNullOrEmpty(m_runName) => m_runName,
        (ActionType.Run, > 0 and < (int)RunType.Count) or (ActionType.eRideWedding, 0 or 2) => RunName[param],
        (ActionType.eRideWedding, 3) => IdleName[(int)IdleType.RideIdle],
        (not ActionType.eRideWedding, _) when ActionName[(int)type].EndsWith('}') => ActionNames.Instance.Numbered(type, param),
        _ => ActionName[(int)type],
    };

    public virtual string GetIdleActionName() => IdleName[(int)IdleType.Idle];

    public void SetIdleName(string idleName)
    {
        m_idleName = idleName;
        SetAction(ActionType.Idle, idleName, loopAnimation: true);
    }

    public void SetRunName(string runName)
    {
        if (m_runName == runName)
            return;
        m_runName = runName;
        RefreshRunAction();
    }

    /// <summary>For the next run; the present one goes on as it is.</summary>
    public void SetDynamicRunName(string runName) => m_runName = runName;
}
