using System.Numerics;

namespace Engine.Tests.Ui;

/// <summary>A canvas of 1334 × 750 units before its own camera, one pixel a unit.</summary>
public abstract class UiTest : RuntimeTest
{
    protected UiTest()
    {
        var camera = new SceneObject("UICamera");
        camera.Transform.Position = new Vector3(100, 50, -20);
        Camera = camera.AddComponent<Camera>();
        Camera.Orthographic = true;
        Canvas = new SceneObject("Canvas").AddComponent<Canvas>();
        Canvas.WorldCamera = Camera;
        Canvas.TakesHits = true;
    }

    protected Camera Camera { get; }

    protected Canvas Canvas { get; }

    protected Transform Root => Canvas.Transform;

    /// <summary>An element whose middle is at (x, y) from the middle of its parent.</summary>
    protected static T Add<T>(Transform parent, float x, float y, float width, float height, string name = "element") where T : Component,
        new()
    {
        var node = new SceneObject(name);
        node.Transform.SetParent(parent, keepWorldPlacement: false);
        node.Transform.SizeDelta = new Vector2(width, height);
        node.Transform.AnchoredPosition = new Vector2(x, y);
        return node.AddComponent<T>();
    }

    protected static Vector2 Screen(float x, float y) => new(667 + x, 375 + y);
}
