/*
 * Compares how different image materials blend a transparent render texture, leaf cards and a glow
 * over three plain grounds. Build switches the given camera off, has a second camera render a
 * figure into a texture, and then lays the same five images on each ground. TakePortrait also
 * stores the bones of that figure, and Step turns them so the portrait keeps walking.
 */
using System.Numerics;
using Engine;
using static Corelay.Gallery.UiKit;

namespace Corelay.Gallery.Scenes;

/// <summary>The same render texture, leaves and glow on black, white and red: nothing may show a dark or light rim.</summary>
internal sealed class Portraits : IGalleryScene
{
    private const int ModelLayer = 6;
    /// <summary>
    /// Empty until TakePortrait fills it, so Step does nothing before Build.
    /// </summary>
    private Transform[] _bones = [];

    public void Build(Camera camera)
    {
        camera.SceneObject.SetActive(false);
        RenderTexture portrait = TakePortrait();
        Transform root = NewCanvas(Painter.NightBlue);
        var blended = new Material(Shader.Find("Kaldrun/UIImageRT")!);
        var gray = new Material(Shader.Find("Kaldrun/UIImageGray")!);
        var added = new Material(Shader.Find("Kaldrun/UIImageAdditive")!);
        Texture leaves = Painter.Leaves(), glow = Painter.Glow();
        Color[] grounds = [Color.Black, Color.White, new(0.85f, 0.1f, 0.1f)];
        for (int i = 0; i < grounds.Length; i++)
        {
            // Panels are 400 wide and start 425 apart, at 40, 465 and 890, which leaves gaps of
            // 25.
            Image panel = Place<Image>(root, new Vector2(0, 0.5f), new Rect(40 + (i * 425), 0, 400, 660));
            panel.Color = grounds[i];
            AddImage(panel.Transform, portrait, new Rect(0, 120, 380, 380), blended);
            AddImage(panel.Transform, leaves, new Rect(-120, -160, 150, 150), null);
            AddImage(panel.Transform, leaves, new Rect(50, -160, 150, 150), gray);
            AddImage(panel.Transform, glow, new Rect(-60, -270, 120, 120), null);
            AddImage(panel.Transform, glow, new Rect(80, -270, 120, 120), added).Color = Painter.Gold;
        }
    }

    public void Step(float time)
    {
        for (int i = 0; i < _bones.Length; i++)
            _bones[i].LocalEulerAngles = new Vector3(Figure.Walk(i, time * 0.5f), 0, 0);
    }

    private static RawImage AddImage(Transform parent, Texture texture, Rect place, Material? material)
    {
        // The offset counts from the middle of the parent, as the anchor and pivot are both (0.5,
        // 0.5).
        RawImage image = Place<RawImage>(parent, new Vector2(0.5f), place);
        (image.Texture, image.Material) = (texture, material);
        return image;
    }

    private RenderTexture TakePortrait()
    {
        // The mask admits only the model layer, and clearing to a transparent colour leaves alpha
        // 0 around the figure, which the blending test depends on.
        var camera = new SceneObject("portrait").AddComponent<Camera>();
        (camera.Orthographic, camera.OrthographicSize, camera.LayerMask, camera.Far) = (true, 1.05f, 1 << ModelLayer, 50);
        (camera.Clear, camera.ClearColor, camera.Target) = (CameraClear.Color, Color.Clear, RenderTexture.Take(512, 512, 16, 4));
        camera.Transform.Position = new Vector3(0, 0.95f, -4);
        var material = new Material(Shader.Find("Kaldrun/CharacterShow")!)
        { MainTexture = Figure.Clothes(Painter.RiverBlue, Painter.Earth, Painter.Red) };
        (SceneObject root, _bones) = Figure.Place(Figure.BuildMesh(), material, Vector3.Zero, 155);
        // The whole tree has to move to this layer, or the camera's mask would leave the figure
        // out.
        root.SetLayerOfTree(ModelLayer);
        return camera.Target;
    }
}
