/*
 * Draws the text with Skia into a bitmap, uploads that as a texture and stretches it over the
 * window with a small shader program. Each frame is read back before it is presented, and the last
 * one read becomes the PNG. Skia counts rows from the top and OpenGL from the bottom, so the
 * picture is flipped once in the fragment shader and once more after reading back.
 */
using Silk.NET.OpenGL;
using SkiaSharp;

namespace Engine;

/// <summary>One line of text on a plain ground: shows that window, driver and fonts work together.</summary>
public static class FirstPicture
{
    /// <summary>
    /// Makes the corners from the vertex number, without a vertex buffer: 0 to 3 give uv (0,0),
    /// (1,0), (0,1), (1,1), which become -1 to 1 on both axes. As a strip, these four cover the
    /// window.
    /// </summary>
    private const string Vertex = """
        #version 330 core
        out vec2 uv;
        void main() { uv = vec2(gl_VertexID & 1, gl_VertexID >> 1); gl_Position = vec4(uv * 2.0 - 1.0, 0.0, 1.0); }
        """;

    /// <summary>
    /// The bitmap's top row is uploaded first and so lies at v = 0; 1 - uv.y puts it at the top of
    /// the window.
    /// </summary>
    private const string Fragment = """
        #version 330 core
        in vec2 uv; out vec4 color; uniform sampler2D picture;
        void main() { color = texture(picture, vec2(uv.x, 1.0 - uv.y)); }
        """;

    /// <summary>Shows the text for some frames and gives the last one as PNG.</summary>
    public static unsafe byte[] Show(string text, int frames = 3)
    {
        using var window = new Window("Corelay", 1334, 750);
        GL gl = window.Gl;
        (int width, int height) = window.PixelSize;
        using SKBitmap drawn = Draw(text, width, height);

        uint program = gl.CreateProgram();
        foreach ((ShaderType kind, string source) in new[] { (ShaderType.VertexShader, Vertex), (ShaderType.FragmentShader, Fragment) })
        {
            uint shader = gl.CreateShader(kind);
            gl.ShaderSource(shader, source);
            gl.CompileShader(shader);
            gl.AttachShader(program, shader);
        }

        gl.LinkProgram(program);
        gl.UseProgram(program);
        // The core profile draws nothing without a bound vertex array, even when the shader reads
        // no attributes.
        gl.BindVertexArray(gl.GenVertexArray());
        gl.BindTexture(TextureTarget.Texture2D, gl.GenTexture());
        gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba8, (uint)width, (uint)height, 0, PixelFormat.Rgba, PixelType.UnsignedByte, (void*)drawn.GetPixels());
        // The default filter wants mipmaps, and only level 0 is uploaded; without this line the
        // texture would be incomplete.
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)GLEnum.Linear);

        using var seen = new SKBitmap(width, height, SKColorType.Rgba8888, SKAlphaType.Opaque);
        for (int i = 0; i < frames; i++)
        {
            gl.Viewport(0, 0, (uint)width, (uint)height);
            gl.DrawArrays(PrimitiveType.TriangleStrip, 0, 4);
            // Must come before Present, because the back buffer's content is undefined after the
            // swap.
            gl.ReadPixels(0, 0, (uint)width, (uint)height, PixelFormat.Rgba, PixelType.UnsignedByte, (void*)seen.GetPixels());
            window.Present();
        }

        using var upright = new SKBitmap(seen.Info);
        using (var canvas = new SKCanvas(upright))
        {
            // Mirrors about the middle line, so y becomes height - y and the bottom row, which
            // ReadPixels delivers first, ends up last.
            canvas.Scale(1, -1, 0, height / 2f);
            canvas.DrawBitmap(seen, 0, 0, SKSamplingOptions.Default);
        }

        using SKData png = upright.Encode(SKEncodedImageFormat.Png, 100);
        return png.ToArray();
    }

    /// <summary>
    /// The caller disposes the bitmap. The typeface is picked by the first character, so the text
    /// must not be empty, and the rest is drawn with that same face.
    /// </summary>
    private static SKBitmap Draw(string text, int width, int height)
    {
        var bitmap = new SKBitmap(width, height, SKColorType.Rgba8888, SKAlphaType.Premul);
        using var canvas = new SKCanvas(bitmap);
        canvas.Clear(new SKColor(0x14, 0x21, 0x3D));
        using SKTypeface face = SKFontManager.Default.MatchCharacter(text[0]) ?? SKTypeface.Default;
        using var font = new SKFont(face, 48);
        using var paint = new SKPaint { Color = new SKColor(0xF7, 0xF1, 0xE3), IsAntialias = true };
        // The y given here is the baseline, so the letters stand mostly above the middle.
        canvas.DrawText(text, width / 2f, height / 2f, SKTextAlign.Center, font, paint);
        return bitmap;
    }
}
