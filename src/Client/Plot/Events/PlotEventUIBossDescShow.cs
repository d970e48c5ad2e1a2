/*
 * Loads a card with a boss's texts and difficulty stars, and shows it in two steps timed by the
 * plot's clock. When the card has loaded, it is filled, its panel is hidden and the first effects
 * start. OnUpdate reveals the panel with the second effects once the announcement is over. The
 * event's duration runs from when it was due, not from the load, so a time shorter than the load
 * plus 1.2 seconds ends it before the panel is seen.
 */
using System.Numerics;
using Engine;

namespace Corelay.Plot;

/// <summary>The card that introduces a boss. Two effects announce it, and two more play as it appears.</summary>
public sealed class PlotEventUIBossDescShow : PlotEventTimed
{
    private const float SecondsAnnounced = 1.2f;
    private const int MaxStars = 5;
    private const float StarSpacing = 35;

    private static readonly (string Parameter, string Node)[] s_texts =
    [
        ("title", "oImgPanel/NameLeft/oTxtTitle"), ("name", "oImgPanel/NameLeft/oImgNameBg/oTxtName"),
        ("skill", "oImgPanel/oImgDescBg/oTxtAbilityValue"), ("desc", "oImgPanel/oImgDescBg/oTxtDesc"),
    ];

    private readonly List<UIEffectInstance> _effects = [];
    private SceneObject? _card;
    /// <summary>
    /// Null before the card has loaded and again after the panel is shown. A comparison with null
    /// is false, so the second step runs once.
    /// </summary>
    private float? _appearsAt;

    public override void OnFire()
    {
        base.OnFire();
        LoadUI();
    }

    public override void OnUpdate()
    {
        if (manager.GetTime() >= _appearsAt)
            PlayEffectStep2();
        if (!IsOver)
            return;
        // The effects hang on the card, so they are removed before it is destroyed.
        RemovePlayEffect();
        Destroy(_card);
        Finish();
    }

    public override void OnRelease() => RemovePlayEffect();

    public void LoadUI()
    {
        // Read now: a mistake must end the plot, which it can't from a load's callback.
        string[] texts = [.. s_texts.Select(text => event_data.GetString(text.Parameter) ?? "")];
        // The card shows at least one star: 0 becomes 1, and 9 becomes 5.
        int stars = Math.Clamp(event_data.GetInt("difficult"), 1, MaxStars);
        PlotStage.LoadPanel(manager.resCache!, "PlotBossDesc", manager.GetCanvas()!, "boss_desc", card =>
        {
            // The event may run out while the card still loads. A card that comes late is
            // destroyed here, as nothing else would hold it.
            if (IsDestroyed || card is null)
            {
                Destroy(card);
                return;
            }
            // Sets _card before the first effects play, because they take it as their parent.
            Fill(_card = card, texts, stars);
            card.FindChild("oImgPanel")?.SetActive(false);
            PlayEffectStep1();
        });
    }

    public void PlayEffectStep1()
    {
        Play(637, 639);
        _appearsAt = manager.GetTime() + SecondsAnnounced;
    }

    public void PlayEffectStep2()
    {
        Play(638, 640);
        _appearsAt = null;
        _card?.FindChild("oImgPanel")?.SetActive(true);
    }

    public void RemovePlayEffect()
    {
        foreach (UIEffectInstance effect in _effects.Where(effect => effect.effectInstance is not null))
            effect.Destroy();
        _effects.Clear();
    }

    private static void Fill(SceneObject card, string[] texts, int stars)
    {
        for (int i = 0; i < texts.Length; i++)
            Util.Get<Text>(card, s_texts[i].Node)?.Value = texts[i];
        if (card.FindChild("oImgPanel/oImgDescBg/Stars/oImgDiffStar") is not { Transform: var first } star)
            return;
        // The card's own star counts as the first. With 3 stars, two copies are made, 35 and 70 to
        // the right of it.
        for (int i = 1; i < stars; i++)
            SceneObject.Copy(star, first.Parent).Transform.LocalPosition = first.LocalPosition + new Vector3(StarSpacing * i, 0, 0);
    }

    private void Play(params ReadOnlySpan<uint> effectIds)
    {
        foreach (uint id in effectIds)
        {
            if (Managers.UIEffect.PlayEffect(id, _card?.Transform, loaded: PutOnCard) is { } effect)
                _effects.Add(effect);
        }
    }

    private void PutOnCard(UIEffectInstance effect)
    {
        effect.SetUIParent(_card?.Transform);
        effect.GetTransform()?.SceneObject.SetLayerOfTree(UiRoots.UiLayer);
    }
}
