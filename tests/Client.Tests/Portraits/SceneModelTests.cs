/*
 * Drives a UI scene model through the Lua functions of UISceneModelUitl and checks what becomes of
 * the model it shows. The constructor creates one figure, as a Lua global that later scripts
 * address, and keeps its UISceneModel component in _shown. The model itself arrives only once the
 * world has settled, so tests settle before they read Model or Skin. Calls() hands out the
 * recorded callbacks and forgets them, which lets a test check one phase at a time.
 */
using System.Numerics;
using Client.Tests.Actors;
using Engine;

namespace Client.Tests.Portraits;

[Collection("Runtime")]
public sealed class SceneModelTests : IDisposable
{
    private const int Layer = 24;

    private readonly TestWorld _world = Cast.World();
    private readonly UISceneModel _shown;

    public SceneModelTests()
    {
        _world.Record("Loaded", "Touched");
        _shown = ((SceneObject)_world.Lua($"""
            U = UISceneModelUitl
            figure = U.CreateUISceneModel(-1, {Cast.Job}, 0, 1, 0, 0, nil, 500, 0, 0, 1, "Idle", function(go) Loaded(go.Name) end, {Layer})
            return figure
            """)!).GetComponent<UISceneModel>()!;
    }

    /// <summary>
    /// Asked for anew on each read, because a change of look replaces what GetModelGo returns. It
    /// fails before the first load has ended.
    /// </summary>
    private SceneObject Model => _shown.GetModelGo()!;

    private Material Skin => Model.FindChild("body")!.GetComponent<Renderer>()!.SharedMaterial!;

    public void Dispose() => _world.Dispose();

    [Fact]
    public void It_plays_a_clip_once_and_returns_to_its_default()
    {
        _world.Settle();
        Assert.Equal(["Loaded ui scene model"], _world.Calls());
        Assert.Equal(Layer, Model.FindInTree("weapon0_0")!.Layer);
        Animation animation = Model.GetComponent<Animation>()!;

        // Run starts at its end and goes back at half speed: after 0.5 s a clip of one second
        // stands at 1 - 0.25 = 0.75. The unknown Fly only logs an error and must not stop Run.
        _world.Lua("U.PlayAnimation(figure, 'Run', -0.5, true) U.PlayAnimation(figure, 'Fly', 1, true)");
        Assert.Equal(["actorFly not found"], _world.TakeErrors());
        _world.Advance(0.5f);
        Assert.Equal("Run", Cast.Playing(animation));
        Assert.InRange(animation["Run"]!.NormalizedTime, 0.7f, 0.8f);
        _world.Advance(2);
        Assert.Equal("Idle", Cast.Playing(animation));
    }

    [Fact]
    public void The_same_look_is_loaded_anew_without_what_was_done_to_it()
    {
        _world.Settle();
        (SceneObject first, Vector4 light) = (Model, Skin.GetVector("_CC_LAPE"));
        _world.Lua("U.SetBRDFShader(figure, true) U.PlayAnimation(figure, 'Run', 3, true)");
        Assert.Equal(Vector4.Zero, Skin.GetVector("_CC_LAPE"));
        _world.Lua("U.SetBRDFShader(figure, false)");
        Assert.Equal(light, Skin.GetVector("_CC_LAPE"));

        // Asks for the look that is already shown, while the shader and the speed of 3 are still
        // changed. The same object comes back, but with its own light, speed 1 and the position
        // given by the last three numbers.
        _world.Lua($"U.SetBRDFShader(figure, true) U.ChangeActorShow(figure, {Cast.Job}, 0, 1, 0, 0, 1, 2, 3)");
        _world.Settle();
        Assert.Equal(2, _world.Calls().Length);
        Assert.Equal((first, light, 1), (Model, Skin.GetVector("_CC_LAPE"), Model.GetComponent<Animation>()!["Run"]!.Speed));
        Assert.Equal((new Vector3(1, 2, 3), Vector3.One), (Model.Transform.Position, Model.Transform.Scale));

        // The new look is dropped in the same script that asks for it, before it can load. So
        // Loaded is not called, nothing stays lent, and the first model is back on layer 0 without
        // colliders.
        _world.Lua("U.ChangeActorShow(figure, 90, 1, 1, 0, 0, 0, 0, 0) U.DestroyUISceneModel(figure)");
        _world.Settle();
        Assert.Equal((0, 0), (ActorMgr.Models.LentCount, first.FindChild("body")!.Layer));
        Assert.Null(first.GetComponentInChildren<Collider>(inactiveToo: true));
        Assert.Empty(_world.Calls());
    }

    [Theory]
    [InlineData(1.8f, "Touched")]
    [InlineData(1, "Touched|Touched head")]
    [InlineData(2.6f, "")]
    public void A_click_tells_of_the_body_and_the_part(float height, string expected)
    {
        Camera camera = new SceneObject("Eye").AddComponent<Camera>();
        (camera.Transform.Position, camera.LayerMask, camera.Order) = (new Vector3(500, 1, -5), 1 << Layer, 1);
        const string Listen = "local parts = ListString() parts:Add('head') "
            + "return U.SetCollider(figure, Engine.SceneObject.Find('Eye'), ListString(), parts, Touched, Touched)";
        // SetCollider answers false as long as there is no model, so the same script has to run
        // again after the load.
        Assert.Equal(false, _world.Lua(Listen));
        _world.Settle();
        _world.Calls();
        // Gives the ray a part to hit. The head box is met at height 1 and missed at 1.8, where
        // the body still answers; 2.6 is above both.
        _shown.GetBone("head")!.SceneObject.AddComponent<BoxCollider>().Size = new Vector3(0.5f);
        Assert.Equal(true, _world.Lua(Listen));

        _world.Runtime.Input.Queue.MouseMove(camera.WorldToScreen(new Vector3(500, height, 0)).AsVector2());
        // Press and release get frames of their own, since a click is complete only with the
        // release.
        foreach (bool down in (bool[])[true, false])
        {
            _world.Runtime.Input.Queue.MouseButton(down);
            _world.Frames(2);
        }
        Assert.Equal(expected, string.Join('|', _world.Calls()));
    }

    [Fact]
    public void An_opening_gives_way_to_its_canvas_when_the_clip_has_played_once()
    {
        _world.Settle();
        var canvas = new SceneObject("Canvas");
        canvas.Transform.SetParent(Model.Transform);
        Model.GetComponent<Animation>()!.Play("Run");
        Model.AddComponent<CharCreateShow>();
        // Run lasts one second, so 0.8 s is still within the opening and 1.2 s is past it.
        _world.Advance(0.8f);
        Assert.Equal((false, true), (canvas.IsActive, Model.FindChild("body")!.IsActive));
        _world.Advance(0.4f);
        Assert.Equal((true, false), (canvas.IsActive, Model.FindChild("body")!.IsActive));
    }

    [Fact]
    public void A_model_that_goes_with_its_room_leaves_the_cache_and_the_effects_sound()
    {
        var room = new SceneObject("Room");
        _shown.Transform.SetParent(room.Transform);
        _shown.ShowCommonEffect(Cast.Prints, "head");
        _world.Advance(1);
        EngineObject.Destroy(room);
        _world.Settle();
        Assert.Equal(0, ActorMgr.Models.LentCount);
        Assert.Empty(SceneObject.FindComponents<Renderer>());

        // A player made afterwards shows whether the shared cache was spoilt: it must get a living
        // model with no renderer left on the scene model's layer.
        Player next = _world.Settled(_world.NewPlayer());
        Assert.True(next.model.IsAlive());
        Assert.All(next.gameObject.GetComponentsInChildren<Renderer>(), part => Assert.NotEqual(Layer, part.SceneObject.Layer));
    }
}
