using Engine;

namespace Corelay.ActorKinds;

/// <summary>One of the four who carry the sedan chair. He is in no registry, and his model hangs on a bone of the chair.</summary>
/// <remarks>The chair is the procession's mount. He only borrows it, and never gives it to the model cache.</remarks>
public class PlayerWeddingFollow : Monster
{
    private string _seatBone = "";

    public override bool CanClick() => false;

    public override void SetMountId(int id)
    {
        if (id == mountId)
            return;
        mountId = id;
        OnMountIdChange(id);
    }

    public void SetMountObj(SceneObject mount, string boneName)
    {
        _seatBone = boneName;
        onMountLoaded(mount);
    }

    public override void onMountLoaded(SceneObject mount)
    {
        releaseMount();
        (mountModel, m_MountAnimation) = (mount, mount.GetComponent<Animation>());
        showMount();
    }

    public override void releaseMount()
    {
        (mountModel, m_MountAnimation, mountShowed) = (null, null, false);
        updateActorModuleTransform();
    }

    /// <summary>His own root when the chair or the bone is missing.</summary>
    public Transform GetRideBone(string boneName) => (mountModel == null ? null : GetBoneInChild(mountModel.Transform, boneName)) ?? TF;

    public override void updateActorModuleTransform() => model?.AttachTo(GetRideBone(_seatBone));
}
