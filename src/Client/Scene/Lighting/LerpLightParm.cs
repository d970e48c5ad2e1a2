/*
 * Moves the main light's colour and direction and the surrounding light's rotation from one set to
 * another over a number of seconds. SetLerp first copies the starting set into the target; OnFrame
 * then advances the blend and hands the target to the shaders. The harmonics and the two extra
 * lights keep the starting set's values throughout.
 */
using System.Numerics;
using Engine;

namespace Corelay.Scene;

/// <summary>Blends the main light of one lighting set into that of another, and writes the result through a third.</summary>
public sealed class LerpLightParm : Component
{
    private SceneLightingParam? _target;
    private SceneLightingParam? _from;
    private SceneLightingParam? _to;
    private float _seconds;
    private float _progress;
    private bool _isRunning;

    /// <summary>Takes the objects that carry the three sets. Where one is null, the set of the last blend stays.</summary>
    public void SetLerp(SceneObject? target, SceneObject? from, SceneObject? to, float seconds)
    {
        (_seconds, _progress, _isRunning) = (seconds, 0, true);
        // An object without the component clears the field, whereas a null object keeps it.
        _target = target == null ? _target : target.GetComponent<SceneLightingParam>();
        _from = from == null ? _from : from.GetComponent<SceneLightingParam>();
        _to = to == null ? _to : to.GetComponent<SceneLightingParam>();
        if (_target == null || _from == null)
            return;
        (_target.envSHR, _target.envSHG, _target.envSHB) = (_from.envSHR, _from.envSHG, _from.envSHB);
        (_target.envRotation, _target.shadowLightAttr) = (_from.envRotation, _from.shadowLightAttr);
        (_target.shadowLightDir, _target.shadowLightParam) = (_from.shadowLightDir, _from.shadowLightParam);
        _target.SetupParams();
    }

    protected override void OnFrame()
    {
        if (!_isRunning || _seconds == 0 || !_target.IsAlive() || !_from.IsAlive() || !_to.IsAlive())
            return;
        // A fraction of the whole: 0.5 s of a 2 s blend adds 0.25. Running is decided before the
        // clamp, so the frame that passes 1 still writes the end values.
        _progress += Runtime.Current.Clock.DeltaTime / _seconds;
        (_isRunning, _progress) = (_progress <= 1, Math.Clamp(_progress, 0, 1));
        _target.shadowLightParam = Vector3.Lerp(_from.shadowLightParam, _to.shadowLightParam, _progress);
        _target.envRotation = BlendAngles(_from.envRotation, _to.envRotation);
        _target.shadowLightDir = BlendAngles(_from.shadowLightDir, _to.shadowLightDir);
        _target.SetupParams();
    }

    /// <summary>
    /// Blending as rotations takes the short way round: from 350 to 10 degrees about one axis it
    /// passes 0, not 180.
    /// </summary>
    private Vector3 BlendAngles(Vector3 from, Vector3 to)
    {
        Quaternion blended = Quaternion.Lerp(Quaternion.Euler(from), Quaternion.Euler(to), _progress);
        return blended.eulerAngles;
    }
}
