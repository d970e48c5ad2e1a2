/*
 * Turns glTF materials into engine materials, in two steps. While the model is constructed,
 * DecodeTextures goes over the file's materials and fills _textures, noting in _leftOut what won't
 * be shown. Later MakeTemplate calls MaterialOf for each primitive, on the main thread; it builds
 * a material through Fill, whose TextureOf calls then find their images already decoded. Both
 * steps pick the shader with ShaderOf, so they agree on which maps count.
 */
using System.Numerics;
using SharpGLTF.Schema2;
using GltfImage = SharpGLTF.Schema2.Image;
using GltfMaterial = SharpGLTF.Schema2.Material;

namespace Engine;

/// <summary>Materials and their textures.</summary>
internal sealed partial class ModelFile
{
    private const string BaseColor = "BaseColor";
    private const string Normal = "Normal";
    private const string Emissive = "Emissive";

    /// <summary>An image is decoded once, however many materials use it. Null where it can't be.</summary>
    private readonly Dictionary<(GltfImage Image, TextureWrap U, TextureWrap V, bool IsData), Texture?> _textures = [];
    /// <summary>
    /// Vertex colours are in the key because they can switch on a keyword: one glTF material used
    /// by a part with COLOR_0 and by one without becomes two.
    /// </summary>
    private readonly Dictionary<(GltfMaterial? Source, bool VertexColors), Material> _materials = [];

    /// <summary>glTF gives colours linear; the engine works with them as the screen shows them.</summary>
    private static Color ToSrgb(Vector4 linear)
    {
        return new Color(Channel(linear.X), Channel(linear.Y), Channel(linear.Z), linear.W);

        // The sRGB curve: 0.5 becomes about 0.735. One is returned as it is, so that rounding
        // can't shift it, and values above one go on along the curve, which strong emission needs.
        static float Channel(float c) => c <= 0.0031308f ? c * 12.92f : c == 1 ? 1 : (1.055f * MathF.Pow(c, 1 / 2.4f)) - 0.055f;
    }

    /// <summary>
    /// A texture without a sampler gives null here and so Repeat, which is glTF's default.
    /// </summary>
    private static TextureWrap WrapOf(TextureWrapMode? mode) => mode switch
    {
        TextureWrapMode.CLAMP_TO_EDGE => TextureWrap.Clamp,
        TextureWrapMode.MIRRORED_REPEAT => TextureWrap.Mirror,
        _ => TextureWrap.Repeat,
    };

    private void DecodeTextures(GltfMaterial material)
    {
        // The same test as the pattern in Fill. If only Fill took more shaders, their normal maps
        // would be decoded in MakeTemplate, on the main thread.
        bool takesNormalMap = ShaderOf(material).Textures.Length >= 3 && ShaderOf(material).Program == ShaderProgram.Character;
        foreach (MaterialChannel channel in material.Channels.Where(channel => channel.Texture is not null))
        {
            if (channel.Key is BaseColor or Emissive || (channel.Key == Normal && takesNormalMap))
            {
                // Called only to fill the cache and to note an image that fails.
                TextureOf(channel);

                // A mesh has one set of texture coordinates, and that is the base colour's.
                if (PlaceOf(channel) != PlaceOf(material.FindChannel(BaseColor)))
                    _leftOut.Add($"the {channel.Key} map's own texture coordinates");
            }
            else
            {
                _leftOut.Add($"{channel.Key} maps");
            }
        }
    }

    private Texture? TextureOf(MaterialChannel channel)
    {
        if (channel.Texture is not { } source || (source.FallbackImage ?? source.PrimaryImage) is not { } image)
            return null;
        (TextureWrap u, TextureWrap v, bool isData) = (WrapOf(source.Sampler?.WrapS), WrapOf(source.Sampler?.WrapT), channel.Key == Normal);
        // A hit may be null: a failed image is stored too, so it isn't tried again.
        if (_textures.TryGetValue((image, u, v, isData), out Texture? texture))
            return texture;
        string name = image.Name ?? $"image {image.LogicalIndex}";
        texture = image.Content.IsEmpty ? null : Texture.FromBytes(image.Content.Content.ToArray(), name, isData: isData);
        if (texture is null)
        {
            _leftOut.Add($"the image \"{name}\", which can't be decoded");
        }
        else
        {
            (texture.Wrap, texture.VerticalWrap) = (u, u == v ? null : v);
            texture.Filter = source.Sampler?.MagFilter == TextureInterpolationFilter.NEAREST ? TextureFilter.Point : TextureFilter.Linear;
        }

        return _textures[(image, u, v, isData)] = texture;
    }

    private Material MaterialOf(MeshPrimitive part, Material? otherwise)
    {
        // For a part without a material, the caller's goes back untouched and uncached, even when
        // the part has vertex colours.
        GltfMaterial? source = part.Material;
        if (source is null && otherwise is not null)
            return otherwise;
        bool vertexColors = part.GetVertexAccessor("COLOR_0") is not null;
        if (_materials.TryGetValue((source, vertexColors), out Material? material))
            return material;
        material = new Material(ShaderOf(source)) { Name = source?.Name ?? _name };
        if (vertexColors && material.Shader.Program == ShaderProgram.Character)
            material.EnableKeyword(Material.VertexColorKeyword);
        if (source is not null)
            Fill(material, source);
        return _materials[(source, vertexColors)] = material;
    }

    /// <summary>Sides and cut-outs are keywords, so that they stay when the game changes the shader.</summary>
    private void Fill(Material material, GltfMaterial source)
    {
        if (source.DoubleSided)
            material.EnableKeyword(Material.DoubleSidedKeyword);
        if (source.Alpha == AlphaMode.MASK)
        {
            material.EnableKeyword(Material.AlphaTestKeyword);
            material.SetFloat("_Cutoff", source.AlphaCutoff);
        }

        if (source.FindChannel(BaseColor) is { } color)
        {
            material.Color = ToSrgb(color.Color);
            if (color.Texture is not null)
                material.MainTexture = TextureOf(color) ?? StandIns.Current.Texture;
        }

        if (material.Shader is { Program: ShaderProgram.Character, Textures: [_, string slot, _, ..] }
            && source.FindChannel(Normal) is { } normals && TextureOf(normals) is { } normalMap)
        {
            material.SetTexture(slot, normalMap);
        }

        // Black is glTF's default emission and would blot out the map, as the two are multiplied,
        // so both are skipped.
        if (source.FindChannel(Emissive) is { Color: not { X: 0, Y: 0, Z: 0 } } emission)
        {
            // Strength scales linear light, so it comes before the conversion: 1 at strength 4
            // gives about 1.83. It scales alpha as well, which W = 1 puts back.
            material.SetColor("_EmissionColor", ToSrgb((emission.Color * emission.GetFactor("EmissiveStrength")) with { W = 1 }));
            material.SetTexture("_EmissionMap", TextureOf(emission));
        }
    }

    /// <summary>A material that is named after a built-in shader gets that one.</summary>
    private Shader ShaderOf(GltfMaterial? source) => Shader.Find(source?.Name ?? "") ?? Shader.Find((_isFigure, source?.Alpha) switch
    {
        (true, AlphaMode.BLEND) => "Kaldrun/CharacterTransparent",
        (true, _) => "Kaldrun/Character",
        (_, AlphaMode.BLEND) => source!.Unlit ? "Kaldrun/UnlitTransparent" : "Engine/Transparent",
        _ when source is { Unlit: true } => "Engine/UnlitTexture",
        (_, AlphaMode.MASK) => "Engine/Cutout",
        _ => "Engine/Diffuse",
    })!;
}
