/*
 * Checks the fade curtain with its captions, the background scaler, the event listeners and the
 * naming of controls. The run's clock moves a quarter of a second per frame, so a one-second fade
 * takes about four frames, and the frame counts below depend on that step. Tests of the fade put
 * up a top layer before they ask for the FadeComponent instance.
 */
using Engine;

namespace Client.Tests.Ui;

[Collection("Runtime")]
public sealed class WidgetTests : IDisposable
{
    private readonly TestRun _world = new(0.25f);

    public void Dispose() => _world.Dispose();

    [Fact]
    public void The_screen_clears_when_the_last_fade_has_been_matched()
    {
        AddTopLayer();
        var done = new List<string>();
        FadeComponent fade = FadeComponent.GetInstance();
        fade.FadeIn(1, () => done.Add("dark"));
        fade.FadeIn(1, () => done.Add("dark too"));
        _world.Frames(2);
        Assert.InRange(Alpha(fade), 0.2f, 0.6f);
        _world.Frames(5);
        Assert.Equal(1, Alpha(fade));
        // Two fades to dark are open, so this first call just takes one back: the screen stays
        // dark and its callback is never run. The second call clears the screen and switches the
        // object off, and a third finds nothing to do.
        fade.FadeOut(1, () => done.Add("dropped"));
        _world.Frames(8);
        Assert.Equal(1, Alpha(fade));
        fade.FadeOut(1, () => done.Add("clear"));
        _world.Frames(8);
        Assert.False(fade.SceneObject.IsActive);
        fade.FadeOut(1, () => done.Add("nothing to clear"));
        Assert.Equal(["dark", "dark too", "clear"], done);
    }

    [Fact]
    public void A_new_fade_takes_over_from_one_that_clears_the_screen()
    {
        AddTopLayer();
        var done = new List<string>();
        FadeComponent fade = FadeComponent.GetInstance();
        fade.FadeIn(0, null);
        Assert.Equal(1, Alpha(fade));
        _world.Frames(1);
        fade.FadeOut(5, () => done.Add("clear"));
        _world.Frames(2);
        // The clearing is half a second into its five. Starting a new fade finishes it on the
        // spot, so its callback still runs, and the new fade begins from fully clear.
        fade.FadeIn(5, () => done.Add("dark"));
        Assert.Equal(["clear"], done);
        Assert.Equal(0, Alpha(fade));
    }

    [Fact]
    public void Captions_are_typed_one_after_the_other()
    {
        AddTopLayer();
        FadeComponent fade = FadeComponent.GetInstance();
        fade.FadeIn(0, null);
        // Four bars end a caption and three part its fields. The doubled backslash puts a
        // backslash and an "n" into the string, which the caption shows as a line break.
        const string Captions = "2|||He\\nllo|||1||||3|||World|||0||||";
        fade.SetContent(Captions);
        Assert.Equal(Captions, fade.ElementsToString());
        var seen = new List<string>();
        for (int i = 0; i < 22; i++)
        {
            _world.Frames(1);
            string text = fade.SceneObject.FindChild("content")!.GetComponent<Text>()!.Value;
            // Only changes are noted, so the time a caption stands still does not matter.
            if (seen.Count == 0 || seen[^1] != text)
                seen.Add(text);
        }
        // Six characters typed in one second make 1.5 a frame, rounded down to 1, 3, 4 and 6. The
        // second caption has a typing time of 0 and appears whole.
        Assert.Equal(["H", "He\n", "He\nl", "He\nllo", "World", ""], seen);
    }

    [Fact]
    public void A_background_grows_until_it_covers_the_canvas()
    {
        var canvas = new SceneObject("Canvas");
        canvas.AddComponent<Canvas>();
        var picture = new SceneObject("picture");
        picture.Transform.SetParent(canvas.Transform, false);
        picture.AddComponent<RawImage>();
        picture.Transform.SizeDelta = new(667, 600);
        picture.AddComponent<FullscreenImageScaler>();
        _world.Frames(2);
        // Both axes get the same factor, which keeps the proportions: 667 by 600 becomes 1334 by
        // 1200.
        Assert.Equal(new(2, 2, 1), picture.Transform.LocalScale);
    }

    [Fact]
    public void A_listener_is_found_again_and_forgets_all_its_callbacks()
    {
        var button = new SceneObject("button");
        int clicks = 0;
        // With getOnly a missing listener is not added. Without it, Get adds one per kind of event
        // and then returns that same one, or null for a kind that has no listener, such as Drop.
        Assert.Null(EventTriggerListener.Get(button, UiEventKind.PointerClick, getOnly: true));
        EventTriggerListener click = EventTriggerListener.Get(button, UiEventKind.PointerClick)!;
        Assert.Same(click, EventTriggerListener.Get(button, UiEventKind.PointerClick));
        Assert.NotSame(click, EventTriggerListener.Get(button, UiEventKind.PointerUp));
        Assert.Null(EventTriggerListener.Get(button, UiEventKind.Drop));

        click.AddEventListener(_ => clicks++);
        click.AddEventListener(_ => clicks++);
        ((PointerClickEventTriggerListener)click).OnPointerClick(new PointerEventData());
        Assert.Same(button, Runtime.Current.Events.Selected);
        // Called without an argument, this drops both callbacks, so the count stays at the 2 from
        // the first click.
        click.RemoveEventListener();
        ((PointerClickEventTriggerListener)click).OnPointerClick(new PointerEventData());
        Assert.Equal(2, clicks);
    }

    /// <summary>
    /// The node below UILayer, or below a root marked FullScreenCommon, is the screen, and the name
    /// starts beneath it. By that rule the second row would give "Row", but under RowMask the name
    /// is empty.
    /// </summary>
    [Theory]
    [InlineData("UILayer/Shop/List/Row", "List/Row")]
    [InlineData("UILayer/RowMask/Row", "")]
    [InlineData("Shop(FullScreenCommon)/List/Row", "Row")]
    public void Controls_are_named_by_their_way_from_their_screen(string tree, string name)
    {
        Transform? parent = null;
        foreach (string part in tree.Split('/'))
        {
            var node = new SceneObject(part);
            node.Transform.SetParent(parent, false);
            parent = node.Transform;
        }
        Assert.Equal(name, PointerClickEventTriggerListener.GetParent(parent!));
    }

    private static void AddTopLayer()
    {
        SceneObject top = new("TopCanvas"), layer = new("TopLayer");
        top.AddComponent<Canvas>();
        layer.Transform.SetParent(top.Transform, false);
    }

    private static float Alpha(FadeComponent fade) => fade.GetComponent<Image>()!.Color.A;
}
