using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.Plot;

// What the player sees of a plot: its cameras, its UI and its fades.
public sealed partial class PlotManager
{
    /// <summary>The length of every fade of a plot.</summary>
    public const float FadeSeconds = 0.5f;

    private static readonly PlotEventType[] s_film = [PlotEventType.FullAnimation];

    /// <summary>A grey event is live.</summary>
    public bool AddGray { get => _play?.IsGray ?? false; set => _play?.IsGray = value; }

    /// <summary>The game's UI isn't drawn during a plot. Scripts put their dialogues under this canvas.</summary>
    public Canvas? GetCanvas() => _play?.Loader?.GetCanvas();

    public Camera? GetCamera() => _play?.Camera;

    public void SetCamera(Camera camera) => _play?.Camera = camera;

    /// <summary>The plot's UI is there, so the plot can begin.</summary>
    public void CameraLoadComplete() => _play?.IsUiLoaded = true;

    /// <summary>Whether camera events place the plot camera. Otherwise it stands where the game's camera does.</summary>
    public bool CanControlCamera() => _play?.ControlsCamera ?? false;

    public Vector3 GetDefaultCameraPos() => _play?.MainCamera?.Transform.Position ?? Vector3.Zero;

    public Quaternion GetDefaultCameraRot() => _play?.MainCamera?.Transform.Rotation ?? Quaternion.Identity;

    public bool IsRecoverCameraOnce() => Script?.IsRecoverCameraOnce() ?? false;

    public void SetCameraCulling(bool hide) => _play?.Loader?.SetCameraCulling(hide);

    /// <summary>Hangs a copy of the object on the plot camera.</summary>
    public void SetEffect(SceneObject effect) => _play?.Loader?.SetEffect(effect);

    /// <summary>Shows or hides the skip button. A plot that can't be skipped never gets it back.</summary>
    public void ShowUIMain(bool show)
    {
        if (!show || Script is { not_skip: false })
            _play?.Loader?.ShowUIMain(show);
    }

    /// <summary>Draws layer 22 into a texture, such as a speaker's portrait. A play has one; the first call makes it.</summary>
    public Camera? GetTextureCamera(int w, int h, float fov)
    {
        if (_play is not { TextureCamera: null, Loader: { } loader } play)
            return _play?.TextureCamera;
        play.Texture = RenderTexture.Take(w, h, depthBits: 16, samples: 4);
        Camera camera = PlotStage.AddCamera(loader.Transform, "texture camera", fov, order: 1, 1 << PlotStage.PortraitLayer);
        (camera.Orthographic, camera.OrthographicSize, camera.Far, camera.Target) = (true, 0.7f, 200, play.Texture);
        (camera.Clear, camera.ClearColor) = (CameraClear.Color, new Color(0, 0, 0, 0));
        return play.TextureCamera = camera;
    }

    /// <summary>Fades are counted, so that the ending can clear those left open. The action is dropped when the play ends first.</summary>
    public void FadeIn(float time, FadeComponent.FadeAction? action)
    {
        if (_play is not { } play)
            return;
        play.OpenFades++;
        FadeComponent.GetInstance().FadeIn(time, () =>
        {
            if (play.IsRunning)
                action?.Invoke();
        });
    }

    public void FadeInImmediate() => FadeIn(0, null);

    /// <summary>The plot waits until the screen is black.</summary>
    public void FadeInProcess()
    {
        _play?.IsFadingIn = true;
        FadeIn(FadeSeconds, () => _play!.IsFadingIn = false);
    }

    /// <summary>Nothing without an open fade-in of this play.</summary>
    public void FadeOut(float time)
    {
        if (_play is not { OpenFades: > 0 })
            return;
        _play.OpenFades--;
        FadeComponent.GetInstance().FadeOut(time, null);
    }

    public bool SkipFadeIn() => Script?.SkipFadeIn() ?? false;

    internal void CountCaptions(int more) => _play?.Loader?.CountCaptions(more);

    /// <summary>The player wants to skip: does it at once or behind a fade, as the plot says.</summary>
    internal void Skip(FadeComponent.FadeAction skip)
    {
        if (SkipFadeIn())
            FadeIn(FadeSeconds, skip);
        else
            skip();
    }

    private void TakeView(Play play, PlotScript script)
    {
        Camera main = play.MainCamera = Camera.Main ?? throw new InvalidOperationException("There is no main camera.");
        main.LayerMask = 0;
        // The roots keep what they find. They must have found the game's before the plot makes objects of the same names.
        _ = UiRoots.Instance.UiCamera;
        if (UiRoots.Instance.Canvas?.GetComponent<Canvas>()?.WorldCamera is { } gameUi && !script.IsShowUI())
            (play.GameUiCamera, gameUi.Enabled) = (gameUi, false);

        var loader = play.Loader = (PlotEventCameraLoad)AddPart(play, $"Plot Camera {play.Id}", typeof(PlotEventCameraLoad));
        loader.SetCullUI(script.IsShowUI());
        loader.OnFire();
        loader.SetEffect(main.SceneObject.FindChild("Effect") ?? throw new InvalidOperationException("The main camera has no \"Effect\"."));
    }

    /// <summary>The game's camera jumps to where the player is looking from.</summary>
    private void SaveCamera()
    {
        Camera? film = PartsOf<PlotEventFullAnimation>().Where(f => !f.IsSkip()).Select(f => f.GetCamera()).FirstOrDefault(c => c != null);
        if ((film ?? GetCamera()) is { } camera)
            LogicManager.SetCameraTransformImmediate(camera.Transform);
    }
}
