/*
 * Checks that particle effects sort together with canvases that overlap. Build stacks three
 * panels, each a canvas with its own sort order of 0, 10 or 20, and AddSparks puts an effect with
 * the same order on each. The scene has no step of its own, as the particles move by themselves.
 */
using System.Numerics;
using Engine;
using static Corelay.Gallery.UiKit;

namespace Corelay.Gallery.Scenes;

/// <summary>Numbered panels with sparks: each effect lies on its own panel and below the next one.</summary>
internal sealed class UiLayers : IGalleryScene
{
    public void Build(Camera camera)
    {
        Transform root = NewCanvas(Color.FromRgb(0x14213D));
        Sprite round = Rounded(12);
        Color[] grounds = [Panel, Color.FromRgb(0x4F8A6D), Color.FromRgb(0x8C3B3B)];
        for (int i = 0; i < grounds.Length; i++)
        {
            int order = i * 10;
            // Panels shift by 220 and 120 but measure 420 by 300, so neighbours overlap by 200 by
            // 180, where a wrong order would show.
            Canvas layer = Place<Canvas>(root, new Vector2(0.5f), new Rect((i * 220) - 220, 120 - (i * 120), 420, 300));
            (layer.OwnSortOrder, layer.SortOrder, layer.SceneObject.Layer) = (true, order, Layer);
            Box(Fill<Image>(layer.Transform), round, grounds[i]);
            Write(Place<Text>(layer.Transform, new Vector2(0, 1), new Rect(20, -14, 380, 40)), $"第{i + 1}层 · {order}", 28, TextAlignment.MiddleLeft);
            AddSparks(layer.Transform, order, i == 1 ? Ink : Accent);
        }
    }

    private static void AddSparks(Transform panel, int order, Color color)
    {
        ParticleSystem sparks = Place<ParticleSystem>(panel, new Vector2(0.5f), default, "sparks");
        sparks.SceneObject.Layer = Layer;
        // The rounded sprite's texture serves as a white disc, which the start colour tints.
        sparks.SharedMaterial = new Material(Shader.Find("Engine/ParticleBlend")!) { MainTexture = Rounded(14).Texture };
        (sparks.SortingOrder, sparks.ScalesWithHierarchy, sparks.StartColor) = (order, true, color);
        (sparks.Rate, sparks.Life, sparks.Speed, sparks.Size) = (60, new Vector2(1.5f), new Vector2(120, 240), new Vector2(10, 26));
        (sparks.Source, sparks.ColorOverLife) = (ParticleSource.Sphere, [Color.White, new Color(1, 1, 1, 0)]);
    }
}
