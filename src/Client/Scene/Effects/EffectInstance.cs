using System.Diagnostics.CodeAnalysis;
using System.Numerics;
using Engine;
using Sarvil;

/// <summary>
/// One playing copy of an effect, and the handle by which its holder places, scales, fades and ends it.
/// Forget the handle after <see cref="Destory"/>: a later play gets the same one.
/// </summary>
[CustomLuaClass]
public class EffectInstance
{
    /// <summary>Null until the asset has loaded.</summary>
    public SceneObject? obj;

    public ParticleSystem? particle_system;
    public List<ParticleSystem> particle_system_all = [];
    public string particle_system_path = "";

    /// <summary>The node that the effect follows.</summary>
    public Transform? parent;

    public bool attach_positon;
    public bool attach_rotation;

    /// <summary>Somebody holds it: it outlives its particles and is never taken over by another play.</summary>
    public bool IsUnmanaged;

    public float speed = 1;
    public LoadState state = LoadState.Loading;

    /// <summary>Where in the world it starts, unless zero.</summary>
    public Vector3 initPos;

    public Transform? EffectMgrRoot;
    public Transform? EffectTarget;
    public Vector3 EffectOffset;
    public Vector3 EffectDir;
    public CommonEffectData? EffectData;

    /// <summary>Runs once, when the object exists; never when the asset fails to load.</summary>
    public Action<EffectInstance>? OnLoadCallBack;

    // For these three, 0 means "not set".
    public float endTime;
    public float scale;
    public float alpha;

    public bool bScaleChangeModel = true;
    public Effect? effect;

    private EffectLook? _look;
    private bool _isFaded;

    // The object dies with a panel that it was put under.
    [MemberNotNullWhen(true, nameof(obj))]
    private bool HasObject => obj.IsAlive();

    [MemberNotNullWhen(true, nameof(obj), nameof(particle_system))]
    private bool HasParticles => HasObject && particle_system.IsAlive();

    /// <summary>It loops and nobody holds it. A server can ask for that with any effect, and for any time.</summary>
    internal bool IsUnheldLoop => !IsUnmanaged && HasParticles && particle_system.Loop;

    /// <summary>The figure or the screen of its node is hidden, and with it a loop that nobody holds. It comes back with them.</summary>
    private bool IsHiddenLoop => IsUnheldLoop && !obj!.IsActive && parent is { IsDestroyed: false, SceneObject.IsActive: true };

    private ParticleSystem[] Systems => _look?.Systems ?? [];

    /// <summary>Makes the object if the template is there, places it and tells whoever waits for it.</summary>
    public void InitEffectObject(Effect effect)
    {
        if (state == LoadState.Destoryed)
            return;
        this.effect = effect;
        state = effect.loadState;
        if (state == LoadState.LoadError)
        {
            OnLoadCallBack = null;
            return;
        }
        if (!HasObject && effect.baseobj.IsAlive())
            CopyTemplate(effect.baseobj, effect.particle_system_path);
        (attach_positon, attach_rotation) = (EffectData?.AttachPositon ?? false, EffectData?.AttachRotation ?? false);
        if (!HasObject)
            return;
        foreach (TrailRenderer trail in _look?.Trails ?? [])
            trail.Clear();
        ChangeParentPos();
        RunLoadCallback();
    }

    /// <summary>Starts playing, with everything that was set while the asset loaded.</summary>
    public void __Setup()
    {
        if (state == LoadState.Destoryed || !HasObject)
            return;
        if (initPos != Vector3.Zero)
            obj.Transform.Position = initPos;
        obj.SetActive(true);
        if (scale != 0)
            obj.Transform.LocalScale = new Vector3(scale);
        if (!HasParticles)
            return;
        if (!_isFaded)
            SetAlpha(alpha);
        foreach (ParticleSystem system in Systems)
        {
            if (speed != 1)
                system.SimulationSpeed = speed;
            system.ScalesWithHierarchy |= scale != 0 && bScaleChangeModel;
        }
        particle_system.Play();
        ApplyEndTime();
    }

    /// <summary>An effect that doesn't loop ends by itself and needs no end time.</summary>
    public void ApplyEndTime()
    {
        if (HasParticles && !particle_system.Loop)
            endTime = 0;
    }

    /// <summary>Stops and parks it. The manager takes it back into the pool late in the frame.</summary>
    public void __Discard()
    {
        if (state == LoadState.Destoryed)
            return;
        state = LoadState.Destoryed;
        if (HasObject)
        {
            obj.SetActive(false);
            if (obj.Transform.Parent != EffectMgrRoot)
                obj.Transform.SetParent(EffectMgrRoot, keepWorldPlacement: false);
            _look?.Restore();
        }
        EffectMgrRoot = EffectTarget = parent = null;
        EffectData = null;
        OnLoadCallBack = null;
        IsUnmanaged = _isFaded = false;
        endTime = scale = alpha = 0;
        bScaleChangeModel = true;
    }

    /// <summary>The holder is done with it. Scripts call this member by exactly this name.</summary>
    public void Destory() => __Discard();

    public bool __IsValid() => IsPlaying() || (state == LoadState.OK && (IsUnmanaged || IsHiddenLoop));

    /// <summary>Loading counts as playing.</summary>
    public bool IsPlaying() => state == LoadState.Loading || (state == LoadState.OK && HasParticles && particle_system.IsAlive);

    /// <summary>Keeps the asset for the whole run, and prepares a UI effect for the screens.</summary>
    public void PreLoad(bool noClip)
    {
        effect?.IsPreLoad = true;
        if (!HasObject || EffectData is not { uiEffect: true })
            return;
        obj.Transform.MakeRect();
        if (!noClip && obj.GetComponent<UIParticle>() == null)
            obj.AddComponent<UIParticle>();
    }

    public List<ParticleSystem> GetParticleSystemAll() => particle_system_all;

    /// <summary>Scales the whole effect: its models, its particles and their ways.</summary>
    public void SetScale(float f)
    {
        scale = f;
        if (!HasParticles)
            return;
        foreach (ParticleSystem system in Systems)
            system.ScalesWithHierarchy = true;
        obj.Transform.LocalScale = new Vector3(f);
    }

    /// <summary>Scales the object and the node of each particle system.</summary>
    public void SetKeepModelScale(float f)
    {
        if (!HasParticles)
            return;
        SetRootScale(f);
        foreach (ParticleSystem system in Systems)
            system.Transform.LocalScale = new Vector3(f);
    }

    /// <summary>Scales the object alone.</summary>
    public void SetRootScale(float f)
    {
        (bScaleChangeModel, scale) = (false, f);
        obj?.Transform.LocalScale = new Vector3(f);
    }

    /// <summary>Multiplies the opacity of new particles, for the rest of this play.</summary>
    public void SetAlpha(float a)
    {
        alpha = a;
        if (!HasParticles || a == 0)
            return;
        _isFaded = true;
        foreach (ParticleSystem system in Systems)
            system.StartColor = system.StartColor with { A = system.StartColor.A * a };
    }

    /// <summary>Ends a looping effect after so many seconds.</summary>
    public void SetEndTime(float t)
    {
        if (!HasParticles || particle_system.Loop)
            endTime = (float)Runtime.Current.Clock.Time + t;
    }

    /// <summary>Discards the effect when its end time has passed.</summary>
    public bool IsPassEndTime(float now)
    {
        if (endTime == 0 || now <= endTime)
            return false;
        __Discard();
        return true;
    }

    public void SetVisible(bool visible) => obj?.SetActive(visible);

    public void SetSortOrder(int order) => SetSortOrders(order, step: 0);

    /// <summary>Each renderer draws over the one before it, beginning with that order.</summary>
    public void SetIncrSortOrder(int order) => SetSortOrders(order, step: 1);

    public void SetOffset(Vector3 v) => obj?.Transform.LocalPosition += v;

    public void SetPosition(Vector3 p) => obj?.Transform.Position = p;

    public Vector3 GetPosition() => obj?.Transform.Position ?? Vector3.Zero;

    /// <summary>Moves along the effect's own axes.</summary>
    public void Translate(Vector3 v) => obj?.Transform.Translate(v);

    /// <summary>Places the object at its target, or at its offset when it has none.</summary>
    public void ChangeParentPos()
    {
        if (!HasObject)
            return;
        Transform node = obj.Transform;
        if (EffectTarget is { } target)
        {
            node.LocalPosition = target.Position + EffectOffset;
            node.LocalRotation =
                EffectDir == Vector3.Zero ? target.Rotation : Quaternion.LookRotation(target.TransformDirection(EffectDir));
            node.LocalScale = target.Scale;
            parent = target;
        }
        else
        {
            node.LocalPosition = EffectOffset;
            node.Forward = EffectDir;
        }
    }

    /// <summary>Puts the object under a UI node; it stays where it is.</summary>
    public void SetUIParent(Transform? node) => obj?.Transform.SetParent(node);

    /// <summary>Shows, hides and moves along with the node that it follows.</summary>
    internal void FollowParent()
    {
        if (!HasObject || !parent.IsAlive())
            return;
        obj.SetActive(parent.SceneObject.IsActiveInHierarchy);
        // Under a UI node it moves with that node already.
        if (obj.Transform.Parent != EffectMgrRoot)
            return;
        if (attach_positon)
            obj.Transform.LocalPosition = parent.Position + EffectOffset;
        if (attach_rotation)
            obj.Transform.LocalRotation = parent.Rotation;
    }

    private void CopyTemplate(SceneObject template, string mainSystemPath)
    {
        obj = SceneObject.Copy(template, EffectMgrRoot);
        particle_system_path = mainSystemPath;
        particle_system = (mainSystemPath.Length == 0 ? obj : obj.FindChild(mainSystemPath))?.GetComponent<ParticleSystem>();
        _look = new EffectLook(obj, particle_system);
        particle_system_all = [.. _look.Systems];
    }

    private void RunLoadCallback()
    {
        Action<EffectInstance>? loaded = OnLoadCallBack;
        OnLoadCallBack = null;
        try
        {
            loaded?.Invoke(this);
        }
        catch (Exception e)
        {
            Log.Exception(e, $"Effect {effect?.name}");
        }
    }

    private void SetSortOrders(int first, int step)
    {
        Renderer[] renderers = _look?.Renderers ?? [];
        for (int i = 0; i < renderers.Length; i++)
            renderers[i].SortingOrder = first + (i * step);
    }
}
