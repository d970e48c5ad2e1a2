namespace Engine;

/// <summary>A texture that cameras draw into. Take one from the pool and give it back.</summary>
public sealed class RenderTexture : Texture
{
    internal RenderTexture(int width, int height, int depthBits, int samples, bool withAlpha)
    {
        (Width, Height, DepthBits, Samples, WithAlpha) = (width, height, depthBits, samples, withAlpha);
        Wrap = TextureWrap.Clamp;
    }

    /// <summary>0, 16 or 24.</summary>
    public int DepthBits { get; }

    public int Samples { get; }

    /// <summary>32 bits with alpha; without, 16 bits of colour.</summary>
    public bool WithAlpha { get; }

    internal GpuTarget? Target { get; set; }

    /// <summary>It may still hold what its last user drew.</summary>
    internal bool NeedsClear { get; set; }

    /// <summary>Transparent black until something is drawn into it.</summary>
    public static RenderTexture Take(int width, int height, int depthBits = 24, int samples = 1, bool withAlpha = true)
    {
        RenderTexture texture = Runtime.Current.Drawing.RenderTextures.Take(width, height, depthBits, samples, withAlpha);
        texture.NeedsClear = true;
        return texture;
    }

    public static void GiveBack(RenderTexture? texture)
    {
        if (texture.IsAlive())
            Runtime.Current.Drawing.RenderTextures.GiveBack(texture);
    }

    /// <summary>What was drawn into it, as a texture of its own.</summary>
    public Texture ReadBack() => new(Width, Height, Pixels(), readable: true) { Name = Name };

    /// <summary>Fills it with a texture of any size.</summary>
    public void CopyFrom(Texture source) => Runtime.Current.Drawing.Copy(source, this);

    internal override void ReleaseAsset()
    {
        base.ReleaseAsset();
        Target?.Free();
        Target = null;
    }
}

/// <summary>Render textures that nobody holds at the moment, ready for the next who asks for the same kind.</summary>
internal sealed class RenderTexturePool
{
    /// <summary>A window that is dragged to another size asks for a new kind in every frame.</summary>
    private const int FramesKept = 60;

    private readonly List<(RenderTexture Texture, long Frame)> _idle = [];

    public RenderTexture Take(int width, int height, int depthBits, int samples, bool withAlpha)
    {
        width = Math.Clamp(width, 1, Texture.MaxSide);
        height = Math.Clamp(height, 1, Texture.MaxSide);
        for (int i = _idle.Count - 1; i >= 0; i--)
        {
            RenderTexture t = _idle[i].Texture;
            if (t.Width != width || t.Height != height || t.DepthBits != depthBits || t.Samples != samples || t.WithAlpha != withAlpha)
                continue;
            _idle.RemoveAt(i);
            return t;
        }

        return new RenderTexture(width, height, depthBits, samples, withAlpha);
    }

    public void GiveBack(RenderTexture texture)
    {
        foreach ((RenderTexture known, _) in _idle)
        {
            if (known == texture)
                return;
        }

        _idle.Add((texture, Runtime.Current.Clock.FrameCount));
    }

    /// <summary>Frees what nobody has asked for in a while.</summary>
    public void Trim(long frame)
    {
        for (int i = _idle.Count - 1; i >= 0; i--)
        {
            if (frame - _idle[i].Frame < FramesKept)
                continue;
            _idle[i].Texture.IsDestroyed = true;
            _idle[i].Texture.ReleaseAsset();
            _idle.RemoveAt(i);
        }
    }
}
