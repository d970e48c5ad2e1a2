using System.Globalization;
using System.Numerics;
using Engine;

namespace Corelay.Actors;

// What only some actors have: rank icon, status image, title effect, cast bar and anger count.
public sealed partial class HeadTitleController
{
    private const sbyte NoAnger = -1;
    private const float MaxRankIconWidth = 75;

    /// <summary>With a rank icon, the name stands this much nearer to the middle than half the icon would push it.</summary>
    private const float RankIconShift = 10;
    private const float RankIconY = -25.5f;
    private const float CastBarLingerSeconds = 0.05f;

    private static readonly Vector2 s_castBarPosition = new(0, -17);

    private readonly IconSlot _rankIcon;
    private readonly IconSlot _statusImage;
    private string? _statusName;
    private uint _titleId;
    private UIEffectInstance? _titleEffect;
    private Tween? _cast;
    private sbyte _anger = NoAnger;

    public HeadTitleController()
    {
        _rankIcon = new IconSlot(icon => ShowIcon(View?.RankIcon, icon));
        _statusImage = new IconSlot(icon => ShowIcon(View?.StatusImage, icon));
    }

    /// <summary>The icon left of the name; 0 is none.</summary>
    public void SetTouxianIconId(uint id)
    {
        if (id == 0)
            _rankIcon.Clear();
        else
            _rankIcon.Load($"icons/touxian/{id}.png");
    }

    /// <summary>An image on top of the stack. Ignored until the plate is loaded.</summary>
    public void ShowOtherImage(string name)
    {
        if (!IsLoaded || name == _statusName)
            return;
        _statusName = name;
        _statusImage.Clear();
        _statusImage.Load($"icons/other/{name}.png");
    }

    public void HideOtherImg()
    {
        _statusName = null;
        _statusImage.Clear();
    }

    public void SetTitleEffect(uint titleId)
    {
        if (titleId == _titleId)
            return;
        RemoveTitleUIEffect();
        _titleId = titleId;
        if (View is not { } view || DataManager.titleDataProvider.GetTitleInfo(titleId) is not { } title)
            return;
        _titleEffect = Managers.UIEffect.PlayEffect(
            title.nEffectId, view.TitleEffect, Vector3.Zero, shown => shown.SetUIParent(view.TitleEffect));

        // Under a hidden plate it doesn't play, and would be taken for ended.
        _titleEffect?.SetAutoDestroy(false);
        LayOutIfLoaded();
    }

    public void RemoveTitleUIEffect()
    {
        if (_titleId == 0)
            return;
        _titleEffect?.Destroy();
        (_titleId, _titleEffect) = (0, null);
        LayOutIfLoaded();
    }

    /// <summary>Fills the cast bar from 0 to the value in that time, then hides it.</summary>
    public void ShowCastProgress(float time, float value)
    {
        if (View is not { } view)
            return;
        _cast?.Kill();
        ShowCastProgress(true);
        view.CastBar.Value = 0;
        Tween fill = Tween.Value(view.CastBar, value, time);
        fill.Ease = Ease.Linear;
        _cast = new TweenSequence().Append(fill).AppendPause(CastBarLingerSeconds).AppendCall(() => ShowCastProgress(false));
    }

    public void ShowCastProgress(bool visible)
    {
        if (View is { } view)
            PlateView.Place(view.CastBar.Transform, visible, s_castBarPosition);
    }

    /// <summary>-1 hides the count and its icon.</summary>
    public void ShowAnger(sbyte anger)
    {
        _anger = anger;
        ApplyAnger();
    }

    private void ClearDecorations()
    {
        _cast?.Kill();
        _cast = null;
        ShowCastProgress(false);
        ShowAnger(NoAnger);
        RemoveTitleUIEffect();
        HideOtherImg();
        _rankIcon.Clear();
    }

    private void ApplyAnger()
    {
        if (View is not { } view)
            return;
        view.AngerIcon.SetActive(_anger != NoAnger);
        view.Anger.SceneObject.SetActive(_anger != NoAnger);
        if (_anger != NoAnger)
            view.Anger.Value = _anger.ToString(CultureInfo.InvariantCulture);
    }

    private void ShowIcon(Image? image, Texture? icon)
    {
        if (image == null)
            return;
        image.Sprite = icon == null ? null : Sprite.Whole(icon);
        image.SetNativeSize();
        image.SceneObject.SetActive(icon != null);
        LayOutIfLoaded();
    }

    /// <summary>Answers how far the name moves right to make room.</summary>
    private static float LayOutRankIcon(PlateView view, bool showsName)
    {
        if (view.RankIcon is not { SceneObject.IsActive: true, Sprite: { } icon })
            return 0;
        float width = Math.Min(icon.Rect.Width, MaxRankIconWidth);
        float x = RankIconShift - ((view.Name.PreferredWidth + width) / 2) - (width / 2);
        PlateView.Place(view.RankIcon.Transform, showsName, new Vector2(x, RankIconY));
        return (width / 2) - RankIconShift;
    }

    private void LayOutIfLoaded()
    {
        if (IsLoaded)
            updateView();
    }
}
