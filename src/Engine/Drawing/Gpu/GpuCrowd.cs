/*
 * Uploads pixels that were rasterized on the CPU into an integer texture and draws one point for
 * each block origin, all in one call. Draw first lets Send fill the texture, then rebuilds the
 * list of points and refills their buffer. The texture is kept between draws and only made anew
 * when the pixels outgrow it.
 */
using System.Numerics;
using Silk.NET.OpenGL;
using static Engine.CrowdRasterizer;

namespace Engine;

/// <summary>
/// Puts what the <see cref="CrowdRasterizer"/> drew into the picture. A block is one large point: of two triangles, the driver would
/// shade the diagonal twice.
/// </summary>
internal sealed unsafe class GpuCrowd
{
    /// <summary>As in crowd.glsl.</summary>
    private const int BlocksInRow = 8, RowPixels = BlocksInRow * BlockPixels;

    private readonly GL _gl;
    private readonly GpuState _state;
    private readonly uint _texture, _array, _buffer;
    private GrowingArray<Vector4> _points = new();
    /// <summary>
    /// Height of the texture; 0 makes the first Send allocate it, even for no pixels.
    /// </summary>
    private int _rows;

    public GpuCrowd(GL gl, GpuState state, bool embedded)
    {
        (_gl, _state, _texture, _array, _buffer) = (gl, state, gl.GenTexture(), gl.GenVertexArray(), gl.GenBuffer());
        // Desktop OpenGL ignores the point size that a program writes unless this is on; OpenGL ES
        // has no such switch.
        if (!embedded)
            gl.Enable(EnableCap.ProgramPointSize);
        state.BindTextureToChange(_texture);
        // Integer textures can't be filtered linearly, and the default filter expects mipmaps,
        // which are not made here.
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)GLEnum.Nearest);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMagFilter, (int)GLEnum.Nearest);
        state.BindVertexArray(_array);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, _buffer);
        gl.EnableVertexAttribArray(1);
        gl.VertexAttribPointer(1, 4, VertexAttribPointerType.Float, false, 0, null);
    }

    public Shader Shader { get; } = new("Engine/Crowd", ShaderProgram.Crowd, ShaderKind.Opaque, ShaderFeatures.None, []);

    public void Draw(LinkedProgram program, ReadOnlySpan<Vector2> origins, ReadOnlySpan<CrowdPixel> pixels, Vector2 targetSize)
    {
        Send(pixels);
        _points.Clear();
        foreach (Vector2 origin in origins)
        {
            // A point whose middle lies outside is not drawn at all.
            Vector2 middle = Vector2.Min(origin + new Vector2(BlockSide / 2), targetSize - Vector2.One);
            // Pixels become -1 to 1: at a width of 800, 400 gives 0 and the limit of 799 gives
            // 0.9975. The origin goes along as it is, since the middle may have been moved.
            _points.Add(new Vector4((middle * 2 / targetSize) - Vector2.One, origin.X, origin.Y));
        }

        _state.UseProgram(program.Name);
        _state.BindTexture(0, _texture);
        _state.BindVertexArray(_array);
        _gl.BindBuffer(BufferTargetARB.ArrayBuffer, _buffer);
        _gl.BufferData<Vector4>(BufferTargetARB.ArrayBuffer, _points.All, BufferUsageARB.StreamDraw);
        _gl.DrawArrays(PrimitiveType.Points, 0, (uint)origins.Length);
    }

    private void Send(ReadOnlySpan<CrowdPixel> pixels)
    {
        const TextureTarget Flat = TextureTarget.Texture2D;
        (int fullRows, int rest) = Math.DivRem(pixels.Length, RowPixels);
        _state.BindTextureToChange(_texture);
        // An equal height is already too small, because the rest needs a row after the full ones.
        // For 10 full rows 16 are made, which last until there are 16 full ones.
        if (fullRows >= _rows)
        {
            _rows = (fullRows * 3 / 2) + 1;
            _gl.TexImage2D(Flat, 0, InternalFormat.RG32ui, RowPixels, (uint)_rows, 0, PixelFormat.RGInteger, PixelType.UnsignedInt, null);
        }

        fixed (CrowdPixel* first = pixels)
        {
            CrowdPixel* lastRow = first + (fullRows * RowPixels);
            _gl.TexSubImage2D(Flat, 0, 0, 0, RowPixels, (uint)fullRows, PixelFormat.RGInteger, PixelType.UnsignedInt, first);
            // An upload is a rectangle, so the unfinished row goes separately; with a rest of 0 it
            // has no width and changes nothing.
            _gl.TexSubImage2D(Flat, 0, 0, fullRows, (uint)rest, 1, PixelFormat.RGInteger, PixelType.UnsignedInt, lastRow);
        }
    }
}
