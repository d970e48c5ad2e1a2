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

    /// <summary>In the present frame.</summary>
    public int Uploads { get; set; }

    public void CountTexture(long bytes) => Interlocked.Add(ref _textureBytes, bytes);
}

/// <summary>A texture on the GPU. Its memory comes back when it is freed or when nothing refers to it any more.</summary>
internal sealed class GpuTexture
{
    private readonly GpuMemory _memory;
    private readonly long _bytes;
    private bool _freed;

    public GpuTexture(GpuMemory memory, uint name, long bytes)
    {
        (_memory, Name, _bytes) = (memory, name, bytes);
        memory.CountTexture(bytes);
    }

    public uint Name { get; }

    /// <summary>As it was last set.</summary>
    public Sampling Sampling { get; set; }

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
        _memory.CountTexture(-_bytes);
        _memory.Dropped.Enqueue((GpuObject.Texture, Name));
    }
}

/// <summary>The buffers of a mesh on the GPU.</summary>
internal sealed class GpuMesh(GpuMemory memory, uint array, uint[] buffers, bool wideIndices, int[] firstIndices)
{
    private bool _freed;

    /// <summary>A mesh that outlives a window is sent again to the next one.</summary>
    public bool BelongsTo(GpuMemory other) => memory == other;

    /// <summary>The vertex array object: it knows the layout and the buffers.</summary>
    public uint Array { get; } = array;

    public bool WideIndices { get; } = wideIndices;

    /// <summary>Where each sub-mesh begins; the last entry is the end.</summary>
    public int[] FirstIndices { get; } = firstIndices;

    ~GpuMesh() => Free();

    public void Free()
    {
        if (_freed)
            return;
        _freed = true;
        GC.SuppressFinalize(this);
        memory.Dropped.Enqueue((GpuObject.VertexArray, Array));
        foreach (uint buffer in buffers)
            memory.Dropped.Enqueue((GpuObject.Buffer, buffer));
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
