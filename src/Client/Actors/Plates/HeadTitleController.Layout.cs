using System.Numerics;
using Engine;

namespace Corelay.Actors;

// The stack, from the foot: HP bar, name, union name, celebrity name, title effect. Positions are UI units over the head point.
public sealed partial class HeadTitleController
{
    private const uint BarHeight = 12;
    private const uint RowHeight = 25;

    private bool _isLayingOut;

    /// <summary>Of the stack, as it was last laid out.</summary>
    public uint Height { get; private set; }

    /// <summary>Showing the bar also ends a fade.</summary>
    public void ShowHp(bool show)
    {
        if (show)
            SetShowCanvasGroupAlpha(1);
        SetShowBit(HeadTitleShowType.eHp, show);
        updateView();
    }

    /// <summary>Does nothing; <see cref="ShowHp"/> hides the bar.</summary>
    public void HideHP() { }

    public void ShowName(bool show)
    {
        SetShowBit(HeadTitleShowType.eName, show);
        updateView();
    }

    /// <summary>Marks count from 1.</summary>
    public void ShowCustom(int mark, bool show) => SetShowBit((HeadTitleShowType)((uint)HeadTitleShowType.eCustom1 << (mark - 1)), show);

    /// <summary>One layout pass. It loads a shown plate; a hidden one waits until it is loaded.</summary>
    public void updateView()
    {
        if (_isLayingOut || !(_isShown || IsLoaded))
            return;
        _isLayingOut = true;
        try
        {
            if (!IsLoaded)
                Load();
            if (View is { } view)
                LayOut(view);
            ApplyVisibility(_isShown);
        }
        finally
        {
            _isLayingOut = false;
        }
    }

    /// <summary>The upper edge of the highest part that is shown.</summary>
    public float GetHeight() => Visible() ? TopEdge : 0;

    /// <summary>The screen point of the highest part that is shown.</summary>
    public Vector3 GetHeadScreenPos(out float halfHeight)
    {
        halfHeight = 0;
        if (!Visible() || TopPart is not { } top || UiRoots.Instance.UiCamera is not { } camera)
            return Vector3.Zero;
        halfHeight = top.Rect.Height / 2;
        return camera.WorldToScreen(top.Position);
    }

    private float TopEdge => TopPart is { } top ? top.AnchoredPosition.Y + top.Rect.Height : 0;

    private Transform? TopPart
    {
        get
        {
            if (!IsLoaded || View is not { } view)
                return null;
            ReadOnlySpan<Transform> fromTheTop =
                [view.TitleEffect, view.Celebrity.Transform, view.Union.Transform, view.Name.Transform, view.HpBar.Transform];
            foreach (Transform part in fromTheTop)
            {
                if (part.IsValidPos())
                    return part;
            }

            return null;
        }
    }

    private void SetShowBit(HeadTitleShowType bit, bool show) => showType = show ? showType | bit : showType & ~bit;

    private void LayOut(PlateView view)
    {
        bool showsName = Shows(HeadTitleShowType.eName), hasUnion = _unionName.Length > 0, hasCelebrity = _celebrityName.Length > 0;
        uint nameRow = Shows(HeadTitleShowType.eHp) ? BarHeight : 0;
        uint unionRow = nameRow + RowHeight;

        // The celebrity name moves down into an empty union row, but the title effect doesn't follow.
        uint celebrityRow = hasUnion ? unionRow + RowHeight : unionRow;
        uint titleRow = unionRow + (RowHeight * (hasCelebrity ? 3u : 2u));
        Height = showsName ? titleRow : nameRow;

        ApplyBars();
        float nameShift = LayOutRankIcon(view, showsName);
        PlateView.Place(view.Name.Transform, showsName, new Vector2(nameShift, nameRow));
        PlateView.Place(view.Union.Transform, showsName && hasUnion, new Vector2(0, unionRow));
        PlateView.Place(view.Celebrity.Transform, showsName && hasCelebrity, new Vector2(0, celebrityRow));
        PlateView.Place(view.TitleEffect, showsName && _titleId != 0, new Vector2(0, titleRow));
        view.StatusImage.Transform.AnchoredPosition = new Vector2(0, TopEdge);
    }
}
