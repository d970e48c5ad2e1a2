using System.Numerics;
using SDL;
using Silk.NET.Core.Contexts;
using Silk.NET.OpenGL;
using static SDL.SDL3;

namespace Engine;

/// <summary>The machine has no display or no graphics driver that serves. The message is for the player.</summary>
public sealed class NoWindowException(string message) : Exception(message);

/// <summary>The native window with its OpenGL context. Main thread only.</summary>
public sealed unsafe partial class Window : IDisposable
{
    private SDL_Window* _window;
    private SDL_GLContextState* _context;
    private bool? _waitsForDisplay;

    /// <param name="embedded">Asks for OpenGL ES 3.0, as on phones. The gallery tries with it that nothing needs more.</param>
    internal Window(string title, int width, int height, bool embedded = false)
    {
        IsEmbedded = embedded;
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO))
            throw new NoWindowException($"No window can be opened here: {SDL_GetError()}");

        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, embedded ? 0 : 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK,
            (int)(embedded ? SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_ES : SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE));
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DEPTH_SIZE, 24);
        _window = SDL_CreateWindow(title, width, height,
            SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY);
        _context = _window == null ? null : SDL_GL_CreateContext(_window);
        if (_context == null)
        {
            string reason = SDL_GetError() ?? "";
            SDL_ShowSimpleMessageBox(
                SDL_MessageBoxFlags.SDL_MESSAGEBOX_ERROR, title, $"No graphics driver with OpenGL 3.3 was found.\n{reason}", null);
            throw new NoWindowException($"No graphics driver with OpenGL 3.3 was found: {reason}");
        }

        Gl = GL.GetApi(new LamdaNativeContext(name => SDL_GL_GetProcAddress(name)));
    }

    public string Title { get => SDL_GetWindowTitle(_window) ?? ""; set => SDL_SetWindowTitle(_window, value); }

    public bool IsFullScreen
    {
        get => (SDL_GetWindowFlags(_window) & SDL_WindowFlags.SDL_WINDOW_FULLSCREEN) != 0;
        set => SDL_SetWindowFullscreen(_window, value);
    }

    /// <summary>Nothing is drawn while it is.</summary>
    public bool IsMinimised { get; private set; }

    public (int Width, int Height) PixelSize
    {
        get
        {
            int width, height;
            SDL_GetWindowSizeInPixels(_window, &width, &height);
            return (width, height);
        }
    }

    internal GL Gl { get; }

    internal bool IsEmbedded { get; }

    /// <summary>Frames a second of the display that shows the window; 60 when it does not tell.</summary>
    internal float DisplayRate
    {
        get
        {
            SDL_DisplayMode* mode = SDL_GetCurrentDisplayMode(SDL_GetDisplayForWindow(_window));
            return mode != null && mode->refresh_rate > 1 ? mode->refresh_rate : 60;
        }
    }

    /// <summary>In units of the desktop, which may be several pixels each.</summary>
    public void SetSize(int width, int height) => SDL_SetWindowSize(_window, width, height);

    public bool IsHidden => (SDL_GetWindowFlags(_window) & SDL_WindowFlags.SDL_WINDOW_HIDDEN) != 0;

    public void Hide() => SDL_HideWindow(_window);

    public void Show() => SDL_ShowWindow(_window);

    /// <summary>Whether presenting waits for vertical sync.</summary>
    internal void WaitForDisplay(bool waits)
    {
        if (waits != _waitsForDisplay)
            SDL_GL_SetSwapInterval(waits ? 1 : 0);
        _waitsForDisplay = waits;
    }

    internal void Present() => SDL_GL_SwapWindow(_window);

    public void Dispose()
    {
        FreeCursor();
        if (_context != null)
            SDL_GL_DestroyContext(_context);
        if (_window != null)
            SDL_DestroyWindow(_window);
        _context = null;
        _window = null;
    }
}
