/*
 * Makes the archives, models and images that asset tests load, so that no binary files need to be
 * kept. Write puts a manifest and the given files into a zip in a temporary folder, which Dispose
 * deletes with everything in it. Model builds a skinned model through a library, while Glb puts
 * the container together by hand and so can also hold what a library might refuse to write.
 */
using System.IO.Compression;
using System.Numerics;
using System.Runtime.InteropServices;
using System.Text;
using SharpGLTF.Memory;
using SharpGLTF.Schema2;

namespace Engine.Tests.Assets;

/// <summary>Archives made in code, in a folder of their own.</summary>
internal sealed class ArchiveFixture : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("archives").FullName;

    /// <summary>A red image, four wide and two high; the pixel at the bottom left is green.</summary>
    public static byte[] Png { get; } = MakePng();

    public static byte[] Text(string text) => Encoding.UTF8.GetBytes(text);

    /// <summary>
    /// The assets are JSON objects put into the manifest's array as they stand. A slash in the name
    /// stays in the manifest but becomes a dash in the file name. The zip is closed on return, so
    /// the path can be opened at once.
    /// </summary>
    public string Write(string name, string assets, params (string File, byte[] Bytes)[] files)
    {
        string path = Path.Combine(_folder, name.Replace('/', '-'));
        using var zip = new ZipArchive(File.Create(path), ZipArchiveMode.Create);
        Add(zip, "archive.json", Text($$"""{ "format": 1, "name": "{{name}}", "assets": [{{assets}}] }"""));
        foreach ((string file, byte[] bytes) in files)
            Add(zip, file, bytes);
        return path;
    }

    /// <summary>Two bones, one vertex on each and one between them, a clip that turns the second bone.</summary>
    public static byte[] Model()
    {
        ModelRoot file = ModelRoot.CreateModel();
        Scene scene = file.UseScene(0);
        Node hip = scene.CreateNode("hip");
        Node head = hip.CreateNode("head");
        head.LocalTransform = Matrix4x4.CreateTranslation(1, 2, 3);
        SharpGLTF.Schema2.Mesh mesh = file.CreateMesh("body");
        MeshPrimitive part = mesh.CreatePrimitive();
        Set(part, "POSITION", DimensionType.VEC3, EncodingType.FLOAT, new Vector3(1, 0, 0), new Vector3(0, 1, 0), new Vector3(0, 0, 1));
        // Each long holds four joint numbers of 16 bits, lowest first: 0x1_0000 is 0, 1, 0, 0.
        // With the weights below, the third vertex follows the hip by 0.25 and the head by 0.75.
        Set(part, "JOINTS_0", DimensionType.VEC4, EncodingType.UNSIGNED_SHORT, 0L, 1L, 0x1_0000L);
        Set(part, "WEIGHTS_0", DimensionType.VEC4, EncodingType.FLOAT, Vector4.UnitX, Vector4.UnitX, new Vector4(0.25f, 0.75f, 0, 0));
        Node body = scene.CreateNode("body");
        body.Mesh = mesh;
        body.Skin = file.CreateSkin();
        // The order here gives the joint numbers: hip is 0, head is 1.
        body.Skin.BindJoints(hip, head);
        file.CreateAnimation("nod").CreateRotationChannel(
            head, new Dictionary<float, Quaternion> { [0] = Quaternion.Identity, [1] = Quaternion.CreateFromYawPitchRoll(1, 0, 0) });
        return [.. file.WriteGLB()];
    }

    /// <summary>A binary model out of JSON. Without data, whatever it counts is zeros.</summary>
    public static byte[] Glb(string nodes, string rest = "", byte[]? data = null)
    {
        string text = $$"""{ "asset": { "version": "2.0" }, "scenes": [ { "nodes": [0] } ], "nodes": [{{nodes}}]{{rest}} }""";
        // Chunks must be a multiple of four bytes long, so the JSON is filled up with spaces: 13
        // becomes 16. Characters are counted as bytes, so the text has to be ASCII.
        byte[] json = Text(text.PadRight((text.Length + 3) & ~3));
        byte[] binary = data is null ? [] : [.. MemoryMarshal.AsBytes<int>([data.Length, 0x004E4942]), .. data];
        // The total length counts 12 bytes of file header and 8 of the JSON chunk's header, hence
        // 20; the binary part already includes its own 8.
        return [.. MemoryMarshal.AsBytes<int>([0x46546C67, 2, json.Length + binary.Length + 20, json.Length, 0x4E4F534A]), .. json,
            .. binary];
    }

    private static void Set<T>(
        MeshPrimitive part, string attribute, DimensionType dimensions, EncodingType encoding, params T[] values) where T : unmanaged
    {
        // Up from the part to its mesh, and from there to the file.
        ModelRoot file = part.LogicalParent.LogicalParent;
        Accessor accessor = file.CreateAccessor();
        accessor.SetVertexData(file.UseBufferView(MemoryMarshal.AsBytes<T>(values).ToArray(), 0, null, 0, BufferMode.ARRAY_BUFFER), 0,
            values.Length, new AttributeFormat(dimensions, encoding));
        part.SetVertexAccessor(attribute, accessor);
    }

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    /// <summary>
    /// The entry is closed on return, as a zip being created allows only one open entry at a time.
    /// </summary>
    private static void Add(ZipArchive zip, string name, byte[] bytes)
    {
        using Stream entry = zip.CreateEntry(name).Open();
        entry.Write(bytes);
    }

    private static byte[] MakePng()
    {
        var pixels = new Color32[8];
        Array.Fill(pixels, new Color32(255, 0, 0, 255));
        pixels[0] = new Color32(0, 255, 0, 255);
        return new Texture(4, 2, pixels).ToPng();
    }
}
