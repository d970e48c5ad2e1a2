using System.Globalization;
using System.Numerics;
using Engine;
using Sarvil;

/// <summary>
/// A portrait: a model that stands apart from the world before a camera of its own, and is shown in a rectangle of the UI.
/// This file is about what it shows.
/// </summary>
[CustomLuaClass]
public partial class ActorShowImage : Component
{
    /// <summary>The first that the model has is played.</summary>
    private static readonly string[] s_idleClips = ["ShowIdle", "RestIdle", "Rest", "Born", "Idle"];

    private readonly DisplayedModel _shown = new() { Layer = UiRoots.UiLayer };
    private readonly PortraitPassenger _passenger = new();
    private readonly Dictionary<ShowType, int> _ornamentIds = [];

    private readonly Dictionary<ShowType, PortraitOrnament> _ornaments = new()
    {
        [ShowType.eFootPrint] = new(CommonModelType.Effect, Quaternion.Euler(90, 0, 0)),
        [ShowType.eFlyback] = new(CommonModelType.FlyBack, DisplayedModel.FacingTheViewer, new Vector3(0.9f, 1.25f, 0.3f), 0.6f),
        [ShowType.eJianQi] = new(CommonModelType.JianQi, DisplayedModel.FacingTheViewer),
    };

    /// <summary>Carries the model, with the offset, rotation and scale that the scripts give.</summary>
    private Transform? _stand;

    private Vector3 _stretch = Vector3.One;
    private float _scale = 1;
    private float _pitch;
    private float _roll;
    private bool _playsIdle = true;

    public EffectInstance? effectInstance { get => _shown.Effect; set => _shown.Effect = value; }

    /// <summary>Builds the portrait over all of the parent's rectangle. A negative body or weapon means a model of one piece.</summary>
    /// <param name="width">Of the texture, in pixels.</param>
    /// <param name="x">The model's place as seen from the camera, which is 1.7 units from the middle to the top of its view.</param>
    /// <param name="scale">0 or less means 1.</param>
    /// <param name="replaceMaterial">Shows the texture with a material that keeps glowing effects bright.</param>
    public void Init(
        int type, ushort modelId, int body, int weapon, int back, int wings, Transform? parent, int width, int height,
        float x, float y, float z, bool showBackground, float scale, bool replaceMaterial)
    {
        TakeDown();
        BuildImage(parent, replaceMaterial);
        _stand = NewChild("model", BuildCamera(width, height));
        _stand.LocalPosition = new Vector3(x, y, z);
        SetScale(scale);
        if (showBackground)
            LoadBackground();
        _shown.Choice = new ModelChoice(type, modelId, body, weapon, back, wings);
        if (!_shown.Choice.IsEmpty)
            LoadModel();
    }

    /// <summary>Shows another model of one piece, or other parts. For a player, a new model id alone is no change.</summary>
    public void ChangeShow(int type, ushort modelId, int body, int weapon, float scale)
    {
        if (Choose(type, modelId, body, weapon, back: null, scale))
            LoadModel();
    }

    public void ChangeShow(int type, ushort modelId, int body, int weapon, int back, float scale)
    {
        if (Choose(type, modelId, body, weapon, back, scale))
            LoadModel();
    }

    public void ChangeShow(
        int type, ushort modelId, int body, int weapon, int back, float scale, float x, float y, float z, bool replaceMaterial)
    {
        if (!Choose(type, modelId, body, weapon, back, scale))
            return;
        _stand!.LocalPosition = new Vector3(x, y, z);
        SetImageMaterial(replaceMaterial);
        LoadModel();
    }

    public void Rotation(float y) => _stand?.Rotation = Quaternion.Euler(_pitch, y, _roll);

    /// <summary>The angles around x and z stay when the model is turned later.</summary>
    public void Rotation(float x, float y, float z)
    {
        (_pitch, _roll) = (x, z);
        Rotation(y);
    }

    /// <summary>Stretches the model in width and height.</summary>
    public void SetModelScale(float x, float y)
    {
        _stretch = new Vector3(x, y, 1);
        SetScale(_scale);
    }

    public void SetModelRootVisible(bool show) => _stand?.SceneObject.SetActive(show);

    /// <summary>Null while it loads.</summary>
    public SceneObject? GetModelGo() => _shown.Model;

    /// <summary>Portraits play only the clips that their models have.</summary>
    public bool ShowDynamicAnimation(AnimationClip? clip) => true;

    /// <summary>The effect stays on that bone when the model changes. 0 ends it.</summary>
    public void ShowCommonEffect(uint effectId, string? boneName) => _shown.ShowEffect(effectId, boneName);

    public void CheckShowEffect() => _shown.RefreshEffect();

    public EffectInstance? PlayEffectInBone(uint effectId, string? boneName, Action<EffectInstance>? loaded) =>
        _shown.PlayEffect(effectId, boneName, loaded);

    public Transform? GetBone(string? name) => _shown.GetBone(name);

    /// <summary>The ornaments' model ids. They are shown with the next player-shaped model, or by the three operations below.</summary>
    public void InitShowTypeInfo(Dictionary<ShowType, int>? modelIds)
    {
        _ornamentIds.Clear();
        foreach ((ShowType kind, int modelId) in modelIds ?? [])
            _ornamentIds[kind] = modelId;
    }

    public void ShowFootPrint() => ShowOrnament(ShowType.eFootPrint);

    public void ShowFlyBack() => ShowOrnament(ShowType.eFlyback);

    public void ShowJianQi() => ShowOrnament(ShowType.eJianQi);

    /// <summary>
    /// Hangs the model of the row "nModelId" on the node "sPoint", playing "sAnim". Any value at "bHideShadow" hides its shadow; any at
    /// "bNoPlayAnim" keeps the portrait's own model still.
    /// </summary>
    public void SetExtraOptions(LuaTable? table)
    {
        using LuaTable? options = table;
        if (options?["nModelId"] is not { } id || IsDestroyed)
            return;
        _passenger.Point = options["sPoint"] as string ?? "";
        _passenger.Clip = options["sAnim"] as string ?? "";
        _passenger.HidesShadow |= options["bHideShadow"] is not null;
        _playsIdle &= options["bNoPlayAnim"] is null;
        _passenger.Load(Convert.ToUInt32(id, CultureInfo.InvariantCulture), _shown);
    }

    protected override void OnDestroyed() => TakeDown();

    /// <summary>False when that is what it shows already. Otherwise the old model has gone.</summary>
    private bool Choose(int type, ushort modelId, int body, int weapon, int? back, float scale)
    {
        ModelChoice old = _shown.Choice;
        ModelChoice wanted = new(type, modelId, body, weapon, back ?? old.Back, old.Wings);
        bool differs = wanted.IsOnePiece || back < 0
            ? (type, modelId) != (old.Type, old.ModelId)
            : (body, weapon, wanted.Back) != (old.Body, old.Weapon, old.Back);
        if (!differs || _stand is null)
            return false;
        ReleaseModel();
        _shown.Choice = wanted;
        SetScale(scale);
        return true;
    }

    private void SetScale(float scale)
    {
        if (scale > 0)
            _scale = scale;
        _stand?.LocalScale = _stretch * _scale;
    }

    private void LoadModel()
    {
        _shown.Load(_stand!, OnModelPlaced);
        if (_shown.Choice.IsOnePiece)
            return;
        foreach (ShowType kind in _ornaments.Keys)
            ShowOrnament(kind);
    }

    private void OnModelPlaced(SceneObject model)
    {
        if (_playsIdle)
            PlayIdle(model);
        _shown.Changes.UseDisplayShaders(model);
        _shown.RefreshEffect();
        _passenger.AttachTo(model);
    }

    private static void PlayIdle(SceneObject model)
    {
        Animation? animation = model.GetComponent<Animation>();
        if (Array.Find(s_idleClips, clip => animation?[clip] is not null) is { } idle)
            animation!.Play(idle);
        else if (!SystemDefine.usingSdk)
            Log.Error($"{model.Name}ShowIdle/RestIdle/Idle animation not found");
    }

    private void ShowOrnament(ShowType kind)
    {
        if (!_ornamentIds.TryGetValue(kind, out int modelId))
            _ornaments[kind].Clear();
        else if (modelId != 0 && _stand is not null)
            _ornaments[kind].Show(modelId, _stand);
    }

    private void ReleaseModel()
    {
        _passenger.Detach();
        _shown.Release(later: DataManager.globalDataProvider.GetGlobalInfo("bUseDestoryCache") is { BooleanValue: true });
    }

    private void TakeDown()
    {
        if (_stand is null)
            return;
        _passenger.Clear();
        ReleaseModel();
        foreach (PortraitOrnament ornament in _ornaments.Values)
            ornament.Clear();
        _stand = null;
        RemoveCamera();
    }
}
