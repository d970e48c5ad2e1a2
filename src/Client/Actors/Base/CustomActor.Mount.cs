using Engine;

namespace Corelay.Actors;

// What an actor rides. A mount is loaded hidden, and appears when its rider next stands or runs; anything else that he does dismounts him.
public abstract partial class CustomActor
{
    /// <summary>The node of a mount on which the rider sits. It may hang on a bone, so that he sways with the mount.</summary>
    public const string s_RideNodeName = "ride";

    /// <summary>The model that was asked for last; -1 for none.</summary>
    public int mountId = -1;

    public bool mountShowed;

    /// <summary>The mount is being released for another one, which isn't dismounting.</summary>
    public bool refreshEquipedMount;

    public Animation? m_MountAnimation;

    private readonly ModelSlot _mount;

    public SceneObject? mountModel { get; set; }

    /// <summary>0 dismounts.</summary>
    public virtual void SetMountId(int id)
    {
        if (id == 0)
        {
            _mount.Cancel();
            releaseMount();
            OnMountIdChange(0);
            mountId = -1;
        }
        else if (id != mountId)
        {
            mountId = id;
            OnMountIdChange(id);
            _mount.Load(ModelKey.Of(CommonModelType.Ride, (ushort)id), onMountLoaded, CanRide);
        }
    }

    public virtual void OnMountIdChange(int id) { }

    /// <summary>The mount before has been released by now.</summary>
    public virtual void onMountLoaded(SceneObject obj)
    {
        (mountModel, mountShowed, m_MountAnimation) = (obj, false, obj.GetComponent<Animation>());
        SetEnableAnimation(m_MountAnimation, true);
        obj.SetActive(false);
        obj.AttachTo(TF);
        setMountMaterial(obj);
        ActorMgr.ApplyShadow(this);
        ApplyQuality(globalId, obj);
        loadLineEffect();
    }

    public virtual void showMount()
    {
        if (mountModel is null || mountShowed)
            return;
        mountShowed = true;
        mountModel.SetActive(true);
        updateActorModuleTransform();
    }

    public void takeoffMount()
    {
        if (!mountShowed)
            return;
        mountShowed = false;
        updateActorModuleTransform();
        mountModel?.SetActive(false);
    }

    public virtual void releaseMount()
    {
        if (mountModel is null)
            return;
        takeoffMount();
        clearMountMaterial();
        SetEnableAnimation(m_MountAnimation, true);
        _mount.Release();
        (mountModel, m_MountAnimation) = (null, null);
        if (currentAction == ActionType.Run)
            playRunAction();
    }

    public float GetMountActionTime(string actionName) => m_MountAnimation?[actionName]?.Length ?? 0;

    /// <summary>The mount's clip for standing or running. Its name takes the place of the rider's, so that both play the same.</summary>
    public virtual AnimationState? GetMountActionName(ActionType type, ref string actionName)
    {
        if (m_MountAnimation is null || type is not (ActionType.Idle or ActionType.Run))
            return null;
        foreach (string name in type == ActionType.Idle ? ActionNames.Instance.RideIdle : ActionNames.Instance.RideRun)
        {
            if (m_MountAnimation[name] is { } clip)
            {
                actionName = name;
                return clip;
            }
        }
        return null;
    }

    public virtual void PlayMountRunAction(
        ActionType type, AnimationState? rideAnim, string actionName, float time, float cross, bool loopAnimation)
    {
        if (m_MountAnimation is null)
            return;
        if (type == ActionType.Idle)
            playMountAction(actionName, 0, cross, loopAnimation);
        else if (type != ActionType.Run)
            SetMountId(0);
        else if (rideAnim is not null)
            playMountAction(rideAnim.Name, time, cross, loopAnimation);
    }

    public void playMountAction(string actionName, float time, float cross, bool loopAnimation)
    {
        if (IsVisible() && m_MountAnimation?[actionName] is { } clip)
            Play(m_MountAnimation, clip, time, cross, loopAnimation, 0);
    }

    private bool CanRide(SceneObject mount)
    {
        bool hasSaddle = mount.FindInTree(s_RideNodeName) is not null;
        if (!hasSaddle)
            Runtime.Current.Log.WriteOnce(LogKind.Warning, $"The mount {mount.Name} has no node \"{s_RideNodeName}\" for its rider.");
        return hasSaddle && !IsDestroyed();
    }
}
