using System.Collections;
using System.Numerics;
using Engine;

namespace Corelay.Scene;

/// <summary>Smears the picture of the camera on its object towards a point, while it is enabled.</summary>
public sealed class RadialBlur : Component
{
    public int iteration = 1;
    public float blurStrength;
    public float blurWidth;

    /// <summary>On the screen, from 0 to 1.</summary>
    public Vector2 center = new(0.5f);

    private ScreenEffect? _effect;

    protected override void OnEnabled()
    {
        Shader? shader = Shader.Find(ShaderManager.ShaderImageEffectRadialBlur);
        if (shader == null)
            Log.Error("shader missing!");
        if (shader == null || !Camera.AreEffectsSupported)
        {
            Enabled = false;
            return;
        }
        _effect ??= new ScreenEffect(new Material(shader));
        GetComponent<Camera>()?.Effects.Add(_effect);
    }

    protected override void OnDisabled() => GetComponent<Camera>()?.Effects.Remove(_effect!);

    protected override void OnLateFrame()
    {
        _effect!.Passes = Math.Max(1, iteration);
        _effect.Material.SetFloat("_BlurStrength", blurStrength);
        _effect.Material.SetFloat("_BlurWidth", blurWidth);
        _effect.Material.SetVector("_Center", new Vector4(center, 0, 0));
    }
}

/// <summary>Part of an effect: each time it is enabled, it blurs the main camera's picture towards itself for a while.</summary>
public sealed class RadialBlurControl : Component
{
    /// <summary>A note of whoever made the effect. The passes are set on the <see cref="RadialBlur"/> of the camera.</summary>
    public int iteration = 1;

    // Factors at even distances over the duration. Without values the factor is 1.
    public float[] blurStrengthCurve = [];
    public float[] blurWidthCurve = [];

    public float strength = 500;
    public float width = 0.5f;

    /// <summary>The delay, in seconds.</summary>
    public float timeStart;

    public float duration = 1;

    private RadialBlur? _blur;

    public IEnumerator RadialBlurCo(float delay, float seconds, float fullWidth, float fullStrength)
    {
        yield return new WaitSeconds(delay);
        for (float progress = 0; progress < 1 && _blur.IsAlive(); progress += Runtime.Current.Clock.DeltaTime / seconds)
        {
            _blur.Enabled = true;
            _blur.blurWidth = fullWidth * Sample(blurWidthCurve, progress);
            _blur.blurStrength = fullStrength * Sample(blurStrengthCurve, progress);
            _blur.center = _blur.GetComponent<Camera>()!.WorldToViewport(Transform.Position).AsVector2();
            yield return null;
        }
        _blur?.Enabled = false;
    }

    protected override void OnEnabled()
    {
        if (!Camera.AreEffectsSupported)
        {
            Enabled = false;
            return;
        }
        _blur = Camera.Main?.GetComponent<RadialBlur>();
        _blur?.Enabled = false;
        StartRoutine(RadialBlurCo(timeStart, duration, width, strength));
    }

    // The effect may go back into its pool before the blur is over.
    protected override void OnDisabled()
    {
        StopAllRoutines();
        _blur?.Enabled = false;
    }

    private static float Sample(float[] curve, float progress)
    {
        if (curve.Length == 0)
            return 1;
        float at = progress * (curve.Length - 1);
        return float.Lerp(curve[(int)at], curve[Math.Min((int)at + 1, curve.Length - 1)], at - (int)at);
    }
}
