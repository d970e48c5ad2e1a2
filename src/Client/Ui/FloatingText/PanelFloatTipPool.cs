using Engine;

namespace Corelay.Ui;

/// <summary>Idle floating tips. Those with an icon are kept apart, so that the icon seldom needs switching.</summary>
public sealed class PanelFloatTipPool : PoolEx<PanelFloatTip>
{
    public PanelFloatTipPool() : base(true) => Util.AddClearMemoryAction(ClearMemoryProc);

    public static PanelFloatTipPool noIcon => Runtime.Current.Get<Pools>().NoIcon;

    public static PanelFloatTipPool withIcon => Runtime.Current.Get<Pools>().WithIcon;

    public void FrameUpdate(float time) => Update(time);

    /// <summary>Frees the idle tips above the reserve.</summary>
    public void ClearMemoryProc()
    {
        while (Count > minReserveCount)
            Get()!.Destroy();
    }

    /// <summary>Passes over tips whose objects were destroyed with their canvas.</summary>
    internal PanelFloatTip Take()
    {
        while (Count > 0)
        {
            PanelFloatTip tip = Get()!;
            if (tip.IsAlive)
                return tip;
            tip.Destroy();
        }
        return new PanelFloatTip();
    }

    private sealed class Pools
    {
        public PanelFloatTipPool NoIcon { get; } = new();

        public PanelFloatTipPool WithIcon { get; } = new();
    }
}
