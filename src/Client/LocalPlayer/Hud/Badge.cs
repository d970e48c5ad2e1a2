using System.Numerics;
using Engine;

namespace Corelay.LocalPlay;

/// <summary>A UI effect on the top layer that is on or off.</summary>
/// <param name="isPlaced">It stands above the middle of the lower edge; the others bring their place along.</param>
internal sealed class Badge(uint effectId, bool isPlaced)
{
    private static readonly Vector2 s_anchor = new(0.5f, 0);
    private static readonly Vector2 s_place = new(-100, 203);

    private UIEffectInstance? _effect;

    public void Show()
    {
        _effect ??= Managers.UIEffect.PlayEffect(effectId, LogicManager.TopLayer?.Transform, loaded: Place);
        _effect?.SetAutoDestroy(false);
    }

    /// <summary>Answers whether it was shown.</summary>
    public bool Remove()
    {
        if (_effect is not { } effect)
            return false;
        _effect = null;
        effect.Destroy();
        return true;
    }

    private void Place(UIEffectInstance effect)
    {
        effect.SetUIParent(LogicManager.TopLayer?.Transform);
        if (!isPlaced || effect.GetRectTransform() is not { } rect)
            return;
        rect.AnchorMin = rect.AnchorMax = rect.Pivot = s_anchor;
        rect.LocalScale = Vector3.One;
        rect.AnchoredPosition = s_place;
    }
}
