/*
 * Checks what a finger or the mouse hits when actors, ground and UI lie over each other. Seen
 * turns a point of the world into a point on the screen, Tap or TestWorld.Finger puts fingers
 * there, and the result is read from ActorMgr.SelectedTarget, from the hero's way or from the
 * callbacks of UISceneMouseComponent. The tests share the static camera, canvas and selection, so
 * they run in the same collection as the other runtime tests.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Client.Tests.LocalPlay;

[Collection("Runtime")]
public class ClickTests
{
    /// <summary>
    /// The friend is selected without the same click being taken for the ground behind him, which
    /// would make the hero walk. The click on the ground then has to lead him there.
    /// </summary>
    [Fact]
    public void A_click_selects_an_actor_and_a_tap_on_the_ground_walks_there()
    {
        using var world = new TestWorld();
        LocalPlayer hero = world.Play();
        CustomActor friend = world.Spawn(ActorType.ePlayer, 23, 22);
        // With its centre at -0.5 and a height of 1, the collider has its top at y = 0, where the
        // actors stand, and covers 0 to 40 in x and z.
        var ground = new SceneObject("Ground").AddComponent<BoxCollider>();
        (ground.Center, ground.Size) = (new Vector3(20, -0.5f, 20), new Vector3(40, 1, 40));
        // Both points are computed before anyone walks. The friend is aimed at half a unit above
        // his feet, so that the tap meets his body.
        Vector2 onFriend = Seen(friend.GetPositon() + new Vector3(0, 0.5f, 0)), onGround = Seen(new Vector3(18, 0, 23));

        Tap(world, onFriend);
        hero.actorController.OnClick(onFriend.X, onFriend.Y);
        world.Frames(2);
        Assert.Equal(friend.globalId, ActorMgr.SelectedTarget);
        Assert.False(hero.UnderPathing);

        hero.actorController.OnClick(onGround.X, onGround.Y);
        world.Advance(2);
        Assert.InRange(Vector2.Distance(new Vector2(18, 23), hero.Place()), 0, 0.01f);
    }

    /// <summary>Where the other finger rests says nothing about the tap.</summary>
    [Theory]
    [InlineData("stick", "nothing", true)]
    [InlineData("ground", "panel", false)]
    [InlineData("ground", "window that closes at the press", false)]
    [InlineData("ground", "window that closes at the click", false)]
    [InlineData("ground", "window that vanishes by itself", false)]
    public void A_tap_with_a_second_finger_selects_only_whom_no_ui_covers_from_beginning_to_end(string first, string cover, bool selects)
    {
        using var world = new TestWorld();
        world.Play();
        Vector2 onFriend = Seen(world.Spawn(ActorType.ePlayer, 23, 22).GetPositon() + new Vector3(0, 0.5f, 0));
        SceneObject window = new SceneObject("Window").AddComponent<Image>().SceneObject;
        window.Transform.SetParent(LogicManager.Canvas!.Transform, keepWorldPlacement: false);
        window.Transform.MatchRect();
        // The window covers the friend but leaves the top tenth of the canvas free.
        window.Transform.AnchorMax = new Vector2(1, 0.9f);
        window.SetActive(cover != "nothing");
        // The window is gone before the finger lifts, so a check at the release alone would
        // wrongly select the friend.
        if (cover == "window that closes at the press")
            window.On(UiEventKind.PointerDown, _ => window.SetActive(false));
        if (cover == "window that closes at the click")
            window.AddComponent<Button>().Clicked.AddListener(() => window.SetActive(false));

        world.Finger(TouchPhase.Began, first == "stick" ? Playing.OnScreen("oJoyPanel/oJoyBorder") : new Vector2(900, 700));
        world.Finger(TouchPhase.Began, onFriend, finger: 1);
        // Here the window goes between press and release without any UI event, so only the state
        // at the press can tell that the friend was covered.
        if (cover == "window that vanishes by itself")
            window.SetActive(false);
        world.Finger(TouchPhase.Ended, onFriend, finger: 1);

        Assert.Equal(selects, ActorMgr.SelectedTarget != 0);
    }

    /// <summary>
    /// Covers whose names are on the ignored list let the click through, in whatever order they are
    /// listed. One cover that is not listed, such as Hint in the third case, is enough to block it.
    /// </summary>
    [Theory]
    [InlineData("Frame", "Frame", "model,head")]
    [InlineData("Frame,Hint", "Hint,Frame", "model,head")]
    [InlineData("Frame,Hint", "Frame", "")]
    [InlineData("Button", "Frame", "")]
    public void A_model_in_the_ui_is_clicked_only_through_what_always_lies_over_it(string covers, string ignored, string expected)
    {
        using var world = new TestWorld();
        foreach (string name in covers.Split(','))
        {
            Transform cover = new SceneObject(name).AddComponent<Image>().Transform;
            cover.SetParent(LogicManager.Canvas!.Transform, keepWorldPlacement: false);
            cover.MatchRect();
        }
        // All three boxes lie on the camera's axis, one behind the other. Only head is both in the
        // scene and among the names given to Init, so tail is hit but not reported, and foot has
        // no box.
        var model = Box("Model", 5).AddComponent<UISceneMouseComponent>();
        Box("head", 7);
        Box("tail", 9);
        List<string> clicks = [];
        model.Init(Camera.Main, ignored.Split(','), ["head", "foot"]);
        (model.OnMouseDownHandle, model.OnMouseDownSubHandle) = (() => clicks.Add("model"), clicks.Add);

        Tap(world, Seen(model.Transform.Position), finger: 1);

        Assert.Equal(expected, string.Join(',', clicks));
        // Hovering has to come to the same verdict as clicking: hasHitUI is true exactly where the
        // click was blocked.
        world.Hands.MouseMove(Seen(model.Transform.Position));
        world.Frames(1);
        Assert.Equal(expected.Length == 0, model.hasHitUI());

        static SceneObject Box(string name, float distance)
        {
            var box = new SceneObject(name) { Transform = { Position = Camera.Main!.Transform.TransformPoint(distance * Vector3.UnitZ) } };
            return box.AddComponent<BoxCollider>().SceneObject;
        }
    }

    /// <summary>
    /// The result holds only as long as the camera stays where it is, so take it shortly before it
    /// is used.
    /// </summary>
    private static Vector2 Seen(Vector3 point) => Camera.Main!.WorldToScreen(point).AsVector2();

    private static void Tap(TestWorld world, Vector2 at, int finger = 0)
    {
        world.Finger(TouchPhase.Began, at, finger);
        world.Finger(TouchPhase.Ended, at, finger);
    }
}
