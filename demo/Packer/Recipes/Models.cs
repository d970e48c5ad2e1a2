using System.Numerics;
using System.Text.Json.Nodes;

namespace Corelay.Demo.Packer;

/// <summary>Recipes for models.</summary>
internal static class Models
{
    /// <summary>A box that stands on the ground: "size" ([1, 1, 1]). Each side shows the whole picture.</summary>
    public static byte[] Box(JsonObject wishes)
    {
        float[] size = [.. (wishes["size"]?.AsArray() ?? [1, 1, 1]).Select(length => (float)length!)];
        var model = new ModelWriter("box");
        var half = new Vector3(size[0], size[1], size[2]) / 2;
        Vector3 middle = Vector3.UnitY * half.Y;
        foreach ((Vector3 outward, Vector3 up) in ((Vector3, Vector3)[])
        [
            (Vector3.UnitZ, Vector3.UnitY), (-Vector3.UnitZ, Vector3.UnitY), (Vector3.UnitX, Vector3.UnitY),
            (-Vector3.UnitX, Vector3.UnitY), (Vector3.UnitY, Vector3.UnitZ), (-Vector3.UnitY, Vector3.UnitZ),
        ])
        {
            Vector3 right = Vector3.Cross(outward, up) * half, top = up * half, center = middle + (outward * half);
            model.Quad(center - right - top, center - right + top, center + right + top, center + right - top, Vector2.Zero, Vector2.One);
        }
        return model.ToGlb();
    }

    /// <summary>A flat sheet that lies on the ground and shows the whole picture: "size" ([1, 1]).</summary>
    public static byte[] Sheet(JsonObject wishes)
    {
        float[] size = [.. (wishes["size"]?.AsArray() ?? [1, 1]).Select(length => (float)length! / 2)];
        var model = new ModelWriter("sheet");
        model.Quad(new(-size[0], 0, -size[1]), new(-size[0], 0, size[1]), new(size[0], 0, size[1]), new(size[0], 0, -size[1]), Vector2.Zero, Vector2.One);
        return model.ToGlb();
    }
}
