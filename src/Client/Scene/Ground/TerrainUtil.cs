using System.Numerics;
using Engine;
using static Corelay.Scene.ShaderManager;

namespace Corelay.Scene;

/// <summary>Where the ground under a point is, and what it is made of.</summary>
public static class TerrainUtil
{
    /// <summary>What <see cref="SampleGroundLayer"/> answers where the ground has no material.</summary>
    public const uint NoMaterial = uint.MaxValue;

    /// <summary>The layer of everything that one can walk on or into.</summary>
    public const int GroundLayer = 8;

    private const float ProbeAbove = 2;
    private const float ProbeLength = 4;

    /// <summary>The walk grid of the present scene; null before the managers are made.</summary>
    public static MateScene? Ground => LogicManager.Instance?.MateScene;

    /// <summary>The point on the ground. Where the grid knows no height it takes the default; for NaN, that of the cell.</summary>
    public static Vector3 GetTerrainPosition(Vector3 pos, float defaultHeight = float.NaN) =>
        pos with { Y = Ground?.GetPositionHeight(pos.X, pos.Z, defaultHeight) ?? (float.IsNaN(defaultHeight) ? 0 : defaultHeight) };

    /// <summary>The same for the world's x and z.</summary>
    public static Vector3 GetTerrainPosition(Vector2 pos) => GetTerrainPosition(new Vector3(pos.X, 0, pos.Y));

    /// <summary>The id of the ground material under a foot, or <see cref="NoMaterial"/>. Casts a ray: ask once for each step.</summary>
    public static uint SampleGroundLayer(Vector3 pos)
    {
        if (!Rays.Cast(new Ray(pos + (Vector3.UnitY * ProbeAbove), -Vector3.UnitY), out RayHit hit, ProbeLength, 1u << GroundLayer))
            return NoMaterial;
        if (hit.Object.GetComponent<TerrainMaterialDesc>() is { } terrain
            && hit.Object.GetComponent<MeshRenderer>()?.SharedMaterial is { } material
            && PaintedLayers(material.Shader.Name) is > 0 and var layers)
        {
            if (material.GetTexture("_Control") is not { IsReadable: true } control)
                return NoMaterial;
            int channel = StrongestChannel(PixelAt(control, hit.TextureCoordinate));
            if (channel < layers && channel < terrain.MaterialIDs.Length)
                return terrain.MaterialIDs[channel];
        }
        return hit.Object.GetComponent<ObjectMaterialDesc>()?.MaterialID ?? NoMaterial;
    }

    /// <summary>How many channels of the control map a shader paints with; 0 for one that is no terrain.</summary>
    private static int PaintedLayers(string shader) => shader switch
    {
        ShaderTerrain2 => 2,
        ShaderTerrain3 => 3,
        ShaderTerrainFour or ShaderShadowTerrain or ShaderPBRTerrain or ShaderBumpedSpecularTerrain or ShaderSpecularSimulateTerrain => 4,
        _ => 0,
    };

    private static Color PixelAt(Texture map, Vector2 coordinate) => map.GetPixel(
        Math.Clamp((int)(coordinate.X * map.Width), 0, map.Width - 1),
        Math.Clamp((int)(coordinate.Y * map.Height), 0, map.Height - 1));

    /// <summary>Of equal ones the first.</summary>
    private static int StrongestChannel(Color pixel)
    {
        ReadOnlySpan<float> channels = [pixel.R, pixel.G, pixel.B, pixel.A];
        int strongest = 0;
        for (int i = 1; i < channels.Length; i++)
        {
            if (channels[i] > channels[strongest])
                strongest = i;
        }
        return strongest;
    }
}
