using System.Collections;

namespace Engine;

/// <summary>A piece of behaviour or data on a scene object. Override the hooks that are needed; the others cost nothing.</summary>
public abstract class Component : EngineObject
{
    public SceneObject SceneObject { get; internal set; } = null!;

    public Transform Transform => SceneObject.Transform;

    public override string Name { get => SceneObject.Name; set => SceneObject.Name = value; }

    public bool Enabled { get; set; } = true;

    public bool IsActiveAndEnabled => throw new NotImplementedException();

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

    protected internal virtual void OnQuit() { }

    /// <summary>The window was minimised (true) or restored (false).</summary>
    protected internal virtual void OnPause(bool paused) { }

    public T? GetComponent<T>() where T : class => SceneObject.GetComponent<T>();

    /// <summary>Runs the first step inside this call. The routine ends with the component, when stopped, or by an exception.</summary>
    public Routine StartRoutine(IEnumerator steps) => throw new NotImplementedException();

    public void StopRoutine(Routine? routine) => throw new NotImplementedException();

    public void StopAllRoutines() => throw new NotImplementedException();

    /// <summary>Calls a method without parameters by name: after the delay, then every period, while the component is active.</summary>
    public void RepeatCall(string method, float delaySeconds, float periodSeconds) => throw new NotImplementedException();

    /// <summary>Ends all schedules of that method, or of all methods.</summary>
    public void CancelRepeat(string? method = null) => throw new NotImplementedException();
}
