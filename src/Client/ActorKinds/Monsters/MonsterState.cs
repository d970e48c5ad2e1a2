namespace Corelay.ActorKinds;

/// <summary>What the server forbids players to do with a monster.</summary>
[Flags]
public enum MonsterState : uint
{
    eNone = 0,

    /// <summary>It shows no HP bar and can be neither clicked nor attacked.</summary>
    eCantSelect = 1,
    eCantAttack = 2,
}
