using System.Numerics;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>A shader with values. It keeps every value it was given, also those its present shader does not use.</summary>
public sealed class Material : EngineObject
{
    /// <summary>From here on, opaque things come after the characters: for level ground, which hides nobody and is mostly hidden.</summary>
    public const int FloorQueue = 2470;

    /// <summary>For what lies flat on the ground or the water, such as soft shadows. It is drawn in any order, in few calls.</summary>
    public const int DecalQueue = 2950;

    /// <summary>Leaves out the pixels whose alpha is below "_Cutoff".</summary>
    public const string AlphaTestKeyword = "ALPHATEST_ON";

    public const string DissolveKeyword = "DISSOLVE_ON";

    public const string DoubleSidedKeyword = "DOUBLESIDED_ON";

    /// <summary>Makes a character shader multiply by the mesh's colours.</summary>
    public const string VertexColorKeyword = "VERTEXCOLOR_ON";

    /// <summary>Lets scenery darken and shine in the rain, as terrain always does. It is meant for ground that lies nearly flat.</summary>
    public const string WetKeyword = "WET_ON";

    private static readonly Dictionary<string, ShaderFeatures> s_keywordFeatures = new()
    {
        [DissolveKeyword] = ShaderFeatures.Dissolve,
        [AlphaTestKeyword] = ShaderFeatures.Cutout,
        [DoubleSidedKeyword] = ShaderFeatures.DoubleSided,
        [VertexColorKeyword] = ShaderFeatures.VertexColor,
        [WetKeyword] = ShaderFeatures.Rain,
    };

    private readonly HashSet<string> _keywords = [];
    private ShaderFeatures _keywordFeatures;
    private (int Shader, int Values) _derivedVersion = (-1, -1);
    private ulong _batchKey;
    private InstanceLook _look;
    private int _shaderVersion;

    public Material(Shader shader) => (Shader, Values) = (shader, new ShaderValues());

    public Material(Material source)
    {
        Name = source.Name;
        Shader = source.Shader;
        RenderQueue = source.RenderQueue;
        Values = new ShaderValues(source.Values);
        _keywords.UnionWith(source._keywords);
        _keywordFeatures = source._keywordFeatures;
    }

    /// <summary>A destroyed or missing shader leaves the present one in place.</summary>
    public Shader Shader
    {
        get;
        set
        {
            if (IsDestroyed || value is null)
                return;
            field = value;
            _shaderVersion++;
        }
    }

    public Color Color { get => GetColor("_Color"); set => SetColor("_Color", value); }

    public Texture? MainTexture { get => TextureSlots.Find(Values, TextureSlots.Main); set => SetTexture("_MainTex", value); }

    /// <summary>-1: that of the shader.</summary>
    public int RenderQueue
    {
        get;
        set => field = IsDestroyed ? field : value;
    } = -1;

    internal ShaderValues Values { get; }

    /// <summary>What its keywords and its own shader ask for, also of a camera's replacement shader.</summary>
    internal ShaderFeatures Features => _keywordFeatures | (Shader.Features & (ShaderFeatures.Cutout | ShaderFeatures.DoubleSided));

    internal bool DoubleSided => (Features & ShaderFeatures.DoubleSided) != 0;

    internal int Queue => RenderQueue >= 0 ? RenderQueue : Shader.RenderQueue;

    /// <summary>Equal for materials that look the same but for the values that travel with each instance.</summary>
    internal ulong BatchKey
    {
        get
        {
            DeriveIfChanged();
            return _batchKey;
        }
    }

    internal InstanceLook Look
    {
        get
        {
            DeriveIfChanged();
            return _look;
        }
    }

    public bool HasProperty(string name) => Shader.HasProperty(name);

    public bool HasTexture(string name) => GetTexture(name) is not null;

    /// <summary>Whether a texture was set under this very name, and not under the main texture's other one.</summary>
    public bool HasTextureNamed(string name) => Values.GetTexture(ShaderProperty.Id(name)) is not null;

    public float GetFloat(string name) => GetVector(name).X;

    public void SetFloat(string name, float value) => SetVector(name, new Vector4(value, 0, 0, 0));

    public Vector4 GetVector(string name)
    {
        int property = ShaderProperty.Id(name);
        return Values.GetVector(property, Shader.Default(property));
    }

    public void SetVector(string name, Vector4 value)
    {
        if (!IsDestroyed)
            Values.SetVector(ShaderProperty.Id(name), value);
    }

    public Color GetColor(string name) => Color.FromVector(GetVector(name));

    public void SetColor(string name, Color value) => SetVector(name, value.ToVector());

    public void SetMatrix(string name, Matrix4x4 value)
    {
        if (!IsDestroyed)
            Values.SetMatrix(ShaderProperty.Id(name), value);
    }

    /// <summary>The main texture answers to both of its names, "_MainTex" and "sam_diffuse".</summary>
    public Texture? GetTexture(string name)
    {
        int property = ShaderProperty.Id(name);
        return TextureSlots.IsMain(property) ? TextureSlots.Find(Values, property) : Values.GetTexture(property);
    }

    public void SetTexture(string name, Texture? value)
    {
        if (!IsDestroyed)
            Values.SetTexture(ShaderProperty.Id(name), value);
    }

    public void EnableKeyword(string keyword) => SetKeyword(keyword, true);

    public void DisableKeyword(string keyword) => SetKeyword(keyword, false);

    public bool IsKeywordEnabled(string keyword) => _keywords.Contains(keyword);

    private void SetKeyword(string keyword, bool on)
    {
        if (IsDestroyed || !(on ? _keywords.Add(keyword) : _keywords.Remove(keyword)))
            return;
        _shaderVersion++;
        ShaderFeatures feature = s_keywordFeatures.GetValueOrDefault(keyword);
        _keywordFeatures = on ? _keywordFeatures | feature : _keywordFeatures & ~feature;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private void DeriveIfChanged()
    {
        if (_derivedVersion != (_shaderVersion, Values.Version))
            Derive();
    }

    private void Derive() =>
        (_derivedVersion, _batchKey, _look) = ((_shaderVersion, Values.Version), ComputeBatchKey(), InstanceLook.Plain.With(Values));

    private ulong ComputeBatchKey()
    {
        ulong key = Mix((ulong)Shader.Id, (ulong)_keywordFeatures);
        foreach (ref readonly ShaderValue value in Values.All)
        {
            if (InstanceLook.Holds(value.Property))
                continue;

            // Added up, so that the order in which values were set does not matter.
            ulong one = Mix((ulong)value.Property + 1, (ulong)(value.Reference is Texture t ? t.Id : 0));
            Vector4 v = value.Vector;
            one = Mix(one, Unsafe.As<float, ulong>(ref v.X));
            one = Mix(one, Unsafe.As<float, ulong>(ref v.Z));
            if (value.Reference is Vector4[] list)
            {
                foreach (Vector4 entry in list)
                    one = Mix(one, (ulong)entry.GetHashCode());
            }

            key += one;
        }

        return key;
    }

    private static ulong Mix(ulong a, ulong b)
    {
        ulong x = (a ^ BitOperations.RotateLeft(b, 32) ^ (b * 0x9E3779B97F4A7C15)) * 0xBF58476D1CE4E5B9;
        return x ^ (x >> 29);
    }
}
