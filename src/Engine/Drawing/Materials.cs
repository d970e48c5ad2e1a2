/*
 * Pairs a shader with the values it is drawn with. A Material refers to one Shader at a time,
 * keeps colour, main texture and queue as plain properties of its own, and passes HasProperty on
 * to the shader it holds at that moment. The global setters and the keyword switches on Shader are
 * static, so they belong to no single material. A queue of -1 on a material has to be resolved
 * against its shader by whoever reads it.
 */
using System.Numerics;

namespace Engine;

public sealed class Shader : EngineObject
{
    /// <summary>
    /// Internal, so code outside the engine's assembly gets a shader through Find instead of making
    /// one.
    /// </summary>
    internal Shader() { }

    /// <summary>
    /// Counts for a material only while that material's own RenderQueue is -1.
    /// </summary>
    public int RenderQueue { get; internal set; } = 1000;

    /// <summary>Null when there is none of that name.</summary>
    public static Shader? Find(string name) => throw new NotImplementedException(name);

    public bool HasProperty(string name) => throw new NotImplementedException(name);

    public static void SetGlobalFloat(string name, float value) => throw new NotImplementedException();

    public static void SetGlobalVector(string name, Vector4 value) => throw new NotImplementedException();

    public static void SetGlobalVectors(string name, Vector4[] values) => throw new NotImplementedException();

    public static void SetGlobalColor(string name, Color value) => throw new NotImplementedException();

    public static void SetGlobalMatrix(string name, Matrix4x4 value) => throw new NotImplementedException();

    public static void SetGlobalTexture(string name, Texture? value) => throw new NotImplementedException();

    public static Color GetGlobalColor(string name) => throw new NotImplementedException();

    public static void EnableKeyword(string keyword) => throw new NotImplementedException();

    public static void DisableKeyword(string keyword) => throw new NotImplementedException();
}

/// <summary>A shader with values. It keeps every value it was given, also those its present shader does not use.</summary>
public sealed class Material : EngineObject
{
    /// <summary>
    /// Keeps the reference, so several materials can share one shader. It must not be null, since
    /// HasProperty calls straight into it.
    /// </summary>
    public Material(Shader shader) => Shader = shader;

    public Material(Material source) => throw new NotImplementedException();

    /// <summary>
    /// Can be exchanged at any time; Color, MainTexture and RenderQueue stay as they were.
    /// </summary>
    public Shader Shader { get; set; }

    public Color Color { get; set; } = Color.White;

    /// <summary>
    /// May be null; particles then fall back to the plain quad, as there is no outline to cut to.
    /// </summary>
    public Texture? MainTexture { get; set; }

    /// <summary>-1: that of the shader.</summary>
    public int RenderQueue { get; set; } = -1;

    /// <summary>
    /// Asks about the shader, not about the values held here: a value stored under a name unknown
    /// to the shader does not make this true.
    /// </summary>
    public bool HasProperty(string name) => Shader.HasProperty(name);

    public bool HasTexture(string name) => throw new NotImplementedException();

    public float GetFloat(string name) => throw new NotImplementedException();

    public void SetFloat(string name, float value) => throw new NotImplementedException();

    public Vector4 GetVector(string name) => throw new NotImplementedException();

    public void SetVector(string name, Vector4 value) => throw new NotImplementedException();

    public Color GetColor(string name) => throw new NotImplementedException();

    public void SetColor(string name, Color value) => throw new NotImplementedException();

    public void SetMatrix(string name, Matrix4x4 value) => throw new NotImplementedException();

    public Texture? GetTexture(string name) => throw new NotImplementedException();

    public void SetTexture(string name, Texture? value) => throw new NotImplementedException();

    public void EnableKeyword(string keyword) => throw new NotImplementedException();

    public void DisableKeyword(string keyword) => throw new NotImplementedException();

    public bool IsKeywordEnabled(string keyword) => throw new NotImplementedException();
}
