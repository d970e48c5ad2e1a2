using System.Numerics;

namespace Engine;

public enum LightKind
{
    Directional,
}

/// <summary>
/// Shines along its object's forward axis. The oldest one that isn't out lights the scenery; the two after it reach figures only.
/// </summary>
public sealed class Light : Component
{
    public LightKind Kind { get; set; }

    public Color Color { get; set; } = Color.White;

    public float Strength { get; set; } = 1;

    /// <summary>All or none: with 0 the light is out.</summary>
    public uint LayerMask { get; set; } = uint.MaxValue;

    internal bool IsOut => LayerMask == 0;

    internal Vector3 Emitted => IsOut ? Vector3.Zero : new Vector3(Color.R, Color.G, Color.B) * Strength;
}

/// <summary>The baked light of a level; <see cref="Renderer.LightMapIndex"/> chooses. The newest active one counts.</summary>
public sealed class LightMaps : Component
{
    /// <summary>Middle grey leaves a surface its own colour, white doubles it.</summary>
    public Texture[] Textures { get; set; } = [];
}

/// <summary>The sky that cameras clear to, and the fog that far things fade into. The newest active one counts.</summary>
public sealed class Sky : Component
{
    public Color Top { get; set; } = Color.FromRgb(0x14213D);

    public Color Horizon { get; set; } = Color.FromRgb(0xD9E2E7);

    /// <summary>What the sky and the fog turn to around the sun.</summary>
    public Color SunGlow { get; set; } = Color.FromRgb(0xF2A541);

    /// <summary>How much of it falls on things from all sides.</summary>
    public float Ambient { get; set; } = 1;

    /// <summary>A texture wrapped around the scene, in place of the colours.</summary>
    public Texture? Texture { get; set; }

    /// <summary>Where the fog begins, in units from the camera.</summary>
    public float FogStart { get; set; } = 30;

    /// <summary>Where it hides everything; 0 for no fog.</summary>
    public float FogEnd { get; set; }
}
