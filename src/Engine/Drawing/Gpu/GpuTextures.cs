/*
 * Moves pixels between arrays and OpenGL textures, and decides how each texture is filtered and
 * wrapped. SendSlice allocates a texture on its first call and uploads it piece by piece; Bind
 * sends whatever is left, so a texture is complete before it is drawn with. Bone matrices take
 * another path: SendBones fills the next of three float textures, and Bones names that one until
 * the next call. Textures are changed on the last unit through GpuState, and the calls that follow
 * such a binding work on whatever it left bound there.
 */
using System.Numerics;
using Silk.NET.OpenGL;

namespace Engine;

/// <summary>Uploads, binds and reads textures.</summary>
internal sealed unsafe partial class GpuTextures
{
    /// <summary>
    /// 65,536 pixels, which is 64 rows of a texture 1024 wide.
    /// </summary>
    private const int PixelsPerSlice = 1 << 16;

    private readonly GL _gl;
    private readonly GpuState _state;
    private readonly GpuMemory _memory;
    private readonly bool _isSoftware;

    /// <summary>Used in turns: writing into one that an earlier frame still reads would make the driver wait.</summary>
    private readonly (uint Name, int Rows)[] _bones = new (uint, int)[3];
    /// <summary>
    /// Index of the texture filled last; SendBones moves it on before writing.
    /// </summary>
    private int _currentBones;

    public GpuTextures(GL gl, GpuState state, GpuMemory memory, bool isSoftware)
    {
        (_gl, _state, _memory, _isSoftware) = (gl, state, memory, isSoftware);
        _maxSamples = gl.GetInteger(GLEnum.MaxSamples);
        // Rows follow each other without padding in the arrays, in uploads as in reads.
        gl.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        gl.PixelStore(PixelStoreParameter.PackAlignment, 1);
        // By reference, so that the new name lands in the array. Nearest filtering keeps
        // neighbouring matrix values from being mixed, and does without mipmaps, which OpenGL's
        // default filter would demand. Rows stays 0, so the first SendBones makes the storage.
        foreach (ref (uint Name, int Rows) bones in _bones.AsSpan())
            SetSampling(bones.Name = gl.GenTexture(), new Sampling(GLEnum.Nearest, GLEnum.Nearest, GLEnum.ClampToEdge, GLEnum.ClampToEdge));
    }

    /// <summary>The bone matrices of the present frame.</summary>
    public uint Bones => _bones[_currentBones].Name;

    /// <summary>Uploads what is still missing of the texture first.</summary>
    /// <param name="tiles">What <see cref="TextureWrap.Automatic"/> means for this use.</param>
    public void Bind(int unit, Texture texture, bool tiles, bool mipmaps)
    {
        // Comes before SendSlice, because it gives the texture a finished GpuTexture; otherwise
        // SendSlice would try to allocate one from levels of pixels.
        if (texture is RenderTexture target)
            TargetOf(target);
        while (!SendSlice(texture))
        {
        }

        GpuTexture onGpu = texture.OnGpu!;
        Sampling sampling = SamplingOf(texture, tiles, mipmaps);
        // OpenGL keeps these settings with the texture and not with the unit, so they are sent
        // only when this use wants others than the last one did.
        if (onGpu.Sampling != sampling)
            SetSampling(onGpu.Name, onGpu.Sampling = sampling);
        _state.BindTexture(unit, onGpu.Name);
    }

    /// <summary>Uploads one part of a texture, so that a frame can stop in time. True when nothing is left.</summary>
    public bool SendSlice(Texture texture)
    {
        GpuTexture onGpu = texture.OnGpu ??= Allocate(texture);
        if (onGpu.IsComplete)
            return true;
        Color32[][] levels = texture.Levels!;
        int level = onGpu.NextLevel;
        // Each level halves both sides, but none falls below 1: level 7 of a 256 × 64 texture is 2
        // × 1.
        int width = Math.Max(1, texture.Width >> level), height = Math.Max(1, texture.Height >> level);
        // At least one row, however wide, so that each call gets on. A slice ends with its level:
        // 1024 × 1024 takes 16 calls, and each small level after it one more.
        int rows = Math.Min(height - onGpu.NextRow, Math.Max(1, PixelsPerSlice / width));
        SendPixels(onGpu, level, 0, onGpu.NextRow, width, rows, levels[level].AsSpan(onGpu.NextRow * width));
        onGpu.NextRow += rows;
        if (onGpu.NextRow == height)
            (onGpu.NextRow, onGpu.NextLevel) = (0, level + 1);
        onGpu.IsComplete = onGpu.NextLevel == levels.Length;
        // Reached once for a texture, since later calls return at the check for completeness
        // above.
        if (onGpu.IsComplete)
            texture.UploadFinished();
        return onGpu.IsComplete;
    }

    /// <summary>
    /// Replaces a rectangle of level 0. The smaller levels are made from it only on request, and
    /// that works on the texture SendPixels has just bound.
    /// </summary>
    public void Change(GpuTexture onGpu, int x, int y, int width, int height, ReadOnlySpan<Color32> pixels, bool withMipmaps)
    {
        SendPixels(onGpu, 0, x, y, width, height, pixels);
        if (withMipmaps)
            _gl.GenerateMipmap(TextureTarget.Texture2D);
        _memory.Uploads++;
    }

    /// <summary>Null when it isn't on the GPU.</summary>
    public Color32[]? Read(Texture texture)
    {
        // Makes or clears a target that is due, so that its pixels are defined. A destroyed one is
        // left out, or reading would make it anew.
        if (texture is RenderTexture { IsDestroyed: false } target)
            TargetOf(target);
        if (texture.OnGpu is not { } onGpu)
            return null;
        // Pixels are read through a framebuffer, so the texture gets one for the moment. It is
        // bound for reading only, and ReadPixels has bound the earlier one again before it is
        // deleted.
        uint framebuffer = _gl.GenFramebuffer();
        _gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, framebuffer);
        _gl.FramebufferTexture2D(
            FramebufferTarget.ReadFramebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, onGpu.Name, 0);
        Color32[] pixels = ReadPixels(0, 0, texture.Width, texture.Height);
        _gl.DeleteFramebuffer(framebuffer);
        return pixels;
    }

    /// <summary>A rectangle of the screen as it stands.</summary>
    public Color32[] ReadScreen(int x, int y, int width, int height)
    {
        _gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, 0);
        return ReadPixels(x, y, width, height);
    }

    /// <summary>
    /// Takes three pixels for each bone. A row is a multiple of three wide, so no bone is split
    /// between two rows.
    /// </summary>
    public void SendBones(ReadOnlySpan<Vector4> pixels)
    {
        const int RowPixels = FrameData.BonesInRow * 3;
        int fullRows = pixels.Length / RowPixels, rest = pixels.Length % RowPixels;
        _currentBones = (_currentBones + 1) % _bones.Length;
        ref (uint Name, int Rows) bones = ref _bones[_currentBones];
        _state.BindTextureToChange(bones.Name);
        // Keeps one row beyond the full ones for the rest. With 4 rows of storage and 4 full ones
        // it grows to 8; the very first call with less than a row makes 1. The old content is
        // lost, which does no harm as all bones are written below.
        if (fullRows >= bones.Rows)
        {
            bones.Rows = Math.Max(fullRows + 1, bones.Rows * 2);
            _gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba32f, RowPixels, (uint)bones.Rows, 0, PixelFormat.Rgba,
                PixelType.Float, null);
        }

        fixed (Vector4* first = pixels)
        {
            // An upload is a rectangle, so an unfinished last row needs a call of its own: two and
            // a half rows go as 2 full rows and then half a row at row 2.
            Vector4* lastRow = first + (fullRows * RowPixels);
            if (fullRows > 0)
                _gl.TexSubImage2D(TextureTarget.Texture2D, 0, 0, 0, RowPixels, (uint)fullRows, PixelFormat.Rgba, PixelType.Float, first);
            if (rest > 0)
                _gl.TexSubImage2D(TextureTarget.Texture2D, 0, 0, fullRows, (uint)rest, 1, PixelFormat.Rgba, PixelType.Float, lastRow);
        }
    }

    /// <summary>
    /// Reserves every level without pixels, because SendSlice writes into existing storage. A 256 ×
    /// 256 texture with all 9 levels counts 349,524 bytes.
    /// </summary>
    private GpuTexture Allocate(Texture texture)
    {
        uint name = _gl.GenTexture();
        _state.BindTextureToChange(name);
        long bytes = 0;
        int levels = texture.Levels!.Length;
        for (int i = 0; i < levels; i++)
        {
            uint width = (uint)Math.Max(1, texture.Width >> i), height = (uint)Math.Max(1, texture.Height >> i);
            _gl.TexImage2D(
                TextureTarget.Texture2D, i, InternalFormat.Rgba8, width, height, 0, PixelFormat.Rgba, PixelType.UnsignedByte, null);
            bytes += width * height * 4L;
        }

        // OpenGL would otherwise expect levels down to 1 × 1, and treat a texture with fewer as
        // incomplete when a filter uses mipmaps.
        _gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMaxLevel, levels - 1);
        _memory.Uploads++;
        return new GpuTexture(_memory, name, bytes);
    }

    /// <summary>
    /// Expects at least width × height pixels, and leaves the texture bound for the caller.
    /// </summary>
    private void SendPixels(GpuTexture onGpu, int level, int x, int y, int width, int height, ReadOnlySpan<Color32> pixels)
    {
        _state.BindTextureToChange(onGpu.Name);
        fixed (Color32* data = pixels)
            _gl.TexSubImage2D(
                TextureTarget.Texture2D, level, x, y, (uint)width, (uint)height, PixelFormat.Rgba, PixelType.UnsignedByte, data);
    }

    /// <summary>
    /// Reads from whatever the caller has bound for reading, then binds the recorded framebuffer
    /// again. OpenGL delivers the bottom row first.
    /// </summary>
    private Color32[] ReadPixels(int x, int y, int width, int height)
    {
        var pixels = new Color32[width * height];
        fixed (Color32* data = pixels)
            _gl.ReadPixels(x, y, (uint)width, (uint)height, PixelFormat.Rgba, PixelType.UnsignedByte, data);
        _state.BindFramebuffer(_state.Framebuffer);
        return pixels;
    }

    private Sampling SamplingOf(Texture texture, bool tiles, bool mipmaps)
    {
        GLEnum magnified = texture.Filter == TextureFilter.Point ? GLEnum.Nearest : GLEnum.Linear;
        // Mipmaps need a texture that has them, a use that wants them and a filter other than
        // Point. In software only one level is read for each pixel instead of two.
        GLEnum minified = magnified == GLEnum.Nearest || !texture.HasMipmaps || !mipmaps ? magnified
            : _isSoftware ? GLEnum.LinearMipmapNearest : GLEnum.LinearMipmapLinear;

        // Filtering is a quarter of what a pixel costs in software.
        if (_isSoftware && texture.IsSoftGlow)
            (minified, magnified) = (GLEnum.NearestMipmapNearest, GLEnum.Nearest);
        // Without a vertical wrap of its own, a texture wraps the same way in both directions.
        return new Sampling(minified, magnified, Wrap(texture.Wrap), Wrap(texture.VerticalWrap ?? texture.Wrap));

        GLEnum Wrap(TextureWrap wrap) => wrap switch
        {
            TextureWrap.Mirror => GLEnum.MirroredRepeat,
            TextureWrap.Repeat => GLEnum.Repeat,
            TextureWrap.Automatic when tiles => GLEnum.Repeat,
            _ => GLEnum.ClampToEdge,
        };
    }

    /// <summary>
    /// Goes through the last unit, so the textures bound for the next draw call stay in place.
    /// </summary>
    private void SetSampling(uint texture, Sampling sampling)
    {
        _state.BindTextureToChange(texture);
        _gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)sampling.Minified);
        _gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMagFilter, (int)sampling.Magnified);
        _gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapS, (int)sampling.WrapU);
        _gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapT, (int)sampling.WrapV);
    }
}

/// <summary>
/// Compares by value, which is how Bind notices that a texture needs other settings.
/// </summary>
internal readonly record struct Sampling(GLEnum Minified, GLEnum Magnified, GLEnum WrapU, GLEnum WrapV);
