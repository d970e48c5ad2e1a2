using System.Numerics;
using Engine;

namespace Corelay.Scene;

/// <summary>
/// Shows still water its banks: a second camera looks up from as far below the water as the main camera is above it. Goes on the object
/// that draws the water, whose height is that of the surface.
/// </summary>
public class WaterMirror : Component
{
    private Camera? _camera;

    /// <summary>Of the reflection texture, in pixels. Ripples hide that it is small.</summary>
    public int Width { get; set; } = 480;

    /// <summary>Layers of small things that nobody misses in the water. Its own layer is never seen.</summary>
    public int[] UnseenLayers { get; set; } = [];

    /// <summary>
    /// The mirror draws the scene a second time, which is too much for the lower quality levels while the game is played.
    /// </summary>
    public bool HighQualityOnly { get; set; }

    protected override void OnLateFrame()
    {
        if (HighQualityOnly && Managers.Quality.level != QualityLevels.High)
        {
            if (_camera != null)
                OnDisabled();
            return;
        }
        if (Camera.Main is not { } main || main == _camera)
            return;
        _camera ??= MakeCamera(main);
        if (!FitsScreen(_camera.Target))
            ChangeTarget(_camera);

        // Nobody sees through the ripples that the reflection is a frame old.
        _camera.Enabled = Runtime.Current.Clock.FrameCount % 2 == 0;
        if (!_camera.Enabled)
            return;

        float surface = Transform.Position.Y;
        Vector3 eye = main.Transform.Position, ahead = main.Transform.Forward;
        _camera.Transform.Position = eye with { Y = (2 * surface) - eye.Y };
        _camera.Transform.LookAt(_camera.Transform.Position + (ahead with { Y = -ahead.Y }));
        (_camera.FieldOfView, _camera.Near, _camera.Far) = (main.FieldOfView, main.Near, main.Far);
    }

    protected override void OnDisabled()
    {
        ShowReflection(null);
        RenderTexture.GiveBack(_camera?.Target);
        if (_camera != null)
            Destroy(_camera.SceneObject);
        _camera = null;
    }

    private static bool FitsScreen(RenderTexture? target) =>
        target.IsAlive() && target.Height == HeightFor(target.Width);

    private static int HeightFor(int width) => Math.Max(1, width * Runtime.Current.ScreenHeight / Math.Max(1, Runtime.Current.ScreenWidth));

    private Camera MakeCamera(Camera main)
    {
        var camera = new SceneObject("Water Mirror").AddComponent<Camera>();
        camera.Transform.SetParent(Transform);
        foreach (int layer in UnseenLayers.Append(SceneObject.Layer))
            camera.LayerMask &= ~(1u << layer);
        camera.Order = main.Order - 1;
        return camera;
    }

    private void ChangeTarget(Camera camera)
    {
        RenderTexture.GiveBack(camera.Target);
        camera.Target = RenderTexture.Take(Width, HeightFor(Width), 16);
        ShowReflection(camera.Target);
    }

    private void ShowReflection(Texture? reflection)
    {
        if (GetComponent<Renderer>()?.SharedMaterial is { } water)
            water.MainTexture = reflection;
    }
}
