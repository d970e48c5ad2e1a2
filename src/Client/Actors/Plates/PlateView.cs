/*
 * Builds one plate from its template and gives the controller handles to the parts. The
 * constructor looks the parts up, notes the template's bar positions and gradient, and only then
 * moves the image, label and effect groups to shared layers. After that MoveTo, SetAlpha and
 * Destroy must reach each group separately. Place works within a group, so a part is seen only
 * while its group is on-screen too.
 */
using System.Numerics;
using Engine;

namespace Corelay.Actors;

/// <summary>The UI objects of one name plate.</summary>
/// <remarks>
/// Its images, texts and effects leave the plate's root for three layers that all plates share, so that any number of plates is drawn
/// in one call for each layer. Parts are hidden by moving them away: switching a text off and on would build its mesh again.
/// </remarks>
internal sealed class PlateView
{
    private readonly LayerPiece _root;
    private readonly LayerPiece _images;
    private readonly LayerPiece _labels;
    private readonly LayerPiece _effects;

    /// <summary>
    /// Runs inside OverheadTemplate.Build, which answers a missing part's InvalidDataException by
    /// destroying the root and returning null. The lookups come before the split because their
    /// paths start at the root, and until then that one destroy takes the groups too.
    /// </summary>
    private PlateView(OverheadTemplate template)
    {
        Root = template.Root;
        Images = template.Find<CanvasGroup>("Images");
        Labels = template.Find<CanvasGroup>("Labels");
        Effects = template.Find<CanvasGroup>("Effects");

        HpBar = template.Find<Slider>("Images/HpBar");
        HpFill = template.Find<Image>("Images/HpBar/Fill Area/Fill");
        ShieldHolder = template.Find<Transform>("Images/oHuDunBarGo");
        ShieldBar = template.Find<Slider>("Images/oHuDunBarGo/oHuDunBar");
        CastBar = template.Find<Slider>("Images/oCastProgress");
        AngerIcon = template.Find<Transform>("Images/oImgAnger").SceneObject;
        RankIcon = template.Find<Image>("Images/oTouxianImg");
        StatusImage = template.Find<Image>("Images/oOtherImg");

        Name = template.Find<Text>("Labels/LblName");
        Union = template.Find<Text>("Labels/UnionName");
        Celebrity = template.Find<Text>("Labels/txtCelebrityName");
        Anger = template.Find<Text>("Labels/oTextAnger");
        TitleEffect = template.Find<Transform>("Effects/oTitleEffectGrp");

        Gradient = Celebrity.GetComponent<UIGradient>();
        // ApplyNames puts these colours back when it has no usable top colour, so they are read
        // before any SetNewColor.
        DefaultGradient = Gradient == null ? default : (Gradient.topColor, Gradient.bottomColor);
        // Read while the bars still stand where the template put them: hiding a bar moves it away,
        // and showing it needs this position again.
        HpBarPosition = HpBar.Transform.AnchoredPosition;
        ShieldPosition = ShieldHolder.AnchoredPosition;
        Union.Overflow = true;
        // Only position hides the shield, so its holder has to stay active.
        ShieldHolder.SceneObject.SetActive(true);
        CastBar.Transform.SetInvalidPos();
        // These are switched by their active flag instead, which LayOutRankIcon reads to decide
        // whether the name makes room.
        ReadOnlySpan<SceneObject> decorations = [RankIcon.SceneObject, StatusImage.SceneObject, AngerIcon, Anger.SceneObject];
        foreach (SceneObject decoration in decorations)
            decoration.SetActive(false);

        _root = new LayerPiece(Root.Transform);
        _images = MoveToLayer(Images, UiRoots.Instance.HeadTitleImages);
        _labels = MoveToLayer(Labels, UiRoots.Instance.HeadTitleTexts);
        _effects = MoveToLayer(Effects, UiRoots.Instance.HeadTitleEffects);
    }

    /// <summary>Holds only what the actor hangs on the plate.</summary>
    public SceneObject Root { get; }

    public CanvasGroup Images { get; }

    public CanvasGroup Labels { get; }

    public CanvasGroup Effects { get; }

    public Slider HpBar { get; }

    public Image HpFill { get; }

    public Vector2 HpBarPosition { get; }

    public Transform ShieldHolder { get; }

    public Slider ShieldBar { get; }

    public Vector2 ShieldPosition { get; }

    public Slider CastBar { get; }

    public SceneObject AngerIcon { get; }

    public Image RankIcon { get; }

    public Image StatusImage { get; }

    public Text Name { get; }

    public Text Union { get; }

    public Text Celebrity { get; }

    public UIGradient? Gradient { get; }

    public (Color32 Top, Color32 Bottom) DefaultGradient { get; }

    public Text Anger { get; }

    public Transform TitleEffect { get; }

    public static PlateView? Build() =>
        OverheadTemplate.Build("HeadTitleComp", UiRoots.Instance.HeadTitle, template => new PlateView(template));

    public static void Place(Transform part, bool isShown, Vector2 position)
    {
        if (isShown)
            part.AnchoredPosition = position;
        else
            part.SetInvalidPos();
    }

    /// <summary>Null takes the whole plate off the screen.</summary>
    public void MoveTo(Vector2? anchor, bool showsBars, bool showsNames)
    {
        // The root takes the anchor whatever is shown. With only eCustom1 set, both flags are
        // false: the three groups go off-screen while what hangs on the root stays in place.
        _root.MoveTo(anchor);
        _images.MoveTo(showsBars ? anchor : null);
        _labels.MoveTo(showsNames ? anchor : null);
        _effects.MoveTo(showsNames ? anchor : null);
    }

    public void SetAlpha(float alpha) => Images.Alpha = Labels.Alpha = Effects.Alpha = alpha;

    public void Destroy()
    {
        // The groups are no longer children of the root, so destroying it alone would leave them
        // in their layers.
        foreach (SceneObject part in (ReadOnlySpan<SceneObject>)[Root, Images.SceneObject, Labels.SceneObject, Effects.SceneObject])
            EngineObject.Destroy(part);
    }

    private static LayerPiece MoveToLayer(CanvasGroup group, Transform? layer)
    {
        OverheadTemplate.Attach(group.Transform, layer);
        group.SceneObject.AddComponent<OffScreenCulling>();
        return new LayerPiece(group.Transform);
    }
}
