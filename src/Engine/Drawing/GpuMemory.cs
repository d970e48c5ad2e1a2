using System.Collections.Concurrent;

namespace Engine;

internal enum GpuObject
{
    Texture,
    Buffer,
    VertexArray,
    Framebuffer,
    Renderbuffer,
}

/// <summary>What was dropped or destroyed on any thread, until the main thread gives it back to the driver.</summary>
internal sealed class GpuMemory
{
    private long _textureBytes;

    public ConcurrentQueue<(GpuObject Kind, uint Name)> Dropped { get; } = new();

    public long TextureBytes => Interlocked.Read(ref _textureBytes);

    public void CountTexture(long bytes) => Interlocked.Add(ref _textureBytes, bytes);
}

/// <summary>A texture on the graphics card. Its memory comes back when it is freed or when nothing refers to it any more.</summary>
internal sealed class GpuTexture(GpuMemory memory, uint name, int width, int height, long bytes)
{
    private bool _freed;

    public uint Name { get; } = name;

    public int Width { get; } = width;

    public int Height { get; } = height;

    /// <summary>The level and row at which the upload goes on.</summary>
    public int NextLevel { get; set; }

    public int NextRow { get; set; }

    public bool IsComplete { get; set; }

    ~GpuTexture() => Free();

    public void Free()
    {
        if (_freed)
            return;
        _freed = true;
        GC.SuppressFinalize(this);
        memory.CountTexture(-bytes);
        memory.Dropped.Enqueue((GpuObject.Texture, Name));
    }
}

/// <summary>The buffers of a mesh on the graphics card.</summary>
internal sealed class GpuMesh(GpuMemory memory, uint array, uint corners, uint vertices, uint bones, bool wideCorners, int[] firstCorners)
{
    private bool _freed;

    /// <summary>A mesh that outlives a window is sent again to the next one.</summary>
    public bool BelongsTo(GpuMemory other) => memory == other;

    /// <summary>The vertex array object: it knows the layout and the buffers.</summary>
    public uint Array { get; } = array;

    public bool WideCorners { get; } = wideCorners;

    /// <summary>Where each sub-mesh begins; the last entry is the end.</summary>
    public int[] FirstCorners { get; } = firstCorners;

    ~GpuMesh() => Free();

    public void Free()
    {
        if (_freed)
            return;
        _freed = true;
        GC.SuppressFinalize(this);
        memory.Dropped.Enqueue((GpuObject.VertexArray, Array));
        memory.Dropped.Enqueue((GpuObject.Buffer, corners));
        memory.Dropped.Enqueue((GpuObject.Buffer, vertices));
        if (bones != 0)
            memory.Dropped.Enqueue((GpuObject.Buffer, bones));
    }
}

/// <summary>Framebuffers of a render texture; with several samples, cameras draw into a separate buffer that is then averaged.</summary>
internal sealed class GpuTarget(GpuMemory memory, uint framebuffer, uint drawnInto, uint depth, uint samples)
{
    private bool _freed;

    /// <summary>Holds the texture itself.</summary>
    public uint Framebuffer { get; } = framebuffer;

    public uint DrawnInto { get; } = drawnInto;

    ~GpuTarget() => Free();

    public void Free()
    {
        if (_freed)
            return;
        _freed = true;
        GC.SuppressFinalize(this);
        memory.Dropped.Enqueue((GpuObject.Framebuffer, Framebuffer));
        if (DrawnInto != Framebuffer)
            memory.Dropped.Enqueue((GpuObject.Framebuffer, DrawnInto));
        if (depth != 0)
            memory.Dropped.Enqueue((GpuObject.Renderbuffer, depth));
        if (samples != 0)
            memory.Dropped.Enqueue((GpuObject.Renderbuffer, samples));
    }
}
