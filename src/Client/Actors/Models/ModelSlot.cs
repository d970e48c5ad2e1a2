using Engine;

namespace Corelay.Actors;

/// <summary>
/// A place for one model out of the cache. The last request wins, a late model is refused, and the model that is held stays until its
/// successor has come.
/// </summary>
/// <param name="takeDown">Runs before the held model gives way to a new one: the owner undoes there what he did to it.</param>
public sealed class ModelSlot(Action? takeDown = null)
{
    private int _request;

    public SceneObject? Model { get; private set; }

    /// <summary>Asks for a model. <paramref name="install"/> gets it, maybe inside this call.</summary>
    /// <param name="accepts">May turn the model down, which leaves the slot as it is.</param>
    /// <param name="failed">There is no such model, or it can't be loaded. That is logged already.</param>
    public void Load(ModelKey key, Action<SceneObject> install, Func<SceneObject, bool>? accepts = null, Action? failed = null)
    {
        Cancel();
        if (key.IsEmpty)
            failed?.Invoke();
        else
            Request(key, install, accepts, failed);
    }

    /// <summary>Asks for a stand-in, which is taken only while the slot is empty. The request for the real model stays open.</summary>
    public void LoadPlaceholder(ModelKey key, Action<SceneObject> install) => Request(key, install, _ => Model is null, null);

    /// <summary>What is on its way is no longer wanted. The held model stays.</summary>
    public void Cancel() => _request++;

    /// <summary>Gives the held model back. What is on its way is still wanted.</summary>
    public void Release()
    {
        if (Model is not { } held)
            return;
        Model = null;
        ActorMgr.Models.Release(held);
    }

    /// <summary>Wants nothing and holds nothing.</summary>
    public void Clear()
    {
        Cancel();
        Release();
    }

    private void Request(ModelKey key, Action<SceneObject> install, Func<SceneObject, bool>? accepts, Action? failed)
    {
        int request = _request;
        ActorMgr.Models.Load(key, model =>
        {
            if (request != _request)
                return false;
            if (model is null)
                failed?.Invoke();
            if (model is null || accepts?.Invoke(model) == false)
                return false;

            if (Model is not null)
                takeDown?.Invoke();

            // Taking down may call the scripts, and they may want something else by now.
            if (request != _request)
                return false;
            Release();
            Model = model;
            Install(install, model, key);
            return true;
        });
    }

    /// <summary>The slot owns the model by now, so a failure must not hand it back to the cache as well.</summary>
    private static void Install(Action<SceneObject> install, SceneObject model, ModelKey key)
    {
        try
        {
            install(model);
        }
        catch (Exception e)
        {
            Runtime.Current.Log.WriteRepeated(e, $"Installing {key.Archive}");
        }
    }
}
