namespace Corelay.Actors;

// A hidden actor isn't drawn or animated, and doesn't walk: he is at his goal at once.
public abstract partial class CustomActor
{
    /// <summary>While this is false he loads no model.</summary>
    public bool bInitVisible { get; set; } = true;

    /// <summary>Only noted; it changes nothing on the screen.</summary>
    public bool BodyVisible { get; set; } = true;

    public virtual bool IsVisible() => gameObject.IsActive;

    /// <summary>False when nothing changes.</summary>
    public virtual bool SetVisible(bool show)
    {
        if (IsDestroyed() || gameObject.IsActive == show)
            return false;
        gameObject.SetActive(show);
        ShowHeadInfo(show && !IsDead());
        destorySelectedEffect();
        if (IsSelected)
            ActorMgr.SetCurrentSelectTarget(0);
        RefreshFlyBackVisibility();
        EnableAnimations(show);
        if (show)
            RefreshAction();
        return true;
    }

    /// <summary>A companion starts hidden when the settings hide pets, or when his master does.</summary>
    public virtual void CheckInitVisibility() =>
        bInitVisible = !ActorMgr.bHidePet && ActorMgr.GetActor(ownGlobalId) is not { bInitVisible: false };
}
