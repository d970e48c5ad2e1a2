/*
 * Puts a health bar and a name over each of sixty walking figures. Build sets up the scene camera,
 * the crowd and a canvas with its own camera that draws over the scene. Step moves each figure,
 * projects a point above its head from one camera to the other, and places both halves of the
 * plate there. People and plates are matched by index, so both lists need the same count and
 * order.
 */
using System.Numerics;
using Engine;
using static Corelay.Gallery.UiKit;

namespace Corelay.Gallery.Scenes;

/// <summary>Sixty name plates over a walking crowd: no shimmer, and one call each for all images and all texts.</summary>
internal sealed class UiPlates : IGalleryScene
{
    private static readonly string[] s_names = ["渔夫阿明", "Lin the Ferryman", "卖灯笼的老周", "村长", "采药人小鹿", "Old Wei"];

    private readonly List<(Transform Body, Transform[] Bones)> _people = [];
    private readonly List<(Transform Images, Transform Texts, Slider Health)> _plates = [];
    /// <summary>
    /// Build sets both cameras, and Step needs them to carry a point from the scene to the canvas.
    /// </summary>
    private Camera _camera = null!;
    private Camera _uiCamera = null!;

    public void Build(Camera camera)
    {
        _camera = camera;
        camera.Transform.Position = new Vector3(0, 13, -17);
        camera.Transform.LookAt(new Vector3(0, 0, 0));
        (camera.Clear, camera.ClearColor) = (CameraClear.Color, Color.FromRgb(0x3B5249));
        new SceneObject("Sun").AddComponent<Light>().Transform.Forward = new Vector3(0.5f, -1, 0.6f);
        AddPeople();
        Transform root = NewCanvas(default);
        _uiCamera = root.GetComponent<Canvas>()!.WorldCamera!;
        // Keeps the crowd visible behind the plates; the colour given to NewCanvas no longer
        // matters.
        _uiCamera.Clear = CameraClear.Depth;
        Sprite round = Rounded(3);
        // Images and texts get separate canvases, so drawing need not switch between the two kinds
        // for each plate.
        Transform images = Fill<Canvas>(root).Transform, texts = Fill<Canvas>(root).Transform;
        (images.SceneObject.Layer, texts.SceneObject.Layer) = (Layer, Layer);
        for (int i = 0; i < 60; i++)
        {
            Transform group = Place<CanvasGroup>(images, new Vector2(0.5f), default).Transform;
            Slider health = Place<Slider>(group, new Vector2(0.5f), new Rect(0, 0, 70, 6));
            Box(Fill<Image>(health.Transform), round, new Color(0, 0, 0, 0.6f));
            health.Fill =
                Box(Fill<Image>(health.Transform), round, i % 3 == 0 ? Color.FromRgb(0xD62828) : Color.FromRgb(0x6BBF59)).Transform;
            Transform labels = Place<CanvasGroup>(texts, new Vector2(0.5f), default).Transform;
            Text name = Write(Place<Text>(labels, new Vector2(0.5f), new Rect(0, 16, 200, 24)), s_names[i % s_names.Length], 16);
            name.SceneObject.AddComponent<Shadow>().EffectColor = Color.Black;
            _plates.Add((group, labels, health));
        }
    }

    public void Step(float time)
    {
        for (int i = 0; i < _plates.Count; i++)
        {
            (Transform body, Transform[] bones) = _people[i];
            // Eight columns 3.4 apart and rows 2.8 apart, with a sway of up to 1 to either side.
            // Figure 59 is in column 3 of row 7, around (-1.8, 11.6).
            body.Position = new Vector3((i % 8 * 3.4f) - 12 + MathF.Sin((time * 0.3f) + i), 0, (i / 8 * 2.8f) - 8);
            for (int bone = 0; bone < bones.Length; bone++)
                bones[bone].LocalEulerAngles = new Vector3(Figure.Walk(bone, time + i), 0, 0);

            (Transform images, Transform texts, Slider health) = _plates[i];
            // Goes from world to screen with the scene camera and back with the UI camera, at
            // depth 1 before it. The world position is set only so that the anchored one can be
            // read from it.
            texts.Position = _uiCamera.ScreenToWorld(_camera.WorldToScreen(body.Position + new Vector3(0, 2.1f, 0)) with { Z = 1 });
            Vector2 place = texts.AnchoredPosition;
            // Whole units keep glyphs from sliding between pixels: 10.7 becomes 10 and -0.3
            // becomes -1. Both halves take the same value, so bar and name stay together.
            images.AnchoredPosition = texts.AnchoredPosition = new Vector2(MathF.Floor(place.X), MathF.Floor(place.Y));
            health.Value = 0.5f + (0.5f * MathF.Sin((time * 0.5f) + i));
        }
    }

    private void AddPeople()
    {
        Mesh mesh = Figure.BuildMesh();
        var clothes =
            new Material(Shader.Find("Kaldrun/Character")!) { MainTexture = Figure.Clothes(Painter.Red, Painter.NightBlue, Painter.Earth) };
        // All figures share one mesh and one material. They start at the origin, as Step places
        // them.
        for (int i = 0; i < 60; i++)
        {
            (SceneObject root, Transform[] bones) = Figure.Place(mesh, clothes, default, 90);
            _people.Add((root.Transform, bones));
        }
    }
}
