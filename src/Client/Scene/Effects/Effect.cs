using Engine;

namespace Corelay.Scene;

public enum LoadState
{
    OK = 0,
    Loading = 1,
    LoadError = 2,
    Destoryed = 3,
}

/// <summary>One effect asset with the pool of its instances. While it has a template it holds the asset's archive.</summary>
public sealed class Effect(string path, string name)
{
    public readonly string path = path;
    public readonly string name = name;

    /// <summary>Idle instances: reused from the front, trimmed from the back.</summary>
    public readonly List<EffectInstance> free = [];

    /// <summary>Live instances, the oldest first.</summary>
    public readonly List<EffectInstance> used = [];

    /// <summary>The inactive template that instances are copied from.</summary>
    public SceneObject? baseobj;

    /// <summary>The child that carries the main particle system; empty when the root does.</summary>
    public string particle_system_path = "";

    public LoadState loadState = LoadState.Loading;

    /// <summary>Until this game time it is kept without a live instance.</summary>
    public double RecoveryTime;

    /// <summary>Kept for the whole run.</summary>
    public bool IsPreLoad;

    internal void TakeTemplate(SceneObject asset, Transform root)
    {
        asset.SetActive(false);
        baseobj = SceneObject.Copy(asset, root);
        baseobj.Name = $"{name}|{path}";
        loadState = LoadState.OK;
        if (baseobj.GetComponent<ParticleSystem>() != null)
            return;
        for (int i = 0; i < baseobj.Transform.ChildCount; i++)
        {
            if (baseobj.Transform.GetChild(i).GetComponent<ParticleSystem>() is { } main)
            {
                particle_system_path = main.Name;
                return;
            }
        }
        Log.Error("can not find particle system in " + path);
    }

    internal void TrimIdle(int kept)
    {
        for (int i = free.Count - 1; i >= 0 && i >= kept; i--)
        {
            EngineObject.Destroy(free[i].obj);
            free.RemoveAt(i);
        }
    }
}
