using System.Numerics;
using Engine;

namespace Corelay.Actors;

// The model that shows an actor. A placeholder stands in while the first one loads.
public abstract partial class CustomActor
{
    internal const string ShadowNodeName = "shadow";

    private const string FollowNodeName = "followPos";
    private const int ActorLayer = 9;

    /// <summary>The model that was asked for last; -1 for none.</summary>
    public int modelId = -1;

    /// <summary>A model that was asked for while he wasn't to be shown. It is loaded when he is.</summary>
    public ushort nDirtyModelId;

    public Animation? m_ActorAnimation;

    private readonly ModelSlot _body;
    private (SceneObject? Model, Transform? Node) _followNode;

    /// <summary>A body was put on, the placeholder too.</summary>
    public event Action? ModelLoadedListener;

    public SceneObject? model { get; set; }

    /// <summary>His body only stands in for the one that is loading.</summary>
    public bool WearsPlaceholder { get; private set; }

    public SceneObject? modelShadow { get; set; }

    public Animation? ActorAnimation => m_ActorAnimation;

    /// <summary>The node of the body that the camera follows, if it has one.</summary>
    public Transform? FollowTransform
    {
        get
        {
            if (_followNode.Model != model)
                _followNode = (model, model?.Transform.Find(FollowNodeName));
            return _followNode.Node;
        }
    }

    public virtual CommonModelType getModelType() => CommonModelType.Monster;

    /// <summary>Whether the placeholder may stand in for him.</summary>
    public virtual bool loadDefaultModel() => true;

    public virtual float GetModelScale() => 1;

    /// <param name="bUpdate">Also when it is the model that he has.</param>
    public virtual void setModelId(ushort id, bool bUpdate)
    {
        nDirtyModelId = 0;
        if (id == modelId && !bUpdate)
            return;
        if (!bInitVisible)
        {
            nDirtyModelId = id;
            return;
        }

        modelId = id;
        _body.Load(ModelKey.Of(getModelType(), id), body => Install(body, id), _ => !IsDestroyed(), OnModelFailed);
        if (model is null && id != 0 && loadDefaultModel())
            _body.LoadPlaceholder(ModelKey.Of(CommonModelType.Monster, 0), body => Install(body, 0));
    }

    /// <summary>Puts a body on. The one before has been taken down by now.</summary>
    public virtual void onModelLoaded(SceneObject new_model, int modelId)
    {
        new_model.Transform.LocalScale = new Vector3(GetModelScale());
        new_model.GetComponent<Animation>()?.OnlyWhileRendered = true;
        Wear(new_model);
    }

    public virtual void destroyModel()
    {
        ForgetModel();
        _body.Release();
    }

    public void CallModelLoadedListener() => ModelLoadedListener?.Invoke();

    /// <summary>Puts the body into the saddle, or on its own feet.</summary>
    public virtual void updateActorModuleTransform()
    {
        model?.AttachTo((mountShowed ? mountModel?.FindInTree(s_RideNodeName)?.Transform : null) ?? TF);
        ActorMgr.ApplyShadow(this);
    }

    public virtual Renderer? GetModelRendered() => gameObject.GetComponentInChildren<SkinnedRenderer>(inactiveToo: true);

    public virtual void ApplyQuality(uint globalId, SceneObject obj) => ActorMgr.ApplyQuality(globalId, obj);

    public virtual void setLayer(SceneObject obj) => obj.Layer = ActorLayer;

    /// <summary>The body's node of that name, or else his root.</summary>
    public virtual Transform GetBone(string? boneName) => (model is null ? null : GetBoneInChild(model.Transform, boneName)) ?? TF;

    public Transform? GetBoneInChild(Transform ParentTransform, string? boneName) =>
        string.IsNullOrEmpty(boneName) ? null : ParentTransform.SceneObject.FindInTree(boneName)?.Transform;

    /// <summary>The picture for the target frame.</summary>
    public virtual string GetHeadIconPath(out string headIconName) =>
        ActorMgr.Instance.GetCommonHeadIconPath(getModelType(), (ushort)modelId, out headIconName);

    public void SetEnableAnimation(Animation? animation, bool bEnable) => animation?.Enabled = bEnable;

    /// <summary>The body that was asked for can't be loaded. That is logged already.</summary>
    protected virtual void OnModelFailed() { }

    /// <summary>Gives the body back, and no longer wants one that is on its way.</summary>
    protected void ClearModel()
    {
        _body.Cancel();
        destroyModel();
        modelId = -1;
    }

    private protected void Install(SceneObject body, int id)
    {
        WearsPlaceholder = id == 0 && modelId != 0;
        onModelLoaded(body, id);
        CallModelLoadedListener();
    }

    /// <summary>Makes it the body that is seen, moves and flashes.</summary>
    private protected void Wear(SceneObject body)
    {
        (model, modelShadow, m_ActorAnimation) = (body, body.FindChild(ShadowNodeName), body.GetComponent<Animation>());
        modelShadow?.GetComponent<Renderer>()?.SharedMaterial?.RenderQueue = Material.DecalQueue;
        updateActorModuleTransform();
        EnableAnimations(IsVisible());
        CreateBoxColldier();
        updateHeadInfo();
        if (HasMissedAction)
            Recover();
        else
            RefreshAction();

        // He may have died, or set out, before he had a body.
        if (IsDead() && currentAction != ActionType.Die)
            SetAction(ActionType.Die, 0, showLastFrame: true);
        else if (IsWalking && currentAction is ActionType.None or ActionType.Idle)
            playRunAction();
        setMaterial(body);
        ApplyQuality(globalId, body);
        if (ActorMgr.GetActor(globalId) == this)
            ActorMgr.FireActorEvent(this, ActorMgr.ModelChangedEvent);
    }

    /// <summary>Leaves the body as he got it. Who owns it gives it back.</summary>
    private protected virtual void ForgetModel()
    {
        clearMaterial();
        (model, modelShadow, m_ActorAnimation) = (null, null, null);
    }

    private void EnableAnimations(bool enable)
    {
        SetEnableAnimation(m_ActorAnimation, enable);
        SetEnableAnimation(m_MountAnimation, enable);
    }
}
