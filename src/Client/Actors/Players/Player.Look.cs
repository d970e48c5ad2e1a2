using Corelay.Formats;
using Engine;

namespace Corelay.Actors;

// A player's own model, assembled from body, weapon, back piece and wings. Any change of a part assembles it anew.
public partial class Player
{
    /// <summary>Rows of the outfit table. Body and weapon 0 are those of his job; back piece and wings 0 are none.</summary>
    public ushort body, weapon, back, wingsId;

    /// <summary>Counts the requests for a look. Only the last one is still wanted.</summary>
    private int _lookRequest;

    /// <summary>The look that was asked for can't be shown.</summary>
    private Action? _lookFailed;

    /// <summary>The clones that make up his own model, the body first.</summary>
    public SceneObject[]? showObj { get; private set; }

    /// <summary>The outfit row of each of them.</summary>
    public ActorShowData[]? dataInfo { get; private set; }

    public ushort GetBodyId() => body;

    public ushort GetWeaponId() => weapon;

    public ushort GetBackId() => back;

    public ushort GetWingsId() => wingsId;

    public void SetBodyId(ushort body, bool updateShow) => SetPart(ref this.body, body, updateShow);

    public void SetWeaponId(ushort weapon, bool updateShow) => SetPart(ref this.weapon, weapon, updateShow);

    public void SetBackId(ushort back, bool updateShow) => SetPart(ref this.back, back, updateShow);

    public void SetWingsId(ushort wingsId, bool updateShow) => SetPart(ref this.wingsId, wingsId, updateShow);

    /// <summary>The sword aura is only noted: it is no part of the assembled model.</summary>
    public void SetBodyAndWeapon(ushort body, ushort weapon, ushort back, ushort wingsId, ushort jianqiId, bool updateShow)
    {
        if ((body, weapon, back, wingsId, jianqiId) == (this.body, this.weapon, this.back, this.wingsId, this.jianqiId))
            return;
        (this.body, this.weapon, this.back, this.wingsId, this.jianqiId) = (body, weapon, back, wingsId, jianqiId);
        if (updateShow)
            this.updateShow();
    }

    /// <summary>Assembles his model anew; if he is transformed, when that ends.</summary>
    public void updateShow()
    {
        bUpDateModelOnReset = IsChangeRoleStateIng();
        if (!bUpDateModelOnReset)
            setModelId((ushort)modelId, true);
    }

    public override void setModelId(ushort id, bool bUpdate)
    {
        if (id == modelId && !bUpdate)
            return;
        modelId = id;
        int request = ++_lookRequest;
        if (!bInitVisible)
        {
            nDirtyModelId = id;
            return;
        }

        ushort wings = MayShowWings ? wingsId : default;
        if (!ActorMgr.Instance.LoadPlayerModel(id, body, weapon, back, wings, (_, parts, rows) => OnLookLoaded(request, parts, rows), Fail))
            Fail();

        // Until the first model has come, the plain look of his job stands in.
        if (showObj is null && request == _lookRequest && (body | weapon | back | wings) != 0)
            ActorMgr.Instance.LoadPlayerModel(id, 0, 0, 0, 0, OnStandInLoaded);

        void OnStandInLoaded(SceneObject standIn, SceneObject[] parts, ActorShowData[] rows)
        {
            if (showObj is null)
                OnLookLoaded(request, parts, rows);
            else
                destroyObjects(parts, rows);
        }

        void Fail()
        {
            if (request == _lookRequest)
                _lookFailed?.Invoke();
        }
    }

    public override void onModelLoaded(SceneObject new_model, int modelId)
    {
        base.onModelLoaded(new_model, modelId);
        ResumeFishing();
        if (bChangeModel)
            return;
        oActorPart?.ResetParent();
        FindWings();
    }

    /// <summary>His own model. The body of a transformation goes back when that ends.</summary>
    public override void destroyModel()
    {
        if (!bChangeModel)
            ForgetModel();
        SetWingsAnimationEnable(false);
        _wings.Clear();
        destroyObjects(showObj, dataInfo);
        (showObj, dataInfo) = (null, null);
    }

    public void destroyObjects(SceneObject?[]? shows, ActorShowData[]? datas) => Array.ForEach(shows ?? [], ActorMgr.Models.Release);

    /// <summary>Other players show only while there is room on the screen.</summary>
    public override void CheckInitVisibility()
    {
        if (actorType != ActorType.ePlayer)
            return;
        WingsShowType = StoredWingsShowType;
        bInitVisible = ActorMgr.LeftViewPlayer > 0;
        if (bInitVisible)
            ActorMgr.LeftViewPlayer--;
    }

    /// <summary>One whom another actor carries can't be shown.</summary>
    public override bool SetVisible(bool show)
    {
        if (show && IsCarriedBy(ownGlobalId))
            return false;
        bool hasChanged = base.SetVisible(show);
        bInitVisible = show;
        if (show && nDirtyModelId != 0)
        {
            nDirtyModelId = 0;
            updateShow();
        }
        return hasChanged;
    }

    public override void SetOwnerGlobalId(uint ownGlobalId)
    {
        base.SetOwnerGlobalId(ownGlobalId);
        CheckOwnerState(ownGlobalId);
    }

    public virtual void CheckOwnerState(uint ownGlobalId)
    {
        SetVisible(bInitVisible && !IsCarriedBy(ownGlobalId));
        if (IsCarriedBy(ownGlobalId))
            ActorMgr.GetActor<PlayerWeddingObj>(ownGlobalId)?.oFollow = this;
    }

    /// <summary>The body goes back to the cache, so nothing of his may stay on it.</summary>
    private protected override void ForgetModel()
    {
        StowRod();
        ClearOldRefDynamicAnima();
        LiftModel(0);
        base.ForgetModel();
    }

    private bool IsCarriedBy(uint ownerId) => ownerId != 0 && ownerId != globalId;

    private void SetPart(ref ushort part, ushort id, bool updatesShow)
    {
        part = id;
        if (updatesShow)
            updateShow();
    }

    private void OnLookLoaded(int request, SceneObject[] parts, ActorShowData[] rows)
    {
        if (request != _lookRequest || IsDestroyed() || IsChangeRoleStateIng())
        {
            bUpDateModelOnReset |= request == _lookRequest;
            destroyObjects(parts, rows);
            return;
        }
        destroyModel();
        (showObj, dataInfo) = (parts, rows);
        Install(parts[0], modelId);
    }
}
