namespace Engine;

/// <summary>What one frame cost.</summary>
public struct FrameCounters
{
    public int Calls;
    public int Instances;
    public int Triangles;

    /// <summary>Textures, meshes and canvases that went to the GPU.</summary>
    public int Uploads;
    public long TextureBytes;

    /// <summary>Shader variants since the start. It should not grow during play.</summary>
    public int ShadersCompiled;

    /// <summary>For issuing the draw calls; without animation, culling and building the lists.</summary>
    public double ProcessorMilliseconds;

    /// <summary>Only measured while the counters are shown.</summary>
    public double GpuMilliseconds;
}
