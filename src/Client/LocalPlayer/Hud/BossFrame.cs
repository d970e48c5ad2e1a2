/*
 * Shows a boss's health as stacked bars that drain with a short animation. Begin sets up a boss,
 * and each SetHp then either shows the value at once or starts a drain from what is on the screen.
 * BossLayers does the arithmetic; the shown layers and health kept here follow the animation, so
 * that a new hit can take over from an unfinished drain. When the last health has gone from the
 * screen, the callback given to the constructor is called.
 */
using Engine;

namespace Corelay.LocalPlay;

/// <summary>The target frame of a boss: layers of health that drain one after the other, their count, and his anger.</summary>
internal sealed class BossFrame : IDisposable
{
    private const string Atlas = "UI/Textures/Bosshpbar";
    private const float SecondsWithinLayer = 0.3f;
    private const float SecondsPerLayer = 0.05f;

    private readonly Action _drained;
    private readonly Slider _bar;
    private readonly Image _fill;
    private readonly Image _beneath;
    private readonly Text _name;
    private readonly Text _hpText;
    private readonly Text _anger;
    private readonly NumText _counter = NumTextPool.Get();
    private TweenSequence? _drain;
    /// <summary>
    /// Never 0, since LayerSize divides by it; Begin keeps it at 1 or more.
    /// </summary>
    private uint _layers = 1;
    /// <summary>
    /// The last values asked for, not those on the screen. Repeating them mustn't restart a running
    /// drain.
    /// </summary>
    private (long Hp, long Max)? _goal;

    // What is on the screen; during a drain it lags behind the boss.
    private int _shownLayers;
    private long _shownHp;

    /// <param name="drained">Called when the last of his health is gone from the screen.</param>
    public BossFrame(SceneObject group, Action drained)
    {
        (Group, _drained, _bar) = (group, drained, group.Bar("bossSlider"));
        (_fill, _beneath) = (group.Part<Image>("bossSlider/Fill Area/Fillhp"), group.Part<Image>("bossSlider/Hpback"));
        (_name, _hpText) = (group.Part<Text>("oTextBossName"), group.Part<Text>("oBossHpValue"));
        _anger = group.Part<Text>("oPanelAnger/oTextAnger");
        _counter.init(NumTextType.eBlood, group.Part("oNumGrp").Transform, 16, 1);
    }

    public SceneObject Group { get; }

    /// <summary>The next health that comes is shown at once.</summary>
    public void Begin(string name, int level, long layers, bool hidesHp, long anger)
    {
        (_layers, _shownHp, _shownLayers, _goal) = ((uint)Math.Max(1, layers), 0, 0, null);
        _name.Value = level != 0 ? Language.Fill(HudText.Get(8, 4), name, level) : name;
        _hpText.SceneObject.SetActive(!hidesHp);
        // The anger's text sits in a panel of its own, which is hidden as a whole at zero.
        _anger.Transform.Parent!.SceneObject.SetActive(anger != 0);
        _anger.Value = $"{anger}";
    }

    public void SetHp(long hp, long maxHp)
    {
        if (_goal == (hp, maxHp))
            return;
        _goal = (hp, maxHp);
        // Without a maximum no layers can be formed: the bar is empty, and the death callback
        // isn't called.
        if (maxHp <= 0)
        {
            (_bar.Value, _hpText.Value) = (0, HudText.Fraction(hp, maxHp));
            return;
        }
        // For 1005 health in 10 layers a layer holds 101, so a fresh boss has 9 full ones and 96
        // in the top one. With 100 the rest of 5 would need an eleventh.
        long layerHp = BossLayers.LayerSize(maxHp, _layers);
        if (layerHp <= 0)
            layerHp = Math.Max(1, GlobalValues.Integer("nPerHpDefValue"));
        // The smaller of the two matters for a single layer: with a maximum of 500 LayerSize gives
        // 501, and a fresh boss would not quite fill the bar.
        var layers = BossLayers.Of(hp, Math.Min(maxHp, layerHp), _layers);

        // The old drain has to end first, as two would write to the same bar. The shown values
        // stay where it got to.
        Stop();
        // Drains only when health falls and something is already shown. Healing and the first
        // value after Begin, which sets the shown layers to 0, jump straight to the new state.
        if (hp <= _shownHp && layers.Count <= _shownLayers && _shownLayers > 0)
        {
            Drain(layers, hp, maxHp);
        }
        else if (hp <= 0)
        {
            // The boss was dead before any layer was shown, so there is nothing to drain and the
            // callback comes at once.
            _drained();
        }
        else
        {
            ShowLayers(layers.Count);
            ShowHp(hp, maxHp);
            _bar.Value = HudText.BarShare(layers.TopHp, layers.LayerHp);
        }
    }

    /// <summary>Leaves the bars where the drain has got to.</summary>
    public void Stop() => _drain?.Kill();

    public void Dispose()
    {
        // A drain left running would go on writing to the bar and could still call back.
        Stop();
        _counter.onDestory();
    }

    private void Drain(BossLayers goal, long hp, long maxHp)
    {
        _drain = new TweenSequence();
        // From 5 layers to 3 the bar empties twice, at 0.05 seconds each, and then moves to the
        // new top share in another 0.05. Within one layer the single move takes 0.3.
        for (int layer = _shownLayers; layer > goal.Count; layer--)
            _drain.Append(Tween.Value(_bar, 0, SecondsPerLayer)).AppendCall(OpenNextLayer);
        _drain.Append(Tween.Value(_bar, goal.TopShare, goal.Count == _shownLayers ? SecondsWithinLayer : SecondsPerLayer));
        // The number takes as long as the whole sequence, 0.15 seconds in that case, so it must be
        // joined after the bar's steps have been appended.
        _drain.Join(Tween.Number(() => _shownHp, value => ShowHp(value, maxHp), hp, _drain.Seconds));
        if (hp <= 0)
            _drain.Completed = _drained;
    }

    private void OpenNextLayer()
    {
        // Counts down from the layers shown when the step runs. The next layer starts full; after
        // the last the bar stays empty.
        ShowLayers(_shownLayers - 1);
        _bar.Value = _shownLayers > 0 ? 1 : 0;
    }

    private void ShowLayers(int count)
    {
        _shownLayers = count;
        _counter.setNumber(count);
        _beneath.SceneObject.SetActive(count > 1);
        // Each layer has the colour that was seen beneath the one before: at 5 layers the top has
        // colour 1 and the one beneath colour 4.
        _fill.Sprite = Managers.Game.GetSprite(Atlas, $"bosshp{BossLayers.ColourOf(count)}");
        _beneath.Sprite = Managers.Game.GetSprite(Atlas, $"bosshp{BossLayers.ColourOf(count - 1)}");
    }

    /// <summary>
    /// Text and shown health change together, so an interrupted drain continues from the number
    /// that can be read.
    /// </summary>
    private void ShowHp(long hp, long maxHp) => (_shownHp, _hpText.Value) = (hp, HudText.Fraction(hp, maxHp));
}
