/*
 * Builds one static screen of working controls: a form on the left, a long scrolling list in the
 * middle and blending samples on the right. Build makes the canvas and two shared sprites, a
 * filled box and a ring, and hands them to one helper per kind of control. The helpers place
 * elements with UiKit and then connect them to the component that drives them, such as a slider to
 * its fill and handle. Nothing is kept in the scene object; the controls hold their own state
 * afterwards.
 */
using System.Numerics;
using Engine;
using static Corelay.Gallery.UiKit;

namespace Corelay.Gallery.Scenes;

/// <summary>Every control on one screen, ready to be tried with mouse and keyboard.</summary>
internal sealed class UiControls : IGalleryScene
{
    /// <summary>
    /// Place uses each of these as both anchor and pivot. With s_topLeft an offset of (24, -76)
    /// therefore puts an element's top left corner 24 to the right of and 76 below that of its
    /// parent, and downward offsets are negative.
    /// </summary>
    private static readonly Vector2 s_topLeft = new(0, 1), s_middle = new(0.5f), s_left = new(0, 0.5f);

    public void Build(Camera camera)
    {
        Transform root = NewCanvas(Color.FromRgb(0x14213D));
        Sprite round = Rounded(10), ring = Rounded(10, ring: true);
        Write(Place<Text>(root, new Vector2(0.5f, 1), new Rect(0, -16, 800, 50)), "河边的村庄 · Riverside", 34);

        Transform form = Box(Place<Image>(root, s_topLeft, new Rect(40, -90, 420, 560), "form"), round, Panel).Transform;
        Write(Place<Text>(form, s_topLeft, new Rect(24, -16, 372, 40)), "设置 Settings", 26, TextAlignment.MiddleLeft);
        // Made before the button, because AddButton's click handler writes into it.
        Text count = Write(Place<Text>(form, s_topLeft, new Rect(190, -76, 200, 46)), "还没有点击", 20, TextAlignment.MiddleLeft);
        AddButton(form, new Rect(24, -76, 150, 46), "点我 Click", round, count);
        AddToggle(form, new Rect(24, -146, 32, 32), "显示名字 Show names", round, ring);
        AddSlider(form, new Rect(24, -206, 372, 28), round);
        AddField(form, new Rect(24, -262, 372, 44), "输入名字 Your name", round, ring, password: false);
        AddField(form, new Rect(24, -320, 372, 44), "密码 Password", round, ring, password: true);
        AddCooldowns(form, round);

        AddList(root, new Rect(500, -90, 380, 560), round);
        AddFades(root, round, ring);
    }

    private static void AddButton(Transform parent, Rect place, string label, Sprite round, Text count)
    {
        Image face = Box(Place<Image>(parent, s_topLeft, place, "button"), round, Accent);
        Write(Fill<Text>(face.Transform), label, 22).Color = Color.FromRgb(0x14213D);
        // The handler captures this local, so the count lives as long as the listener and each
        // button made here has its own. It is raised before it is shown, so the first click reads
        // 1.
        int clicks = 0;
        face.SceneObject.AddComponent<Button>().Clicked.AddListener(() => count.Value = $"点了 <color=#E0A458>{++clicks}</color> 次");
    }

    private static void AddToggle(Transform parent, Rect place, string label, Sprite round, Sprite ring)
    {
        Image frame = Box(Place<Image>(parent, s_topLeft, place, "toggle"), ring, Ink);
        Toggle toggle = frame.SceneObject.AddComponent<Toggle>();
        // A border of 7 on both sides leaves a mark of 18 by 18 inside the frame of 32.
        toggle.Mark = Box(Fill<Image>(frame.Transform, 7), round, Accent);
        toggle.IsOn = true;
        // The label hangs on the frame and starts 44 from its left edge, 12 past the frame's own
        // width of 32.
        Write(Place<Text>(frame.Transform, s_left, new Rect(44, 0, 300, 32)), label, 20, TextAlignment.MiddleLeft);
    }

    /// <summary>
    /// Builds track, area, fill and handle, then connects them in one tuple assignment. That
    /// assigns from left to right, so Max is already 100 and both parts are known when Value
    /// becomes 35.
    /// </summary>
    private static void AddSlider(Transform parent, Rect place, Sprite round)
    {
        Slider slider = Place<Slider>(parent, s_topLeft, place, "slider");
        Box(Place<Image>(slider.Transform, s_middle, new Rect(0, 0, place.Width, 20)), round, Color.FromRgb(0x14213D));
        // The area is 20 narrower than the track, so the ends of the range lie 10 inside it: 352
        // within 372 for the form's slider.
        Transform area = Place<Image>(slider.Transform, s_middle, new Rect(0, 0, place.Width - 20, 20)).Transform;
        // Place needs some component to add; the image is made clear because the area only serves
        // as a parent.
        area.GetComponent<Image>()!.Color = Color.Clear;
        Image fill = Box(Fill<Image>(area), round, Accent);
        // Size is added to the span of the anchors, so a fill stretched over the whole area is 352
        // + 20 = 372 wide and reaches both ends of the track. It has to follow Fill, which sets
        // the size to zero.
        fill.Transform.SizeDelta = new Vector2(20, 0);
        Image handle = Box(Place<Image>(area, s_middle, new Rect(0, 0, 28, 28)), round, Ink);
        (slider.Max, slider.Fill, slider.Handle, slider.Value) = (100, fill.Transform, handle.Transform, 35);
    }

    private static void AddField(Transform parent, Rect place, string hint, Sprite round, Sprite ring, bool password)
    {
        Image box = Box(Place<Image>(parent, s_topLeft, place, "field"), round, Color.FromRgb(0x14213D));
        // The ring covers the whole box, so it must let hits through to the field below it.
        Box(Fill<Image>(box.Transform), ring, new Color(1, 1, 1, 0.25f)).TakesHits = false;
        InputField field = box.SceneObject.AddComponent<InputField>();
        field.IsPassword = password;
        Text placeholder = Write(Fill<Text>(box.Transform, 12), hint, 20, TextAlignment.MiddleLeft);
        placeholder.Color = new Color(1, 1, 1, 0.4f);
        // Uses the same inset of 12 as the hint, so typed text begins where the hint stood.
        // Wrapping is turned off to keep it on one line.
        Text text = Write(Fill<Text>(box.Transform, 12), "", 20, TextAlignment.MiddleLeft);
        (text.Wrap, field.Placeholder, field.TextComponent) = (false, placeholder, text);
    }

    private static void AddCooldowns(Transform parent, Sprite round)
    {
        for (int i = 0; i < 5; i++)
        {
            // Icons of 64 with gaps of 12 give the step of 76: the first starts at 24 and the
            // fifth ends at 392, inside the form's 420.
            Image icon =
                Box(Place<Image>(parent, s_topLeft, new Rect(24 + (i * 76), -384, 64, 64), "skill"), round, Color.FromRgb(0x4F8A6D));
            // The radial shades step from 0.12 by 0.22, so the fifth reaches exactly 1 and shows
            // the fully covered case.
            Image shade = Fill<Image>(icon.Transform);
            (shade.Sprite, shade.Kind, shade.FillMethod, shade.Color) =
                (round, ImageKind.Filled, FillMethod.Radial, new Color(0, 0, 0, 0.6f));
            (shade.FillsBackwards, shade.FillAmount) = (true, 0.12f + (i * 0.22f));
            Write(Fill<Text>(icon.Transform), $"{i + 1}", 30).SceneObject.AddComponent<Outline>().EffectColor = Color.Black;
            // The cast alternates between the fill methods numbered 0 and 1, while the amount
            // grows from 0.2 to 1.
            Image bar = Place<Image>(parent, s_topLeft, new Rect(24 + (i * 76), -460, 64, 64), "fill");
            (bar.Kind, bar.FillMethod, bar.FillAmount, bar.Color) = (ImageKind.Filled, (FillMethod)(i % 2), 0.2f + (i * 0.2f), Accent);
        }
    }

    private static void AddList(Transform root, Rect place, Sprite round)
    {
        Image frame = Box(Place<Image>(root, s_topLeft, place, "list"), round, Panel);
        Write(Place<Text>(frame.Transform, s_topLeft, new Rect(24, -16, 300, 40)), "背包 Items", 26, TextAlignment.MiddleLeft);
        Transform window = Place<RectMask>(frame.Transform, s_topLeft, new Rect(16, -70, 348, 474)).Transform;
        window.SceneObject.AddComponent<Image>().Color = new Color(0, 0, 0, 0.15f);
        ScrollView view = window.SceneObject.AddComponent<ScrollView>();
        view.Horizontal = false;
        // The height is the row count times the row step, 2800 in a window of 474. Both numbers
        // come back in the loop below and must change with it, or the last rows could not be
        // scrolled to.
        view.Content = Place<UiRenderer>(window, s_topLeft, new Rect(0, 0, 348, 40 * 70), "content").Transform;
        string[] things = ["竹篮", "渔网", "灯笼", "草药", "木桨", "米酒"];
        for (int i = 0; i < 40; i++)
        {
            Image item =
                Box(Place<Image>(view.Content, s_topLeft, new Rect(8, -4 - (i * 70), 332, 62), $"item{i}"), round, Color.FromRgb(0x31506E));
            Box(Place<Image>(item.Transform, s_left, new Rect(10, 0, 44, 44)), round, i % 2 == 0 ? Accent : Color.FromRgb(0x4F8A6D));
            // The six names repeat: i = 6 takes the first one again, with the number 7.
            Write(Place<Text>(item.Transform, s_left, new Rect(68, 0, 160, 40)), $"{things[i % things.Length]} × {i + 1}", 22,
                TextAlignment.MiddleLeft);
            Write(Place<Text>(item.Transform, new Vector2(1, 0.5f), new Rect(-14, 0, 110, 40)), $"{(i + 1) * 25} 铜钱", 18,
                TextAlignment.MiddleRight);
        }

        // Starts the list 33 further up. The first row spans 4 to 66, so the mask cuts through it
        // and clipping shows at once.
        view.Content.AnchoredPosition = new Vector2(0, 33);
    }

    /// <summary>The same glyphs, edges and faded groups on black, white and red: no rim may show.</summary>
    private static void AddFades(Transform root, Sprite round, Sprite ring)
    {
        Color[] grounds = [Color.Black, Color.White, Color.FromRgb(0xD62828)];
        for (int i = 0; i < grounds.Length; i++)
        {
            Image ground = Place<Image>(root, s_topLeft, new Rect(920, -90 - (i * 190), 374, 180), "ground");
            ground.Color = grounds[i];
            for (int group = 0; group < 2; group++)
            {
                // Two groups of 170 start at 10 and 190 and end at 360, within the ground's 374.
                Transform faded = Place<CanvasGroup>(ground.Transform, s_topLeft, new Rect(10 + (group * 180), -10, 170, 160)).Transform;
                // The left group is opaque and the right one half faded, with the same contents,
                // so the two can be compared directly.
                faded.GetComponent<CanvasGroup>()!.Alpha = group == 0 ? 1 : 0.5f;
                Box(Place<Image>(faded, s_topLeft, new Rect(0, 0, 170, 70)), round, Accent);
                Box(Place<Image>(faded, s_topLeft, new Rect(0, 0, 170, 70)), ring, Panel);
                // Black glyphs on the white ground, where i is 1, and white ones on the other two.
                Write(Place<Text>(faded, s_topLeft, new Rect(0, 0, 170, 70)), "灯火初上", 30).Color = i == 1 ? Color.Black : Color.White;
                Text shadowed = Write(Place<Text>(faded, s_topLeft, new Rect(0, -76, 170, 40)), "影子 Shadow", 24);
                shadowed.Color = Accent;
                shadowed.SceneObject.AddComponent<Shadow>().EffectDistance = new Vector2(2, -2);
                Text bold = Write(Place<Text>(faded, s_topLeft, new Rect(0, -116, 170, 40)), "粗体 <size=16>小字</size> Bold", 24);
                (bold.Style, bold.Color) = (TextStyle.Bold, i == 1 ? Color.Black : Color.White);
            }
        }
    }
}
