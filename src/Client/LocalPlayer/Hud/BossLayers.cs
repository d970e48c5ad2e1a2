namespace Corelay.LocalPlay;

/// <summary>A boss's health as a stack of bars: how many are left, and how full the top one is.</summary>
internal readonly record struct BossLayers(int Count, long TopHp, long LayerHp)
{
    private const int Colours = 4;

    public float TopShare => (float)TopHp / LayerHp;

    /// <summary>The health of one layer. It is one more than an equal share, so that a fresh boss has no layer too many.</summary>
    public static long LayerSize(long maxHp, uint layers) => (maxHp / layers) + 1;

    public static BossLayers Of(long hp, long layerHp, uint layers)
    {
        if (hp <= 0)
            return new(0, 0, layerHp);
        (long full, long rest) = Math.DivRem(hp, layerHp);
        return new((int)Math.Min(rest > 0 ? full + 1 : full, layers), rest > 0 ? rest : layerHp, layerHp);
    }

    /// <summary>From 1 to 4, over and over. What lies beneath the last layer has its colour.</summary>
    public static int ColourOf(int layer) => ((Math.Max(layer, 1) - 1) % Colours) + 1;
}
