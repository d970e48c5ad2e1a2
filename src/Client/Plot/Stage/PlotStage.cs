using Engine;

namespace Corelay.Plot;

/// <summary>The layers of a cut-scene, and the cameras and canvases that it builds for itself.</summary>
internal static class PlotStage
{
    public const int SceneryLayer = 8, HeroLayer = 10, NpcLayer = 11, MonsterLayer = 13, PlotLayer = 20, PortraitLayer = 22;

    /// <summary>The archive of the skip button and the boss's card.</summary>
    public const string UiArchive = "UI/Builds/Task";

    /// <summary>The figures that a plot shows. The world's NPCs and monsters can be left out.</summary>
    public static uint FigureLayers(bool hidesWorld) =>
        (1u << HeroLayer) | (1u << PlotLayer) | (hidesWorld ? 0 : (1u << NpcLayer) | (1u << MonsterLayer));

    public static SceneObject AddChild(Transform parent, string name, int layer = 0)
    {
        var child = new SceneObject(name) { Layer = layer };
        child.Transform.SetParent(parent, keepWorldPlacement: false);
        return child;
    }

    public static Camera AddCamera(Transform parent, string name, float fieldOfView, float order, uint layers)
    {
        Camera camera = AddChild(parent, name).AddComponent<Camera>();
        (camera.FieldOfView, camera.Near, camera.Far, camera.Order, camera.LayerMask) = (fieldOfView, 0.3f, 100, order, layers);
        return camera;
    }

    /// <summary>A canvas with a camera of its own. It takes every click that its controls don't.</summary>
    public static Canvas AddCanvas(Transform parent, int sortOrder)
    {
        Camera camera = AddCamera(parent, "UICamera", Camera.Main?.FieldOfView ?? 60, order: 2, 1 << UiRoots.UiLayer);
        (camera.Clear, camera.SceneObject.Layer) = (CameraClear.Depth, UiRoots.UiLayer);
        SceneObject events = AddChild(camera.Transform, "EventSystem", UiRoots.UiLayer);
        Canvas canvas = AddChild(events.Transform, "Canvas", UiRoots.UiLayer).AddComponent<Canvas>();
        (canvas.WorldCamera, canvas.PlaneDistance, canvas.SortOrder, canvas.TakesHits) = (camera, 1.5f, sortOrder, true);
        canvas.SceneObject.AddComponent<NoDrawingRayCast>();
        return canvas;
    }

    /// <summary>Puts the skip button on a canvas. Then calls back with its panel, or with null when that can't be had.</summary>
    public static void AddSkipButton(ResHelper assets, Canvas canvas, Action skip, Action<SceneObject?>? done = null) =>
        LoadPanel(assets, "PlotMain", canvas, "plot_main", panel =>
        {
            panel?.FindChild("right_top")?.GetComponent<Button>()?.Clicked.AddListener(skip);
            done?.Invoke(panel);
        });

    /// <summary>Doesn't call back once the canvas is gone.</summary>
    public static void LoadPanel(ResHelper assets, string template, Canvas canvas, string name, Action<SceneObject?> done) =>
        assets.Load<SceneObject>(UiArchive, template, loaded =>
        {
            if (canvas.IsDestroyed)
                return false;
            if (loaded is null)
                Log.Error($"The cut-scene goes on without \"{template}\" of {UiArchive}");
            SceneObject? panel = loaded is null ? null : SceneObject.Copy(loaded, canvas.Transform);
            panel?.Name = name;
            done(panel);
            return true;
        });

    public static void SetRendererLayers(this SceneObject root, int layer)
    {
        foreach (Renderer renderer in root.GetComponentsInChildren<Renderer>(inactiveToo: true))
            renderer.SceneObject.Layer = layer;
    }
}
