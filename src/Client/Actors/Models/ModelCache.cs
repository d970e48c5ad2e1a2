using Corelay.Game.ObjectPool;
using Engine;

namespace Corelay.Actors;

/// <summary>
/// Loads each model once, keeps it as a template, and lends clones of it. Cloning is spread over frames; a clone that comes back waits
/// for its next user. What nobody has used for three minutes is unloaded.
/// </summary>
internal sealed partial class ModelCache
{
    private readonly Dictionary<string, Entry> _entries = [];

    /// <summary>Every clone that is out, so that it returns to its own entry, and only once.</summary>
    private readonly Dictionary<SceneObject, Entry> _lent = [];

    private readonly Queue<(Entry Entry, SceneObject Asset)> _loaded = [];
    private readonly List<Entry> _ready = [];
    private readonly ResHelper _archives = ResHelper.Get();
    private SceneObject? _root;

    /// <summary>Holds templates and idle clones across scenes. A lent clone hangs here too, until its user moves it.</summary>
    public SceneObject Root => _root ??= KeptObject.Named("ModelCache");

    public int LentCount => _lent.Count;

    /// <summary>Clones of an archive that are out or asked for; null when the cache doesn't hold it.</summary>
    public int? RefCountOf(string archive) => _entries.GetValueOrDefault(archive)?.RefCount;

    /// <summary>
    /// The callback gets an active clone, at once or in a later frame, and answers whether it keeps it. It gets null when the model
    /// can't be loaded. An empty key is never answered.
    /// </summary>
    public void Load(ModelKey key, Actions.BoolAction<SceneObject?> callback)
    {
        if (key.IsEmpty)
            return;
        bool isNew = !_entries.TryGetValue(key.Archive, out Entry? entry);
        entry ??= _entries[key.Archive] = new Entry(key);
        entry.RefCount++;

        if (entry.TakeIdle() is { } idle)
        {
            Offer(entry, idle, callback, isFresh: false);
            return;
        }

        entry.Callbacks.Add(callback);
        if (entry.Template is not null)
            MarkReady(entry);
        else if (isNew)
            LoadArchive(entry);
    }

    /// <summary>Takes a clone back, also one that was destroyed meanwhile. An object that the cache never lent is destroyed.</summary>
    public void Release(SceneObject? model)
    {
        if (model is null)
            return;
        if (_lent.Remove(model, out Entry? entry))
        {
            entry.RefCount--;
            if (model.IsAlive() && entry.Template.IsAlive())
                Park(entry, model);
        }
        else if (model.Transform.Parent == Root.Transform && !model.IsActive)
        {
            PoolFaults.ReturnedTwice(model);
        }
        else
        {
            EngineObject.Destroy(model);
        }
    }

    /// <summary>Keeps at least so many idle clones of a model that is loaded.</summary>
    public void Reserve(string archive, int count)
    {
        if (_entries.GetValueOrDefault(archive) is not { Template: not null } entry || count <= entry.Frees.Count)
            return;
        while (entry.Frees.Count < count)
            Park(entry, Clone(entry));
        entry.Frees.minReserveCount = count;
    }

    /// <summary>Answers waiting requests, the newest first. Every model serves one, however late in the frame it is.</summary>
    public void UpdateReadyModel(FrameBudget budget)
    {
        // Callbacks may ask for more. That joins at the end, behind this walk.
        for (int i = _ready.Count - 1; i >= 0; i--)
        {
            Entry entry = _ready[i];
            for (int turn = 0, turns = entry.Callbacks.Count; turn < turns; turn++)
            {
                using FrameBudget.TimedPiece timed = budget.Time(BudgetedStep.ModelClones, isOwed: turn == 0);
                Actions.BoolAction<SceneObject?> callback = entry.Callbacks[^1];
                entry.Callbacks.RemoveAt(entry.Callbacks.Count - 1);
                SceneObject? idle = entry.TakeIdle();
                Offer(entry, idle ?? Clone(entry), callback, isFresh: idle is null);
                if (budget.IsSpent)
                    break;
            }
            if (entry.Callbacks.Count == 0)
                _ready.RemoveAt(i);
        }
    }

    /// <summary>Makes templates of what has been loaded. They serve from the next frame on.</summary>
    public void UpdateCacheCommonModel(FrameBudget budget)
    {
        while (_loaded.Count > 0 && !budget.IsSpent)
        {
            using FrameBudget.TimedPiece timed = budget.Time(BudgetedStep.ModelClones);
            (Entry entry, SceneObject asset) = _loaded.Dequeue();
            if (!asset.IsAlive())
            {
                _archives.UnloadPrefab(entry.Key.Archive, isThorough: true);
                Log.Error($"cacheCommonModel abName={entry.Key.Archive} assetName={entry.Key.Asset} cacheCommonModel Fail");
                Fail(entry);
                return;
            }
            entry.Template = SceneObject.Copy(asset, Root.Transform);
            entry.Template.Name = entry.Key.Asset;
            entry.Template.SetActive(false);
            MarkReady(entry);
        }
    }

    /// <summary>The loader has logged an archive that it doesn't know or can't open.</summary>
    private void LoadArchive(Entry entry)
    {
        if (Managers.Resources.Knows(entry.Key.Archive))
            _archives.AsyncLoadPrefab(entry.Key.Archive, entry.Key.Asset, loaded => OnLoaded(entry, loaded), (_, _) => Fail(entry));
        else
            Runtime.Current.Post(() => Fail(entry));
    }

    private bool OnLoaded(Entry entry, EngineObject?[] loaded)
    {
        if (loaded is not [SceneObject asset, ..])
        {
            Log.Error($"AsyncLoadPrefab {entry.Key.Archive} {entry.Key.Asset} cacheCommonModel Fail");
            Fail(entry);
            return false;
        }
        _loaded.Enqueue((entry, asset));
        return true;
    }

    /// <summary>The entry goes before anybody hears of it, so that the next request loads again.</summary>
    private void Fail(Entry entry)
    {
        _entries.Remove(entry.Key.Archive);
        foreach (Actions.BoolAction<SceneObject?> callback in entry.Callbacks)
            Ask(callback, null, entry);
    }

    private void MarkReady(Entry entry)
    {
        if (!_ready.Contains(entry))
            _ready.Add(entry);
    }

    private void Offer(Entry entry, SceneObject clone, Actions.BoolAction<SceneObject?> callback, bool isFresh)
    {
        _lent.Add(clone, entry);
        clone.SetActive(true);
        if (Ask(callback, clone, entry) || !_lent.ContainsKey(clone))
            return;
        if (isFresh)
            EngineObject.Destroy(clone);
        Release(clone);
    }

    private static bool Ask(Actions.BoolAction<SceneObject?> callback, SceneObject? clone, Entry entry)
    {
        try
        {
            return callback(clone);
        }
        catch (Exception e)
        {
            Runtime.Current.Log.WriteRepeated(e, $"A request for {entry.Key.Archive}");
            return false;
        }
    }

    private SceneObject Clone(Entry entry) => SceneObject.Copy(entry.Template!, Root.Transform);

    /// <summary>Undoes what users do to a model, so that the next one gets it as the template is.</summary>
    private void Park(Entry entry, SceneObject clone)
    {
        Transform template = entry.Template!.Transform;
        clone.SetActive(false);
        Managers.Effect.EndOn(clone.Transform);
        clone.Name = template.Name;
        clone.Transform.SetParent(Root.Transform, keepWorldPlacement: false);
        clone.Transform.LocalRotation = template.LocalRotation;
        clone.Transform.LocalScale = template.LocalScale;
        clone.Transform.SetInvalidPos();
        RestoreLook(clone.Transform, template);
        if (clone.GetComponent<Animation>() is { } animation)
        {
            animation.Stop();
            animation.Enabled = true;
        }
        entry.Frees.Put(new ModelObj { obj = clone });
    }

    /// <summary>
    /// The local player changes his body's shader, and a cut-scene the layer of all that he wears. What users hang on a node comes
    /// after the node's own children.
    /// </summary>
    private static void RestoreLook(Transform node, Transform original)
    {
        if (node.Name != original.Name)
            return;
        node.SceneObject.Layer = original.SceneObject.Layer;
        if (node.GetComponent<Renderer>() is { } renderer && original.GetComponent<Renderer>() is { } first
            && renderer.SharedMaterial?.Shader != first.SharedMaterial?.Shader)
        {
            renderer.SharedMaterials = [.. first.SharedMaterials];
        }
        for (int i = 0; i < Math.Min(node.ChildCount, original.ChildCount); i++)
            RestoreLook(node.GetChild(i), original.GetChild(i));
    }
}
