/*
 * Reduces the lights, rain, fog and brightness of one draw call to a few vectors, from which the
 * colour of each vertex follows by plain arithmetic. Of is the only way in: it refuses calls
 * outside the known features or without usable textures, then lets ReadLights and ReadAir fill the
 * private fields once. After that At and FogColorAt only read them, so one value can serve many
 * figures on several threads. At gives a factor for the texture along with the amount of fog, and
 * FogColorAt gives the colour which that amount refers to.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using static Engine.ShaderFeatures;

namespace Engine;

/// <summary>
/// What character.glsl works out for each vertex of a plain character, for <see cref="CrowdRasterizer"/>. Change both together: a test
/// compares their pictures.
/// </summary>
internal struct CrowdShading
{
    /// <summary>
    /// Any feature bit outside this set makes Of return null, so a feature may be added here only
    /// once the arithmetic below covers it.
    /// </summary>
    private const ShaderFeatures Known = Opaque | PreSkinned | Fog | Brightness | Rain | OwnLights | TwoSets;

    private static readonly int s_secondTexture = ShaderProperty.Id("_MainTex2");

    /// <summary>
    /// The nine terms that Environment sums, already scaled by the strength of the surrounding
    /// light.
    /// </summary>
    private Terms _environment;

    /// <summary>From a normal to how much of each of the three lights falls on it, and from there to their colour.</summary>
    private Matrix4x4 _towardsLights, _lightColors;
    private Vector4 _rim, _wetRim, _eye, _fogPlane, _brightness, _horizon, _glow, _sun;
    private float _dryness;

    public CrowdTexture Texture { get; private init; }

    /// <summary>For the triangles whose vertex colour has red in it.</summary>
    public CrowdTexture SecondTexture { get; private init; }

    /// <summary>Null for what only the driver can draw.</summary>
    public static CrowdShading? Of(in DrawCall call, ShaderFeatures features, in CallValues values)
    {
        if (call.Material.Shader is not { Program: ShaderProgram.Character, Kind: ShaderKind.Opaque, Source: null }
            || call.Mirrored || (features & ~Known) != 0)
            return null;
        CrowdTexture? texture = values.Texture(TextureSlots.Main)?.ForCrowds;
        // Without a second set the main texture stands in for it, so that callers can sample
        // either without asking.
        CrowdTexture? second = (features & TwoSets) == 0 ? texture : values.Texture(s_secondTexture)?.ForCrowds;
        if (texture is null || second is null)
            return null;
        var shading = new CrowdShading { Texture = texture, SecondTexture = second };
        shading.ReadLights(values, (features & OwnLights) != 0, (features & Rain) != 0);
        shading.ReadAir(values, (features & Fog) != 0, (features & Brightness) != 0);
        return shading;
    }

    /// <summary>What multiplies the texture; W is the amount of fog.</summary>
    /// <param name="world">Its W is 1.</param>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public readonly Vector4 At(Vector4 world, Vector4 normal, Vector4 color)
    {
        Vector4 toEye = _eye - world;
        // 0 where the surface faces the eye, 1 at the outline and on the side turned away. The
        // powers below keep the rim narrow: an edge of 0.5 leaves an eighth of the dry rim.
        float edge = 1 - float.MaxNative(Vector4.Dot(normal, toEye) / toEye.Length(), 0);
        // The first product puts the cosine to each light in X, Y and Z. Lights behind the surface
        // are cut off at zero before the second product adds up the colours by these shares.
        Vector4 light = Vector4.Transform(Vector4.MaxNative(Vector4.Transform(normal, _towardsLights), Vector4.Zero), _lightColors);
        light += Environment(normal) + (_rim * (edge * edge * edge));
        light = (light * _dryness) + (_wetRim * (edge * edge * (1 + float.MaxNative(normal.Y, 0))));
        // The product is the depth beyond the start of the fog times its density. With a start of
        // 10, a density of 0.02 and a depth of 35 it is 0.5, so clear is 0.5, a quarter of the
        // light remains and W becomes 0.75.
        float clear = float.ClampNative(1 - Vector4.Dot(world, _fogPlane), 0, 1);
        return (light * color * _brightness * (clear * clear)) with { W = 1 - (clear * clear) };
    }

    public readonly Vector4 FogColorAt(Vector4 world)
    {
        // Straight towards the sun this is 1, at a right angle 0.4, whose fourth power is about
        // 0.026, and directly away from it 0.
        float near = Math.Max((Vector4.Dot(Vector4.Normalize(world - _eye), _sun) * 0.6f) + 0.4f, 0);
        return Vector4.Lerp(_horizon, _glow, near * near * near * near * _glow.W) * _brightness;
    }

    /// <summary>
    /// A quadratic polynomial in the normal: term 0 is constant, 1 to 3 go with x, y and z, 4 to 6
    /// with xy, yz and zx, 7 and 8 with the squares of x and y.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private readonly Vector4 Environment(Vector4 normal)
    {
        Vector4 x = new(normal.X), y = new(normal.Y), z = new(normal.Z);
        return _environment[0] + (x * (_environment[1] + (_environment[4] * y) + (_environment[7] * x)))
            + (y * (_environment[2] + (_environment[5] * z) + (_environment[8] * y))) + (z * (_environment[3] + (_environment[6] * x)));
    }

    private void ReadLights(in CallValues values, bool ownLights, bool rain)
    {
        Vector4 strengths = values["_CC_LAPE"];
        for (int i = 0; i < Terms.Count; i++)
            _environment[i] = values["_Environment", i];
        // Taken before the terms are scaled, because the rims below apply their own strengths to
        // it.
        Vector4 sky = Environment(Vector4.UnitY);
        foreach (ref Vector4 term in _environment)
            term *= ownLights ? 0.75f : strengths.Y;
        // Own lights fill two rows only. The third stays zero in both matrices and adds nothing.
        if (ownLights)
        {
            (_lightColors.X, _towardsLights.X) = (values["_Light1Color"] * values["_Intensity1"].X * 0.8f, Way(values["_Light1Direction"]));
            (_lightColors.Y, _towardsLights.Y) = (values["_Light2Color"] * values["_Intensity2"].X * 0.3f, Way(values["_Light2Direction"]));
        }
        else
        {
            (_lightColors.X, _towardsLights.X) = (values["shadow_light_new"] * strengths.X * 0.42f, -values["shadow_light_newdir"]);
            (_lightColors.Y, _towardsLights.Y) = (values["ShadowLightAttr", 0] * strengths.X * 0.12f, -values["ShadowLightAttr", 2]);
            (_lightColors.Z, _towardsLights.Z) = (values["ShadowLightAttr", 1] * strengths.X * 0.12f, -values["ShadowLightAttr", 3]);
        }

        // The directions were written as rows, but a vector is multiplied by columns. Only after
        // this does a transform yield one dot product for each light.
        _towardsLights = Matrix4x4.Transpose(_towardsLights);
        // Full rain takes the dryness down to 0.65 and half of it to 0.825. Without rain the wet
        // rim is zero and the dryness 1.
        float wet = rain ? Math.Clamp(values["weather_intensity"].X, 0, 1) : 0;
        (_rim, _wetRim, _dryness) = (sky * (0.25f + values["_CC_NMRB"].W) * strengths.Y, sky * wet * 0.6f, 1 - (0.35f * wet));

        static Vector4 Way(Vector4 way) => Vector4.Normalize(way with { W = 0 });
    }

    private void ReadAir(in CallValues values, bool fogged, bool dimmed)
    {
        (_eye, _horizon, _glow, _sun) = (values["_Eye"], values["_SkyHorizon"], values["_SkyGlow"], values["_SunDirection"]);
        _brightness = dimmed ? Vector4.Min(values["_Brightness"] * 2, Vector4.One) : Vector4.One;
        Vector4 forward = values["_EyeForward"], fog = values["_Fog"];
        // W moves the plane to the start of the fog, which lets At find the depth with a single
        // dot product. The zero plane without fog keeps clear at 1.
        _fogPlane = fogged ? (forward with { W = -Vector4.Dot(_eye, forward) - fog.X }) * fog.Y : default;
    }

    [InlineArray(Count)]
    private struct Terms
    {
        public const int Count = 9;

        private Vector4 _first;
    }
}
