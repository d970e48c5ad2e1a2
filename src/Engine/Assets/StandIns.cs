/*
 * Makes the pink texture, box, sprite and material that show when an asset can't be found. Texture
 * and Box are made at first use, shared by all who ask, and made again once IsAlive is false. For
 * picks by type, and makes a new sprite or material at each call.
 */
using System.Numerics;

namespace Engine;

/// <summary>What shows in place of an asset that is missing: a pink texture, a box.</summary>
internal sealed class StandIns
{
    public static StandIns Current => Runtime.Current.Get<StandIns>();

    public Texture Texture => field.IsAlive() ? field : field = MakeTexture();

    /// <summary>One unit wide, standing on the ground.</summary>
    public Mesh Box => field.IsAlive() ? field : field = MakeBox();

    /// <summary>Any thread.</summary>
    public static Texture MakeTexture() => new(1, 1, [new Color32(255, 0, 160, 255)]) { Name = "missing" };

    public EngineObject? For(Type type)
    {
        // Texture and its base types pass, except EngineObject: a member of that type may be meant
        // for something else, so it gets null.
        if (type.IsAssignableFrom(typeof(Texture)) && type != typeof(EngineObject))
            return Texture;
        if (type == typeof(Sprite))
            return new Sprite(Texture, new Rect(0, 0, 1, 1), new Vector2(0.5f)) { Name = "missing" };
        if (type == typeof(Mesh))
            return Box;
        return type == typeof(Material)
            ? new Material(Shader.Find("Engine/UnlitTexture")!) { Name = "missing", MainTexture = Texture }
            : null;
    }

    private static Mesh MakeBox()
    {
        var positions = new List<Vector3>();
        var indices = new List<int>();
        // Each face has four corners of its own, so that the normals stay flat up to the edges.
        foreach ((Vector3 outward, Vector3 up) in new[]
        {
            (Vector3.UnitZ, Vector3.UnitY), (-Vector3.UnitZ, Vector3.UnitY), (Vector3.UnitX, Vector3.UnitY),
            (-Vector3.UnitX, Vector3.UnitY), (Vector3.UnitY, Vector3.UnitZ), (-Vector3.UnitY, Vector3.UnitZ),
        })
        {
            int first = positions.Count;
            // For the +Z face, right is -X/2 and center (0, 0.5, 0.5), so the corners go from X
            // 0.5 to -0.5 and from Y 0 to 1. Seen from outside they run clockwise.
            Vector3 right = Vector3.Cross(outward, up) / 2, top = up / 2, center = (outward / 2) + (Vector3.UnitY / 2);
            positions.AddRange([center - right - top, center - right + top, center + right + top, center + right - top]);
            indices.AddRange([first, first + 1, first + 2, first, first + 2, first + 3]);
        }

        var mesh = new Mesh { Name = "missing", Positions = [.. positions], SubMeshes = [[.. indices]] };
        mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        return mesh;
    }
}
