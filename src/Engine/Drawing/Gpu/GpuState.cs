using Silk.NET.OpenGL;

namespace Engine;

/// <summary>Remembers what OpenGL is set to, so that nothing is set twice. Whoever binds or switches something does it here.</summary>
internal sealed class GpuState(GL gl)
{
    private readonly uint[] _textures = new uint[16];
    private uint _program;
    private uint _vertexArray;
    private ShaderKind? _blend;
    private (bool DoubleSided, bool Mirrored)? _culling;

    /// <summary>What is drawn into; 0 is the screen.</summary>
    public uint Framebuffer { get; private set; }

    /// <summary>The scissor rectangle in pixels; null for none.</summary>
    public Rect? Clip
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            Switch(EnableCap.ScissorTest, value is not null);
            if (value is not { } r)
                return;
            int left = (int)MathF.Round(r.X), bottom = (int)MathF.Round(r.Y);
            gl.Scissor(
                left, bottom, (uint)Math.Max(0, (int)MathF.Round(r.Right) - left), (uint)Math.Max(0, (int)MathF.Round(r.Top) - bottom));
        }
    }

    public bool DepthTest
    {
        get;
        set
        {
            if (field != value)
                Switch(EnableCap.DepthTest, field = value);
        }
    }

    public bool AlphaToCoverage
    {
        get;
        set
        {
            if (field != value)
                Switch(EnableCap.SampleAlphaToCoverage, field = value);
        }
    }

    public bool DepthWrite
    {
        get;
        set
        {
            if (field != value)
                gl.DepthMask(field = value);
        }
    } = true;

    public bool ColorWrite
    {
        get;
        set
        {
            if (field != value)
                gl.ColorMask(field = value, value, value, value);
        }
    } = true;

    public DepthFunction DepthFunction
    {
        get;
        set
        {
            if (field != value)
                gl.DepthFunc(field = value);
        }
    } = DepthFunction.Less;

    /// <summary>For reading and drawing; also after somebody bound one of the two for a moment.</summary>
    public void BindFramebuffer(uint framebuffer) => gl.BindFramebuffer(FramebufferTarget.Framebuffer, Framebuffer = framebuffer);

    public void UseProgram(uint program)
    {
        if (_program != program)
            gl.UseProgram(_program = program);
    }

    public void BindVertexArray(uint vertexArray)
    {
        if (_vertexArray != vertexArray)
            gl.BindVertexArray(_vertexArray = vertexArray);
    }

    public void BindTexture(int unit, uint texture)
    {
        if (_textures[unit] != texture)
            BindAndActivate(unit, texture);
    }

    /// <summary>On a unit that no program reads: what is bound for the next draw call stays so.</summary>
    public void BindTextureToChange(uint texture) => BindAndActivate(_textures.Length - 1, texture);

    /// <summary>The driver gives a deleted object's name to the next new one.</summary>
    public void ForgetBindings()
    {
        Array.Clear(_textures);
        _vertexArray = uint.MaxValue;
    }

    public void SetBlend(ShaderKind kind)
    {
        if (_blend == kind)
            return;
        _blend = kind;
        Switch(EnableCap.Blend, kind is not (ShaderKind.Opaque or ShaderKind.Cutout or ShaderKind.Screen));
        if (kind == ShaderKind.Additive)
        {
            gl.BlendFuncSeparate(BlendingFactor.SrcAlpha, BlendingFactor.One, BlendingFactor.Zero, BlendingFactor.One);
            return;
        }

        BlendingFactor source = kind == ShaderKind.Premultiplied ? BlendingFactor.One : BlendingFactor.SrcAlpha;
        gl.BlendFuncSeparate(source, BlendingFactor.OneMinusSrcAlpha, BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha);
    }

    public void SetCulling(bool doubleSided, bool mirrored)
    {
        if (_culling == (doubleSided, mirrored))
            return;
        _culling = (doubleSided, mirrored);
        Switch(EnableCap.CullFace, !doubleSided);
        gl.CullFace(mirrored ? TriangleFace.Front : TriangleFace.Back);
    }

    /// <summary>Clears the whole target, and leaves the masks and the scissor rectangle as they were.</summary>
    public void Clear(Color? color, bool depth)
    {
        if (color is null && !depth)
            return;
        (Rect? clip, bool colorWrite, bool depthWrite) = (Clip, ColorWrite, DepthWrite);
        (Clip, ColorWrite, DepthWrite) = (null, true, true);
        if (color is { } c)
            gl.ClearColor(c.R, c.G, c.B, c.A);
        gl.Clear((color is null ? 0 : ClearBufferMask.ColorBufferBit) | (depth ? ClearBufferMask.DepthBufferBit : 0));
        (Clip, ColorWrite, DepthWrite) = (clip, colorWrite, depthWrite);
    }

    private void BindAndActivate(int unit, uint texture)
    {
        gl.ActiveTexture(TextureUnit.Texture0 + unit);
        gl.BindTexture(TextureTarget.Texture2D, _textures[unit] = texture);
    }

    private void Switch(EnableCap capability, bool on)
    {
        if (on)
            gl.Enable(capability);
        else
            gl.Disable(capability);
    }
}
