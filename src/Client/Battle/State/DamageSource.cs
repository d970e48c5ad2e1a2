namespace Corelay.Battle;

/// <summary>What dealt the damage of a hit. The server may send other values; they show like a blow.</summary>
public enum DamageSource
{
    eBlow = 0,
    eDebuff = 1,
}
