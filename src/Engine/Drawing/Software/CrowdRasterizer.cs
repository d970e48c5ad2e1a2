/*
 * Draws skinned figures into small tiles on the stack and hands back the blocks that show
 * something. Run sets the figures and the grid of tiles, and ParallelWork calls DrawTile with tile
 * numbers. In a tile, Claim settles depths and writes the triangle's number into the pixels it
 * wins, FindPixels later collects what it kept, and Shade replaces the numbers with colours.
 * KeepBlocks copies out blocks under numbers drawn with Interlocked, so their order can vary
 * between runs. The results stay valid until the next Run, which reuses the arrays.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Engine;

/// <summary>A triangle that may show, by the place of its first index.</summary>
internal record struct ScreenTriangle(PixelBox Box, int First);

/// <summary>A skinned and lit mesh.</summary>
/// <param name="Places">Of its vertices: pixels, depth from 0 to 1, and 1 / distance.</param>
/// <param name="Lights">Of its vertices, as <see cref="CrowdShading.At"/> gives them.</param>
internal readonly record struct CrowdFigure(
    SkinnedPart Part, PixelBox Box, Memory<ScreenTriangle> Triangles, Memory<Vector4> Places, Memory<Vector4> Lights,
    CrowdTexture Texture, CrowdTexture SecondTexture, Vector4 FogColor, float Flash);

internal record struct CrowdPixel(int Color, float Depth);

/// <summary>
/// Draws the plain characters of a crowd for a software driver. Such a driver shades whole squares of pixels for every triangle, hidden
/// later or not, and a crowd's triangles cover a handful each. Here all depths are settled first, and then each pixel is shaded once.
/// The driver gets the result as blocks of colours and depths.
/// </summary>
internal sealed class CrowdRasterizer
{
    public const int Subpixels = 16, BlockSide = 16, BlockPixels = BlockSide * BlockSide;

    /// <summary>The edges of a larger figure would not fit into 32 bits.</summary>
    public const int MaxFigureSide = 1500;

    /// <summary>A tile is one core's piece of work, and fits into its cache. Rows have room for the last vector to reach beyond.</summary>
    private const int TileWidth = 128, TileHeight = 32, Lanes = 8, RowLength = TileWidth + Lanes;

    /// <summary>
    /// A batch is 64 because Touching packs it into one ulong. DrawTile shades whenever fewer than
    /// 64 places are free, so a whole batch always fits.
    /// </summary>
    private const int MaxWaiting = 2048, Batch = 64;

    private readonly ParallelWork _drawing;
    private ReadOnlyMemory<CrowdFigure> _figures;
    private CrowdPixel[] _pixels = [];
    private Vector2[] _origins = [];
    private int _blockCount;
    /// <summary>
    /// A triangle counts once for each tile that shades it, so one that shows on both sides of a
    /// tile border counts twice.
    /// </summary>
    private int _triangleCount;
    private int _columns;

    public CrowdRasterizer() => _drawing = new ParallelWork(DrawTile);

    /// <summary>The lower left corner of each block that shows anything.</summary>
    public ReadOnlySpan<Vector2> Origins => _origins.AsSpan(0, _blockCount);

    /// <summary>Block after block, each row by row. Empty pixels have the depth 1.</summary>
    public ReadOnlySpan<CrowdPixel> Pixels => _pixels.AsSpan(0, _blockCount * BlockPixels);

    /// <summary>Those that were shaded.</summary>
    public int TriangleCount => _triangleCount;

    /// <summary>
    /// Rounds up to whole tiles: 1000 × 500 pixels make 8 columns and 16 rows, which are 128 tiles
    /// of 16 blocks each, so room for 2048 blocks.
    /// </summary>
    public void Run(ReadOnlyMemory<CrowdFigure> figures, int width, int height)
    {
        (_figures, _columns, _blockCount, _triangleCount) = (figures, (width + TileWidth - 1) / TileWidth, 0, 0);
        int tiles = _columns * ((height + TileHeight - 1) / TileHeight), blocks = tiles * (TileWidth * TileHeight / BlockPixels);
        // The arrays only grow, and they have room for every block, so KeepBlocks needs no check.
        // The pixels can start uninitialised because KeepBlocks fills each block it counts.
        if (_origins.Length < blocks)
            (_origins, _pixels) = (new Vector2[blocks], GC.AllocateUninitializedArray<CrowdPixel>(blocks * BlockPixels));
        _drawing.Run(tiles);
    }

    [SkipLocalsInit]
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private void DrawTile(int number)
    {
        int left = number % _columns * TileWidth, bottom = number / _columns * TileHeight;
        var box = new PixelBox((short)left, (short)bottom, (short)(left + TileWidth - 1), (short)(bottom + TileHeight - 1));
        var tile = new Tile(box, stackalloc float[RowLength * TileHeight], stackalloc int[RowLength * TileHeight]);
        Span<(int Figure, ScreenTriangle Triangle)> waiting = stackalloc (int, ScreenTriangle)[MaxWaiting];
        ReadOnlySpan<CrowdFigure> figures = _figures.Span;
        (int count, bool isUsed) = (0, false);
        for (int i = 0; i < figures.Length; i++)
        {
            ref readonly CrowdFigure figure = ref figures[i];
            if (figure.Triangles.IsEmpty || !figure.Box.Overlaps(box))
                continue;
            // The stack memory is undefined until Clear runs, because of SkipLocalsInit. Waiting
            // for the first overlapping figure spares empty tiles the work.
            if (!isUsed)
                tile.Clear();
            isUsed = true;
            ReadOnlySpan<Vector4> places = figure.Places.Span;
            int[] indices = figure.Part.Triangles;
            for (ReadOnlySpan<ScreenTriangle> rest = figure.Triangles.Span; !rest.IsEmpty; rest = rest[Math.Min(rest.Length, Batch)..])
            {
                for (ulong touching = Touching(rest, box); touching != 0; touching &= touching - 1)
                {
                    (PixelBox within, int first) = rest[BitOperations.TrailingZeroCount(touching)];
                    within = within.Within(box);
                    // Written before it is known whether the triangle wins a pixel. If Claim gives
                    // false, count stays and the next triangle overwrites the place. The owner's
                    // number is count + 1, since 0 means empty.
                    waiting[count] = (i, new ScreenTriangle(within, first));
                    (int a, int b, int c) = (indices[first], indices[first + 1], indices[first + 2]);
                    count += Unsafe.BitCast<bool, byte>(tile.Claim(count + 1, within, places[a], places[b], places[c]));
                }

                if (count + Batch <= MaxWaiting)
                    continue;
                // Numbers start again at 1 afterwards. That works because shading has replaced the
                // old numbers with colours, while the depths stay and still compete with later
                // triangles.
                Shade(tile, waiting[..count]);
                count = 0;
            }
        }

        if (!isUsed)
            return;
        // The rest has to be shaded before the copy, or blocks would contain triangle numbers
        // instead of colours.
        Shade(tile, waiting[..count]);
        KeepBlocks(tile);
    }

    /// <summary>A bit for each of the first <see cref="Batch"/> triangles.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static ulong Touching(ReadOnlySpan<ScreenTriangle> triangles, PixelBox box)
    {
        ulong bits = 0;
        // Runs backwards so that the first triangle ends up in bit 0.
        for (int i = Math.Min(triangles.Length, Batch) - 1; i >= 0; i--)
            bits = (bits << 1) | Unsafe.BitCast<bool, byte>(triangles[i].Box.Overlaps(box));
        return bits;
    }

    [SkipLocalsInit]
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private void Shade(in Tile tile, ReadOnlySpan<(int Figure, ScreenTriangle Triangle)> waiting)
    {
        Span<int> owned = stackalloc int[(RowLength * TileHeight) + Lanes];
        ReadOnlySpan<CrowdFigure> figures = _figures.Span;
        int shaded = 0;
        for (int i = 0; i < waiting.Length; i++)
        {
            // A triangle that claimed pixels may have lost them all to nearer ones since. Then it
            // costs no shading.
            int count = tile.FindPixels(i + 1, waiting[i].Triangle.Box, owned);
            if (count == 0)
                continue;
            Shade(tile, figures[waiting[i].Figure], waiting[i].Triangle.First, owned[..count]);
            shaded++;
        }

        Interlocked.Add(ref _triangleCount, shaded);
    }

    /// <summary>Texture times light, plus fog and flash.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private static void Shade(in Tile tile, in CrowdFigure figure, int first, ReadOnlySpan<int> pixels)
    {
        (int[] indices, BindPoseVertex[] vertices) = (figure.Part.Triangles, figure.Part.Vertices);
        (int a, int b, int c) = (indices[first], indices[first + 1], indices[first + 2]);
        ReadOnlySpan<Vector4> places = figure.Places.Span, lights = figure.Lights.Span;
        // Snapped as in Claim, so that the slopes belong to the same corners that decided the
        // coverage.
        var slopes = new Slopes(Snapped(places[a]), Snapped(places[b]), Snapped(places[c]));
        Vector4 uvA = vertices[a].TextureCoordinate.AsVector4(), uvB = vertices[b].TextureCoordinate.AsVector4();
        Vector4 uvC = vertices[c].TextureCoordinate.AsVector4();

        CrowdTexture texture = vertices[a].Color.R > 0 ? figure.SecondTexture : figure.Texture;
        (Vector4 uvByX, Vector4 uvByY) = slopes.Of(uvA, uvB, uvC);
        Vector4 size = texture.Size.AsVector4();
        // Steps in texels from pixel to pixel, squared. The larger of the two directions picks one
        // level for the whole triangle.
        CrowdTexture.Level level = texture.LevelFor(float.MaxNative((uvByX * size).LengthSquared(), (uvByY * size).LengthSquared()));

        // Divided by the distance, texture coordinates change evenly over the screen. W takes the divisor along.
        Vector4 scale = new(level.Width * 256, level.Height * 256, 0, 0), shift = new(-128, -128, 0, 1);
        // 256 units make a texel, and 128 less moves by half of one. In a level 64 wide, 0.5
        // becomes 0.5 × 64 × 256 - 128 = 8064, or 31.5 texels. W ends up as 1 / distance.
        Vector4 texel = ((uvA * scale) + shift) * places[a].W, light = lights[a];
        (Vector4 texelByX, Vector4 texelByY) =
            slopes.Of(texel, ((uvB * scale) + shift) * places[b].W, ((uvC * scale) + shift) * places[c].W);
        (Vector4 lightByX, Vector4 lightByY) = slopes.Of(light, lights[b], lights[c]);
        // From the middle of the tile's first pixel to corner a. With the tile at 128 and the
        // corner at 130.5 this is 2, so column 2 lies at x = 0.
        Vector4 origin = Snapped(places[a]) - new Vector4(tile.Box.Left + 0.5f, tile.Box.Bottom + 0.5f, 0, 0);
        // The conversion to whole numbers cuts off, so the 0.5 in flash makes it round.
        Vector4 originX = new(origin.X), originY = new(origin.Y), fog = figure.FogColor * 255, flash = new((figure.Flash * 255) + 0.5f);
        Span<int> colors = tile.Colors;
        foreach (int pixel in pixels)
        {
            (int column, int row) = (pixel & 255, pixel >> 8);
            Vector4 x = Vector128.ConvertToSingle(Vector128.Create(column)).AsVector4() - originX;
            Vector4 y = Vector128.ConvertToSingle(Vector128.Create(row)).AsVector4() - originY;
            Vector4 at = Vector4.MultiplyAddEstimate(texelByX, x, Vector4.MultiplyAddEstimate(texelByY, y, texel));
            Vector4 lit = Vector4.MultiplyAddEstimate(lightByX, x, Vector4.MultiplyAddEstimate(lightByY, y, light));
            // Dividing by W undoes the division by the distance, pixel by pixel. Light skips this
            // and changes evenly over the screen.
            Vector4 surface = level.Sample(Vector128.ConvertToInt32Native((at / at.W).AsVector128()));
            Vector4 color = Vector4.MultiplyAddEstimate(surface, lit, Vector4.MultiplyAddEstimate(fog, new Vector4(lit.W), flash));
            Vector128<int> whole = Vector128.ConvertToInt32Native(Vector4.ClampNative(color, Vector4.Zero, new Vector4(255)).AsVector128());
            Vector128<byte> bytes = Vector128.Shuffle(whole.AsByte(), Vector128.Create(0x0C080400).AsByte());
            // An alpha of 255 sets the sign bit, so a finished pixel can't be taken for a triangle
            // number or for empty.
            colors[(row * RowLength) + column] = bytes.AsInt32().ToScalar() | (255 << 24);
        }
    }

    /// <summary>
    /// Rounds to sixteenths: 10.4 becomes 166 / 16 = 10.375. Z and W are rounded too, so callers
    /// use only X and Y of the result.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Vector4 Snapped(Vector4 place) => Vector4.Round(place * Subpixels) * (1f / Subpixels);

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private void KeepBlocks(in Tile tile)
    {
        for (int i = 0; i < TileWidth * TileHeight / BlockPixels; i++)
        {
            // Block 9 of a tile has left 16 and bottom 16, so it starts at 16 × 136 + 16 = 2192.
            int left = i * BlockSide % TileWidth, bottom = i * BlockSide / TileWidth * BlockSide, start = (bottom * RowLength) + left;
            int row = 0;
            while (row < BlockSide && !tile.Colors.Slice(start + (row * RowLength), BlockSide).ContainsAnyExcept(0))
                row++;
            if (row == BlockSide)
                continue;
            int block = Interlocked.Increment(ref _blockCount) - 1;
            _origins[block] = new Vector2(tile.Box.Left + left, tile.Box.Bottom + bottom);
            Span<CrowdPixel> to = _pixels.AsSpan(block * BlockPixels, BlockPixels);
            for (row = 0; row < BlockSide; row++, start += RowLength)
            {
                ReadOnlySpan<int> colors = tile.Colors.Slice(start, BlockSide);
                ReadOnlySpan<float> depths = tile.Depths.Slice(start, BlockSide);
                Span<CrowdPixel> line = to.Slice(row * BlockSide, BlockSide);
                for (int x = 0; x < BlockSide; x++)
                    line[x] = new CrowdPixel(colors[x], depths[x]);
            }
        }
    }

    /// <summary>Turns values at the corners of a triangle into their change from pixel to pixel.</summary>
    private readonly struct Slopes
    {
        private readonly Vector4 _ab, _ac;

        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        public Slopes(Vector4 a, Vector4 b, Vector4 c)
        {
            Vector4 ab = b - a, ac = c - a;
            // Divides by twice the signed area here, once for every set of values that Of is
            // given. The sign doesn't matter, but the corners must not lie on one line.
            float share = 1 / ((ab.X * ac.Y) - (ab.Y * ac.X));
            (_ab, _ac) = (ab * share, ac * share);
        }

        /// <summary>
        /// With corners (0, 0), (4, 0), (0, 2) and values 0, 8, 6 this gives 2 for each pixel to
        /// the right and 3 for each pixel up.
        /// </summary>
        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        public (Vector4 ByX, Vector4 ByY) Of(Vector4 a, Vector4 b, Vector4 c) =>
            (((b - a) * _ac.Y) - ((c - a) * _ab.Y), ((c - a) * _ab.X) - ((b - a) * _ac.X));
    }

    private readonly ref struct Tile(PixelBox box, Span<float> depths, Span<int> colors)
    {
        public PixelBox Box { get; } = box;

        public Span<float> Depths { get; } = depths;

        /// <summary>0 is empty, a positive number the triangle that has yet to shade the pixel. An opaque colour is negative.</summary>
        public Span<int> Colors { get; } = colors;

        public void Clear()
        {
            Depths.Fill(1);
            Colors.Clear();
        }

        /// <summary>Gives a triangle the pixels in which it is nearest so far. False when there is none.</summary>
        [MethodImpl(MethodImplOptions.AggressiveOptimization)]
        public bool Claim(int owner, PixelBox box, Vector4 a, Vector4 b, Vector4 c)
        {
            // Whole numbers, counted from the middle of the first pixel: neighbours then meet without a gap.
            Vector128<int> first = (Vector128.Create(box.Left, box.Bottom, 0, 0) * Subpixels) + Vector128.Create(Subpixels / 2);
            Vector128<int> p = Whole(a) - first, q = Whole(b) - first, r = Whole(c) - first;
            (int ax, int ay, int bx, int by, int cx, int cy) = (p[0], p[1], q[0], q[1], r[0], r[1]);
            // Each is twice the signed area opposite its corner, seen from the middle of the first
            // pixel. A side of 1500 pixels is 24,000 subpixels, so a difference of two products
            // stays below 1.2 billion and fits into an int.
            int weightA = (by * cx) - (bx * cy), weightB = (cy * ax) - (cx * ay), weightC = (ay * bx) - (ax * by);
            int area = weightA + weightB + weightC;
            // Triangles without area and those that turn the other way are dropped. Corners (0,
            // 0), (0, 2), (2, 0) in pixels give 32 × 32 = 1024 and pass.
            if (area <= 0)
                return false;
            Vector256<float> depthA = Vector256.Create(a.Z);
            // Depth changes by these for each unit of weight: at corner b, weightB is the whole
            // area, and the sum gives b.Z.
            Vector256<float> perB = Vector256.Create((b.Z - a.Z) / area), perC = Vector256.Create((c.Z - a.Z) / area);
            Vector256<int> upB = Vector256.Create((cx - ax) * Subpixels), upC = Vector256.Create((ax - bx) * Subpixels);
            Vector256<int> whole = Vector256.Create(area), owners = Vector256.Create(owner), claimed = Vector256<int>.Zero;
            ref float depths = ref MemoryMarshal.GetReference(Depths);
            ref int colors = ref MemoryMarshal.GetReference(Colors);
            for (int x = 0; x <= box.Right - box.Left; x += Lanes)
            {
                // One pixel to the right is 16 subpixels. Eight columns that start at column 127
                // at most end at 134, inside a row of 136.
                Vector256<int> steps = (Vector256<int>.Indices + Vector256.Create(x)) * Subpixels;
                Vector256<int> ofB = Vector256.Create(weightB) + (steps * (ay - cy)), ofC = Vector256.Create(weightC) + (steps * (by - ay));
                nuint at = (nuint)(((box.Bottom - Box.Bottom) * RowLength) + box.Left - Box.Left + x);
                for (int y = box.Bottom; y <= box.Top; y++, at += RowLength, ofB += upB, ofC += upC)
                {
                    Vector256<float> there = Vector256.LoadUnsafe(ref depths, at);
                    Vector256<float> here = depthA + ((Vector256.ConvertToSingle(ofB) * perB) + (Vector256.ConvertToSingle(ofC) * perC));
                    // The shift spreads the sign: -1 where any weight is negative, else 0. A pixel
                    // on a shared edge is inside both triangles, and the strict LessThan below
                    // leaves it to the first when the depths are equal.
                    Vector256<int> outside = (ofB | ofC | (whole - ofB - ofC)) >> 31;
                    Vector256<int> wins = Vector256.AndNot(Vector256.LessThan(here, there).AsInt32(), outside);
                    Vector256.ConditionalSelect(wins.AsSingle(), here, there).StoreUnsafe(ref depths, at);
                    Vector256.ConditionalSelect(wins, owners, Vector256.LoadUnsafe(ref colors, at)).StoreUnsafe(ref colors, at);
                    claimed |= wins;
                }
            }

            return claimed != Vector256<int>.Zero;
        }

        /// <summary>Lists the pixels that a triangle has kept, each as row × 256 + column.</summary>
        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        public int FindPixels(int owner, PixelBox box, Span<int> found)
        {
            int count = 0, top = box.Top - Box.Bottom;
            ref int colors = ref MemoryMarshal.GetReference(Colors);
            for (int x = box.Left - Box.Left; x <= box.Right - Box.Left; x += Lanes)
            {
                // Eight rows make one mask.
                for (int bottom = box.Bottom - Box.Bottom; bottom <= top; bottom += 8)
                {
                    ulong kept = 0;
                    for (int y = Math.Min(top, bottom + 7); y >= bottom; y--)
                    {
                        Vector256<int> row = Vector256.LoadUnsafe(ref colors, (nuint)((y * RowLength) + x));
                        // Rows are pushed in from the top down, so the lowest ends up in the low
                        // eight bits.
                        kept = (kept << Lanes) | Vector256.Equals(row, Vector256.Create(owner)).ExtractMostSignificantBits();
                    }

                    for (; kept != 0; kept &= kept - 1)
                    {
                        int bit = BitOperations.TrailingZeroCount(kept);
                        // Bit 19 is row bottom + 2 and column x + 3. Columns stay below 136, so
                        // eight bits hold them.
                        found[count++] = ((bottom + (bit >> 3)) << 8) + x + (bit & 7);
                    }
                }
            }

            return count;
        }

        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        private static Vector128<int> Whole(Vector4 place) =>
            Vector128.ConvertToInt32Native(Vector4.Round(place * Subpixels).AsVector128());
    }
}
