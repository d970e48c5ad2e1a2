using System.Numerics;
using Engine;
using Sarvil;

/// <summary>A model that stands in the 3D room of a screen, where it plays clips on request and can be touched.</summary>
[CustomLuaClass]
public class UISceneModel : Component
{
    private const int DefaultLayer = 23;
    private const float BodyHeight = 2.3f;
    private const string Lighting = "_CC_LAPE", Metal = "metallic_color", Rim = "_CC_NMRB";

    private readonly DisplayedModel _shown = new() { Layer = DefaultLayer };
    private readonly Dictionary<Material, MaterialRecord> _looks = [];
    private BoxCollider? _body;
    private ScriptSlot _touched;
    private ScriptSlot _partTouched;
    private string _defaultClip = "";
    private float _pitch;
    private float _roll;
    private bool _isLoadDue;

    /// <summary>Goes down by 10 with every model that is set up; scripts space their rooms by it.</summary>
    public static int pos_y { get => Runtime.Current.Get<Slots>().Next; set => Runtime.Current.Get<Slots>().Next = value; }

    /// <summary>Runs whenever a model has been put in place.</summary>
    public Action? onModelLoadedCallBack { private get; set; }

    /// <summary>Gets this object whenever a model is ready.</summary>
    public LuaFunction? onLuaLoadedCallBack { get; set; }

    public EffectInstance? effectInstance { get => _shown.Effect; set => _shown.Effect = value; }

    /// <summary>Counts from the next model on.</summary>
    public int modelLayer { get => _shown.Layer; set => _shown.Layer = value; }

    /// <summary>A negative body or weapon means a model of one piece. It is asked for in the first frame, not in this call.</summary>
    public void Init(
        int type, ushort modelId, int body, int weapon, int back, int wings, Transform? parent, float x, float y, float z, float scale,
        string? defaultClip, LuaFunction? loaded, int layer)
    {
        Transform.SetParent(parent, keepWorldPlacement: false);
        (Transform.LocalPosition, Transform.LocalRotation) = (new Vector3(x, y, z), Quaternion.Identity);
        Transform.LocalScale = new Vector3(scale);
        pos_y -= 10;
        _shown.Choice = new ModelChoice(type, modelId, body, weapon, back, wings);
        (_defaultClip, onLuaLoadedCallBack, modelLayer, _isLoadDue) = (defaultClip ?? "", loaded, layer, !_shown.Choice.IsEmpty);
    }

    /// <summary>Loads anew, also what is shown already. The wings stay.</summary>
    public void ChangeShow(int type, ushort modelId, int body, int weapon, int back, float scale, float x, float y, float z)
    {
        _shown.Choice = new ModelChoice(type, modelId, body, weapon, back, _shown.Choice.Wings);
        SetScale(scale);
        Transform.LocalPosition = new Vector3(x, y, z);
        LoadModel();
    }

    public void Rotation(float y) => Transform.Rotation = Quaternion.Euler(_pitch, y, _roll);

    /// <summary>The angles around x and z stay when the model is turned later.</summary>
    public void Rotation(float x, float y, float z)
    {
        (_pitch, _roll) = (x, z);
        Rotation(y);
    }

    public void SetScale(float scale)
    {
        if (scale > 0)
            Transform.LocalScale = new Vector3(scale);
    }

    /// <summary>The default clip follows it. A negative speed plays it backwards from its end.</summary>
    public void PlayAnimation(string name, float speed, bool once)
    {
        if (_shown.Model is not { } model)
            return;
        if (model.GetComponent<Animation>() is not { } animation || animation[name] is not { } state)
        {
            if (!SystemDefine.usingSdk)
                Log.Error($"{model.Name}{name} not found");
            return;
        }
        (state.Speed, state.NormalizedTime, state.Enabled, state.Weight) = (speed, speed > 0 ? 0 : 1, true, 1);
        if (once)
            state.End = ClipEnd.Once;
        animation.CrossFade(name);
        animation.PlayQueued(_defaultClip);
    }

    public void SetDefaultAnimation(string? name) => _defaultClip = name ?? "";

    /// <summary>Turns the model into a black silhouette, or back. The next model has its own look.</summary>
    public void SetBRDFShader(bool black)
    {
        foreach ((Material material, MaterialRecord own) in _looks)
        {
            material.SetVector(Lighting, black ? Vector4.Zero : own.ccLAPE);
            material.SetColor(Metal, black ? Color.Black : own.metallicColor);
            material.SetVector(Rim, black ? new Vector4(own.ccNMRB.X, 1, -1, own.ccNMRB.Z) : own.ccNMRB);
        }
    }

    /// <summary>The effect stays on that bone when the model changes. 0 ends it.</summary>
    public void ShowCommonEffect(uint effectId, string? boneName) => _shown.ShowEffect(effectId, boneName);

    public void CheckShowEffect() => _shown.RefreshEffect();

    public Transform? GetBone(string? name) => _shown.GetBone(name);

    public EffectInstance? PlayEffectInBone(uint effectId, string? boneName, Action<EffectInstance>? loaded) =>
        _shown.PlayEffect(effectId, boneName, loaded);

    /// <summary>Null while it loads.</summary>
    public SceneObject? GetModelGo() => _shown.Model;

    /// <summary>Lets the present model be touched. False while it loads, and for one without a child "body".</summary>
    /// <param name="ignoreList">The names of all the UI elements that always lie over the model.</param>
    /// <param name="touchList">The parts with colliders of their own; <paramref name="partTouched"/> gets the name.</param>
    public bool SetCollider(
        Camera? camera, List<string>? ignoreList, List<string>? touchList, LuaFunction? touched, LuaFunction? partTouched)
    {
        _touched.Set(touched);
        _partTouched.Set(partTouched);
        if (_body is null)
            return false;
        UISceneMouseComponent receiver = Borrow<UISceneMouseComponent>(_body.SceneObject);
        receiver.Init(camera, ignoreList, touchList);
        receiver.OnMouseDownHandle = () => _touched.Call();
        receiver.OnMouseDownSubHandle = part => _partTouched.Call(part);
        return true;
    }

    protected override void OnFirstFrame()
    {
        if (_isLoadDue)
            LoadModel();
    }

    protected override void OnDestroyed() => _shown.Release();

    protected override void ForgetListeners()
    {
        _touched.Clear();
        _partTouched.Clear();
        onLuaLoadedCallBack?.Dispose();
        (onModelLoadedCallBack, onLuaLoadedCallBack) = (null, null);
    }

    private void LoadModel()
    {
        _isLoadDue = false;
        _shown.Load(Transform, OnModelPlaced);
    }

    private void OnModelPlaced(SceneObject model)
    {
        foreach (TrailRenderer trail in model.GetComponentsInChildren<TrailRenderer>(inactiveToo: true))
            trail.Clear();
        RememberClips(model);
        if (_defaultClip.Length > 0)
            PlayAnimation(_defaultClip, 1, once: false);
        if (model.FindChild("body") is { } body)
            FitCollider(body);
        RememberLooks(model);
        _shown.RefreshEffect();

        // Either may ask for another model, so they come last.
        onModelLoadedCallBack?.Invoke();
        if (_shown.Model == model && !IsDestroyed)
            onLuaLoadedCallBack?.call(SceneObject);
    }

    private void RememberClips(SceneObject model)
    {
        if (model.GetComponent<Animation>() is not { } animation)
            return;
        foreach (AnimationState state in animation.Clips.Select(clip => animation[clip.Name]).OfType<AnimationState>())
        {
            (float speed, ClipEnd end) = (state.Speed, state.End);
            _shown.Changes.OnUndo(() => (state.Speed, state.End) = (speed, end));
        }
        _shown.Changes.OnUndo(() => animation.Stop());
    }

    private void RememberLooks(SceneObject model)
    {
        Renderer[] renderers = model.GetComponentsInChildren<Renderer>(inactiveToo: true);
        foreach (Material copy in _shown.Changes.CopyMaterials(renderers, static _ => true))
        {
            if (!copy.HasProperty(Lighting) || !copy.HasProperty(Metal) || !copy.HasProperty(Rim))
                continue;
            _looks[copy] = new() { ccLAPE = copy.GetVector(Lighting), metallicColor = copy.GetColor(Metal), ccNMRB = copy.GetVector(Rim) };
        }
        _shown.Changes.OnUndo(_looks.Clear);
    }

    /// <summary>The box stands upright, whether the body was modelled with z or with y pointing up.</summary>
    private void FitCollider(SceneObject body)
    {
        BoxCollider box = _body = Borrow<BoxCollider>(body);
        (Vector3 size, Vector3 center) = (box.Size, box.Center);
        bool isYUp = Vector3.Transform(Vector3.UnitY, body.Transform.LocalRotation).Y > 0.7f;
        box.Size = isYUp ? new Vector3(1, BodyHeight, 1) : new Vector3(1, 1, BodyHeight);
        if (isYUp && center == Vector3.Zero)
            box.Center = new Vector3(0, (BodyHeight / 2) - body.Transform.LocalPosition.Y, 0);
        _shown.Changes.OnUndo(() => (box.Size, box.Center, _body) = (size, center, null));
    }

    /// <summary>A component that is added here goes before the model does.</summary>
    private T Borrow<T>(SceneObject node) where T : Component, new()
    {
        if (node.GetComponent<T>() is { } own)
            return own;
        T added = node.AddComponent<T>();
        _shown.Changes.OnUndo(() => Destroy(added));
        return added;
    }

    private sealed class Slots
    {
        public int Next;
    }
}
