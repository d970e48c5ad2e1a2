/*
 * Fills the uniforms of a shader program before a draw call. Apply makes the program current
 * first, since OpenGL writes uniforms into the current one, and then sends each uniform down one
 * of two paths: those with a texture unit get a texture, the others numbers. Numbers are sent
 * again only when their source or its version has changed; textures are looked up each time, and
 * GpuState drops bindings that are already there.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using Silk.NET.OpenGL;

namespace Engine;

/// <summary>Gives a program its <see cref="CallValues"/>.</summary>
internal sealed unsafe class GpuUniforms(GL gl, GpuState state, GpuTextures textures)
{
    /// <summary>
    /// Ids are looked up once, so that choosing a special case for each uniform is only a
    /// comparison of integers.
    /// </summary>
    private static readonly int s_bones = ShaderProperty.Id("_Bones");
    private static readonly int s_lightMap = ShaderProperty.Id("_LightMap");
    private static readonly int s_control = ShaderProperty.Id("_Control");
    private static readonly int s_shadow = ShaderProperty.Id("_Shadow");
    private static readonly int s_raindrops = ShaderProperty.Id("_WeatherCtrlTex0");

    /// <summary>
    /// These one-pixel textures stand in where a call has no living texture. White leaves a colour
    /// multiplied by it unchanged.
    /// </summary>
    private readonly Texture _white = new(1, 1, [new Color32(255, 255, 255, 255)]) { Name = "white" };
    private readonly Texture _black = new(1, 1, [new Color32(0, 0, 0, 255)]) { Name = "black" };
    /// <summary>
    /// In the usual encoding 128 is about 0 and 255 is 1, so this normal points straight out of the
    /// surface.
    /// </summary>
    private readonly Texture _flatNormals = new(1, 1, [new Color32(128, 128, 255, 255)]) { Name = "flat" };

    /// <summary>What the engine itself sets: camera, light, sky.</summary>
    public ShaderValues Standard { get; } = new();

    public void Apply(LinkedProgram program, in DrawCall call, ShaderValues globals)
    {
        state.UseProgram(program.Name);
        foreach (Uniform uniform in program.Uniforms)
        {
            if (uniform.Unit >= 0)
                ApplyTexture(uniform, call, globals);
            else
                ApplyNumbers(uniform, call, globals);
        }
    }

    private void ApplyNumbers(Uniform uniform, in DrawCall call, ShaderValues globals)
    {
        ref readonly ShaderValue found = ref new CallValues(in call, globals, Standard).Find(uniform.Property, out ShaderValues source);
        // A program keeps its uniforms between draw calls, so nothing need be sent while the value
        // comes from the same place at the same version. Any change to that source raises the
        // question again for all uniforms fed from it.
        if (uniform.SentFrom == source && uniform.SentVersion == source.Version)
            return;
        (uniform.SentFrom, uniform.SentVersion) = (source, source.Version);
        // Has to be asked first: a null reference means that no value was found, and reading from
        // it would fail.
        if (Unsafe.IsNullRef(in found))
            SendVector(uniform, Shader.Default(uniform.Property));
        else if (found.Reference is Vector4[] list)
            SendList(uniform, list);
        else
            SendVector(uniform, found.Vector);
    }

    /// <summary>
    /// Sends as many components as the uniform's type has; whole numbers are cut off, so 2.9
    /// becomes 2. Types not listed get nothing.
    /// </summary>
    private void SendVector(Uniform uniform, Vector4 v)
    {
        int at = uniform.Location;
        switch (uniform.Type)
        {
            case UniformType.Float: gl.Uniform1(at, v.X); break;
            case UniformType.FloatVec2: gl.Uniform2(at, v.X, v.Y); break;
            case UniformType.FloatVec3: gl.Uniform3(at, v.X, v.Y, v.Z); break;
            case UniformType.FloatVec4: gl.Uniform4(at, v.X, v.Y, v.Z, v.W); break;
            case UniformType.Int or UniformType.Bool: gl.Uniform1(at, (int)v.X); break;
            case UniformType.IntVec2: gl.Uniform2(at, (int)v.X, (int)v.Y); break;
            case UniformType.IntVec3: gl.Uniform3(at, (int)v.X, (int)v.Y, (int)v.Z); break;
            case UniformType.IntVec4: gl.Uniform4(at, (int)v.X, (int)v.Y, (int)v.Z, (int)v.W); break;
        }
    }

    private void SendList(Uniform uniform, Vector4[] list)
    {
        fixed (Vector4* first = list)
        {
            // The smaller count keeps within both array and uniform: 5 vectors for 8 places fill
            // the first 5, and the others keep their values.
            if (uniform.Type == UniformType.FloatVec4)
                gl.Uniform4(uniform.Location, (uint)Math.Min(uniform.Count, list.Length), (float*)first);
            else if (uniform.Type == UniformType.FloatMat4 && list.Length >= 4)
                gl.UniformMatrix4(uniform.Location, 1, false, (float*)first);
        }
    }

    private void ApplyTexture(Uniform uniform, in DrawCall call, ShaderValues globals)
    {
        int property = uniform.Property;
        // Bones have no Texture object; their name changes with each SendBones, so it is asked for
        // at each call.
        if (property == s_bones)
        {
            state.BindTexture(uniform.Unit, textures.Bones);
            return;
        }

        Texture? texture = property == s_lightMap ? call.LightMap : call.FindTexture(property, globals);
        // A destroyed texture counts as missing too. The shadow and raindrop textures fall back to
        // black, normal maps to the flat one and the rest to white.
        if (!texture.IsAlive())
            texture = TextureSlots.IsNormalMap(property) ? _flatNormals : property == s_shadow || property == s_raindrops ? _black : _white;
        // Matters only to textures whose wrap is Automatic; a wrap set on the texture itself wins.
        bool tiles = !call.ClampsTextures && property != s_lightMap && property != s_control;
        // A call that skips mipmaps does so for its main texture alone.
        textures.Bind(uniform.Unit, texture, tiles, mipmaps: !call.SkipsMipmaps || property != TextureSlots.Main);
    }
}
