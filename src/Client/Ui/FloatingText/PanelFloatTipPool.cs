using Sarvil;

namespace Corelay.Ui;

public class PanelFloatTipPool() : PoolEx<PanelFloatTip>(true)
{
    public static PanelFloatTipPool noIcon = new();
    public static PanelFloatTipPool withIcon = new();

    public void FrameUpdate(float time) => Update(time);
}
