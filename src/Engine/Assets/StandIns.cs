using System.Numerics;

namespace Engine;

/// <summary>What shows in place of an asset that is missing: a pink picture, a box.</summary>
internal static class StandIns
{
    private static Texture? s_texture;
    private static Mesh? s_box;

    public static Texture Texture => s_texture.IsAlive() ? s_texture : s_texture = new Texture(1, 1, [new Color32(255, 0, 160, 255)]) { Name = "missing" };

    /// <summary>One unit wide, standing on the ground.</summary>
    public static Mesh Box => s_box.IsAlive() ? s_box : s_box = MakeBox();

    public static EngineObject? For(Type type)
    {
        if (type.IsAssignableFrom(typeof(Texture)) && type != typeof(EngineObject))
            return Texture;
        if (type == typeof(Sprite))
            return new Sprite(Texture, new Rect(0, 0, 1, 1), new Vector2(0.5f)) { Name = "missing" };
        if (type == typeof(Mesh))
            return Box;
        return type == typeof(Material) ? new Material(Shader.Find("Engine/UnlitTexture")!) { Name = "missing", MainTexture = Texture } : null;
    }

    private static Mesh MakeBox()
    {
        var positions = new List<Vector3>();
        var corners = new List<int>();
        foreach ((Vector3 outward, Vector3 up) in new[]
        {
            (Vector3.UnitZ, Vector3.UnitY), (-Vector3.UnitZ, Vector3.UnitY), (Vector3.UnitX, Vector3.UnitY),
            (-Vector3.UnitX, Vector3.UnitY), (Vector3.UnitY, Vector3.UnitZ), (-Vector3.UnitY, Vector3.UnitZ),
        })
        {
            int first = positions.Count;
            Vector3 right = Vector3.Cross(outward, up) / 2, top = up / 2, center = (outward / 2) + (Vector3.UnitY / 2);
            positions.AddRange([center - right - top, center - right + top, center + right + top, center + right - top]);
            corners.AddRange([first, first + 1, first + 2, first, first + 2, first + 3]);
        }

        var mesh = new Mesh { Name = "missing", Positions = [.. positions], TextureCoordinates = new Vector2[positions.Count], SubMeshes = [[.. corners]] };
        mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        return mesh;
    }
}
