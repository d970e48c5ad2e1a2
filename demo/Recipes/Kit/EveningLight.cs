using System.Numerics;

namespace Corelay.Demo.Recipes;

/// <summary>The light half an hour after sunset: a blue sky, its glow on the left, and the lanterns.</summary>
internal sealed class EveningLight(IReadOnlyList<(Vector3 Place, float Strength)> lanterns)
{
    private static readonly Vector3 s_toGlow = Vector3.Normalize(new Vector3(-0.75f, 0.25f, 0.6f));
    private static readonly Vector3 s_glow = new(0.62f, 0.36f, 0.2f);
    private static readonly Vector3 s_sky = new(0.42f, 0.49f, 0.66f);
    private static readonly Vector3 s_ground = new(0.2f, 0.22f, 0.31f);
    private static readonly Vector3 s_flame = new(1.5f, 0.86f, 0.36f);

    public Vector4 On(Vertex vertex)
    {
        Vector3 light = Vector3.Lerp(s_ground, s_sky, (vertex.Normal.Y * 0.5f) + 0.5f);
        light += s_glow * Wrapped(Vector3.Dot(vertex.Normal, s_toGlow));
        foreach ((Vector3 place, float strength) in lanterns)
        {
            Vector3 way = place - vertex.Position;
            float distance = way.Length();
            if (distance < 12)
                light += s_flame * (strength * Wrapped(Vector3.Dot(vertex.Normal, way / Math.Max(distance, 0.01f))) / (1 + (distance * distance * 0.8f)));
        }
        Vector4 color = vertex.Color;
        Vector3 lit = new Vector3(color.X, color.Y, color.Z) * light;
        // Bright places grow softly towards white; nothing is cut off.
        return new Vector4(Soft(lit.X), Soft(lit.Y), Soft(lit.Z), color.W);
    }

    /// <summary>Small and rough things are lit a little beyond their edge.</summary>
    private static float Wrapped(float facing) => Math.Max(0, (facing * 0.75f) + 0.25f);

    private static float Soft(float light) => light < 0.6f ? light : 1 - (0.4f * MathF.Exp((0.6f - light) / 0.4f));
}
