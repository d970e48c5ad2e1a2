namespace Corelay.Actors;

// The bars for HP and shield.
public sealed partial class HeadTitleController
{
    private const string BarSprites = "UI/Textures/Shared2";

    /// <summary>A bar never looks quite empty.</summary>
    private const float MinFill = 0.035f;

    private static readonly Dictionary<HpBarType, string> s_barSprites =
        Enum.GetValues<HpBarType>().ToDictionary(type => type, type => $"hpBar{(int)type}");

    private (float Current, float Max) _hp;
    private (float Current, float Max) _shield;

    public HpBarType hpBarType { get; private set; } = HpBarType.eRed;

    public void initHpInfo(HpBarType type, float current, float max)
    {
        _hp = (current, max);
        SetHpBarColor(type);
        ApplyBars();
    }

    /// <summary>A maximum of 0 or less keeps the one before.</summary>
    public void updateHp(float current, float max)
    {
        _hp = (current, max > 0 ? max : _hp.Max);
        ApplyBars();
    }

    /// <summary>A negative maximum keeps the one before. The bar shows while the maximum is above 0.</summary>
    public void updateHuDun(float current, float max)
    {
        _shield = (current, max >= 0 ? max : _shield.Max);
        ApplyBars();
    }

    /// <summary>Also ends a fade.</summary>
    public void SetHpBarColor(HpBarType type)
    {
        hpBarType = type;
        if (!IsLoaded)
            return;
        SetShowCanvasGroupAlpha(1);
        ApplyBarColor();
    }

    private static float Fill((float Current, float Max) value) =>
        value.Max == 0 || float.IsNaN(value.Current / value.Max) ? 0 : Math.Max(value.Current / value.Max, MinFill);

    /// <summary>Until the first values come, -1 of -1 makes a full HP bar and no shield.</summary>
    private void ClearBars() => (_hp, _shield, hpBarType) = ((-1, -1), (-1, -1), HpBarType.eRed);

    private void ApplyBarColor()
    {
        if (View is { } view && s_barSprites.TryGetValue(hpBarType, out string? name))
            view.HpFill.Sprite = Managers.Game.GetSprite(BarSprites, name) ?? view.HpFill.Sprite;
    }

    private void ApplyBars()
    {
        if (!IsLoaded || View is not { } view)
            return;
        PlateView.Place(view.HpBar.Transform, Shows(HeadTitleShowType.eHp), view.HpBarPosition);
        PlateView.Place(view.ShieldHolder, Shows(HeadTitleShowType.eHuDun) && _shield.Max > 0, view.ShieldPosition);
        view.HpBar.Value = Fill(_hp);
        view.ShieldBar.Value = Fill(_shield);
    }
}
