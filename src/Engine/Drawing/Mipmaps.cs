namespace Engine;

/// <summary>The halved copies of a texture that distant surfaces show.</summary>
/// <remarks>Unless alpha is data, colours are weighted by it: what lies under transparent pixels never shows as a rim.</remarks>
internal static class Mipmaps
{
    public static Color32[][] Make(Color32[] pixels, int width, int height, bool isData)
    {
        var levels = new Color32[1 + (int)Math.Log2(Math.Max(width, height))][];
        levels[0] = pixels;
        for (int i = 1; i < levels.Length; i++)
        {
            levels[i] = Halve(levels[i - 1], width, height, isData);
            (width, height) = (Math.Max(1, width / 2), Math.Max(1, height / 2));
        }

        return levels;
    }

    /// <summary>Gives fully transparent pixels the colour of the visible ones beside them, since filtering mixes both.</summary>
    public static void SpreadColorsUnderTransparency(Color32[] pixels, int width, int height)
    {
        // For each column, with a margin: not 0 where this row or one beside it shows something. Most of an atlas is far from that.
        byte[] shown = new byte[width + 2];
        for (int y = 0, i = 0; y < height; y++)
        {
            int below = y > 0 ? i - width : i, above = y < height - 1 ? i + width : i;
            for (int x = 0; x < width; x++)
                shown[x + 1] = (byte)(pixels[below + x].A | pixels[i + x].A | pixels[above + x].A);
            for (int x = 0; x < width; x++, i++)
            {
                if (pixels[i].A != 0 || (shown[x] | shown[x + 1] | shown[x + 2]) == 0)
                    continue;
                int r = 0, g = 0, b = 0, count = 0;
                for (int ny = Math.Max(0, y - 1); ny <= Math.Min(height - 1, y + 1); ny++)
                {
                    for (int nx = Math.Max(0, x - 1); nx <= Math.Min(width - 1, x + 1); nx++)
                    {
                        Color32 near = pixels[(ny * width) + nx];
                        if (near.A == 0)
                            continue;
                        (r, g, b, count) = (r + near.R, g + near.G, b + near.B, count + 1);
                    }
                }

                pixels[i] = new Color32((byte)(r / count), (byte)(g / count), (byte)(b / count), 0);
            }
        }
    }

    private static Color32[] Halve(Color32[] from, int width, int height, bool isData)
    {
        int newWidth = Math.Max(1, width / 2), newHeight = Math.Max(1, height / 2);
        var to = new Color32[newWidth * newHeight];
        int right = width > 1 ? 1 : 0, up = height > 1 ? width : 0;
        for (int y = 0, i = 0; y < newHeight; y++)
        {
            for (int x = 0, source = y * 2 * width; x < newWidth; x++, source += 2, i++)
                to[i] = Mix(from[source], from[source + right], from[source + up], from[source + up + right], isData);
        }

        return to;
    }

    private static Color32 Mix(Color32 a, Color32 b, Color32 c, Color32 d, bool isData)
    {
        int alpha = a.A + b.A + c.A + d.A;
        if (isData || alpha is 0 or 4 * 255)
        {
            return new Color32(
                (byte)((a.R + b.R + c.R + d.R + 2) / 4),
                (byte)((a.G + b.G + c.G + d.G + 2) / 4),
                (byte)((a.B + b.B + c.B + d.B + 2) / 4),
                (byte)((alpha + 2) / 4));
        }

        return new Color32(
            (byte)(((a.R * a.A) + (b.R * b.A) + (c.R * c.A) + (d.R * d.A)) / alpha),
            (byte)(((a.G * a.A) + (b.G * b.A) + (c.G * c.A) + (d.G * d.A)) / alpha),
            (byte)(((a.B * a.A) + (b.B * b.A) + (c.B * c.A) + (d.B * d.A)) / alpha),
            (byte)((alpha + 2) / 4));
    }
}
