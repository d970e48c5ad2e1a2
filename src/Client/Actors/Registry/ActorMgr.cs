using Engine;

namespace Corelay.Actors;

/// <summary>
/// Owns every actor of the world: builds them as the server describes them, steps them in each frame and removes them. The selected
/// target, the scene's triggers and the model cache are reached through it too. Main thread only.
/// </summary>
public sealed partial class ActorMgr : IDisposable
{
    private readonly List<CustomActor> _marked = [];
    private SceneObject? _root;
    private float _nextVisibilityTime;
    private float _secondsBetweenVisibilityPasses = 0.1f;

    /// <summary>The manager, running: from its first use on it is stepped in every frame.</summary>
    public static ActorMgr Instance
    {
        get
        {
            ActorMgr manager = State;
            if (manager._root is null)
                manager.Start();
            return manager;
        }
    }

    /// <summary>The parent of every actor's scene object.</summary>
    public static SceneObject Root => Instance._root!;

    /// <summary>For what is only read or stored. That may happen before the settings exist, which the start needs.</summary>
    private static ActorMgr State => Runtime.Current.Get<ActorMgr>();

    private static float Now => GameTime.Now;

    /// <summary>Null until the manager runs.</summary>
    public static SceneObject? GetRoot() => State._root;

    /// <summary>The follow camera calls this after it has moved, so that plates and bubbles don't lag behind.</summary>
    public static void LateUpdateActor(float time) => State.StepActors(isLate: true, time);

    /// <summary>Frees every pooled actor and every model that nobody uses.</summary>
    public static void ClearMemoryProc()
    {
        State._monsterPool?.Destroy();
        State._dropPool?.Destroy();
        State.CheckUnusedCommonModel(Now, forceFree: true);
    }

    /// <summary>Once the tables are loaded.</summary>
    public void Init()
    {
        GlobalDataProvider globals = DataManager.globalDataProvider;
        if (globals.GetGlobalInfo("bUseMonPool") is { BooleanValue: true })
            _monsterPool ??= new ActorPool<Monster>();
        if (globals.GetGlobalInfo("bUseDropPool") is { BooleanValue: true })
            _dropPool ??= new ActorPool<DropObj>();
        if (globals.GetGlobalInfo("nNextUpdatePlayerVisibilityTick") is { DoubleValue: > 0 and var seconds })
            _secondsBetweenVisibilityPasses = (float)seconds;
        Util.RemoveClearMemoryAction(ClearMemoryProc);
        Util.AddClearMemoryAction(ClearMemoryProc);
    }

    public void Dispose() => _models?.Dispose();

    private void Start()
    {
        _root = KeptObject.Named("ActorMgr");
        _root.AddComponent<Driver>();
        ReadSettings();
    }

    private void Frame()
    {
        float time = Now;
        var modelBudget = new FrameBudget(_maxModelMilliseconds);

        CheckUnusedCommonModel(time, forceFree: false);
        _monsterPool?.Update(time);
        _dropPool?.Update(time);
        StepActors(isLate: false, time);
        Guard(static _ => UpdateTriggers(), "The scene's triggers");
        Guard(static manager => manager.UpdatePlayerVisibility(), "The players' visibility");
        _models?.UpdateReadyModel(modelBudget);
        _models?.UpdateCacheCommonModel(modelBudget);
        UpdateDestoryModel();
    }

    /// <summary>The local player first. Actors that mark themselves leave after the pass.</summary>
    private void StepActors(bool isLate, float time)
    {
        Action<CustomActor, float> step =
            isLate ? static (actor, now) => actor.OnLateUpdate(now) : static (actor, now) => actor.OnUpdate(now);
        if (_localPlayer is not null)
            Guard(_localPlayer, step, time);
        using (ActorList<CustomActor>.Enumerator walk = _actors.GetEnumerator())
        {
            while (walk.MoveNext())
            {
                Prefetch(walk, isLate);
                CustomActor actor = walk.Current;
                Guard(actor, step, time);
                if (actor.destroyFlag)
                    _marked.Add(actor);
            }
        }

        foreach (CustomActor actor in _marked)
        {
            if (actor.destroyFlag)
                Guard(actor, static (marked, _) => RemoveActor(marked.globalId, true), time);
        }
        _marked.Clear();
    }

    private static void Prefetch(in ActorList<CustomActor>.Enumerator walk, bool isLate)
    {
        if (isLate)
        {
            CpuCache.Prefetch(walk.Peek(6)?.headTitleComp, lines: 3);
            return;
        }
        CpuCache.Prefetch(walk.Peek(8), lines: 10);
        walk.Peek(4)?.PrefetchFields();
        walk.Peek(2)?.PrefetchContents();
    }

    private void UpdatePlayerVisibility()
    {
        if (_nextVisibilityTime >= Now && !_switches.ForcesVisibilityPass)
            return;
        _switches.ForcesVisibilityPass = false;
        _nextVisibilityTime = Now + _secondsBetweenVisibilityPasses;
        if (_localPlayer is not null)
            ActorItor.UpdatePlayerVisibility();
    }

    /// <summary>An actor that fails costs only himself.</summary>
    private static void Guard(CustomActor actor, Action<CustomActor, float> step, float time = 0)
    {
        try
        {
            step(actor, time);
        }
        catch (Exception e)
        {
            Runtime.Current.Log.WriteRepeated(e, actor.ToString());
        }
    }

    private void Guard(Action<ActorMgr> step, string what)
    {
        try
        {
            step(this);
        }
        catch (Exception e)
        {
            Runtime.Current.Log.WriteRepeated(e, what);
        }
    }

    private sealed class Driver : Component
    {
        protected override void OnFrame() => State.Frame();
    }
}
