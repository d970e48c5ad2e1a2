/*
 * Checks which features of glTF files survive the import: clips, skins, shaders, materials, images
 * and the warnings about what cannot be drawn. A test passes fragments of JSON to Model, which
 * sets them around a fixed triangle and its binary data, and Open then packs the result as the
 * asset "model" of an archive. Open puts its extra text inside the model's entry in the list, so a
 * test can add properties there, or close the entry and begin others. Renderer fetches the first
 * mesh renderer of the loaded template, and Logged gathers the lines that an action writes.
 */
using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine.Tests.Assets;

/// <summary>What glTF files bring along. All are written here as JSON around one triangle.</summary>
public sealed class ModelTests : RuntimeTest
{
    /// <summary>
    /// Holds the inside of a primitive without its outer braces, so that a test can append a
    /// material, a mode or morph targets before closing it.
    /// </summary>
    private const string Triangle = """ "attributes": { "POSITION": 0, "TEXCOORD_0": 1 }""";
    private const string TexturedMaterial = """{ "pbrMetallicRoughness": { "baseColorTexture": { "index": 0 } } }""";

    /// <summary>
    /// Stops in the middle of "emissiveTexture". A test adds one more property there, and GlowEnd
    /// closes the texture, the material and the list; neither part is valid JSON alone.
    /// </summary>
    private const string Glow = """
        "textures": [ { "source": 0 } ], "images": [ { "uri": "glow.png" } ], "extensionsUsed": ["KHR_texture_transform"],
        "materials": [ { "emissiveFactor": [1, 1, 1], "emissiveTexture": { "index": 0,
        """;

    private const string GlowEnd = "} } ]";
    private const string Moved = """{ "KHR_texture_transform": { "offset": [0.5, 0] } }""";

    /// <summary>
    /// Both clips use the same times and keys, but Walk moves node 1 and Run moves node 2, so which
    /// node has moved tells which clip was played.
    /// </summary>
    private const string Clips = """
        "animations": [
          { "name": "Walk", "samplers": [ { "input": 2, "output": 3 } ],
              "channels": [ { "sampler": 0, "target": { "node": 1, "path": "translation" } } ] },
          { "name": "Run", "samplers": [ { "input": 2, "output": 3 } ],
              "channels": [ { "sampler": 0, "target": { "node": 2, "path": "translation" } } ] } ]
        """;

    /// <summary>
    /// Nodes 1 and 2 have the same parent and the same name, so the path "hip/leg" fits both. Only
    /// the first has a mesh.
    /// </summary>
    private const string Twins = """{ "name": "hip", "children": [1, 2] }, { "name": "leg", "mesh": 0 }, { "name": "leg" }""";

    [Fact]
    public void Clips_are_loaded_by_their_own_names_or_all_at_once()
    {
        Archive archive = Open(Model(Clips, nodes: Twins));

        // The archive lists nothing but "model". "Run" is found inside that file, and the later
        // Load gives the same object instead of a second one.
        AssetOperation run = archive.LoadAsync("Run", typeof(AnimationClip));
        Waiting.Until(() => run.IsDone);

        Assert.Equal("Run", run.Asset!.Name);
        Assert.Same(run.Asset, archive.Load<AnimationClip>("Run"));
        // Under the name of the model itself comes the first clip of the file.
        Assert.Equal("Walk", archive.Load<AnimationClip>("model")!.Name);
        Assert.Equal(["Walk", "Run"], archive.LoadAll(typeof(AnimationClip)).Select(clip => clip.Name));
        Assert.Equal(2, archive.LoadWithParts("model", typeof(AnimationClip)).Length);
        Assert.Null(archive.Load<AnimationClip>("Fly"));
    }

    [Fact]
    public void Siblings_of_one_name_keep_their_own_tracks()
    {
        SceneObject model = SceneObject.Copy(Open(Model(Clips, nodes: Twins)).Load<SceneObject>("model")!);
        // Run belongs to the second leg. Tracks bound by the path "hip/leg" would move the first
        // one instead, which is why the legs are told apart by their index below.
        model.GetComponent<Animation>()!.Play("Run");
        Frames(5);

        Transform hip = model.FindChild("hip")!.Transform;
        Assert.Equal(0, hip.GetChild(0).LocalPosition.Y);
        // The clip rises by one unit in a second, so a height of 0.5 after five frames stands for
        // steps of 0.1 seconds.
        Assert.Equal(0.5f, hip.GetChild(1).LocalPosition.Y, 0.001f);
    }

    [Fact]
    public void A_mesh_that_several_skins_share_gets_the_bind_poses_of_each()
    {
        // Three nodes use mesh 0: one without a skin, one with a skin of one joint and one with a
        // skin of two. Bind poses are kept in the mesh, so the two skinned nodes need a mesh each,
        // with 1 and 2 poses. The plain node does not show up among the skinned renderers.
        SceneObject model = Open(Model(""" "skins": [ { "joints": [0] }, { "joints": [0, 1] } ]""", nodes: """
            { "mesh": 0, "children": [1, 2] }, { "mesh": 0, "skin": 0 }, { "mesh": 0, "skin": 1 }
            """)).Load<SceneObject>("model")!;

        Assert.Equal([1, 2], model.GetComponentsInChildren<SkinnedRenderer>(inactiveToo: true).Select(skin => skin.Mesh!.BindPoses.Length));
    }

    /// <summary>
    /// Without "figure" in the archive's list, the presence of clips decides: an animated model
    /// counts as a figure. An explicit "figure" wins in both directions.
    /// </summary>
    [Theory]
    [InlineData(true, "", "Kaldrun/Character")]
    [InlineData(true, """, "figure": false""", "Engine/Diffuse")]
    [InlineData(false, "", "Engine/Diffuse")]
    [InlineData(false, """, "figure": true""", "Kaldrun/Character")]
    public void Rigid_parts_of_a_figure_get_a_character_shader(bool withClips, string line, string shader) =>
        Assert.Equal(shader, Renderer(Open(Model(withClips ? Clips : "", nodes: Twins), line)).SharedMaterial!.Shader.Name);

    [Fact]
    public void A_template_reaches_the_nodes_of_the_model_that_it_copies()
    {
        // The added text first closes the entry of the model and leaves the last one, "Own", open,
        // because Open writes the closing brace. In the template, "again" marks a node or
        // component that the copied model already has and that is to be changed, while
        // MeshCollider, without it, is added.
        Archive archive = Open(Model("", nodes: Twins), """
            }, { "name": "prop", "kind": "template", "file": "prop" }, { "name": "gold", "kind": "material", "file": "gold" },
            { "name": "Own", "kind": "shader", "file": "own"
            """,
            ("prop", ArchiveFixture.Text("""
                { "copy": "model", "children": [ { "name": "hip/leg", "again": true, "layer": 8,
                  "components": [ { "type": "MeshRenderer", "again": true, "SharedMaterial": "gold" }, { "type": "MeshCollider" } ] } ] }
                """)),
            ("gold", ArchiveFixture.Text("""{ "shader": "Own" }""")), ("own", ArchiveFixture.Text("// like Engine/Diffuse\n")));

        SceneObject prop = SceneObject.Copy(archive.Load<SceneObject>("prop")!);

        // The import negates X, so the corners lie at (0, 0), (-1, 0) and (0, 1). The point (-0.2,
        // 0.2) is inside, since 0.2 + 0.2 is less than 1. The ray can hit only if the collider was
        // added to the node with the mesh.
        Assert.True(Rays.Cast(new Ray(new Vector3(-0.2f, 0.2f, -5), Vector3.UnitZ), out RayHit hit));
        Assert.Equal((prop.FindChild("hip/leg"), 8), (hit.Object, hit.Object.Layer));
        Assert.Equal("Own", hit.Object.GetComponent<MeshRenderer>()!.SharedMaterial!.Shader.Name);
        // The model itself must keep its shader: the template changes its own copy of the nodes.
        Assert.Equal("Engine/Diffuse", Renderer(archive).SharedMaterial!.Shader.Name);
    }

    [Fact]
    public void A_material_keeps_its_colour_sides_cut_off_wrapping_and_texture_transform()
    {
        // The image is named relative to the model, which lies in "models/", so "skin.png" is
        // looked up as "models/skin.png".
        Archive archive = Open(Model("""
            "extensionsUsed": ["KHR_texture_transform", "KHR_materials_emissive_strength"],
            "materials": [ { "doubleSided": true, "alphaMode": "MASK", "alphaCutoff": 0.25, "emissiveFactor": [0.25, 0, 0],
              "normalTexture": { "index": 0 }, "extensions": { "KHR_materials_emissive_strength": { "emissiveStrength": 4 } },
              "pbrMetallicRoughness": { "baseColorFactor": [0.214, 1, 0, 0.5],
                "baseColorTexture": { "index": 0,
                    "extensions": { "KHR_texture_transform": { "offset": [0.5, 0], "scale": [2, 1] } } } } } ],
            "textures": [ { "source": 0, "sampler": 0 } ], "samplers": [ { "wrapS": 33071, "wrapT": 33648 } ],
                "images": [ { "uri": "skin.png" } ]
            """, parts: $$"""{ {{Triangle}}, "material": 0 }"""), """, "figure": true""", ("models/skin.png", ArchiveFixture.Png));

        MeshRenderer renderer = Renderer(archive);
        Material material = renderer.SharedMaterial!;

        // glTF gives colours in linear light and the material keeps them as sRGB: 0.214 becomes
        // about 0.5, or 127 of 255. Alpha is not converted, so 0.5 becomes 127.5 and rounds to
        // 128.
        Assert.Equal(new Color32(127, 255, 0, 128), (Color32)material.Color);
        Assert.True(material.IsKeywordEnabled(Material.DoubleSidedKeyword) && material.IsKeywordEnabled(Material.AlphaTestKeyword));
        // The strength is multiplied into the colour: 0.25 * 4 = 1.
        Assert.Equal((0.25f, new Color(1, 0, 0)), (material.GetFloat("_Cutoff"), material.GetColor("_EmissionColor")));
        // In glTF 33071 means clamping to the edge and 33648 mirrored repetition, given separately
        // for the horizontal and the vertical direction.
        Assert.Equal((TextureWrap.Clamp, TextureWrap.Mirror), (material.MainTexture!.Wrap, material.MainTexture.VerticalWrap));
        Assert.True(material.HasTexture("_Bump"));
        // Vertex 1 has the coordinates (1, 0). Scale and offset give 1 * 2 + 0.5 = 2.5, and V is
        // turned over, 1 - 0 = 1. The transform is thus worked into the mesh and not left to the
        // material.
        Assert.Equal(new Vector2(2.5f, 1), renderer.Mesh!.TextureCoordinates[1]);
    }

    /// <summary>
    /// From "models/", the first address leads to "Textures/colour map.png" once "%20" is read as a
    /// space. The third climbs out of the archive and counts as missing, although a file of that
    /// name exists inside. A missing image is replaced by a texture one pixel wide.
    /// </summary>
    [Theory]
    [InlineData("../Textures/colour%20map.png", 4, 0)]
    [InlineData("gone.png", 1, 1)]
    [InlineData("../../Textures/colour%20map.png", 1, 1)]
    public void An_image_beside_the_model_is_decoded_once_or_else_named_in_the_log(string uri, int width, int warnings)
    {
        Archive archive = Open(
            Model($$"""
                "materials": [{{TexturedMaterial}}, {{TexturedMaterial}}],
                "textures": [ { "source": 0 } ], "images": [ { "uri": "{{uri}}" } ]
                """,
                parts: $$"""{ {{Triangle}}, "material": 0 }, { {{Triangle}}, "material": 1 }"""),
            "", ("Textures/colour map.png", ArchiveFixture.Png));

        // Loading happens inside Logged, because the warning is written at that moment and would
        // otherwise be missed.
        Material[] materials = [];
        List<string> log = Logged(() => materials = Renderer(archive).SharedMaterials);

        Assert.Same(materials[0].MainTexture, materials[1].MainTexture);
        Assert.Equal(width, materials[0].MainTexture!.Width);
        // Two equal counts mean that the log holds nothing besides the warning. Two materials use
        // the image, yet one line is enough, and it spells the address as the file does.
        Assert.Equal((warnings, warnings), (log.Count, log.Count(line => line.Contains(uri, StringComparison.Ordinal))));
    }

    /// <summary>
    /// The first text goes to the top level of the file, the second into the primitive. The third
    /// is a piece of the warning that each unsupported feature should cause.
    /// </summary>
    [Theory]
    [InlineData("", """, "targets": [ { "POSITION": 0 } ]""", "morph targets")]
    [InlineData("", """, "mode": 1""", "points and lines")]
    [InlineData(""" "extensionsUsed": ["EXT_mesh_gpu_instancing"]""", "", "instancing")]
    [InlineData(""" "extensionsUsed": ["KHR_materials_transmission"]""", "", "glass")]
    [InlineData(""" "extensionsRequired": ["KHR_draco_mesh_compression"]""", "", "compressed meshes")]
    [InlineData(""" "materials": [ { "pbrMetallicRoughness": { "metallicFactor": 0.5 } } ]""", "", "metalness")]
    [InlineData($""" {Glow} "texCoord": 1 {GlowEnd}""", "", "the Emissive map's own texture coordinates")]
    [InlineData($""" {Glow} "extensions": {Moved} {GlowEnd}""", "", "the Emissive map's own texture coordinates")]
    [InlineData("""
        "animations": [ { "samplers": [ { "input": 2, "output": 4, "interpolation": "CUBICSPLINE" } ],
          "channels": [ { "sampler": 0, "target": { "node": 0, "path": "translation" } } ] } ]
        """, "", "cubic-spline")]
    public void What_is_not_drawn_is_named_once_with_its_model(string inFile, string inPart, string named)
    {
        Archive archive = Open(Model(inFile, parts: $$"""{ {{Triangle}}{{inPart}} }"""));

        string line = Assert.Single(Logged(() =>
        {
            // Destroying the model with its assets forces the second Load to read the file afresh,
            // so a single line proves that the warning is remembered beyond the life of the loaded
            // object.
            EngineObject.DestroyNow(archive.Load<SceneObject>("model"), assetsToo: true);
            archive.Load<SceneObject>("model");
        }));

        Assert.Contains(named, line, StringComparison.Ordinal);
        Assert.Contains("\"model\"", line, StringComparison.Ordinal);
    }

    private static MeshRenderer Renderer(Archive archive) =>
        archive.Load<SceneObject>("model")!.GetComponentInChildren<MeshRenderer>(inactiveToo: true)!;

    /// <summary>
    /// Accessors: 0 positions, 1 texture coordinates, 2 and 3 times and keys of a rise by one unit in a second, 4 keys with tangents.
    /// </summary>
    private static byte[] Model(string more, string nodes = """{ "mesh": 0 }""", string parts = $$"""{ {{Triangle}} }""")
    {
        // Floats 0 to 8 are three positions, 9 to 14 three texture coordinates, 15 and 16 the
        // times 0 and 1, 17 to 22 two keys. At four bytes each they begin at bytes 0, 36, 60 and
        // 68 and end at 92. Whoever changes the data has to adjust the offsets and both lengths in
        // the JSON.
        float[] data = [0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 1, 0, 1, 0, 0, 0, 0, 1, 0];
        // The last accessor reads the start of the same data again as six vectors: a cubic spline
        // needs two tangents and a value for each of its two keys. The comma before the extra text
        // is written only if there is some, as JSON allows none at the end.
        return ArchiveFixture.Glb(nodes, $$"""
            , "meshes": [ { "primitives": [{{parts}}] } ], "buffers": [ { "byteLength": 92 } ],
                "bufferViews": [ { "buffer": 0, "byteLength": 92 } ],
            "accessors": [
              { "bufferView": 0, "componentType": 5126, "type": "VEC3", "count": 3 },
              { "bufferView": 0, "byteOffset": 36, "componentType": 5126, "type": "VEC2", "count": 3 },
              { "bufferView": 0, "byteOffset": 60, "componentType": 5126, "type": "SCALAR", "count": 2 },
              { "bufferView": 0, "byteOffset": 68, "componentType": 5126, "type": "VEC3", "count": 2 },
              { "bufferView": 0, "componentType": 5126, "type": "VEC3", "count": 6 } ]
            {{(more.Length > 0 ? "," : "")}}{{more}}
            """, [.. MemoryMarshal.AsBytes<float>(data)]);
    }

    /// <param name="restOfLine">Goes on inside the model's line of the archive's list.</param>
    private Archive Open(byte[] model, string restOfLine = "", params (string File, byte[] Bytes)[] files) =>
        Runtime.Assets.Open(Runtime.Get<ArchiveFixture>().Write(
            "Models", $$"""{ "name": "model", "kind": "model", "file": "models/model.glb"{{restOfLine}} }""",
                [("models/model.glb", model), .. files]))!;
}
