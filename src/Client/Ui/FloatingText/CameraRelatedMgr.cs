using Engine;

namespace Corelay.Ui;

/// <summary>The live floating tips. The follow camera moves them right after itself, so that they never lag a frame behind.</summary>
public sealed class CameraRelatedMgr
{
    private readonly List<PanelFloatTip?> _tips = [];
    private readonly Stack<int> _freeSlots = [];

    public int Count => _tips.Count - _freeSlots.Count;

    public static CameraRelatedMgr Instance() => Runtime.Current.Get<CameraRelatedMgr>();

    /// <summary>Answers the tip's slot.</summary>
    public int AddFloatTipComp(PanelFloatTip tip)
    {
        if (!_freeSlots.TryPop(out int slot))
        {
            slot = _tips.Count;
            _tips.Add(null);
        }
        _tips[slot] = tip;
        return slot;
    }

    /// <summary>Answers false when the slot doesn't hold that tip.</summary>
    public bool RemoveFloatTipComp(int nIndex, PanelFloatTip tip)
    {
        if ((uint)nIndex >= _tips.Count || _tips[nIndex] != tip)
            return false;
        _tips[nIndex] = null;
        _freeSlots.Push(nIndex);
        return true;
    }

    public void onUpdate(float time)
    {
        for (int slot = _tips.Count - 1; slot >= 0; slot--)
            _tips[slot]?.onUpdate(time);
    }
}
