/*
 * Gives the UI scenes a canvas with its own camera, anchored placement of elements, and sprites
 * computed in code. A scene calls NewCanvas first and uses the transform it returns as the root
 * for Place and Fill. Write and Box then style what was placed and return it, so calls can be
 * nested. Nothing is cached here: each call to Rounded makes a new texture, so scenes share the
 * sprite they get.
 */
using System.Numerics;
using Engine;

namespace Corelay.Gallery;

/// <summary>Textures made in code and short ways to place elements, for the UI scenes.</summary>
internal static class UiKit
{
    public static readonly Color Ink = Color.FromRgb(0xF4EBD9);
    public static readonly Color Panel = Color.FromRgb(0x24384F);
    public static readonly Color Accent = Color.FromRgb(0xE0A458);

    /// <summary>Only what stands on this layer is seen by the camera of <see cref="NewCanvas"/>.</summary>
    public const int Layer = 5;

    /// <summary>A canvas before its own camera.</summary>
    public static Transform NewCanvas(Color ground)
    {
        Camera camera = new SceneObject("UICamera").AddComponent<Camera>();
        (camera.Orthographic, camera.Clear, camera.ClearColor, camera.Order) = (true, CameraClear.Color, ground, 10);
        camera.LayerMask = 1 << Layer;
        // The camera is handed over through WorldCamera, where a scene can find it again to change
        // how it clears.
        Canvas canvas = new SceneObject("Canvas").AddComponent<Canvas>();
        (canvas.WorldCamera, canvas.TakesHits, canvas.SceneObject.Layer) = (camera, true, Layer);
        return canvas.Transform;
    }

    /// <summary>Anchored and pivoted at one point of the parent, (0, 0) bottom left to (1, 1) top right.</summary>
    public static T Place<T>(Transform parent, Vector2 anchor, Rect place, string name = "element") where T : Component, new()
    {
        var node = new SceneObject(name);
        Transform t = node.Transform;
        t.SetParent(parent, keepWorldPlacement: false);
        (t.AnchorMin, t.AnchorMax, t.Pivot) = (anchor, anchor, anchor);
        (t.AnchoredPosition, t.SizeDelta) = (new Vector2(place.X, place.Y), new Vector2(place.Width, place.Height));
        return node.AddComponent<T>();
    }

    public static T Fill<T>(Transform parent, float border = 0) where T : Component, new()
    {
        // Place sets up a centred element without size; stretching the anchors makes it follow the
        // parent. The negative size takes the border off both sides, so a border of 7 in a parent
        // of 32 leaves 18.
        T added = Place<T>(parent, new Vector2(0.5f), default);
        Transform t = added.Transform;
        (t.AnchorMin, t.AnchorMax, t.SizeDelta) = (Vector2.Zero, Vector2.One, new Vector2(-2 * border));
        return added;
    }

    /// <summary>
    /// Resets colour to Ink and turns hits off, so another colour has to be set after this call.
    /// </summary>
    public static Text Write(Text text, string value, int size, TextAlignment alignment = TextAlignment.MiddleCenter)
    {
        (text.Value, text.FontSize, text.Alignment, text.Color, text.TakesHits) = (value, size, alignment, Ink, false);
        return text;
    }

    /// <summary>A rounded box that keeps its corners at every size.</summary>
    public static Sprite Rounded(int radius, bool ring = false)
    {
        // Two corners and a strip of 4 pixels between them that can stretch: a radius of 10 gives
        // a side of 24.
        int side = (radius * 2) + 4;
        var pixels = new Color32[side * side];
        for (int i = 0; i < pixels.Length; i++)
        {
            var at = new Vector2((i % side) + 0.5f, (i / side) + 0.5f);
            // The nearest point of the box that remains without the rounded rim; the distance to
            // it is 0 in the middle.
            Vector2 inner = Vector2.Clamp(at, new Vector2(radius), new Vector2(side - radius));
            // Gives an edge one pixel soft. With radius 10 a distance of 9.5 yields 1, 10 yields
            // 0.5 and 10.5 yields 0.
            float inside = Math.Clamp(radius - Vector2.Distance(at, inner) + 0.5f, 0, 1);
            // Cuts out the same shape made 3 pixels smaller, which leaves a band 3 wide.
            if (ring)
                inside *= 1 - Math.Clamp(radius - 3 - Vector2.Distance(at, inner) + 0.5f, 0, 1);
            // Clear pixels stay white too, so filtering mixes no dark colour into the rim.
            pixels[i] = new Color32(255, 255, 255, (byte)(inside * 255));
        }

        var texture = new Texture(side, side, pixels) { Wrap = TextureWrap.Clamp };
        // The border equals the radius, so a sliced image stretches the middle and keeps the
        // corners.
        return new Sprite(texture, new Rect(0, 0, side, side), new Vector2(0.5f), new Vector4(radius));
    }

    public static Image Box(Image image, Sprite sprite, Color color)
    {
        (image.Sprite, image.Kind, image.Color) = (sprite, ImageKind.Sliced, color);
        return image;
    }
}
