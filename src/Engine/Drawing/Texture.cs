using System.Runtime.InteropServices;
using SkiaSharp;

namespace Engine;

public enum TextureFilter
{
    Linear,
    Point,
}

public enum TextureWrap
{
    /// <summary>Repeats on meshes, lines and tiled images. Clamps where it is shown once: icons, sprites, particles, splat maps.</summary>
    Automatic,
    Repeat,
    Clamp,
    Mirror,
}

/// <summary>Pixels and texture coordinates count from the bottom left.</summary>
/// <remarks>May be made on any thread. It reaches the GPU in slices, at the latest when it is first drawn.</remarks>
public class Texture : EngineObject
{
    public const int MaxSide = 8192;

    private readonly bool _readable;
    private readonly bool _isData;

    /// <summary>A texture made in code; pixels row by row from the bottom.</summary>
    /// <param name="isData">Its alpha is a value like the other three, not transparency: splat maps, gloss maps.</param>
    public Texture(int width, int height, Color32[]? pixels = null, bool readable = false, bool isData = false)
    {
        if (width is < 1 or > MaxSide || height is < 1 or > MaxSide)
            throw new ArgumentOutOfRangeException(nameof(width), $"A texture of {width} × {height} pixels");
        (Width, Height, _readable, _isData) = (width, height, readable, isData);
        HasMipmaps = pixels is not null;
        Levels = HasMipmaps ? Mipmaps.Make(pixels!, width, height, isData) : [new Color32[width * height]];
        Outline = pixels is null || isData ? null : TextureOutline.Of(pixels, width, height);
        IsSoftGlow = pixels is [{ A: 0 }, ..] && Math.Min(width, height) >= 128 && ChangesSlowly(pixels, width);
        if (Runtime.IsRunning)
            Runtime.Current.Drawing.QueueUpload(this);
    }

    protected Texture() { }

    public int Width { get; protected set; }

    public int Height { get; protected set; }

    public TextureFilter Filter { get; set; }

    public TextureWrap Wrap { get; set; }

    /// <summary>True once all of it is on the GPU, so that drawing it stalls no frame.</summary>
    public bool IsUploaded => Levels is null || _readable && OnGpu is { IsComplete: true };

    /// <summary>The pixels and their mipmaps; null once the GPU has them and nobody reads single pixels.</summary>
    internal Color32[][]? Levels { get; private set; }

    internal GpuTexture? OnGpu { get; set; }

    /// <summary>Null: the same as <see cref="Wrap"/>.</summary>
    internal TextureWrap? VerticalWrap { get; set; }

    internal bool HasMipmaps { get; }

    internal TextureOutline? Outline { get; private set; }

    /// <summary>Fades out so softly that it looks the same unfiltered.</summary>
    internal bool IsSoftGlow { get; private set; }

    /// <summary>A copy that is made at its first use; null for what only the driver can sample.</summary>
    internal CrowdTexture? ForCrowds
    {
        get => !IsDestroyed && CrowdTexture.CanHold(this) ? field ??= new CrowdTexture(this) : null;
        private set;
    }

    public bool IsReadable => _readable && Levels is not null;

    /// <summary>Only for textures marked readable.</summary>
    public Color GetPixel(int x, int y)
    {
        if (!_readable || Levels is null)
            throw new InvalidOperationException($"Texture \"{Name}\" is not marked readable");
        return Levels[0][(Math.Clamp(y, 0, Height - 1) * Width) + Math.Clamp(x, 0, Width - 1)];
    }

    /// <summary>Replaces all pixels.</summary>
    public void SetPixels(ReadOnlySpan<Color32> pixels) => SetPixels(0, 0, Width, Height, pixels);

    /// <summary>Replaces a rectangle of the texture.</summary>
    public void SetPixels(int x, int y, int width, int height, ReadOnlySpan<Color32> pixels)
    {
        if (x < 0 || y < 0 || x + width > Width || y + height > Height || pixels.Length < width * height)
            throw new ArgumentOutOfRangeException(
                nameof(pixels), $"{width} × {height} pixels at {x}, {y} in a texture of {Width} × {Height}");
        if (IsDestroyed)
            return;
        (Outline, ForCrowds, IsSoftGlow) = (null, null, false);
        if (Levels is { } levels)
        {
            for (int row = 0; row < height; row++)
                pixels.Slice(row * width, width).CopyTo(levels[0].AsSpan(((y + row) * Width) + x));
            if (HasMipmaps)
                Levels = Mipmaps.Make(levels[0], Width, Height, _isData);
        }

        if (OnGpu is { } onGpu && Runtime.Current.Drawing.Gpu is { } gpu)
            gpu.Textures.Change(onGpu, x, y, width, height, pixels, HasMipmaps);
    }

    /// <summary>PNG or JPEG; null when it is neither, damaged or above <paramref name="maxSide"/> pixels a side.</summary>
    /// <param name="keptSide">What is larger is scaled down to it.</param>
    /// <remarks>Readable images and data keep every pixel exactly as the file has it.</remarks>
    public static Texture? FromBytes(
        byte[] file, string name, bool readable = false, bool isData = false, int maxSide = MaxSide, int keptSide = MaxSide)
    {
        using var data = SKData.CreateCopy(file);
        using SKCodec? codec = SKCodec.Create(data);
        if (codec is null || Math.Max(codec.Info.Width, codec.Info.Height) > Math.Min(maxSide, MaxSide))
            return null;
        float scale = Math.Min(1, keptSide / (float)Math.Max(codec.Info.Width, codec.Info.Height));
        var info = new SKImageInfo(
            Math.Max(1, (int)(codec.Info.Width * scale)), Math.Max(1, (int)(codec.Info.Height * scale)), SKColorType.Rgba8888,
            SKAlphaType.Unpremul);
        var pixels = new Color32[info.Width * info.Height];
        using (var handle = new PinnedPixels(pixels))
        {
            if (scale < 1 ? !DecodeSmaller(codec, info, handle.Address) : codec.GetPixels(info, handle.Address) != SKCodecResult.Success)
                return null;
        }

        (pixels, int width, int height) = TurnUpright(pixels, info.Width, info.Height, codec.EncodedOrigin);
        FlipRows(pixels, width);
        isData |= readable;
        if (!isData)
            Mipmaps.SpreadColorsUnderTransparency(pixels, width, height);
        return new Texture(width, height, pixels, readable, isData) { Name = name };
    }

    /// <summary>A texture of its own with the same pixels.</summary>
    public Texture Copy() =>
        new(Width, Height, [.. Pixels()], _readable, _isData) { Name = Name, Filter = Filter, Wrap = Wrap, VerticalWrap = VerticalWrap };

    public byte[] ToPng() => Encode(SKEncodedImageFormat.Png, 100);

    public byte[] ToJpeg(int quality = 75) => Encode(SKEncodedImageFormat.Jpeg, quality);

    /// <summary>The pixels from memory or, where they are no longer kept, from the GPU.</summary>
    internal Color32[] Pixels() =>
        Levels?[0] ?? Runtime.Current.Drawing.Gpu?.Textures.Read(this) ?? new Color32[Width * Height];

    internal void UploadFinished()
    {
        if (!_readable)
            Levels = null;
    }

    internal override void ReleaseAsset()
    {
        OnGpu?.Free();
        (OnGpu, ForCrowds) = (null, null);
    }

    private byte[] Encode(SKEncodedImageFormat format, int quality)
    {
        Color32[] upright = (Color32[])Pixels().Clone();
        FlipRows(upright, Width);
        using var handle = new PinnedPixels(upright);
        using SKImage image =
            SKImage.FromPixels(new SKImageInfo(Width, Height, SKColorType.Rgba8888, SKAlphaType.Unpremul), handle.Address);
        using SKData encoded = image.Encode(format, quality);
        return encoded.ToArray();
    }

    /// <summary>The large picture lies outside of the managed memory, and is gone at once.</summary>
    private static bool DecodeSmaller(SKCodec codec, SKImageInfo info, IntPtr pixels)
    {
        using var whole = new SKBitmap(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        if (codec.GetPixels(whole.Info, whole.GetPixels()) != SKCodecResult.Success)
            return false;
        var smooth = new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear);
        using SKBitmap? small = whole.Resize(info.WithAlphaType(SKAlphaType.Premul), smooth);
        return small is not null && small.PeekPixels().ReadPixels(info, pixels, info.RowBytes);
    }

    /// <summary>A camera stores its pixels as the sensor lay, and says in a tag how it was held. Rows count from the top here.</summary>
    private static (Color32[] Pixels, int Width, int Height) TurnUpright(Color32[] stored, int width, int height, SKEncodedOrigin origin)
    {
        if (origin == SKEncodedOrigin.TopLeft)
            return (stored, width, height);
        bool transposed = origin >= SKEncodedOrigin.LeftTop;
        bool flipsX =
            origin is SKEncodedOrigin.TopRight or SKEncodedOrigin.BottomRight or SKEncodedOrigin.RightBottom or SKEncodedOrigin.LeftBottom;
        bool flipsY =
            origin is SKEncodedOrigin.BottomLeft or SKEncodedOrigin.BottomRight or SKEncodedOrigin.RightBottom or SKEncodedOrigin.RightTop;
        var upright = new Color32[stored.Length];
        for (int y = 0, i = 0; y < height; y++)
        {
            for (int x = 0; x < width; x++, i++)
            {
                int column = flipsX ? width - 1 - x : x, row = flipsY ? height - 1 - y : y;
                upright[transposed ? (column * height) + row : (row * width) + column] = stored[i];
            }
        }

        return transposed ? (upright, height, width) : (upright, width, height);
    }

    private static bool ChangesSlowly(Color32[] pixels, int width)
    {
        const int MaxStep = 10;
        ReadOnlySpan<byte> bytes = MemoryMarshal.AsBytes<Color32>(pixels);
        for (int i = width * 4; i < bytes.Length; i++)
        {
            if (Math.Abs(bytes[i] - bytes[i - 4]) > MaxStep || Math.Abs(bytes[i] - bytes[i - (width * 4)]) > MaxStep)
                return false;
        }

        return true;
    }

    private static void FlipRows(Color32[] pixels, int width)
    {
        var kept = new Color32[width];
        for (int low = 0, high = pixels.Length - width; low < high; low += width, high -= width)
        {
            Span<Color32> a = pixels.AsSpan(low, width), b = pixels.AsSpan(high, width);
            a.CopyTo(kept);
            b.CopyTo(a);
            kept.CopyTo(b);
        }
    }

    private readonly struct PinnedPixels(Color32[] pixels) : IDisposable
    {
        private readonly GCHandle _handle = GCHandle.Alloc(pixels, GCHandleType.Pinned);

        public IntPtr Address => _handle.AddrOfPinnedObject();

        public void Dispose() => _handle.Free();
    }
}
