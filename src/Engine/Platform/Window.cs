using SDL;
using Silk.NET.Core.Contexts;
using Silk.NET.OpenGL;
using static SDL.SDL3;

namespace Engine;

/// <summary>The native window with its OpenGL context. Main thread only.</summary>
public sealed unsafe class Window : IDisposable
{
    private SDL_Window* window;
    private SDL_GLContextState* context;

    internal Window(string title, int width, int height)
    {
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO))
            throw new InvalidOperationException($"No window: {SDL_GetError()}");

        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DEPTH_SIZE, 24);
        window = SDL_CreateWindow(title, width, height,
            SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY);
        context = window == null ? null : SDL_GL_CreateContext(window);
        if (context == null)
            throw new InvalidOperationException($"No graphics driver with OpenGL 3.3: {SDL_GetError()}");
        Gl = GL.GetApi(new LamdaNativeContext(name => SDL_GL_GetProcAddress(name)));
    }

    internal GL Gl { get; }

    public (int Width, int Height) PixelSize
    {
        get
        {
            int width, height;
            SDL_GetWindowSizeInPixels(window, &width, &height);
            return (width, height);
        }
    }

    /// <summary>Hands everything that happened since the last call to the input queue and the runtime.</summary>
    internal void PumpEvents(Runtime runtime) => throw new NotImplementedException();

    /// <summary>Shows the screen keyboard where there is one, and the input method's list beside the caret (pixels from the bottom left).</summary>
    internal void StartTextInput(Rect caret) => SetTextInput(caret, true);

    internal void StopTextInput() => SetTextInput(default, false);

    internal void Present() => SDL_GL_SwapWindow(window);

    private void SetTextInput(Rect caret, bool on)
    {
        if (!on)
        {
            SDL_StopTextInput(window);
            return;
        }

        // SDL counts points of the window from the top.
        float density = SDL_GetWindowPixelDensity(window);
        var area = new SDL_Rect
        {
            x = (int)(caret.X / density),
            y = (int)((PixelSize.Height - caret.Top) / density),
            w = (int)(caret.Width / density) + 1,
            h = (int)(caret.Height / density),
        };
        SDL_SetTextInputArea(window, &area, 0);
        if (!SDL_TextInputActive(window))
            SDL_StartTextInput(window);
    }

    public void Dispose()
    {
        if (context != null)
            SDL_GL_DestroyContext(context);
        if (window != null)
            SDL_DestroyWindow(window);
        context = null;
        window = null;
    }
}
