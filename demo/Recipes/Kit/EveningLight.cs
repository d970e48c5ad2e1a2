using System.Numerics;

namespace Corelay.Demo.Recipes;

/// <summary>The light half an hour after sunset: a blue sky, its glow on the left, and the lanterns.</summary>
internal sealed class EveningLight(IReadOnlyList<(Vector3 Place, float Strength)> lanterns)
{
    /// <summary>No lantern shines further.</summary>
    public const float Range = 12;

    private static readonly Vector3 s_toGlow = Vector3.Normalize(new Vector3(-0.75f, 0.25f, 0.6f));
    private static readonly Vector3 s_glow = new(0.62f, 0.36f, 0.2f);
    private static readonly Vector3 s_sky = new(0.42f, 0.49f, 0.66f);
    private static readonly Vector3 s_ground = new(0.2f, 0.22f, 0.31f);

    /// <summary>How much further the lanterns shine than they do at the login, where they are seen from nearby.</summary>
    public float Reach { get; init; } = 1;

    /// <summary>Tints what comes from the sky.</summary>
    public Vector3 Ambient { get; init; } = Vector3.One;

    public Vector3 Flame { get; init; } = new(1.5f, 0.86f, 0.36f);

    public Vector4 On(Vertex vertex) => new(Lit(vertex.Color.AsVector3(), At(vertex.Position, vertex.Normal)), vertex.Color.W);

    public Vector3 At(Vector3 position, Vector3 normal)
    {
        Vector3 light = Vector3.Lerp(s_ground, s_sky, (normal.Y * 0.5f) + 0.5f) + (s_glow * Wrapped(Vector3.Dot(normal, s_toGlow)));
        light *= Ambient;
        for (int i = 0; i < lanterns.Count; i++)
        {
            Vector3 way = lanterns[i].Place - position;
            float distance = way.Length(), far = distance / Reach;
            if (distance >= Range)
                continue;
            float facing = Wrapped(Vector3.Dot(normal, way / Math.Max(distance, 0.01f)));
            light += Flame * (lanterns[i].Strength * facing * (1 - (distance * distance / (Range * Range))) / (1 + (far * far * 0.8f)));
        }
        return light;
    }

    /// <summary>Bright places grow softly towards white; nothing is cut off.</summary>
    public static Vector3 Lit(Vector3 color, Vector3 light)
    {
        Vector3 lit = color * light;
        return new Vector3(Soft(lit.X), Soft(lit.Y), Soft(lit.Z));
    }

    /// <summary>Small and rough things are lit a little beyond their edge.</summary>
    private static float Wrapped(float facing) => Math.Max(0, (facing * 0.75f) + 0.25f);

    private static float Soft(float light) => light < 0.6f ? light : 1 - (0.4f * MathF.Exp((0.6f - light) / 0.4f));
}
