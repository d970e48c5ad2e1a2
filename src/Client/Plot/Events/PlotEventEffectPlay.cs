using System.Numerics;
using Engine;

namespace Corelay.Plot;

/// <summary>A particle effect at a place, at a character or on the plot's UI, until its particles die or its time is over.</summary>
public sealed class PlotEventEffectPlay : PlotEventTimed
{
    private Vector3 _position;
    private Quaternion _rotation;
    private Transform? _followed;
    private bool _turnsAlong;
    private bool _isOnUi;
    private CommonEffectData? _row;
    private EffectInstance? _instance;
    private SceneObject? _effect;
    private ParticleSystem? _particles;
    private (SceneObject Node, int Layer)[] _ownLayers = [];

    public override void OnFire()
    {
        base.OnFire();
        (_position, _rotation) = (event_data.GetVector("pos"), ReadRotation("rot"));
        (_turnsAlong, _isOnUi) = (event_data.GetBool("attach_rot"), event_data.GetBool("ui_effect"));
        if (event_data.GetInt("attach_char_id") is >= 0 and var id && !_isOnUi)
            _followed = manager.GetChar(id)?.GetModel()?.Transform;
        LoadEffectById(event_data.GetInt("res_id"), LoadFinish);
    }

    public override void OnUpdate()
    {
        if (_effect is not null && _particles is null)
            throw new InvalidOperationException($"Plot {manager.playingId}: effect {_row!.Id} has no particle system");
        if (IsCutShort || _particles is { IsAlive: false })
        {
            OnRelease();
            Finish();
        }
        else if (_followed.IsAlive())
        {
            Follow();
        }
    }

    /// <summary>The effect's object is pooled. It must be back, and as it was, before this event's object goes.</summary>
    public override void OnRelease()
    {
        // The manager may have ended all effects, and given this handle to another.
        if (_instance is not null && _instance.EffectData == _row)
            _instance.Destory();
        foreach ((SceneObject node, int layer) in _ownLayers)
            node.Layer = layer;
        (_instance, _effect, _particles, _ownLayers) = (null, null, null, []);
    }

    /// <summary>An id without a row plays nothing.</summary>
    public void LoadEffectById(int id, Action<SceneObject> finish)
    {
        if ((_row = DataManager.effectDataProvider.GetEffectInfo((uint)id)?.Detached()) is not null)
            _instance = Managers.Effect.PlayEffect(_row, unmanaged: true, loaded: effect => finish(effect.obj!), speed: ReadSpeed());
    }

    /// <summary>Runs before the first particle is born.</summary>
    public void LoadFinish(SceneObject effect)
    {
        (_effect, _particles) = (effect, effect.GetComponentInChildren<ParticleSystem>(inactiveToo: true));
        _ownLayers = [.. effect.GetComponentsInChildren<Renderer>(inactiveToo: true).Select(r => (r.SceneObject, r.SceneObject.Layer))];
        effect.SetRendererLayers(_isOnUi ? UiRoots.UiLayer : PlotStage.PlotLayer);

        Transform node = effect.Transform;
        node.SetParent(_isOnUi ? manager.GetCanvas()!.Transform : Transform, keepWorldPlacement: false);
        (node.LocalPosition, node.LocalRotation, node.LocalScale) = (_position, _rotation, Vector3.One);
        if (_followed.IsAlive())
            Follow();
    }

    private void Follow()
    {
        _effect?.Transform.Position = _followed!.Position + _position;
        if (_turnsAlong)
            _effect?.Transform.Rotation = _rotation * _followed!.Rotation;
    }
}
