/*
 * Makes small art files in memory from a path alone. For picks a maker by folder, file name or
 * table rows and hands it back unrun, so a caller can learn that a path is art without building
 * it. Models and effects become zip archives with an archive.json that lists their assets, while
 * icons and sounds are bare files. Models share one figure, whose nodes come partly from the
 * tables, so the tables must be readable before a Props path is asked for.
 */
using System.IO.Compression;
using System.Numerics;
using System.Runtime.InteropServices;
using System.Text;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using SharpGLTF.Memory;
using SharpGLTF.Schema2;

namespace Corelay.TestSupport;

/// <summary>The least files that the client takes for art: one figure with every node and clip, a puff, a white icon, a hum.</summary>
public static partial class StandIns
{
    private const int Rate = 8000;

    private static readonly string[] s_nodes =
        ["shadow", "followPos", "effect1", "diao_yu", "ride", "wings", "hand_r", "hand_l", "spine", "back", "head"];

    /// <summary>Each lasts a second.</summary>
    private static readonly string[] s_clips =
    [
        .. """
        Idle Run Die Hurt FightIdle ToIdle ToFight FightRun SitDown SitLoop CollectDown CollectLoop Dig Collect SkillJump RideIdle RideRun
        Jump1 Jump2 Jump3 JumpReady JumpReady1 JumpReady2 JumpReady3 Born1
        """.Split([' ', '\n']),
        .. Enumerable.Range(1, 12).Select(n => $"Attack{n}"),
    ];

    /// <summary>
    /// The first match wins, so ".json" must stay behind the longer endings that it also matches. A
    /// file with none of these endings makes Archive throw.
    /// </summary>
    private static readonly (string Ending, string Kind)[] s_kinds =
        [(".level.json", "level"), (".material.json", "material"), (".clip.json", "clip"), (".json", "template"),
            (".glb", "model"), (".wav", "sound")];

    /// <summary>
    /// Lazy because the figure reads a table, which may not be loadable when this class is first
    /// touched. Later changes to that table don't reach it.
    /// </summary>
    private static readonly Lazy<byte[]> s_figure = new(Figure);

    /// <summary>Null for a path that names no art. Which assets an archive holds follows from its path and from the tables.</summary>
    public static Func<byte[]>? For(string path)
    {
        if (path.StartsWith("icons/", StringComparison.Ordinal))
            return () => new Engine.Texture(4, 4, readable: true).ToPng();
        if (path.StartsWith("sound/", StringComparison.Ordinal))
            return Hum;
        // Goes before the table lookups, so a numbered prefab gets a rigged model named by its
        // digits even if no row mentions it.
        if (NumberedModel().Match(path) is { Success: true } numbered)
            return () => Model(path, [numbered.Groups[1].Value], isRigged: true);
        if (!path.StartsWith("Props", StringComparison.Ordinal))
            return null;
        // Several rows may share an archive. Their names are made distinct, as each becomes a file
        // of the zip.
        if (Rows<CommonEffectData>("effect/effect").Concat(Rows<CommonEffectData>("skill/skill_effect"))
            .Where(row => row.AssetBundleName == path).ToArray() is [_, ..] effects)
            return () => Effects(path, effects.Select(row => row.AssetName).Distinct());
        // The first row decides for the whole archive: weapons are bare objects, all else gets the
        // skinned figure.
        if (Rows<ActorShowData>("player/actor_show").Where(row => row.AssetBundle == path).ToArray() is [_, ..] parts)
            return () => Model(path, parts.Select(row => row.Mesh).Distinct(), isRigged: parts[0].Type != "Weapon");
        return Rows<ActorModelData>("player/actor_model").FirstOrDefault(row => row.AssetBundleName == path) is { } job
            ? () => Model(path, [job.AssetName], isRigged: true)
            : null;
    }

    public static byte[] Archive(string name, (string File, byte[] Bytes)[] files)
    {
        JsonArray assets = [];
        foreach ((string file, _) in files)
        {
            (string ending, string kind) = s_kinds.First(k => file.EndsWith(k.Ending, StringComparison.Ordinal));
            // "skin.material.json" is listed as name "skin" of kind "material", and the file name
            // stays whole to find the entry.
            assets.Add(new JsonObject { ["name"] = file[..^ending.Length], ["kind"] = kind, ["file"] = file });
        }
        using var stream = new MemoryStream();
        // The inner using ends before ToArray, since the zip's directory is written only on
        // disposal. ToArray still works on the stream that this closes.
        using (var zip = new ZipArchive(stream, ZipArchiveMode.Create))
        {
            foreach ((string file, byte[] bytes) in
                files.Append(Text("archive.json", new JsonObject { ["format"] = 1, ["name"] = name, ["assets"] = assets }.ToJsonString())))
            {
                using Stream entry = zip.CreateEntry(file, CompressionLevel.NoCompression).Open();
                // The entry closes with each turn of the loop, as a zip being created allows one
                // open entry at a time.
                entry.Write(bytes);
            }
        }
        return stream.ToArray();
    }

    private static IEnumerable<T> Rows<T>(string table) where T : class, new() =>
        DataManager.GetCSVLoader($"configs/{table}.csv", cache: true)!.Read<T>();

    private static (string, byte[]) Text(string file, string text) => (file, Encoding.UTF8.GetBytes(text));

    /// <summary>
    /// A rigged asset copies the figure under its own name and puts the "skin" material on the
    /// copy's "body", so that node name must match the one in Figure.
    /// </summary>
    private static byte[] Model(string path, IEnumerable<string> names, bool isRigged) => Archive(path,
    [
        ("figure.glb", s_figure.Value),
        Text("skin.material.json", """{"shader": "Kaldrun/Character"}"""),
        .. names.Select(name => Text($"{name}.json", !isRigged ? $$"""{"name": "{{name}}"}""" : $$"""
            {"copy": "figure", "name": "{{name}}", "children": [
              {"name": "body", "again": true, "components": [{"type": "SkinnedRenderer", "again": true, "SharedMaterial": "skin"}]}]}
            """)),
    ]);

    /// <summary>
    /// Each name is made four times, plain and with each quality ending: "Hit" gives Hit, Hit_l,
    /// Hit_m and Hit_h.
    /// </summary>
    private static byte[] Effects(string path, IEnumerable<string> names) => Archive(path,
    [
        .. from name in names
           from quality in (string[])["", "_l", "_m", "_h"]
           select Text($"{name}{quality}.json",
               $$"""{"name": "{{name}}{{quality}}", "components": [{"type": "ParticleSystem", "Length": 1, "Loop": false}]}"""),
    ]);

    private static byte[] Figure()
    {
        ModelRoot file = ModelRoot.CreateModel();
        Node hips = file.UseScene(0).CreateNode("hips");
        IEnumerable<string> ofJobs = Rows<ActorModelData>("player/actor_model")
            .SelectMany(j => (string[])[j.Weapon0, j.Weapon1, j.WeaponIdle0, j.WeaponIdle1, j.Back, j.Wings]);
        // Union drops repeated names, and Except drops empty cells and the two nodes that are made
        // separately. Three nodes stand beside the hips and so keep still while clips move them;
        // the rest hang from the hips and follow.
        foreach (string name in s_nodes.Union(ofJobs).Except(["", "hips", "body"]))
            (name is "shadow" or "followPos" or "effect1" ? file.UseScene(0).CreateNode(name) : hips.CreateNode(name)).LocalMatrix =
                Matrix4x4.CreateTranslation(0, 1, 0);
        // The hips rise by 0.1 and return. The last key at 1 gives the clip its length, and equal
        // ends let it loop without a jump.
        foreach (string clip in s_clips)
            file.CreateAnimation(clip).CreateTranslationChannel(hips,
                new Dictionary<float, Vector3> { [0] = Vector3.Zero, [0.5f] = new(0, 0.1f, 0), [1] = Vector3.Zero });

        Node body = file.UseScene(0).CreateNode("body");
        body.Mesh = file.CreateMesh("body");
        MeshPrimitive triangle = body.Mesh.CreatePrimitive();
        Set<Vector3>("POSITION", DimensionType.VEC3, EncodingType.FLOAT, [new(-0.4f, 0, -0.2f), new(0.4f, 0, 0.2f), new(0, 1.7f, 0)]);
        Set<Vector4>("WEIGHTS_0", DimensionType.VEC4, EncodingType.FLOAT, [Vector4.UnitX, Vector4.UnitX, Vector4.UnitX]);
        // Each long is eight zero bytes, read as four unsigned shorts: joint 0, the hips, for each
        // vertex. The weights above put everything on the first of the four.
        Set<long>("JOINTS_0", DimensionType.VEC4, EncodingType.UNSIGNED_SHORT, [0, 0, 0]);
        body.Skin = file.CreateSkin();
        body.Skin.BindJoints(Matrix4x4.Identity, hips);
        return [.. file.WriteGLB()];

        // The size of T must equal that of the format, because the values are stored as raw bytes
        // and counted by the array's length.
        void Set<T>(string attribute, DimensionType dimensions, EncodingType encoding, T[] values) where T : unmanaged
        {
            Accessor accessor = file.CreateAccessor();
            BufferView view = file.UseBufferView(MemoryMarshal.AsBytes<T>(values).ToArray(), 0, null, 0, BufferMode.ARRAY_BUFFER);
            accessor.SetVertexData(view, 0, values.Length, new AttributeFormat(dimensions, encoding));
            triangle.SetVertexAccessor(attribute, accessor);
        }
    }

    /// <summary>Half a second.</summary>
    private static byte[] Hum() =>
        Wave([.. Enumerable.Range(0, Rate / 2).Select(i => (short)(8000 * MathF.Sin(i * MathF.Tau * 220 / Rate)))]);

    /// <summary>A WAV file of 8,000 samples a second.</summary>
    public static byte[] Wave(short[] samples)
    {
        // The WAV format chunk as little-endian integers: its size 16, then PCM with one channel
        // packed into one, the sample rate, the bytes per second, and 2 bytes per frame with 16
        // bits per sample. A new Rate carries through, but stereo would change several of them.
        int[] format = [16, 0x10001, Rate, Rate * 2, 0x100002];
        // The 36 counts what follows the RIFF size besides samples: 4 for "WAVE", 24 for the
        // format chunk, 8 for the data heading. Hum's 4,000 samples make 8,000 bytes, so the sizes
        // are 8,036 and 8,000.
        return
        [
            .. "RIFF"u8, .. BitConverter.GetBytes(36 + (2 * samples.Length)), .. "WAVEfmt "u8, .. MemoryMarshal.AsBytes<int>(format),
            .. "data"u8, .. BitConverter.GetBytes(2 * samples.Length), .. MemoryMarshal.AsBytes<short>(samples),
        ];
    }

    /// <summary>
    /// Needs a folder below Prefabs and exactly five digits: "Props/Prefabs/Monster/10001.prefab"
    /// gives "10001", but "Props/Prefabs/10001.prefab" doesn't match.
    /// </summary>
    [GeneratedRegex(@"^Props/Prefabs/.*/(\d{5})\.prefab$")]
    private static partial Regex NumberedModel();
}
