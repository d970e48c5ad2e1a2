/*
 * Tests drawing order between nested canvases and particle effects, with a 3D scene behind them.
 * Build leaves the sky and five see-through panes to the given camera, and a canvas with its own
 * camera lays panels, sparks and a dark focus sheet over them. Sort orders decide what covers
 * what: panels at 0, 10, 20 and 30, each effect one above its panel, the sheet at 100. Step moves
 * the transform that Build keeps, so Build has to run first.
 */
using System.Numerics;
using Engine;
using static Corelay.Gallery.UiKit;

namespace Corelay.Gallery.Scenes;

/// <summary>Numbered panels with effects between them, a focus hole, and panes of glass that a camera circles.</summary>
internal sealed class Layers : IGalleryScene
{
    private Transform _eye = null!;

    public void Build(Camera camera)
    {
        _eye = camera.Transform;
        new SceneObject("Sky").AddComponent<Sky>();
        for (int i = 0; i < 5; i++)
        {
            var pane = new SceneObject("pane").AddComponent<MeshRenderer>();
            pane.Mesh = Shapes.Box(new Vector3(2.2f, 1.6f, 0.02f));
            Color[] colors = [Painter.Red, Painter.Gold, Painter.Moss, Painter.RiverBlue, Painter.Paper];
            pane.SharedMaterial = new Material(Shader.Find("Engine/Transparent")!) { Color = colors[i] with { A = 0.6f } };
            // Counting from the middle pane centres the row: i = 0 stands at (-1.4, 0, -2.8) and i
            // = 4 at (1.4, 1.2, 2.8).
            pane.Transform.Position = new Vector3((i - 2) * 0.7f, 0.3f * i, (i - 2) * 1.4f);
        }

        // Clears only bit 5, so the UI layer is left to the canvas camera and is not drawn again
        // from the circling one.
        camera.LayerMask = ~(1u << Layer);
        Transform root = NewCanvas(Color.Clear);
        Camera ui = root.GetComponent<Canvas>()!.WorldCamera!;
        // Replaces the colour clear set by NewCanvas, which would wipe out the scene behind the
        // panels.
        ui.Clear = CameraClear.Depth;
        Sprite round = Rounded(14);
        var sparks = new Material(Shader.Find("Engine/ParticleBlend")!) { MainTexture = Painter.Glow() };
        for (int i = 0; i < 4; i++)
        {
            Transform panel = Box(Place<Image>(root, new Vector2(0, 1), new Rect(60 + (i * 120), -60 - (i * 60), 300, 170), $"panel {i}"),
                round, i % 2 == 0 ? Panel : Painter.Earth).Transform;
            panel.SceneObject.Layer = Layer;
            var canvas = panel.SceneObject.AddComponent<Canvas>();
            (canvas.OwnSortOrder, canvas.SortOrder) = (true, i * 10);
            Write(Place<Text>(panel, new Vector2(0, 1), new Rect(14, -8, 270, 40)), $"panel {i * 10}, effect {(i * 10) + 1}", 22,
                TextAlignment.MiddleLeft);

            ParticleSystem effect = new SceneObject("effect").AddComponent<ParticleSystem>();
            effect.SceneObject.Layer = Layer;
            effect.Transform.SetParent(panel, false);
            effect.Transform.LocalPosition = new Vector3(150, -85, 0);
            (effect.SharedMaterial, effect.SortingOrder, effect.Rate, effect.Life) = (sparks, (i * 10) + 1, 14, new Vector2(1.2f, 1.6f));
            (effect.Speed, effect.Size, effect.StartColor, effect.ScalesWithHierarchy) =
                (new Vector2(60, 110), new Vector2(26, 44), i % 2 == 0 ? Painter.Gold : Painter.Mist, true);
            effect.ColorOverLife = [new(1, 1, 1, 0.9f), new(1, 1, 1, 0)];
        }

        Image focus = Fill<Image>(root);
        (focus.Color, focus.TakesHits) = (new Color(0, 0, 0, 0.6f), false);
        focus.SceneObject.Layer = Layer;
        var over = focus.SceneObject.AddComponent<Canvas>();
        (over.OwnSortOrder, over.SortOrder) = (true, 100);
        focus.Material = new Material(Shader.Find("Kaldrun/UIFocusMask")!);
        focus.Material.SetVector("_Center", new Vector4(250, -40, 0, 0));
        focus.Material.SetFloat("_Silder", 900);
    }

    public void Step(float time)
    {
        (float sin, float cos) = MathF.SinCos(time * 0.8f);
        // A circle of radius 7 at height 2 that starts at (0, 2, -7); one round takes 2π / 0.8,
        // about 7.85 units of time.
        _eye.Position = new Vector3(sin * 7, 2, -cos * 7);
        _eye.LookAt(new Vector3(0, 0.4f, 0));
    }
}
