using System.Numerics;
using Engine;
using static Corelay.Gallery.UiKit;

namespace Corelay.Gallery.Scenes;

/// <summary>Sixty name plates over a walking crowd: no shimmer, and one call each for all images and all texts.</summary>
internal sealed class UiPlates : IGalleryScene
{
    private static readonly string[] Names = ["渔夫阿明", "Lin the Ferryman", "卖灯笼的老周", "村长", "采药人小鹿", "Old Wei"];

    private readonly List<(Transform Images, Transform Texts, Slider Health)> plates = [];
    private Camera camera = null!;
    private Camera uiCamera = null!;

    public void Build(Camera camera)
    {
        this.camera = camera;
        camera.Transform.Position = new Vector3(0, 7, -16);
        camera.Transform.LookAt(new Vector3(0, 0, 2));
        (camera.Clear, camera.ClearColor) = (CameraClear.Color, Color.FromRgb(0x3B5249));
        Transform root = NewCanvas(default);
        uiCamera = root.GetComponent<Canvas>()!.WorldCamera!;
        uiCamera.Clear = CameraClear.Depth;
        Sprite round = Rounded(4);
        Transform images = Fill<Canvas>(root).Transform, texts = Fill<Canvas>(root).Transform;
        for (int i = 0; i < 60; i++)
        {
            Transform group = Place<CanvasGroup>(images, new Vector2(0.5f), default).Transform;
            Slider health = Place<Slider>(group, new Vector2(0.5f), new Rect(0, 0, 90, 8));
            Box(Fill<Image>(health.Transform), round, new Color(0, 0, 0, 0.6f));
            health.Fill = Box(Fill<Image>(health.Transform), round, i % 3 == 0 ? Color.FromRgb(0xD62828) : Color.FromRgb(0x6BBF59)).Transform;
            Transform labels = Place<CanvasGroup>(texts, new Vector2(0.5f), default).Transform;
            Text name = Write(Place<Text>(labels, new Vector2(0.5f), new Rect(0, 18, 240, 28)), Names[i % Names.Length], 20);
            name.SceneObject.AddComponent<Shadow>().EffectColor = Color.Black;
            plates.Add((group, labels, health));
        }
    }

    public void Step(float time)
    {
        for (int i = 0; i < plates.Count; i++)
        {
            (Transform images, Transform texts, Slider health) = plates[i];
            var head = new Vector3((i % 10 * 2.2f) - 10 + (MathF.Sin((time * 0.3f) + i) * 0.8f), 1.8f, (i / 10 * 3) - 4);
            texts.Position = uiCamera.ScreenToWorld(camera.WorldToScreen(head) with { Z = 1 });
            Vector2 place = texts.AnchoredPosition;
            images.AnchoredPosition = texts.AnchoredPosition = new Vector2(MathF.Floor(place.X), MathF.Floor(place.Y));
            health.Value = 0.5f + (0.5f * MathF.Sin((time * 0.5f) + i));
        }
    }
}
