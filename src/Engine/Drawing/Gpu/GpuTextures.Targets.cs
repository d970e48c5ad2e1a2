/*
 * Gives each render texture its OpenGL framebuffers on first use, clears them when that is due and
 * copies finished pixels between them. TargetOf is the way in: Resolve and CopyDrawn call it
 * first, so they can rely on a target that exists and is cleared. With samples a target has two
 * framebuffers, one of renderbuffers that is drawn into and one around the texture, and Resolve
 * has to run before the texture shows what was drawn. The framebuffer recorded in the shared
 * GpuState is what gets bound again after each detour.
 */
using Silk.NET.OpenGL;

namespace Engine;

/// <summary>The framebuffers of render textures.</summary>
internal sealed unsafe partial class GpuTextures
{
    private readonly int _maxSamples;
    private bool _toldOfMaxSamples;

    /// <summary>Makes and clears it where that is due, also in the middle of drawing into another target.</summary>
    public GpuTarget TargetOf(RenderTexture texture)
    {
        if (texture is { Target: { } ready, NeedsClear: false })
            return ready;
        // MakeTarget and the clearing bind other framebuffers, so the caller's one is kept and
        // bound again at the end; otherwise its next draw calls would land in this texture.
        uint current = _state.Framebuffer;
        GpuTarget target = texture.Target ??= MakeTarget(texture);
        // Has to be reset before Resolve, which calls TargetOf again: with the flag still set the
        // two would call each other without end.
        texture.NeedsClear = false;
        _state.BindFramebuffer(target.DrawnInto);
        _state.Clear(Color.Clear, depth: true);
        Resolve(texture);
        _state.BindFramebuffer(current);
        return target;
    }

    /// <summary>Averages the samples of a target into its texture.</summary>
    public void Resolve(RenderTexture texture)
    {
        GpuTarget target = TargetOf(texture);
        // Without samples both names are the same, and the drawing is already in the texture.
        if (target.DrawnInto != target.Framebuffer)
            Blit(target.DrawnInto, target.Framebuffer, texture.Width, texture.Height);
    }

    /// <summary>Copies what was drawn so far into a texture of equal size without samples. Null is the screen.</summary>
    public void CopyDrawn(RenderTexture? from, RenderTexture to) =>
        Blit(from is null ? 0 : TargetOf(from).DrawnInto, TargetOf(to).Framebuffer, to.Width, to.Height);

    /// <summary>
    /// Leaves the new framebuffer bound; TargetOf binds the earlier one again.
    /// </summary>
    private GpuTarget MakeTarget(RenderTexture texture)
    {
        uint width = (uint)texture.Width, height = (uint)texture.Height, samples = SamplesFor(texture);
        (InternalFormat format, PixelFormat channels, PixelType type) = texture.WithAlpha
            ? (InternalFormat.Rgba8, PixelFormat.Rgba, PixelType.UnsignedByte)
            : (InternalFormat.Rgb565, PixelFormat.Rgb, PixelType.UnsignedShort565);
        uint name = _gl.GenTexture();
        _state.BindTextureToChange(name);
        _gl.TexImage2D(TextureTarget.Texture2D, 0, format, width, height, 0, channels, type, null);
        // Complete from the start, as there are no pixels to upload: SendSlice returns at once and
        // never asks for levels. At 256 × 256 it counts 262,144 bytes with alpha and 131,072
        // without.
        texture.OnGpu = new GpuTexture(_memory, name, width * height * (texture.WithAlpha ? 4 : 2)) { IsComplete = true };

        uint framebuffer = _gl.GenFramebuffer(), drawnInto = framebuffer, depth = 0, color = 0;
        _state.BindFramebuffer(framebuffer);
        _gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, name, 0);
        if (samples > 0)
        {
            // From here on the multisampled framebuffer is the bound one, so the colour and depth
            // buffers below go to it, while the texture stays alone in the first.
            _state.BindFramebuffer(drawnInto = _gl.GenFramebuffer());
            color = Attach(format, FramebufferAttachment.ColorAttachment0);
        }

        InternalFormat depthFormat = texture.DepthBits == 16 ? InternalFormat.DepthComponent16 : InternalFormat.DepthComponent24;
        if (texture.DepthBits > 0)
            depth = Attach(depthFormat, FramebufferAttachment.DepthAttachment);
        if (_gl.CheckFramebufferStatus(FramebufferTarget.Framebuffer) is not GLEnum.FramebufferComplete and var status)
            Log.Error($"The driver can't draw into {width} × {height} pixels with {samples} samples: {status}");
        return new GpuTarget(_memory, framebuffer, drawnInto, depth, color);

        uint Attach(InternalFormat kind, FramebufferAttachment place)
        {
            uint buffer = _gl.GenRenderbuffer();
            _gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, buffer);
            // Zero samples give plain storage, so this also serves targets without anti-aliasing.
            // Colour and depth get the same number, without which the framebuffer would be
            // incomplete.
            _gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, samples, kind, width, height);
            _gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, place, RenderbufferTarget.Renderbuffer, buffer);
            return buffer;
        }
    }

    /// <summary>0 for none.</summary>
    private uint SamplesFor(RenderTexture texture)
    {
        // Asking for 8 where the driver has 4 gives 4. Asking for 1 gives 0 in the end, as a
        // single sample needs no second framebuffer.
        int samples = Math.Min(texture.Samples, Math.Max(1, _maxSamples));
        if (samples < texture.Samples && !_toldOfMaxSamples)
        {
            _toldOfMaxSamples = true;
            Log.Info($"Anti-aliasing with {texture.Samples} samples was asked for; the driver has at most {samples}");
        }

        return samples > 1 ? (uint)samples : 0;
    }

    private void Blit(uint from, uint to, int width, int height)
    {
        // The scissor rectangle would cut a blit too, so it is lifted for the copy and then put
        // back.
        Rect? clip = _state.Clip;
        _state.Clip = null;
        _gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, from);
        _gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, to);
        _gl.BlitFramebuffer(0, 0, width, height, 0, 0, width, height, ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Nearest);
        // Reading and drawing were bound past the state, whose record still holds the earlier
        // framebuffer; this binds that one for both again.
        _state.BindFramebuffer(_state.Framebuffer);
        _state.Clip = clip;
    }
}
