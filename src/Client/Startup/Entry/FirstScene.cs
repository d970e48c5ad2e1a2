using System.Numerics;
using Engine;

namespace Corelay.Startup;

/// <summary>
/// The objects that the client starts with. They stay for the whole run, and their names are contracts: the host and the scripts
/// look for them.
/// </summary>
internal static class FirstScene
{
    public const int UiLayer = UiRoots.UiLayer;

    /// <summary>The UI's cameras stand behind the world and each other, out of sight, so that no camera draws another's effects.</summary>
    private const float CameraSpacing = 1024;

    private static readonly Color s_night = Color.FromRgb(0x14213D);

    public static void Build()
    {
        new SceneObject("GameManager").KeepAcrossLevels();
        AddBackdrop();
        SceneObject canvas = AddCanvas("Canvas", AddUiCamera(), order: 0, "BackLayer", "TopLayer");
        // Screens take their font from here.
        canvas.AddComponent<Text>().TakesHits = false;
        AddCanvas("TopCanvas", AddTopCamera(), order: 100, "TopLayer");

        // Reports leave through it for as long as the game runs.
        var main = new SceneObject("Main");
        main.KeepAcrossLevels();
        main.AddComponent<Main>();
    }

    /// <summary>Clears the window where no camera looks at a world.</summary>
    private static void AddBackdrop()
    {
        var backdrop = new SceneObject("Backdrop");
        backdrop.KeepAcrossLevels();
        Camera camera = backdrop.AddComponent<Camera>();
        (camera.Clear, camera.ClearColor, camera.LayerMask, camera.Order) = (CameraClear.Color, s_night, 0, -100);
    }

    private static Camera AddUiCamera()
    {
        Camera camera = new SceneObject("UICamera").AddComponent<Camera>();
        (camera.Orthographic, camera.Clear, camera.LayerMask, camera.Order) = (true, CameraClear.Depth, 1 << UiLayer, 100);

        // Portraits stand on the same layer, in a column at x = 0.
        camera.Transform.Position = new Vector3(100, 0, -CameraSpacing);
        return camera;
    }

    /// <summary>Fades have a camera of their own, since cut-scenes switch the other one off.</summary>
    private static Camera AddTopCamera()
    {
        Camera camera = new SceneObject("TopCamera").AddComponent<Camera>();
        (camera.Orthographic, camera.Clear, camera.LayerMask, camera.Order) = (true, CameraClear.Nothing, 1 << UiLayer, 101);
        camera.Transform.Position = new Vector3(100, 0, -2 * CameraSpacing);
        camera.SceneObject.KeepAcrossLevels();
        return camera;
    }

    private static SceneObject AddCanvas(string name, Camera camera, int order, params string[] layers)
    {
        var root = new SceneObject(name) { Layer = UiLayer };
        root.KeepAcrossLevels();
        Canvas canvas = root.AddComponent<Canvas>();
        (canvas.WorldCamera, canvas.SortOrder, canvas.TakesHits) = (camera, order, true);
        foreach (string layerName in layers)
        {
            var layer = new SceneObject(layerName) { Layer = UiLayer };
            layer.Transform.SetParent(root.Transform, keepWorldPlacement: false);
            layer.Transform.MatchRect();
            layer.Transform.LocalPosition = Vector3.Zero;
        }
        return root;
    }
}
