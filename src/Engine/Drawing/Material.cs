using System.Numerics;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>A shader with values. It keeps every value it was given, also those its present shader does not use.</summary>
public sealed class Material : EngineObject
{
    private static readonly int s_mainColor = ShaderProperty.Id("_Color");
    private static readonly int s_mainPicture = ShaderProperty.Id("_MainTex");

    private readonly HashSet<string> _keywords = [];
    private long _lookVersion = -1;
    private int _shaderVersion;

    public Material(Shader shader) => (Shader, Values) = (shader, new ShaderValues());

    public Material(Material source)
    {
        Name = source.Name;
        Shader = source.Shader;
        RenderQueue = source.RenderQueue;
        Values = new ShaderValues(source.Values);
        _keywords.UnionWith(source._keywords);
        Dissolves = source.Dissolves;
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

    public Texture? MainTexture { get => Values.GetTexture(s_mainPicture); set => SetTexture("_MainTex", value); }

    /// <summary>-1: that of the shader.</summary>
    public int RenderQueue
    {
        get;
        set => field = IsDestroyed ? field : value;
    }

    = -1;

    internal ShaderValues Values { get; }

    internal bool Dissolves { get; private set; }

    internal int Queue => RenderQueue >= 0 ? RenderQueue : Shader.RenderQueue;

    /// <summary>Equal for materials that look the same but for the values that travel with each instance.</summary>
    internal ulong Look
    {
        get
        {
            long version = ((long)_shaderVersion << 32) | (uint)Values.Version;
            if (version != _lookVersion)
                (field, _lookVersion) = (ComputeLook(), version);
            return field;
        }
    }

    public bool HasProperty(string name) => Shader.HasProperty(name);

    public bool HasTexture(string name) => GetTexture(name) is not null;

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

    public Color GetColor(string name)
    {
        Vector4 v = GetVector(name);
        return new Color(v.X, v.Y, v.Z, v.W);
    }

    public void SetColor(string name, Color value) => SetVector(name, new Vector4(value.R, value.G, value.B, value.A));

    public void SetMatrix(string name, Matrix4x4 value)
    {
        if (!IsDestroyed)
            Values.SetMatrix(ShaderProperty.Id(name), value);
    }

    public Texture? GetTexture(string name) => Values.GetTexture(ShaderProperty.Id(name));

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
        if (keyword == "DISSOLVE_ON")
            Dissolves = on;
    }

    private ulong ComputeLook()
    {
        ulong look = Mix((ulong)Shader.Id, Dissolves ? 1u : 0u);
        foreach (ref readonly ShaderValue value in Values.All)
        {
            if (value.Property == s_mainColor || DrawList.TravelsWithInstance(value.Property))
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

            look += one;
        }

        return look;
    }

    private static ulong Mix(ulong a, ulong b)
    {
        ulong x = (a ^ BitOperations.RotateLeft(b, 32) ^ (b * 0x9E3779B97F4A7C15)) * 0xBF58476D1CE4E5B9;
        return x ^ (x >> 29);
    }
}
