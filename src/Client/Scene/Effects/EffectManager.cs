using System.Diagnostics.CodeAnalysis;
using System.Numerics;
using Corelay.Game.ResourceLoader;
using Engine;

namespace Corelay.Scene;

/// <summary>
/// Plays the particle effects of the world and the UI out of a pool for each asset. A managed play belongs to the manager and
/// ends with its particles; an unmanaged one belongs to the caller until he calls <see cref="EffectInstance.Destory"/>.
/// </summary>
public sealed partial class EffectManager : Manager
{
    /// <summary>With so many live instances of one asset, a play takes over the oldest if that is managed.</summary>
    public const int MaxInstanceSize = 10;

    /// <summary>With so many, a play is refused.</summary>
    public const int MaxAllocSize = 20;

    /// <summary>Seconds for which an asset stays loaded after its last instance has ended.</summary>
    public const float RecoveryTime = 20;

    private readonly Dictionary<(string Archive, string Name), Effect> _pool = [];
    private readonly ResHelper _archives = ResHelper.Get();
    private Transform _root = null!;

    /// <summary>Idle instances that are kept of one asset.</summary>
    public int MaxCacheSize { get; private set; } = 10;

    /// <summary>Live effects, as the last late frame counted them.</summary>
    public int nUseTotolEffect { get; private set; }

    /// <summary>The cap for plays that can be done without. The quality level sets it.</summary>
    public int nMaxUseTotolEffect { get; set; } = 1000;

    public void Init()
    {
        MaxCacheSize = GlobalValues.Integer("nAndroidMaxEffectCount", MaxCacheSize);
        Util.AddClearMemoryAction(ClearMemory);
    }

    /// <summary>Plays the effect of an id, like the other form. With the use count checked, nothing plays beyond the cap.</summary>
    public EffectInstance? PlayEffect(
        uint effectId, Transform? parent = null, bool unmanaged = false, Vector3 offset = default, Action<EffectInstance>? loaded = null,
        float speed = 1, Vector3 direction = default, QualityLevels quality = QualityLevels.None, bool ignoreQuality = false,
        Vector3 position = default, bool checkUseCount = false)
    {
        if ((checkUseCount && nUseTotolEffect >= nMaxUseTotolEffect)
            || DataManager.effectDataProvider.GetEffectInfo(effectId) is not { } data)
            return null;
        return PlayEffect(data, parent, unmanaged, offset, loaded, speed, direction, quality, ignoreQuality, position);
    }

    /// <summary>Plays an effect at a node, or without one at the offset as a point in the world.</summary>
    /// <returns>The handle of an unmanaged play. Null for a managed one, also when it plays, and for one that is refused.</returns>
    public EffectInstance? PlayEffect(
        CommonEffectData data, Transform? parent = null, bool unmanaged = false, Vector3 offset = default,
        Action<EffectInstance>? loaded = null, float speed = 1, Vector3 direction = default, QualityLevels quality = QualityLevels.None,
        bool ignoreQuality = false, Vector3 position = default)
    {
        if (data.AttachBone.Length > 0 && parent != null)
            parent = parent.Find(data.AttachBone) ?? parent;
        if (!TryGetEffect(data, quality, ignoreQuality, out Effect? effect))
            effect = LoadEffect(data, quality, ignoreQuality);
        EffectInstance? instance = CreateInstance(effect, data, parent, offset, unmanaged, loaded, speed, direction, position);
        return unmanaged ? instance : null;
    }

    /// <summary>Fetches an effect's archive ahead of its first use.</summary>
    public void PreLoad(uint effectId)
    {
        if (DataManager.effectDataProvider.GetEffectInfo(effectId) is { } data)
            ResourceLoaderManager.PreloadResource(data.AssetBundleName);
    }

    /// <summary>World effects have an asset for each quality level; <see cref="QualityLevels.None"/> asks for the present one.</summary>
    public string getEffectName(CommonEffectData data, QualityLevels quality, bool ignoreQuality)
    {
        if (ignoreQuality || data.uiEffect)
            return data.AssetName;
        return (quality == QualityLevels.None ? QualityManager.level : quality) switch
        {
            QualityLevels.Low => data.AssetName_L,
            QualityLevels.Medium => data.AssetName_M,
            _ => data.AssetName_H,
        };
    }

    public bool TryGetEffect(CommonEffectData data, QualityLevels quality, bool ignoreQuality, [NotNullWhen(true)] out Effect? effect) =>
        _pool.TryGetValue((data.AssetBundleName, getEffectName(data, quality, ignoreQuality)), out effect);

    /// <summary>A new pool for the asset. Instances can be taken at once; they start when it has loaded.</summary>
    public Effect LoadEffect(CommonEffectData data, QualityLevels quality, bool ignoreQuality)
    {
        var effect = new Effect(data.AssetBundleName, getEffectName(data, quality, ignoreQuality));
        _pool[(effect.path, effect.name)] = effect;
        _archives.Load<SceneObject>(effect.path, effect.name, asset => OnLoaded(effect, asset));
        return effect;
    }

    /// <summary>Null when the asset has too many live instances.</summary>
    public EffectInstance? CreateInstance(
        Effect effect, CommonEffectData data, Transform? parent, Vector3 offset, bool unmanaged, Action<EffectInstance>? loaded,
        float speed, Vector3 direction, Vector3 position)
    {
        if (TakeInstance(effect, data.uiEffect) is not { } instance)
            return null;
        (instance.EffectMgrRoot, instance.EffectTarget, instance.EffectData) = (_root, parent, data);
        (instance.EffectOffset, instance.EffectDir, instance.initPos) = (offset, direction, position);
        (instance.IsUnmanaged, instance.OnLoadCallBack, instance.speed, instance.state) = (unmanaged, loaded, speed, LoadState.Loading);
        // Before the load callback runs: that may clear the memory, which unloads every pool without a live instance.
        effect.used.Add(instance);
        instance.InitEffectObject(effect);
        instance.__Setup();
        return instance;
    }

    /// <summary>Moves what flies or follows, takes ended instances back and unloads what nobody has played for a while.</summary>
    /// <param name="onlyCheck">Moves nothing, and unloads without the wait.</param>
    public void UpdateEffectInfo(bool onlyCheck)
    {
        double now = Runtime.Current.Clock.Time;
        UpdateFlights(now, onlyCheck);
        int live = _straightFlights.Count;
        foreach (Effect effect in _pool.Values)
        {
            if (effect.used.Count > 0)
            {
                Recycle(effect, now, onlyCheck);
                live += effect.used.Count;
            }
            else if (effect.IsPreLoad || (now <= effect.RecoveryTime && !onlyCheck))
            {
                effect.TrimIdle(MaxCacheSize);
            }
            else
            {
                _pool.Remove((effect.path, effect.name));
                Unload(effect);
            }
        }
        nUseTotolEffect = live;
    }

    public void ClearMemory() => UpdateEffectInfo(onlyCheck: true);

    protected override void OnCreated()
    {
        _root = new SceneObject("Effects Parent").Transform;
        _root.SceneObject.KeepAcrossLevels();
    }

    protected override void OnLateFrame() => UpdateEffectInfo(onlyCheck: false);

    private static EffectInstance? TakeInstance(Effect effect, bool isUncapped)
    {
        if (effect.free.Count > 0)
            return TakeFirst(effect.free);
        if (isUncapped || effect.used.Count < MaxInstanceSize)
            return new EffectInstance();
        if (effect.used[0].IsUnmanaged)
            return effect.used.Count < MaxAllocSize ? new EffectInstance() : null;
        EffectInstance oldest = TakeFirst(effect.used);
        oldest.__Discard();
        return oldest;

        static EffectInstance TakeFirst(List<EffectInstance> instances)
        {
            EffectInstance first = instances[0];
            instances.RemoveAt(0);
            return first;
        }
    }

    private static void Recycle(Effect effect, double now, bool onlyCheck)
    {
        for (int i = 0; i < effect.used.Count; i++)
        {
            EffectInstance instance = effect.used[i];
            bool isOrphan = instance is { EffectTarget.IsDestroyed: true, IsUnheldLoop: true, endTime: 0 };
            if (!isOrphan && !instance.IsPassEndTime((float)now) && instance.__IsValid())
            {
                if (!onlyCheck)
                    instance.FollowParent();
                continue;
            }
            effect.used.RemoveAt(i--);
            effect.RecoveryTime = now + RecoveryTime;
            instance.__Discard();
            if (instance.obj.IsAlive())
                effect.free.Add(instance);
        }
    }

    /// <summary>False when the pool was dropped meanwhile: the archive is not wanted any more.</summary>
    private bool OnLoaded(Effect effect, SceneObject? asset)
    {
        if (asset == null)
        {
            Log.Error($"Load EffectError {effect.path}, {effect.name}");
            effect.loadState = LoadState.LoadError;
        }
        else if (_pool.TryGetValue((effect.path, effect.name), out Effect? wanted) && wanted == effect)
        {
            effect.TakeTemplate(asset, _root);
        }
        else
        {
            return false;
        }

        // A callback may play this effect again, and so start one of the waiting instances itself.
        foreach (EffectInstance instance in effect.used.ToArray())
        {
            if (instance.state != LoadState.Loading)
                continue;
            instance.InitEffectObject(effect);
            instance.__Setup();
        }
        return true;
    }

    private void Unload(Effect effect)
    {
        effect.TrimIdle(kept: 0);
        if (effect.baseobj == null)
            return;
        Destroy(effect.baseobj);
        _archives.UnloadPrefab(effect.path, isThorough: true);
    }
}
