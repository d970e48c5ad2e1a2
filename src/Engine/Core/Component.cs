using System.Collections;

namespace Engine;

/// <summary>A piece of behaviour or data on a scene object. Override the hooks that are needed; the others cost nothing.</summary>
public abstract class Component : EngineObject
{
    private bool _enabled = true;
    private bool _isCreated;

    private bool _isFirstFrameDue;
    private bool _firstFrameRan;

    public SceneObject SceneObject { get; internal set; } = null!;

    public Transform Transform { get; internal set; } = null!;

    [NotStored]
    public override string Name { get => SceneObject.Name; set => SceneObject.Name = value; }

    [NotStored]
    public bool Enabled
    {
        get => _enabled;
        set
        {
            if (_enabled == value || IsDestroyed)
                return;
            _enabled = value;
            Refresh();
        }
    }

    public bool IsActiveAndEnabled => _enabled && !IsDestroyed && SceneObject.IsActiveInHierarchy;

    /// <summary>"Enabled" ran and "disabled" did not follow yet.</summary>
    internal bool IsRunning { get; private set; }

    internal ComponentKind ComponentKind { get; set; } = null!;

    /// <summary>The next component of the same object.</summary>
    internal Component? Next { get; set; }

    /// <summary>Counts the "created" hooks; every pass over components runs in this order.</summary>
    internal int CreationOrder { get; private set; }

    /// <summary>Inside the add or copy call if the object is active in the hierarchy, else at its first activation.</summary>
    protected internal virtual void OnCreated() { }

    protected internal virtual void OnEnabled() { }

    protected internal virtual void OnDisabled() { }

    /// <summary>Once, before the first step; nothing is drawn before it ran.</summary>
    protected internal virtual void OnFirstFrame() { }

    protected internal virtual void OnFrame() { }

    /// <summary>After every component's <see cref="OnFrame"/> and after animation.</summary>
    protected internal virtual void OnLateFrame() { }

    /// <summary>Only if <see cref="OnCreated"/> ran.</summary>
    protected internal virtual void OnDestroyed() { }

    /// <summary>
    /// The last step of every component, also of one that was never active. A script's listener keeps the objects that it mentions,
    /// and they keep the listener: neither collector sees through that circle, so whoever holds listeners lets go of them here.
    /// </summary>
    protected virtual void ForgetListeners() { }

    protected internal virtual void OnQuit() { }

    /// <summary>The window was minimised (true) or restored (false).</summary>
    protected internal virtual void OnPause(bool paused) { }

    public T? GetComponent<T>() where T : class => SceneObject.GetComponent<T>();

    /// <summary>Runs the first step inside this call. The routine ends with the component, when stopped, or by an exception.</summary>
    public Routine StartRoutine(IEnumerator steps) => Runtime.Current.Routines.Start(this, steps);

    public void StopRoutine(Routine? routine) => routine?.Stop();

    public void StopAllRoutines() => Runtime.Current.Routines.StopAll(this);

    /// <summary>Calls a method without parameters by name: after the delay, then every period, while the component is active.</summary>
    public void RepeatCall(string method, float delaySeconds, float periodSeconds) =>
        Runtime.Current.RepeatedCalls.Start(this, method, delaySeconds, periodSeconds);

    /// <summary>Ends all schedules of that method, or of all methods.</summary>
    public void CancelRepeat(string? method = null) => Runtime.Current.RepeatedCalls.Cancel(this, method);

    public override string ToString() => $"{SceneObject?.Path} ({GetType().Name})";

    /// <summary>Inside the add or read call, whether the object is active or not.</summary>
    internal virtual void OnAttached() { }

    /// <summary>After the stored values of <paramref name="source"/> were copied: for what they do not cover.</summary>
    internal virtual void OnCopied(Component source) { }

    /// <summary>Runs the hooks that are due after the object or the component was switched.</summary>
    internal void Refresh()
    {
        if (IsDestroyed)
            return;
        bool active = SceneObject.IsActiveInHierarchy;
        if (active && !_isCreated)
        {
            _isCreated = true;
            CreationOrder = Runtime.Current.Scenes.NextOrder();
            Run(Hook.Created);
            active = SceneObject.IsActiveInHierarchy;
        }

        bool shouldRun = active && _enabled && !IsDestroyed;
        if (shouldRun == IsRunning || !_isCreated)
            return;
        IsRunning = shouldRun;
        if (shouldRun)
        {
            ComponentKind.EnterRosters(this);
            if (ComponentKind.Has(Hook.FirstFrame) && !_firstFrameRan && !_isFirstFrameDue)
            {
                _isFirstFrameDue = true;
                Runtime.Current.Scenes.FirstFrameDue.Add(this);
            }

            Run(Hook.Enabled);
        }
        else if (!IsDestroyed)
        {
            ComponentKind.LeaveRosters(this);
            Run(Hook.Disabled);
        }
    }

    internal void RunFirstFrame()
    {
        _isFirstFrameDue = false;
        if (!IsActiveAndEnabled || _firstFrameRan)
            return;
        _firstFrameRan = true;
        Run(Hook.FirstFrame);
    }

    /// <summary>From now on nothing runs, draws or finds it; its last hooks follow in <see cref="End"/>.</summary>
    internal void MarkDestroyed()
    {
        if (IsDestroyed)
            return;
        IsDestroyed = true;
        if (IsRunning)
            ComponentKind.LeaveRosters(this);
    }

    internal void End()
    {
        if (IsRunning)
        {
            IsRunning = false;
            Run(Hook.Disabled);
        }

        if (_isCreated)
        {
            _isCreated = false;
            Run(Hook.Destroyed);
        }

        ForgetListeners();
    }

    /// <summary>An exception in a hook is logged with its object; the others go on.</summary>
    internal void Run(Hook hook, bool paused = false)
    {
        if (!ComponentKind.Has(hook))
            return;
        try
        {
            switch (hook)
            {
                case Hook.Created: OnCreated(); break;
                case Hook.Enabled: OnEnabled(); break;
                case Hook.Disabled: OnDisabled(); break;
                case Hook.FirstFrame: OnFirstFrame(); break;
                case Hook.Frame: OnFrame(); break;
                case Hook.LateFrame: OnLateFrame(); break;
                case Hook.Destroyed: OnDestroyed(); break;
                case Hook.Quit: OnQuit(); break;
                case Hook.Pause: OnPause(paused); break;
            }
        }
        catch (Exception e)
        {
            Runtime.Current.Log.WriteRepeated(e, $"{this}, {hook}");
        }
    }
}
