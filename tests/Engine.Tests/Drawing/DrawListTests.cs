/*
 * Checks which draw calls come from a scene: how equal things are merged, what is left out, in
 * which order calls stand, and that steady frames allocate nothing. Place puts the shared mesh
 * into the scene, Build makes the lists without running a frame, and NamesInOrder reads the result
 * as material names. Tests with particle systems run whole frames instead, since particles appear
 * only as time passes.
 */
using System.Numerics;

namespace Engine.Tests.Drawing;

[Collection("Runtime")]
public sealed class DrawListTests : IDisposable
{
    /// <summary>
    /// The step of 0.02 s enters into the number of particles expected below.
    /// </summary>
    private readonly Runtime _runtime = new(new RuntimeOptions { ManualStep = 0.02f });
    private readonly Camera _camera;
    /// <summary>
    /// Tests may change this mesh, as xUnit makes a new instance of the class for each of them.
    /// </summary>
    private readonly Mesh _cube = new()
    {
        Positions = [new(-1, -1, -1), new(-1, 1, -1), new(1, 1, 1)],
        SubMeshes = [[0, 1, 2]],
        Bounds = new Bounds(Vector3.Zero, new Vector3(2)),
    };

    /// <summary>
    /// Field initialisers run before this body, so the runtime exists when the camera is made.
    /// </summary>
    public DrawListTests() => _camera = new SceneObject("Main Camera").AddComponent<Camera>();

    public void Dispose() => _runtime.Dispose();

    [Fact]
    public void A_hundred_equal_things_cost_one_call_also_with_materials_of_their_own()
    {
        var stone = new Material(Shader.Find("Engine/Diffuse")!);
        for (int i = 0; i < 100; i++)
        {
            // Half of the things get a colour of their own through Material; neither that nor the
            // different places may split the call.
            MeshRenderer renderer = Place(stone, new Vector3(i % 10, 0, 20 + i));
            if (i % 2 == 0)
                renderer.Material!.Color = new Color(i / 100f, 0, 0);
        }

        DrawList list = Build();

        Assert.Equal(1, list.Calls.Count);
        Assert.Equal(100, list.Calls[0].InstanceCount);
    }

    [Fact]
    public void A_hundred_equal_figures_cost_as_many_calls_as_one()
    {
        var cloth = new Material(Shader.Find("Kaldrun/Character")!);
        var figure = new Mesh
        {
            Positions = [new(0, 0, 0), new(0, 1, 0), new(1, 1, 0)],
            SubMeshes = [[0, 1, 2]],
            BindPoses = [Matrix4x4.Identity],
            BoneWeights = [new(0, 0, 0, 0, Vector4.UnitX), new(0, 0, 0, 0, Vector4.UnitX), new(0, 0, 0, 0, Vector4.UnitX)],
        };
        for (int i = 0; i < 100; i++)
        {
            var renderer = new SceneObject("figure").AddComponent<SkinnedRenderer>();
            (renderer.Mesh, renderer.SharedMaterial, renderer.Bones) = (figure, cloth, [renderer.Transform]);
            renderer.Transform.Position = new Vector3(0, 0, 10 + i);
        }

        DrawList list = Build();

        Assert.Equal(1, list.Calls.Count);
        Assert.Equal(100, list.Calls[0].InstanceCount);
        // Each figure has one bone, and a bone takes three entries.
        Assert.Equal(100 * 3, list.Frame.Bones.Count);
    }

    [Fact]
    public void Copies_of_a_model_in_several_plain_colours_cost_one_call_for_each_colour()
    {
        _cube.SubMeshes = [[0, 1, 2], [0, 1, 2], [0, 1, 2]];
        Material[] colors =
            [.. Enumerable.Range(0, 3).Select(i => new Material(Shader.Find("Engine/Diffuse")!) { Color = new Color(i / 3f, 0, 0) })];
        // Drawn one by one, a hundred models with three parts would take 300 calls; grouped by
        // material across the models, they take 3.
        for (int i = 0; i < 100; i++)
            Place(colors[0], new Vector3(0, 0, 20 + i)).SharedMaterials = colors;

        Assert.Equal(3, Build().Calls.Count);
    }

    [Fact]
    public void Additive_effects_cost_one_call_for_each_material_and_a_broken_one_only_itself()
    {
        Material[] glows =
            [.. Enumerable.Range(0, 3).Select(_ => new Material(Shader.Find("Engine/ParticleAdd")!) { MainTexture = new Texture(1, 1) })];
        for (int i = 0; i < 30; i++)
        {
            var effect = new SceneObject("effect").AddComponent<ParticleSystem>();
            (effect.SharedMaterial, effect.Rate, effect.Transform.Position) = (glows[i % 3], 100, new Vector3(0, 0, 10 + i));
            // This effect fails on its missing values. Nine others share its material, so there
            // are still three calls.
            if (i == 0)
                (effect.Bursts, effect.SizeOverLife) = (null!, null!);
        }

        _runtime.Frame();

        Assert.Equal(3, _runtime.Drawing.Lists[0].Calls.Count);
        // A rate of 100 per second gives 2 particles in a frame of 0.02 s, for each of the 29
        // intact effects.
        Assert.Equal(29 * 2, _runtime.Drawing.Lists[0].Frame.Instances.Count);
    }

    [Fact]
    public void The_bones_of_a_character_far_outside_the_view_are_not_read()
    {
        var renderer = new SceneObject("figure").AddComponent<SkinnedRenderer>();
        // The hand has no parent, so it does not move with the root. The vertices all hang on bone
        // 1, the hand, with full weight.
        Transform hand = new SceneObject("hand").Transform;
        (_cube.BindPoses, _cube.BoneWeights) =
            ([Matrix4x4.Identity, Matrix4x4.Identity], [.. _cube.Positions.Select(_ => new BoneWeight(1, 0, 0, 0, Vector4.UnitX))]);
        (renderer.Mesh, renderer.SharedMaterial, renderer.Bones) =
            (_cube, new Material(Shader.Find("Kaldrun/Character")!), [renderer.Transform, hand]);
        // The result depends on earlier calls, so their order matters: a root at -50 gives 0 calls
        // the first time and 1 the last.
        int CallsWithRootAt(float z)
        {
            (renderer.Transform.Position, hand.Position) = (new Vector3(0, 0, z), new Vector3(0, 0, 5));
            return Build().Calls.Count;
        }

        // The hand is in view all the time. It is found once the root is near, and then not lost again.
        Assert.Equal([0, 1, 1], new[] { CallsWithRootAt(-50), CallsWithRootAt(-2), CallsWithRootAt(-50) });
    }

    [Fact]
    public void Only_what_stands_in_view_and_on_a_seen_layer_is_drawn()
    {
        var stone = new Material(Shader.Find("Engine/Diffuse")!);
        MeshRenderer seen = Place(stone, new Vector3(0, 0, 10));
        // At a distance of 10, a view of 60 degrees reaches 10 * tan 30 = 5.77 to the side. The
        // centre at 6.5 is outside, but the box begins at 5.5.
        MeshRenderer edge = Place(stone, new Vector3(6.5f, 0, 10));
        MeshRenderer behind = Place(stone, new Vector3(0, 0, -10));
        // It stands just where the seen one does, so only its layer can keep it out.
        MeshRenderer hidden = Place(stone, new Vector3(0, 0, 10));
        hidden.SceneObject.Layer = 5;
        // Clears bit 5, the layer of the hidden thing, and leaves the other bits set.
        _camera.LayerMask = ~(1u << 5);
        // A square screen makes the view as wide as it is high.
        _runtime.ScreenWidth = _runtime.ScreenHeight = 100;

        Build();

        Assert.Equal([true, true, false, false], new[] { seen, edge, behind, hidden }.Select(r => r.IsVisible));
    }

    [Fact]
    public void Opaque_things_come_by_queue_and_glass_from_far_to_near_within_its_sorting_order()
    {
        Material Of(string shader, string name)
        {
            var made = new Material(Shader.Find(shader)!) { Name = name };
            made.SetTexture("_MainTex", new Texture(1, 1));
            return made;
        }

        Place(Of("Engine/Transparent", "near glass"), new Vector3(0, 0, 5));
        Place(Of("Engine/Transparent", "far glass"), new Vector3(0, 0, 50));
        Place(Of("Engine/Transparent", "popup"), new Vector3(0, 0, 90)).SortingOrder = 3;
        Place(Of("Engine/Transparent", "below"), new Vector3(0, 0, 2)).SortingOrder = -1;
        Place(Of("Engine/Cutout", "leaves"), new Vector3(0, 0, 5));
        Place(Of("Engine/Diffuse", "wall"), new Vector3(0, 0, 5));

        // Sorting order goes before distance: "below" is the nearest and still comes first among
        // the glass, while "popup" is the farthest and comes last.
        Assert.Equal(["wall", "leaves", "below", "far glass", "near glass", "popup"], NamesInOrder(Build()));

        // Looking back from z = 60, "near glass" is 55 away and "far glass" 10, so they change
        // places; "popup" at 90 is behind the camera.
        _camera.Transform.Position = new Vector3(0, 0, 60);
        _camera.Transform.Forward = -Vector3.UnitZ;
        Assert.Equal(["wall", "leaves", "below", "near glass", "far glass"], NamesInOrder(Build()));
    }

    [Fact]
    public void A_replacement_shader_leaves_out_what_it_does_not_name()
    {
        Place(new Material(Shader.Find("Kaldrun/Character")!) { Name = "figure" }, new Vector3(0, 0, 5));
        Place(new Material(Shader.Find("Kaldrun/Tree")!) { Name = "tree" }, new Vector3(0, 0, 5));
        Place(new Material(Shader.Find("Engine/ParticleAdd")!) { Name = "sparks" }, new Vector3(0, 0, 5));

        _camera.SetReplacement(Shader.Find("Kaldrun/CharacterShadowCast"));

        // The sparks drop out under the replacement, and the tree comes first although it was
        // placed after the figure.
        Assert.Equal(["tree", "figure"], NamesInOrder(Build()));
    }

    [Fact]
    public void Effects_lie_above_their_own_panel_and_below_the_next()
    {
        // The higher order is added first, so the expected sequence can't come from the order of
        // adding.
        foreach (int order in new[] { 10, 0 })
        {
            _runtime.Drawing.UiLists.Add(new UiDrawList
            {
                Camera = _camera,
                SortOrder = order,
                Vertices = new UiVertex[3],
                VertexCount = 3,
                Indices = [0, 1, 2],
                IndexCount = 3,
                Batches =
                    { new UiBatch { IndexCount = 3, Material = new Material(Shader.Find("Engine/Ui")!) { Name = $"panel {order}" } } },
            });
        }

        Place(new Material(Shader.Find("Engine/ParticleAdd")!) { Name = "effect" }, new Vector3(0, 0, 5));

        // The effect sets no sorting order and lands after panel 0 but before panel 10.
        Assert.Equal(["panel 0", "effect", "panel 10"], NamesInOrder(Build()));
    }

    [Fact]
    public void A_steady_scene_builds_its_lists_without_garbage()
    {
        var stone = new Material(Shader.Find("Engine/Diffuse")!);
        for (int i = 0; i < 50; i++)
            Place(stone, new Vector3(0, 0, 10 + i)).SetFloat("_HighLight", 0.5f);
        var smoke = new SceneObject("smoke").AddComponent<ParticleSystem>();
        (smoke.SharedMaterial, smoke.Transform.Position) = (new Material(Shader.Find("Engine/ParticleBlend")!), new Vector3(0, 0, 10));
        // These 2 s of warm-up let buffers grow to the size they need; what is allocated counts
        // only afterwards, and only on this thread.
        for (int i = 0; i < 100; i++)
            _runtime.Frame();

        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < 100; i++)
            _runtime.Frame();
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    /// <summary>
    /// Gives one name for each call, not for each thing drawn. ToArray copies the calls at once, so
    /// a later Build can't change a sequence already taken.
    /// </summary>
    private static IEnumerable<string> NamesInOrder(DrawList list) => list.Calls.All.ToArray().Select(c => c.Material.Name);

    /// <summary>
    /// The camera from the constructor is the only one in these tests, so the first list is its
    /// own.
    /// </summary>
    private DrawList Build()
    {
        _runtime.Drawing.BuildLists();
        return _runtime.Drawing.Lists[0];
    }

    /// <summary>
    /// The mesh and the given material are shared between renderers, which is what lets their calls
    /// merge.
    /// </summary>
    private MeshRenderer Place(Material material, Vector3 position)
    {
        var renderer = new SceneObject("thing").AddComponent<MeshRenderer>();
        (renderer.Mesh, renderer.SharedMaterial, renderer.Transform.Position) = (_cube, material, position);
        return renderer;
    }
}
