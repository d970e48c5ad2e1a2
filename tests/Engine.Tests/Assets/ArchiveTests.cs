/*
 * Checks how archives are opened and what their assets turn into: textures, sprites, templates,
 * levels, models and shaders. A typical test lets the ArchiveFixture write an archive from a name,
 * the inside of its JSON list and the files that the list refers to, then opens the returned path
 * and looks at what Load gives. Bad content should end as null or as a line in the log, not as an
 * exception, so the list that the constructor fills from the log is often the second half of a
 * check. Background operations pass through Wait before their results are read.
 */
using System.Numerics;
using System.Reflection;
using Engine;

namespace Engine.Tests.Assets;

/// <summary>
/// xUnit does not run test classes of the same collection side by side, so this runtime does not
/// overlap with that of another class in "Runtime".
/// </summary>
[Collection("Runtime")]
public sealed class ArchiveTests : IDisposable
{
    private const string TextureLine = """{ "name": "wall", "kind": "texture", "file": "wall.png", "readable": true }""";

    private readonly ArchiveFixture _archives = new();
    /// <summary>
    /// This assembly is handed over so that JSON can name a component declared here: "type":
    /// "Seeker" in a level file is found only through it.
    /// </summary>
    private readonly Runtime _runtime =
        new(new RuntimeOptions { ManualStep = 0.1f, ComponentAssemblies = [typeof(ArchiveTests).Assembly] });
    private readonly List<string> _log = [];

    /// <summary>
    /// Listening starts once the runtime exists, so what it logs while being built is not in the
    /// list. Tests that count lines rely on the list holding nothing but their own.
    /// </summary>
    public ArchiveTests() => _runtime.Log.Written += entry => _log.Add(entry.Text);

    public void Dispose()
    {
        // The runtime goes first, while the fixture behind the archives it may still have open is
        // there.
        _runtime.Dispose();
        _archives.Dispose();
    }

    [Fact]
    public void An_asset_is_decoded_once_and_shared_with_its_parts()
    {
        // Open can return null, as the test with damaged files shows. The "!" states that this
        // archive is well formed.
        Archive archive = _runtime.Assets.Open(_archives.Write("UI/Walls", $$"""
            {{TextureLine}}, { "name": "corner", "kind": "sprite", "of": "wall", "rect": [0, 0, 1, 1], "pivot": [0, 1] }
            """, ("wall.png", ArchiveFixture.Png)))!;

        Texture wall = archive.Load<Texture>("wall")!;
        Sprite corner = archive.Load<Sprite>("corner")!;

        Assert.Equal(new Color(0, 1, 0), wall.GetPixel(0, 0));
        Assert.Same(wall, archive.Load<Texture>("wall"));
        Assert.Same(wall, corner.Texture);
        // "wall" is listed as a texture only, yet it can be asked for as a sprite, which then
        // covers the whole picture of 4 by 2 pixels.
        Assert.Equal(new Rect(0, 0, 4, 2), archive.Load<Sprite>("wall")!.Rect);
        // The parts follow their owner: "corner" belongs to "wall" through its "of". The sprite
        // made from the whole picture just above is not among them.
        Assert.Equal([wall, corner], archive.LoadWithParts("wall", typeof(EngineObject)));
        // A name that exists under another kind gives null just like an unknown name. The texture
        // behind the sprite is not handed out in its place.
        Assert.Null(archive.Load<Texture>("corner"));
        Assert.Null(archive.Load<Texture>("nothing"));
        Assert.Equal("UI/Walls", archive.Name);
    }

    [Fact]
    public void A_template_links_to_its_nodes_its_assets_and_other_archives()
    {
        // "Shared:wall" in Panel.json means the asset "wall" of the archive named "Shared", so
        // that archive has to be open by the time Panel is loaded.
        Archive shared = _runtime.Assets.Open(_archives.Write("Shared", TextureLine, ("wall.png", ArchiveFixture.Png)))!;
        Archive panels = _runtime.Assets.Open(_archives.Write("Panels", """
            { "name": "Panel", "kind": "template", "file": "Panel.json" }, { "name": "Twice", "kind": "template", "file": "Twice.json" }
            """,
            ("Panel.json", ArchiveFixture.Text("""
                { "layer": 5, "rect": { "SizeDelta": [100, 50] },
                  "components": [ { "type": "RawImage", "Texture": "Shared:wall", "Color": "#FF000080" },
                                  { "type": "Slider", "Max": 3, "links": { "Fill": "Bar/Fill" } }, { "type": "Nonsense" } ],
                  "children": [ { "name": "Bar", "active": false, "children": [ { "name": "Fill", "rect": {} } ] } ] }
                """)),
            ("Twice.json", ArchiveFixture.Text("""
                { "children": [ { "copy": "Panel", "name": "A", "position": [1, 2, 3] }, { "copy": "Panel", "name": "B" } ] }
                """))))!;

        // Load gives the template itself. The checks look at copies, so links and references must
        // survive both the reading and the copying.
        SceneObject panel = SceneObject.Copy(panels.Load<SceneObject>("Panel")!);
        SceneObject twice = SceneObject.Copy(panels.Load<SceneObject>("Twice")!);

        Assert.Same(shared.Load<Texture>("wall"), panel.GetComponent<RawImage>()!.Texture);
        // The last two digits of "#FF000080" are the alpha: hexadecimal 80 is 128, and 128 / 255
        // is about 0.5.
        Assert.Equal(128 / 255f, panel.GetComponent<RawImage>()!.Color.A);
        // The path in "links" starts at the node that carries the component, and it passes through
        // "Bar" although that node is inactive.
        Assert.Same(panel.FindChild("Bar/Fill")!.Transform, panel.GetComponent<Slider>()!.Fill);
        Assert.False(panel.FindChild("Bar")!.IsActive);
        // Panel.json gives its root no name, so the root takes the name of the asset, and copying
        // adds nothing to it.
        Assert.Equal((5, "Panel"), (panel.Layer, panel.Name));
        // Twice holds two copies of Panel. The slider in "B" must point at the bar inside "B"; a
        // link that was copied without being redirected would lead to "A" or to the template.
        Assert.Same(twice.FindChild("B/Bar/Fill")!.Transform, twice.FindChild("B")!.GetComponent<Slider>()!.Fill);
        Assert.Equal(new Vector3(1, 2, 3), twice.FindChild("A")!.Transform.LocalPosition);
        // An unknown component type is skipped, and the rest of the node still loads. Panel is
        // used three times here, directly and twice inside Twice, but the complaint may appear
        // only once.
        Assert.Single(_log, line => line.Contains("Nonsense", StringComparison.Ordinal));
    }

    /// <summary>
    /// After either way of closing, the archive gives null, even for a texture it has handed out
    /// before. Only a thorough closing also destroys that texture, hence the negated flag in the
    /// check.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Closing_keeps_what_was_loaded_unless_it_is_thorough(bool thorough)
    {
        Archive archive = _runtime.Assets.Open(_archives.Write("Walls", TextureLine, ("wall.png", ArchiveFixture.Png)))!;
        Texture wall = archive.Load<Texture>("wall")!;
        archive.Close(thorough);
        Assert.Equal(!thorough, wall.IsAlive());
        Assert.Null(archive.Load<Texture>("wall"));
    }

    [Fact]
    public void A_broken_asset_is_told_once_and_the_others_load()
    {
        // "thief" points out of the archive with "../x". The fixture is given bytes under exactly
        // that name, so the null below cannot be blamed on missing data. "snake" copies itself.
        Archive archive = _runtime.Assets.Open(_archives.Write("Walls", $$"""
            {{TextureLine}}, { "name": "bad", "kind": "texture", "file": "bad.png" }, { "name": "thief", "kind": "text", "file": "../x" },
            { "name": "snake", "kind": "template", "file": "snake.json" }
            """, ("wall.png", ArchiveFixture.Png), ("bad.png", [1, 2, 3]), ("../x", [1]),
            ("snake.json", ArchiveFixture.Text("""{ "children": [ { "copy": "snake" } ] }"""))))!;

        Assert.Null(archive.Load<Texture>("bad"));
        // The second request must fail too, but without a second line in the log, which the count
        // further down verifies.
        Assert.Null(archive.Load<Texture>("bad"));
        Assert.Null(archive.Load<TextAsset>("thief"));
        // The result is ignored on purpose: what counts is that the call returns at all and that
        // the loop is reported once.
        archive.Load<SceneObject>("snake");
        Assert.NotNull(archive.Load<Texture>("wall"));
        Assert.Single(_log, line => line.Contains("Walls", StringComparison.Ordinal) && line.Contains("bad", StringComparison.Ordinal));
        Assert.Single(_log, line => line.Contains("contains itself", StringComparison.Ordinal));
    }

    [Fact]
    public void What_a_template_misspells_is_an_error_that_names_the_node()
    {
        Archive archive = _runtime.Assets.Open(_archives.Write(
            "Panels", """{ "name": "panel", "kind": "template", "file": "panel.json" }""",
            ("panel.json", ArchiveFixture.Text("""
                { "children": [ { "name": "Card", "components": [
                  { "type": "RoundBox" }, { "type": "Text", "Fontsize": 9 }, { "type": "RawImage", "Texture": "wal" } ] } ] }
                """))))!;
        // From here on only errors reach the list, so the comparison below covers the complete
        // output, in order. The first two messages give the path of the node; the one about the
        // missing texture gives the archive, the name and the wanted type.
        _runtime.Log.LowestKind = LogKind.Error;
        archive.Load<SceneObject>("panel");
        Assert.Equal(
            [
                "Panels, template \"panel\", panel/Card: nobody knows a component \"RoundBox\"",
                "Panels, template \"panel\", panel/Card: Text has no \"Fontsize\"",
                "Panels: nothing named \"wal\" (Texture) is there",
            ],
            _log);
    }

    [Fact]
    public void Templates_that_copy_each_other_without_measure_are_refused()
    {
        // Two traps in one archive. The "deep" templates form a chain of 4000 links, which would
        // exhaust the stack if every link cost a nested call. The "big" ones branch: eight copies
        // on each of nine levels make 8 to the power of 9, or 134,217,728, nodes at the bottom.
        const int Steps = 4000;
        // This literal is not interpolated, so "{0}" stays in the text until Replace puts in the
        // number of the next template.
        string eight = string.Join(",", Enumerable.Repeat("""{ "copy": "big{0}" }""", 8));
        string Line(string name) => $$"""{ "name": "{{name}}", "kind": "template", "file": "{{name}}" }""";
        (string, byte[]) File(string name, string children) => (name, ArchiveFixture.Text($$"""{ "children": [{{children}}] }"""));
        // The last link, deep3999, copies a deep4000 that is not in the list, while big9 has no
        // children and so ends its tree.
        Archive archive = _runtime.Assets.Open(_archives.Write("Trap",
            string.Join(
                ",", Enumerable.Range(0, Steps).Select(i => Line($"deep{i}")).Concat(Enumerable.Range(0, 10).Select(i => Line($"big{i}")))),
            [
                .. Enumerable.Range(0, Steps).Select(i => File($"deep{i}", $$"""{ "copy": "deep{{i + 1}}" }""")),
                .. Enumerable.Range(0, 10).Select(
                    i => File($"big{i}", i == 9 ? "" : eight.Replace("{0}", $"{i + 1}", StringComparison.Ordinal))),
            ]))!;

        archive.Load<SceneObject>("big0");
        // The refusal must come as a single line naming "big3", not as one line for each template
        // that contains it.
        Assert.Contains("\"big3\"", Assert.Single(_log), StringComparison.Ordinal);
        // The chain is loaded in the background, so that way of loading has to withstand the depth
        // as well. It may add just one line, whatever the number of links.
        Wait(archive.LoadAsync("deep0", typeof(SceneObject)));
        Assert.Equal(2, _log.Count);
    }

    /// <summary>
    /// Pairs a piece of the expected log line with the model that should cause it.
    /// </summary>
    public static TheoryData<string, byte[]> HarmfulModels()
    {
        const string Node = """{ "mesh": 0 }""";
        // The accessors have no buffer view, which glTF reads as zeros. A file of a few hundred
        // bytes can therefore claim any count: 2,000,000,000 vertices of three floats would take
        // 24 GB.
        string Mesh(int vertices, int normals) => $$"""
            , "meshes": [ { "primitives": [ { "attributes": { "POSITION": 0, "NORMAL": 1 } } ] } ],
            "accessors": [ { "componentType": 5126, "type": "VEC3", "count": {{vertices}} },
                { "componentType": 5126, "type": "VEC3", "count": {{normals}} } ]
            """;
        // In the first model node 0 has child 1, node 1 has child 2 and so on, until 20,000 %
        // 20,000 makes node 0 the child of node 19,999: a ring without an end. In the second, node
        // 1 is listed twice as a child of node 0.
        return new()
        {
            { "too deep", ArchiveFixture.Glb(
                string.Join(",", Enumerable.Range(1, 20_000).Select(next => $$"""{ "children": [{{next % 20_000}}] }"""))) },
            { "two places", ArchiveFixture.Glb("""{ "children": [1, 1] }, {}""") },
            { "more than", ArchiveFixture.Glb(Node, Mesh(2_000_000_000, 3)) },
            { "2 values of NORMAL for 3 vertices", ArchiveFixture.Glb(Node, Mesh(3, 2)) },
        };
    }

    /// <summary>
    /// The models are built when the test runs and not while tests are being discovered, so these
    /// large arrays need not be turned into separate listed cases.
    /// </summary>
    [Theory]
    [MemberData(nameof(HarmfulModels), DisableDiscoveryEnumeration = true)]
    public void A_model_that_could_do_harm_is_refused(string reason, byte[] model)
    {
        Archive archive = _runtime.Assets.Open(
            _archives.Write("Odd", """{ "name": "odd", "kind": "model", "file": "odd.glb" }""", ("odd.glb", model)))!;
        Assert.Null(archive.Load<SceneObject>("odd"));
        Assert.Contains(reason, Assert.Single(_log), StringComparison.Ordinal);
    }

    [Fact]
    public void What_is_built_in_keeps_its_path_when_the_program_was_built_on_Windows()
    {
        _runtime.Assets.AddBuiltIn(new BuiltOnWindows());
        // The lookup leaves out the "Resources/" prefix and the ".txt" ending and uses forward
        // slashes throughout, although the resource name has backslashes. The bytes come back as
        // they are, whatever the ending suggests.
        Assert.Equal(ArchiveFixture.Png, _runtime.Assets.BuiltIn<TextAsset>("Texture/Flag/notes")!.Bytes);
    }

    [Fact]
    public void An_archive_may_name_a_built_in_shader_but_not_change_or_end_it()
    {
        // The shader file holds nothing but the name of a built-in shader, so loading it gives
        // that shared object and no new one.
        Archive archive = _runtime.Assets.Open(_archives.Write("Looks", """{ "name": "glow", "kind": "shader", "file": "glow" }""",
            ("glow", ArchiveFixture.Text("Engine/Diffuse"))))!;
        Shader shader = archive.Load<Shader>("glow")!;
        // A thorough closing destroys what the archive made itself, but this shader belongs to the
        // runtime and must stay alive. It also keeps its own name instead of becoming "glow".
        archive.Close(thorough: true);
        Assert.Same(Shader.Find("Engine/Diffuse"), shader);
        Assert.Equal(("Engine/Diffuse", true), (shader.Name, shader.IsAlive()));
    }

    [Fact]
    public void A_model_looks_the_same_way_in_the_scene()
    {
        Archive archive = _runtime.Assets.Open(_archives.Write("Hero", """{ "name": "hero", "kind": "model", "file": "hero.glb" }""",
            ("hero.glb", ArchiveFixture.Model())))!;
        SceneObject hero = SceneObject.Copy(archive.Load<SceneObject>("hero")!);
        var body = hero.FindChild("body")!.GetComponent<SkinnedRenderer>()!;

        // X comes out negated because glTF and the engine differ in handedness. Mirroring one axis
        // turns triangles inside out, so the order 0, 2, 1 belongs to it; changing one without the
        // other would show the back faces.
        Assert.Equal([new Vector3(-1, 0, 0), new Vector3(0, 1, 0), new Vector3(0, 0, 1)], body.Mesh!.Positions);
        Assert.Equal([0, 2, 1], body.Mesh.SubMeshes[0]);
        // Vertex 2 follows bone 1 with weight 0.75 and bone 0 with 0.25. Bone 1 is "hip/head", as
        // checked below, so the indices must agree with the order of Bones.
        Assert.Equal(new BoneWeight(1, 0, 0, 0, new Vector4(0.75f, 0.25f, 0, 0)), body.Mesh.BoneWeights[2]);
        Assert.Equal(new Vector3(-1, 2, 3), hero.FindChild("hip/head")!.Transform.LocalPosition);
        Assert.Same(hero.FindChild("hip/head")!.Transform, body.Bones[1]);
        Assert.Equal("Kaldrun/Character", body.SharedMaterial!.Shader.Name);
        Assert.Equal(1, archive.Load<AnimationClip>("hero")!.Length);
    }

    [Fact]
    public void Loading_in_the_background_ends_in_a_later_frame()
    {
        string path = _archives.Write("World", """
            { "name": "village_s", "kind": "level", "file": "village.json" }, { "name": "house", "kind": "template", "file": "house.json" }
            """,
            ("village.json", ArchiveFixture.Text(
                """{ "objects": [ { "name": "House", "copy": "house" }, { "name": "Sky", "active": false } ] }""")),
            ("house.json", ArchiveFixture.Text("""{ "components": [ { "type": "Light" } ] }""")));
        // Lives in the level that is active at the start and should vanish when "village_s" takes
        // its place.
        var old = new SceneObject("Old");
        ArchiveOperation open = Wait(_runtime.Assets.OpenAsync(path));
        Assert.True(open.Archive!.HasLevel("village_s"));
        Assert.IsType<SceneObject>(Wait(open.Archive.LoadAsync("house", typeof(SceneObject))).Asset);

        Assert.True(Wait(_runtime.Scenes.Load("village_s")).Succeeded);
        // An unknown level ends the operation without success, and it leaves the current level
        // alone: the roots checked next are still those of "village_s".
        Assert.False(Wait(_runtime.Scenes.Load("nowhere")).Succeeded);

        Assert.Equal(["House", "Sky"], _runtime.Scenes.ActiveLevel.Roots.Select(o => o.Name));
        // The template "house" was loaded above and carries a Light too. Only the one in the level
        // may be found, so loaded templates stay out of such searches.
        Assert.Single(SceneObject.FindComponents<Light>());
        Assert.False(old.IsAlive());
    }

    [Fact]
    public void Objects_of_a_level_find_each_other_in_their_first_hook()
    {
        _runtime.Assets.Open(_archives.Write("World", """{ "name": "start", "kind": "level", "file": "start.json" }""",
            ("start.json", ArchiveFixture.Text(
                """{ "objects": [ { "name": "First", "components": [ { "type": "Seeker" } ] }, { "name": "Second" } ] }"""))));
        // "First" comes before "Second" in the file, yet its OnCreated looks for "Second". This
        // works only if the objects of the level all exist before the first hook runs.
        Assert.True(_runtime.Scenes.LoadNow("start"));
        Assert.Equal("Second", SceneObject.Find("First")!.GetComponent<Seeker>()!.Found?.Name);
    }

    [Fact]
    public void Damage_gives_null_and_a_line_in_the_log()
    {
        // The undamaged archive mixes a picture, a model and a template with a reference, so
        // random damage can strike several readers.
        byte[] good = File.ReadAllBytes(_archives.Write("Good", $$"""
            {{TextureLine}}, { "name": "hero", "kind": "model", "file": "hero.glb" },
                { "name": "panel", "kind": "template", "file": "panel.json" }
            """, ("wall.png", ArchiveFixture.Png), ("hero.glb", ArchiveFixture.Model()),
            ("panel.json", ArchiveFixture.Text("""{ "components": [ { "type": "RawImage", "Texture": "wall" } ] }"""))));
        string path = _archives.Write("Bad", "");
        // The fixed seed gives the same damage in each run, so a failing round can be repeated.
        var random = new Random(5);
        for (int i = 0; i < 600; i++)
        {
            // About one round in three cuts the file at a random length, possibly to nothing.
            // Taking a range of an array makes a copy, so "good" stays intact for the next round.
            byte[] bad = good[..(random.Next(3) == 0 ? random.Next(good.Length) : good.Length)];
            // One to eleven bytes are overwritten. The check of the length is needed because an
            // empty array has no index to write to.
            for (int changes = random.Next(1, 12); changes > 0 && bad.Length > 0; changes--)
                bad[random.Next(bad.Length)] = (byte)random.Next(256);
            File.WriteAllBytes(path, bad);
            _log.Clear();
            // If the archive still opens, loading everything must merely not throw; its log lines
            // are not counted. If it does not open, exactly one line has to say so.
            if (_runtime.Assets.Open(path) is { } archive)
            {
                archive.LoadAll(typeof(EngineObject));
                archive.Close(thorough: true);
            }
            else
            {
                Assert.Single(_log);
            }
        }
    }

    /// <summary>
    /// Returns the operation that it was given, in its own type, so that a result can be read in
    /// the same expression.
    /// </summary>
    private static T Wait<T>(T operation) where T : Operation
    {
        Waiting.Until(() => operation.IsDone);
        return operation;
    }

    internal sealed class Seeker : Component
    {
        public SceneObject? Found { get; private set; }

        protected internal override void OnCreated() => Found = SceneObject.Find("Second");
    }

    /// <summary>
    /// Stands for an assembly whose resource names contain the separators of Windows, so that the
    /// lookup can be tested on any system.
    /// </summary>
    private sealed class BuiltOnWindows : Assembly
    {
        private const string File = @"Resources/Texture\Flag\notes.txt";

        public override string[] GetManifestResourceNames() => [File];

        /// <summary>
        /// Compares the exact spelling, so whoever lists the names has to ask for the stream with
        /// the untouched name and not with a tidied one.
        /// </summary>
        public override Stream? GetManifestResourceStream(string name) => name == File ? new MemoryStream(ArchiveFixture.Png) : null;
    }
}
