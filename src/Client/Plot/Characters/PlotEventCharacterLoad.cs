using System.Numerics;
using Engine;

namespace Corelay.Plot;

/// <summary>
/// A character of the plot: an actor made from a model, or the local player. No further event fires until his model is there.
/// A made actor is hidden until the plot is ready; one that is loaded later stays so until an event shows him.
/// </summary>
public class PlotEventCharacterLoad : PlotEventBase
{
    private const int TheHero = -1, CopyOfHero = 0;
    private const float HeadHeightShare = 0.65f;

    private bool _isLocal;
    private bool _isPlayerModel;
    private bool _staysHidden;
    private Vector3 _cameraOffset;
    private float? _ownSpeed;

    private protected int CharId { get; private set; }

    private protected CustomActor? Actor { get; set; }

    private protected float Height { get; set; } = 2.2f;

    /// <summary>The layer that he has in the world; null for an actor of the plot's own.</summary>
    private protected virtual int? WorldLayer => _isLocal ? PlotStage.HeroLayer : null;

    /// <summary>His real model, not the one that stands in while it loads.</summary>
    private protected bool HasModel => Actor is { model: not null, WearsPlaceholder: false };

    /// <summary>Null once he is gone.</summary>
    public virtual CustomActor? GetActor() => Actor is { } actor && !actor.IsDestroyed() ? actor : null;

    /// <summary>The actor's root object.</summary>
    public SceneObject? GetModel() => GetActor()?.gameObject;

    /// <summary>As soon as he has his model, which may be before the plot has stopped waiting for him.</summary>
    public Animation? GetAnimation() => HasModel || event_data.IsComplete() ? GetActor()?.ActorAnimation : null;

    public bool IsExistAnim() => GetAnimation() is not null;

    public virtual string GetName() => Actor?.actorName ?? "";

    public float GetHeight() => Height;

    public bool IsLocal() => _isLocal;

    public bool IsPlayerModel() => _isPlayerModel;

    public bool IsNPC() => this is PlotEventCharacterLoadSceneNPC;

    public bool IsMonster() => this is PlotEventCharacterLoadMonster;

    /// <summary>Whether the actor is the plot's own, which steps and destroys him.</summary>
    public virtual bool ActorNeedUpdate() => !_isLocal;

    /// <summary>Where a camera with that field of view stands to frame his head. The first answer is kept.</summary>
    public virtual Vector3 GetCamOffset(float angle)
    {
        if (_cameraOffset == Vector3.Zero && Actor?.GetOriBodyHeight() is { } height)
            _cameraOffset = height * new Vector3(0, HeadHeightShare, (HeadHeightShare - 1) / MathF.Tan(angle * MathF.PI / 360));
        return _cameraOffset;
    }

    public void SetVisible(bool show) => GetActor()?.SetVisible(show);

    public void CheckSetVisible()
    {
        if (!_staysHidden)
            SetVisible(true);
    }

    public override void OnFire()
    {
        ReadCharId();
        int modelId = event_data.GetInt("model_id");
        (_isLocal, _isPlayerModel, _staysHidden) = (modelId == TheHero, modelId == CopyOfHero, event_data.GetBool("init_hide"));
        if (_isLocal)
            Actor = ActorMgr.localPlayer;
        else
            MakeActor(_isPlayerModel ? ActorMgr.localPlayer!.configId : (ushort)modelId);
        SetVisible(_isLocal && !_staysHidden);
        manager.SetChar(CharId, this);
        if (_isLocal)
            event_data.Complete();
    }

    public override void OnUpdate()
    {
        if (ActorNeedUpdate())
            GetActor()?.OnUpdate(GameTime.Now);
        if (event_data.IsComplete())
            return;
        if (HasModel)
        {
            MoveToPlotLayer();
            event_data.Complete();
        }
        else if (GetActor() is null or PlotActor { HasModelFailed: true } || HasWaitedTooLong)
        {
            Log.Warning($"{manager.playingId} character load charid {CharId} fail");
            if (manager.GetChar(CharId) == this)
                manager.RemoveChar(CharId);
            GiveUp();
        }
    }

    /// <summary>Ends an actor of the plot's own. Those of the world stay.</summary>
    public virtual void Destroy()
    {
        if (!ActorNeedUpdate() || Actor is not { } actor)
            return;
        Actor = null;
        actor.OnDestroy();
        actor.DestroyGameObject();
    }

    internal void MoveToPlotLayer()
    {
        if (WorldLayer is not null || HasModel)
            GetModel()?.SetRendererLayers(PlotStage.PlotLayer);
    }

    /// <summary>An actor of the world is seen again, on his own layer. The layer also goes back if he has left for a pool.</summary>
    internal void Restore()
    {
        if (WorldLayer is not { } layer)
            return;
        SetVisible(true);
        Actor?.gameObject.SetRendererLayers(layer);
    }

    /// <summary>Walks may overlap, so the speed that he had before the first one is kept here.</summary>
    internal void SetWalkSpeed(float speed)
    {
        _ownSpeed ??= GetActor()?.Speed;
        GetActor()?.Speed = speed;
    }

    internal void RestoreSpeed()
    {
        if (_ownSpeed is { } speed)
            GetActor()?.Speed = speed;
        _ownSpeed = null;
    }

    private protected void ReadCharId() => CharId = event_data.GetInt("char_id");

    /// <summary>The plot goes on without him.</summary>
    private protected void GiveUp()
    {
        Destroy();
        event_data.Complete();
        Finish();
    }

    private void MakeActor(int configId)
    {
        (Vector3 place, Vector3 facing) = (event_data.GetVector("pos"), ReadDirection("rot"));
        CustomActor actor = Actor = manager.CreateActor(configId, CharId);
        actor.SetName(event_data.GetString("name") ?? "");
        if (!place.IsZero())
            actor.SetPosition(Util.IsZero(place.Y) ? place with { Y = 0 } : place);
        actor.SetDirection(facing, true);
    }
}
