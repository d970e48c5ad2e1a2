namespace Corelay.Battle;

/// <summary>A buff that an actor shows.</summary>
public sealed class FightBuff
{
    public const float NoEnd = -1;

    /// <summary>The row of the buff table.</summary>
    public uint Id;

    /// <summary>The server's number for this buff on this actor.</summary>
    public uint globalId;

    /// <summary>Game time, or <see cref="NoEnd"/>. Only for display: it is the server that ends a buff.</summary>
    public float endTime;

    public uint effectId;

    /// <summary>The script function that a click on the actor calls; empty for none.</summary>
    public string EffectFunc = "";
}
