namespace Corelay.Actors;

/// <summary>One concern of an actor, such as its battle state. It lives from the actor's <c>Init</c> to its <c>Reset</c>.</summary>
public class ActorModule
{
    /// <summary>An actor has at most one module of each.</summary>
    public enum ModuleId
    {
        eNull = 0,
        eSkill = 1,
        eAttr = 2,
        eBattle = 3,
        eValue = 4,
        eLine = 5,
    }

    public CustomActor actor { get; protected set; } = null!;

    public void Init(CustomActor actor)
    {
        this.actor = actor;
        OnInit();
    }

    public virtual ModuleId GetModuleId() => ModuleId.eNull;

    public virtual void OnInit() { }

    /// <summary>Actors don't step their modules; one that needs it is stepped by name.</summary>
    public virtual void OnUpdate() { }

    public virtual void OnDestroy() { }

    public virtual void OnActorClick() { }
}
