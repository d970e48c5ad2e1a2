/*
 * Checks what hangs on the bones of actors and figures: extra parts, props with an action, weapons
 * of a display model and merged meshes, plus a mover that is driven from Lua. Tests with an actor
 * start something through World.Hero, let the loads arrive with World.Settle and then search the
 * scene tree. Loads are held back, reversed or overtaken on purpose, because the result must not
 * depend on when they arrive. Tree builds the small bone trees that stand for loaded figures.
 */
using System.Numerics;
using Engine;

namespace Client.Tests.ActorKinds;

[Collection("Runtime")]
public sealed class ModelPartTests : Stage
{
    [Fact]
    public void An_extra_part_shows_the_last_model_asked_for_whatever_order_they_come_in()
    {
        var aura = new ActorExtendPart(CommonModelType.Other, bNoFind: true) { oPlayer = World.Hero, sParentBone = "effect1" };
        // Files of model 5 stay held until ReleaseAll, so the model asked for first arrives after
        // the one asked for last.
        World.Content.Holds = path => path.Contains("/00005", StringComparison.Ordinal);
        aura.SetModelId(5);
        aura.SetModelId(6);
        World.Settle();
        World.Content.ReleaseAll();
        World.Settle();
        Assert.Null(World.Hero.gameObject.FindInTree("00005"));
        Transform shown = World.Hero.gameObject.FindInTree("00006")!.Transform;
        // A new model hangs on the hero's own transform. It moves to sParentBone with the call of
        // UpdateActorExtTransform, so both parents are checked.
        Assert.Same(World.Hero.TF, shown.Parent);
        aura.UpdateActorExtTransform(isRiding: true);
        Assert.Equal("effect1", shown.Parent!.Name);

        // Model 0 stands for no model. It is asked for before 7 can settle, so neither the shown 6
        // nor the late 7 may be left on the bone.
        aura.SetModelId(7);
        aura.SetModelId(0);
        World.Settle();
        Assert.Equal(0, World.Hero.GetBone("effect1").ChildCount);
    }

    [Fact]
    public void A_prop_that_is_destroyed_while_it_loads_never_starts_its_action()
    {
        const string Ball = "Props/Prefabs/Character/Monster/00111.prefab";
        int started = 0;
        World.Hero.PlayActorPartAction(Ball, "hand_r", "", "Attack1", 0, 0, false, () => started++);
        // The part goes before Settle delivers its prefab, so the late load must neither attach
        // the prop nor call back.
        World.Hero.oActorPart!.OnDestroy();
        World.Settle();
        Assert.Equal((0, null), (started, World.Hero.gameObject.FindInTree("00111")));

        // The same call without the destruction has to count to 1, which proves that the 0 above
        // came from OnDestroy.
        World.Hero.PlayActorPartAction(Ball, "hand_r", "", "Attack1", 0, 0, false, () => started++);
        World.Settle();
        Assert.Equal((1, "Attack1"), (started, World.Hero.currentActionName));
    }

    [Fact]
    public void A_prop_that_plays_again_takes_the_place_of_the_one_before()
    {
        World.Hero.PlayActorPartAction("Props/Prefabs/Character/Monster/00111.prefab", "hand_r", "", "Attack1", 0, 0, true, null);
        World.Settle();
        World.Hero.oActorPart!.RePlayAction("Props/Prefabs/Character/Monster/00112.prefab", "effect1", "", "Attack2", 0, 0, true, null);
        World.Settle();
        Assert.Null(World.Hero.gameObject.FindInTree("00111"));
        Assert.Equal(("00112", "Attack2"), (World.Hero.GetBone("effect1").GetChild(0).Name, World.Hero.currentActionName));
    }

    [Fact]
    public void A_display_model_gets_its_weapon_on_every_bone_for_it_once_all_parts_are_there()
    {
        Start(content =>
        {
            // The row names one bone for the idle weapon and one for the drawn weapon. A copy is
            // expected on both, and none on the foot.
            content.AddRows("configs/player/actor_model.csv", "Id=900;WeaponIdle0=hip;Weapon0=hand");
            content.AddRows(
                "configs/player/actor_show.csv",
                "ModelId=900;ShowId=1;Type=Body;Mesh=figure",
                "ModelId=900;ShowId=2;Type=Weapon;Mesh=sword");
        });
        // A stack hands the loads back in reverse, so the part requested last arrives first and
        // the loader has to wait for the rest.
        Stack<Action> loads = [];
        List<SceneObject> finished = [];
        // There is no row with ShowId 3, so this call is refused. It may not finish a model
        // either, because exactly one is expected below.
        Assert.False(ActorShowLoader.LoadActorShow(900, 1, 3, finished.Add, Load));
        Assert.True(ActorShowLoader.LoadActorShow(900, 1, 2, finished.Add, Load));
        while (loads.TryPop(out Action? arrive))
            arrive();

        SceneObject model = Assert.Single(finished);
        Assert.Equal(
            [true, true, false], ((string[])["hip", "hand", "foot"]).Select(bone => model.FindChild($"{bone}/mesh/blade") != null));

        void Load(string archive, string asset, Action<SceneObject> loaded, Action failed) =>
            loads.Push(() => loaded(asset == "figure" ? Tree(asset, "hip", "hand", "foot") : Tree(asset, "blade")));
    }

    [Fact]
    public void Body_and_parts_merge_into_one_mesh_with_two_texture_sets_and_the_shared_meshes_stay_as_they_were()
    {
        _ = World;
        // All three vertices hang with full weight on bone 0 and the bind pose is the identity, so
        // the first vertex, at zero, lands exactly where its bone is.
        var triangle = new Mesh
        {
            Positions = [Vector3.Zero, Vector3.UnitX, Vector3.UnitY],
            SubMeshes = [[0, 1, 2]],
            BindPoses = [Matrix4x4.Identity],
            BoneWeights = [.. Enumerable.Repeat(new BoneWeight(0, 0, 0, 0, Vector4.UnitX), 3)],
        };
        Texture[] textures = [new(2, 2), new(2, 2), new(2, 2)];
        SceneObject body = Figure(textures[0]), cape = Figure(textures[0]);
        Transform hand = body.FindChild("hand")!.Transform;
        // The cape is put below the body so that its own renderer would be counted below if it
        // outlived the merge.
        cape.Transform.SetParent(body.Transform);
        AnimCombiner.Combine(body, [cape, Rigid(textures[1]), Rigid(textures[2])]);
        World.Frames(1);

        SkinnedRenderer combined = Assert.IsType<SkinnedRenderer>(Assert.Single(body.GetComponentsInChildren<Renderer>()));
        (Mesh mesh, Material material) = (combined.Mesh!, combined.SharedMaterial!);
        // Red holds the texture set of each three-vertex piece. Body and cape share textures[0]
        // and get 0. Both swords get 1, the second one too, although it came with textures[2]:
        // there are two sets, and _MainTex2 is textures[1].
        Assert.Equal([0, 0, 1, 1], mesh.Colors.Chunk(3).Select(piece => (int)piece[0].R));
        Assert.Equal(("Kaldrun/CharacterCombine", textures[1]), (material.Shader.Name, material.GetTexture("_MainTex2")));
        // The source mesh is shared by all the pieces, so the colours must have gone into a new
        // mesh.
        Assert.Empty(triangle.Colors);

        // Moving the body's hand has to carry all four pieces by 5, even the cape, which was
        // skinned to a hand of its own.
        hand.LocalPosition = new Vector3(0, 5, 0);
        var posed = new Mesh();
        combined.Bake(posed);
        Assert.All(posed.Positions.Chunk(3), piece => AssertNear(new Vector3(0, 5, 0), piece[0]));
        EngineObject.Destroy(body);
        World.Frames(2);
        // The merged mesh and material belong to the body and have to go with it.
        Assert.True(mesh.IsDestroyed && material.IsDestroyed);

        Material Painted(Texture texture) => new(Shader.Find("Kaldrun/Character")!) { MainTexture = texture };

        SceneObject Figure(Texture texture)
        {
            SceneObject figure = Tree("figure", "body", "hand");
            figure.AddComponent<Animation>();
            SkinnedRenderer skin = figure.FindChild("body")!.AddComponent<SkinnedRenderer>();
            (skin.Mesh, skin.Bones, skin.SharedMaterial) = (triangle, [figure.FindChild("hand")!.Transform], Painted(texture));
            return figure;
        }

        SceneObject Rigid(Texture texture)
        {
            MeshRenderer sword = new SceneObject("sword").AddComponent<MeshRenderer>();
            (sword.Mesh, sword.SharedMaterial, sword.Transform.Parent) = (triangle, Painted(texture), hand);
            return sword.SceneObject;
        }
    }

    [Fact]
    public void A_follower_swings_to_its_goal_and_its_function_may_start_the_next_move()
    {
        _ = World;
        Transform mover = new SceneObject("Mover").AddComponent<MoveObject2Object>().Transform;
        new SceneObject("A").Transform.Position = new Vector3(10, 0, 0);
        new SceneObject("B").Transform.Position = new Vector3(0, 0, 10);
        // The first move is replaced before it runs, so Replaced may not be called. The function
        // of the second move starts a third one of zero seconds, which ends at once on A.
        World.Lua("""
            local find = Engine.SceneObject.Find
            local mover = find("Mover"):GetComponent(MoveObject2Object)
            spy("Replaced"); spy("Back")
            mover:SetMoveInfo(find("B"), find("A"), 1, Replaced)
            mover:SetMoveInfo(find("A"), find("B"), 1, function() mover:SetMoveInfo(find("B"), find("A"), 0, Back) end)
            """);
        World.Advance(0.5f);
        // Halfway from A to B the mover is still 10 away from the origin: 10 * sin 45° = 7.07. A
        // straight line would give (5, 0, 5).
        AssertNear(new Vector3(7.07f, 0, 7.07f), mover.Position, 0.01f);
        World.Advance(1);
        Assert.Equal((new Vector3(10, 0, 0), "Back()"), (mover.Position, Calls()));
    }

    private static SceneObject Tree(string name, params string[] children)
    {
        var root = new SceneObject(name);
        Array.ForEach(children, child => new SceneObject(child).Transform.SetParent(root.Transform));
        return root;
    }
}
