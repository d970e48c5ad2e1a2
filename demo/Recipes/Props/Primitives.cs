using System.Numerics;
using System.Text.Json.Nodes;

namespace Corelay.Demo.Recipes;

/// <summary>Recipes for the simplest models.</summary>
internal static class Primitives
{
    /// <summary>A box that stands on the ground: "size" ([1, 1, 1]). Each side shows the whole texture.</summary>
    [Recipe("box")]
    public static byte[] Box(JsonObject parameters)
    {
        var size = new Vector3([.. (parameters["size"]?.AsArray() ?? [1f, 1f, 1f]).Select(length => (float)length!)]);
        var shape = new Shape();
        shape.Box(Vector3.UnitY * size.Y / 2, size);
        return shape.ToGlb("box");
    }

    /// <summary>A flat sheet that lies on the ground and shows the whole texture: "size" ([1, 1]).</summary>
    [Recipe("sheet")]
    public static byte[] Sheet(JsonObject parameters)
    {
        var size = new Vector2([.. (parameters["size"]?.AsArray() ?? [1f, 1f]).Select(length => (float)length!)]);
        var shape = new Shape();
        shape.Surface(1, 1, (u, v) => new Vector3((u - 0.5f) * size.X, 0, (v - 0.5f) * size.Y));
        return shape.ToGlb("sheet");
    }
}
