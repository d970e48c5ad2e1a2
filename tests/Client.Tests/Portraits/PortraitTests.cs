/*
 * Checks the portraits that show a dressed player or a monster on the UI, each drawn by a camera
 * of its own into a texture. The Lua helpers Player and Monster create a portrait and put it into
 * the global portrait, which the property Portrait reads, so the latest one is meant. Run executes
 * a script and lets loading finish, while a direct call to Lua leaves the state in between open to
 * view. Models are borrowed from ActorMgr.Models, and its LentCount shows whether they have all
 * been given back.
 */
using System.Numerics;
using Client.Tests.Actors;
using Engine;

namespace Client.Tests.Portraits;

[Collection("Runtime")]
public sealed class PortraitTests : IDisposable
{
    private const int Ui = UiRoots.UiLayer;

    private readonly TestWorld _world = Cast.World();

    /// <summary>
    /// The doubled braces insert C# values and single ones belong to Lua. A missing nModelId
    /// becomes the player's job, but 0 is kept, since 0 counts as true in Lua.
    /// </summary>
    public PortraitTests() => _world.Lua($$"""
        U, frame = ActorShowImageUtil, Engine.SceneObject.Find("TopLayer").Transform
        function Player(options)
          options.nModelId, options.parent, options.width, options.height = options.nModelId or {{Cast.Job}}, frame, 200, 400
          portrait = ImageUtilExport.CreateImage(options)
        end
        function Monster(id) portrait = U.CreateImageCommonModel(0, id, frame, 200, 200, 0, -1, 5, false) end
        """);

    private ActorShowImage Portrait => ((SceneObject)_world.Lua("return portrait")!).GetComponent<ActorShowImage>()!;

    /// <summary>
    /// Inactive ones count too, so a camera that was just switched off is not taken for a removed
    /// one.
    /// </summary>
    private static Camera[] Cameras => [.. SceneObject.FindComponents<Camera>(inactiveToo: true).Where(c => c.Name == "camera_rtt")];

    public void Dispose() => _world.Dispose();

    [Fact]
    public void A_player_stands_dressed_before_a_camera_that_nothing_else_shares()
    {
        // tVect is the place of the model as seen from the camera: the camera is at a height of
        // 1.39, so -1 puts the model at 0.39.
        Run($"Player {{ nWeaponId = 1, nWingsId = 1, nScale = 2, tVect = Engine.Vector3(0, -1, 5), tShowIdInfo = {{ {Cast.Treasure} }} }}");
        SceneObject model = Portrait.GetModelGo()!;
        Camera camera = Cameras[0];
        Assert.Same(camera.Target, Portrait.GetComponent<RawImage>()!.Texture);
        Assert.Equal((200, 400, Portrait.Transform.Parent!.Rect), (camera.PixelWidth, camera.PixelHeight, Portrait.Transform.Rect));
        AssertNear(new Vector3(0, 0.39f, 0.82f), model.Transform.Position);
        AssertNear(new Vector3(2), model.Transform.Scale);
        Assert.Equal(("Idle", "Kaldrun/CharacterShow"), (Cast.Playing(model.GetComponent<Animation>()), ShaderOf(model)));
        Assert.Equal("hand_r", model.FindInTree("weapon0_0")!.Transform.Parent!.Name);
        // Each borrowed object counts, so this also notices a part that was loaded twice.
        Assert.Equal((4, 2), (ActorMgr.Models.LentCount, model.Transform.Parent!.ChildCount));
        Assert.All(camera.SceneObject.GetComponentsInChildren<Renderer>(), part => Assert.Equal(Ui, part.SceneObject.Layer));
        // The view reaches from 0 to 1, so the model stands more than a whole screen width to the
        // side of what the UI camera sees.
        Assert.NotInRange(LogicManager.UiCamera!.WorldToViewport(model.Transform.Position).X, -1, 2);

        Run("U.SetModelInitRotation(portrait, 0, 10, 0) U.SetModelRotation(portrait, 90) Monster(901) Player { nModelId = 0 }");
        // The turn of 90 replaces the first rotation; if the 10 degrees were added to it, the
        // model would not face exactly along the axis.
        AssertNear(-Vector3.UnitX, model.Transform.Forward);
        // Three portraits are open, and their cameras are 20 apart in height, which keeps one
        // model out of the next one's picture.
        Assert.Equal([1.39f, -18.61f, -38.61f], Cameras.Select(c => MathF.Round(c.Transform.Position.Y, 2)).OrderDescending());
        // The latest portrait asked for model 0, which gives a portrait without a model.
        Assert.Null(Portrait.GetModelGo());
    }

    /// <summary>
    /// A change drops the old model at once, so none is there until loading is done. Another first
    /// number with the same parts, as in the row with 904, keeps the model of a player. For a model
    /// of one piece another id is enough.
    /// </summary>
    [Theory]
    [InlineData("U.ChangeActorShow(portrait, 904, 0, 0)", false)]
    [InlineData("U.ChangeActorShow(portrait, 90, 1, 0)", true)]
    [InlineData("U.ChangeActorShow(portrait, 90, 0, 0, 1)", true)]
    [InlineData("U.ChangeActorShow(portrait, 90, 0, 0, 0, 3, 0, 0, 9, true)", false)]
    [InlineData("U.ChangeActorShow(portrait, 90, 0, 1, 0, 0, 0, 9, false)", true)]
    [InlineData("U.ChangeCommonModel(portrait, 0, 901)", true)]
    public void Only_other_parts_or_another_model_of_one_piece_are_a_change(string change, bool changes)
    {
        Run("Player {}");
        _world.Lua(change);
        // Must be read before Settle, which would already bring the new model.
        Assert.Equal(changes, Portrait.GetModelGo() is null);
        _world.Settle();
        Assert.NotNull(Portrait.GetModelGo());
    }

    [Fact]
    public void The_next_user_finds_the_model_and_its_effect_as_they_were()
    {
        Run($"Monster(901) U.ShowCommonEffect(portrait, {Cast.Prints}, 'head')");
        _world.Settle();
        (SceneObject model, SceneObject effect) = (Portrait.GetModelGo()!, Portrait.effectInstance!.obj!);
        Assert.Equal((Ui, "head"), (effect.Layer, Portrait.effectInstance.EffectTarget!.Name));
        // Kept while the portrait shows the model, because afterwards the model has its former
        // material again.
        Material shown = model.GetComponentInChildren<Renderer>()!.SharedMaterial!;

        Run("U.ChangeCommonModel(portrait, 0, 902)");
        // The effect has moved on to the head of the new model.
        Assert.Same(Portrait.GetBone("head"), Portrait.effectInstance!.EffectTarget);
        Run("Engine.EngineObject.Destroy(portrait)");
        // Layers and shader are as before the portrait, and the material made for showing is
        // destroyed.
        Assert.Equal((0, 0, "Kaldrun/Character", true), (model.FindChild("body")!.Layer, effect.Layer, ShaderOf(model), shown.IsDestroyed));
        // A monster in the world receives the very same object, so what the portrait had left on
        // it would be seen there.
        Assert.Same(model, _world.Settled(_world.NewMonster()).model);
    }

    /// <summary>
    /// The number is the frames between two steps. With 0 they all follow in one frame, before a
    /// load can finish; with more, the steps fall into different stages of loading.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(4)]
    [InlineData(20)]
    public void Changed_and_closed_at_any_moment_it_leaves_nothing_behind(int frames)
    {
        // The last step uses a portrait that is already destroyed, and nil, and must pass without
        // harm.
        string[] steps =
        [
            $"Player {{ nWingsId = 1, bShowBg = true, tShowIdInfo = {{ {Cast.Treasure}, {Cast.Aura}, {Cast.Prints} }} }}",
            $"U.ShowCommonEffect(portrait, {Cast.OtherPrints}) U.SetExtraOptions(portrait, {{ nModelId = {Cast.Aura}, sPoint = 'hips' }})",
            "U.ChangeActorShow(portrait, 90, 1, 1)", "U.ChangeCommonModel(portrait, 0, 901)", "U.ChangeActorShow(portrait, 90, 0, 0, 1)",
            "Engine.EngineObject.Destroy(portrait)", "U.ChangeActorShow(portrait, 90, 1, 0) U.SetModelRotation(nil, 3)",
        ];
        foreach (string step in steps)
        {
            _world.Lua(step);
            _world.Frames(frames);
        }
        // Loads still under way have to finish first, as a late arrival could otherwise remain
        // lent unnoticed.
        _world.Settle();
        Assert.Equal((0, 0), (ActorMgr.Models.LentCount, Cameras.Length));
        Assert.Equal(0, _world.Content.Users.GetValueOrDefault("PropsUI/Prefabs/Fx/UI/juese_beijing.prefab"));
        Assert.Empty(SceneObject.FindComponents<Renderer>());
    }

    [Fact]
    public void A_model_that_comes_after_another_was_asked_for_is_not_shown()
    {
        // Holds one of the two models back, so that the answers come in another order than the
        // requests.
        _world.Content.Holds = path => path == Cast.ToadModel;
        Run("Monster(901) U.ChangeCommonModel(portrait, 0, 902)");
        SceneObject? wolf = Portrait.GetModelGo();
        _world.Content.ReleaseAll();
        _world.Settle();
        // The late model is not shown and has been given back, which leaves one on loan.
        Assert.Equal((wolf, 1), (Portrait.GetModelGo()!, ActorMgr.Models.LentCount));
    }

    [Fact]
    public void A_rider_is_loaded_once_and_moves_to_the_next_mount()
    {
        string options = $"{{ nModelId = {Cast.Aura}, sPoint = 'hips/ride', sAnim = 'RideIdle', bHideShadow = false }}";
        // The same options twice lead to a single rider: one loan for it and one for the mount.
        Run($"Monster(901) U.SetExtraOptions(portrait, {options}) U.SetExtraOptions(portrait, {options})");
        SceneObject rider = Portrait.GetModelGo()!.FindChild("hips/ride/additionModel")!;
        Assert.Equal(("RideIdle", false, 2), (Cast.Playing(rider.GetComponent<Animation>()), Shadow(), ActorMgr.Models.LentCount));

        _world.Lua("U.ChangeCommonModel(portrait, 0, 902)");
        // Between two mounts the rider is kept but hidden. Its shadow, which was off while it
        // rode, is on again.
        Assert.Equal((false, true), (rider.IsActive, Shadow()));
        _world.Settle();
        // The last part of sPoint names the bone, now that of the new mount.
        Assert.Equal((Portrait.GetBone("ride"), true), (rider.Transform.Parent, rider.IsActiveInHierarchy));

        bool Shadow() => rider.FindChild("shadow")!.IsActive;
    }

    [Fact]
    public void The_background_fills_the_view_and_a_hidden_portrait_is_not_drawn()
    {
        Run("Player { bShowBg = true }");
        Camera camera = Cameras[0];
        SpriteRenderer picture = camera.SceneObject.GetComponentInChildren<SpriteRenderer>()!;
        // Half the size of the picture at 100 pixels a unit, measured from its centre, gives the
        // upper right corner. A width of 400 pixels would put it 2 units to the side.
        Vector3 corner = picture.Transform.TransformPoint(new Vector3(picture.Sprite!.Rect.Width, picture.Sprite.Rect.Height, 0) / 200);
        AssertNear(new Vector3(1, 1, 10.58f), camera.WorldToViewport(corner));

        string[] steps = ["portrait:SetActive(false)", "portrait:SetActive(true)", "image:DestroyRt()", "image:CreateRt()"];
        _world.Lua("image = portrait:GetComponent(ActorShowImage)");
        // The steps run one by one as the comparison asks for them, after image has been set. A
        // script without a return gives null, so the result is the state of the camera right after
        // its step.
        Assert.Equal([false, true, false, true], steps.Select(step => _world.Lua(step) is null && camera.Enabled));
    }

    [Theory]
    [InlineData("Outfits")]
    [InlineData("Aura")]
    public void A_second_model_hangs_on_a_player_whichever_comes_first_and_whatever_he_wears(string late)
    {
        // "Outfits" holds back the player's parts and "Aura" the second model, so that each is
        // once the last to come.
        _world.Content.Holds = path => path.Contains(late, StringComparison.Ordinal);
        Run($"Player {{}} U.SetExtraOptions(portrait, {{ nModelId = {Cast.Aura}, sPoint = 'hips' }})");
        _world.Content.ReleaseAll();
        _world.Settle();
        // A missing child gives null, which fails here as false does.
        Assert.True(Portrait.GetModelGo()!.FindChild("hips/additionModel")?.IsActiveInHierarchy);
        // Other parts build the player anew, and the second model has to be hung on him again.
        Run("U.ChangeActorShow(portrait, 90, 1, 0)");
        Assert.True(Portrait.GetModelGo()!.FindChild("hips/additionModel")?.IsActiveInHierarchy);
    }

    private static string ShaderOf(SceneObject model) => model.FindChild("body")!.GetComponent<Renderer>()!.SharedMaterial!.Shader.Name;

    private void Run(string script)
    {
        _world.Lua(script);
        _world.Settle();
    }
}
