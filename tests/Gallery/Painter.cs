/*
 * Computes textures pixel by pixel from formulas over u and v, both between 0 and 1. Paint runs
 * the loop and hands every pixel centre to a formula; the texture methods supply those formulas,
 * and scenes pass in their own. Irregularity comes from Noise and Cells, which draw on Hash, so
 * the same call gives the same picture on each run. Both wrap their lattice at a repeat count, so
 * the scale put on u or v has to equal the count passed with it, or a seam shows where the texture
 * repeats.
 */
using System.Numerics;
using Engine;

namespace Corelay.Gallery;

/// <summary>Paints the textures of the scenes: each repeats without a seam.</summary>
internal static class Painter
{
    public static readonly Color NightBlue = Color.FromRgb(0x14213D);
    public static readonly Color RiverBlue = Color.FromRgb(0x2F6690);
    public static readonly Color Mist = Color.FromRgb(0xD9E2E7);
    public static readonly Color Gold = Color.FromRgb(0xF2A541);
    public static readonly Color Red = Color.FromRgb(0xC8553D);
    public static readonly Color Moss = Color.FromRgb(0x5B7B4A);
    public static readonly Color Earth = Color.FromRgb(0x6B4E3D);
    public static readonly Color Paper = Color.FromRgb(0xF7F1E3);

    /// <summary>
    /// Samples at pixel centres, so a size of 4 gives u of 0.125, 0.375, 0.625 and 0.875. As u and
    /// v stay below 1, a formula that floors u * n gets indices from 0 to n - 1. The row at v near
    /// 0 is stored first.
    /// </summary>
    public static Texture Paint(string name, int size, Func<float, float, Color> color)
    {
        var pixels = new Color32[size * size];
        for (int y = 0, i = 0; y < size; y++)
        {
            for (int x = 0; x < size; x++, i++)
                pixels[i] = color((x + 0.5f) / size, (y + 0.5f) / size);
        }

        return new Texture(size, size, pixels) { Name = name };
    }

    public static Texture Grass() => Paint("grass", 256, (u, v) =>
    {
        // The first noise has 48 cells along u but 12 along v, which stretches its spots into
        // streaks four times as long as wide.
        float blades = Noise(u * 48, v * 12, 48, 12) * 0.5f + Noise(u * 64, v * 64, 64, 64) * 0.5f;
        float patches = Noise(u * 5, v * 5, 5, 5);
        return Shade(Color.Lerp(Moss, Color.FromRgb(0x8A9A55), patches * 0.7f), 0.72f + (blades * 0.5f));
    });

    public static Texture Soil() => Paint("soil", 256, (u, v) =>
    {
        float grain = (Noise(u * 60, v * 60, 60, 60) * 0.4f) + (Noise(u * 18, v * 18, 18, 18) * 0.6f);
        return Shade(Color.Lerp(Earth, Color.FromRgb(0x9A7B5C), Noise(u * 6, v * 6, 6, 6)), 0.75f + (grain * 0.5f));
    });

    /// <summary>Rounded stones in sand.</summary>
    public static Texture Cobbles() => Paint("cobbles", 256, (u, v) =>
    {
        (float near, float second, float id) = Cells(u * 9, v * 9, 9);
        // At the border of two stones both distances are equal and edge is 0, which gives sand;
        // from a difference of 0.2 on it is full stone.
        float edge = Math.Clamp((second - near) * 5, 0, 1);
        Color stone = Color.Lerp(Color.FromRgb(0x7E7A72), Color.FromRgb(0xA59C8C), id);
        return Shade(
            Color.Lerp(Color.FromRgb(0x5A4C3E), stone, edge), 0.85f + (0.25f * (1 - near)) + (0.1f * Noise(u * 64, v * 64, 64, 64)));
    });

    public static Texture Sand() => Paint("sand", 128, (u, v) =>
        Shade(Color.FromRgb(0xA8946F), 0.85f + (0.25f * Noise(u * 40, v * 40, 40, 40)) + (0.1f * Noise(u * 7, v * 7, 7, 7))));

    /// <summary>Plaster between dark beams; two units of wall to a texture.</summary>
    public static Texture Framework() => Paint("wall", 256, (u, v) =>
    {
        float plaster = 0.9f + (0.12f * Noise(u * 30, v * 30, 30, 30)) - (0.1f * Noise(u * 5, v * 4, 5, 4));
        // The distance from u to the nearer side edge: 0.02 and 0.98 both give 0.02. Each edge
        // carries half a post, and the halves join when the wall repeats.
        float post = Math.Abs(((u + 0.5f) % 1) - 0.5f), rail = Math.Min(v, 1 - v);
        // The brace follows the diagonal in one quarter only, from the middle to the corner where
        // u and v are 1.
        float slant = Math.Abs(u - v) < 0.045f && u > 0.5f ? 1 : 0;
        bool beam = post < 0.045f || rail < 0.05f || slant > 0;
        float fibre = 0.75f + (0.4f * Noise(u * 60, v * 6, 60, 6));
        return beam ? Shade(Color.FromRgb(0x5A3D2B), fibre) : Shade(Paper, plaster * 0.93f);
    });

    /// <summary>Rows of round tiles, each row shifted by half a tile.</summary>
    public static Texture Tiles() => Paint("roof", 256, (u, v) =>
    {
        const int Rows = 8;
        float row = MathF.Floor(v * Rows), inRow = (v * Rows) - row;
        float x = (u * 8) + (row % 2 * 0.5f), tile = MathF.Floor(x), inTile = x - tile - 0.5f;
        float round = 1 - (inTile * inTile * 2.2f), shadow = Math.Clamp((inRow - 0.05f) * 4, 0.45f, 1);
        // In shifted rows x runs up to 8.5, so the half tile numbered 8 wraps to 0 and gets the
        // tint of the half it meets across the seam.
        float tint = Hash((int)tile % 8, (int)row);
        return Shade(Color.Lerp(Red, Color.FromRgb(0x8E3B2E), tint), round * shadow * (0.9f + (0.2f * Noise(u * 50, v * 50, 50, 50))));
    });

    public static Texture Planks() => Paint("planks", 256, (u, v) =>
    {
        float board = MathF.Floor(v * 6), inBoard = (v * 6) - board;
        // Dark at both sides of a board and at full light from 1/14 of its width inwards.
        float gap = Math.Clamp(Math.Min(inBoard, 1 - inBoard) * 14, 0.35f, 1);
        return Shade(Color.Lerp(Color.FromRgb(0x7A5A42), Color.FromRgb(0x94705A), Hash((int)board, 3)),
            gap * (0.8f + (0.35f * Noise(u * 8, v * 70, 8, 70))));
    });

    /// <summary>Leaves with holes between them.</summary>
    public static Texture Leaves() => Paint("leaves", 256, (u, v) =>
    {
        (float near, _, float id) = Cells(u * 9, v * 9, 9);
        float middle = Vector2.Distance(new Vector2(u, v), new Vector2(0.5f));
        // The second condition cuts the foliage to a ragged round outline, so the corners of the
        // texture stay empty.
        bool leaf = near < 0.42f && middle + (0.12f * Noise(u * 9, v * 9, 9, 9)) < 0.52f;
        Color color = Shade(Color.Lerp(Moss, Color.FromRgb(0x8FA05A), id), 0.75f + (0.5f * (0.42f - near)) + (0.25f * v));
        color.A = leaf ? 1 : 0;
        return color;
    });

    public static Texture Glow() => Paint("glow", 64, (u, v) =>
    {
        // Light falls to 0 at the middle of each side, so a particle shows no square border.
        float far = Vector2.Distance(new Vector2(u, v), new Vector2(0.5f)) * 2, light = Math.Clamp(1 - far, 0, 1);
        return new Color(1, 1, 1, light * light);
    });

    /// <summary>
    /// Blends the hashes of the four surrounding lattice points, giving 0 to 1. Coordinates must
    /// not be negative, since the remainder would then be negative and miss the wrap.
    /// </summary>
    public static float Noise(float x, float y, int repeatX, int repeatY)
    {
        int x0 = (int)MathF.Floor(x), y0 = (int)MathF.Floor(y);
        float fx = Smooth(x - x0), fy = Smooth(y - y0);
        float At(int dx, int dy) => Hash((x0 + dx) % repeatX, (y0 + dy) % repeatY);
        return float.Lerp(float.Lerp(At(0, 0), At(1, 0), fx), float.Lerp(At(0, 1), At(1, 1), fx), fy);
    }

    public static Color Shade(Color c, float light) => new(c.R * light, c.G * light, c.B * light, c.A);

    /// <summary>
    /// The slope is 0 at both ends, which hides the lattice lines in the blended noise.
    /// </summary>
    private static float Smooth(float t) => t * t * (3 - (2 * t));

    private static float Hash(int x, int y)
    {
        // Adding 1 keeps the point 0, 0 from hashing to plain 0.
        uint h = ((uint)x * 374761393) + ((uint)y * 668265263) + 1;
        h = (h ^ (h >> 13)) * 1274126177;
        return (h ^ (h >> 16)) % 65536 / 65535f;
    }

    /// <summary>Distance to the nearest and second nearest of scattered points, and a number of the nearest.</summary>
    private static (float Near, float Second, float Id) Cells(float x, float y, int repeat)
    {
        float near = 9, second = 9, id = 0;
        int cx = (int)MathF.Floor(x), cy = (int)MathF.Floor(y);
        for (int j = -1; j <= 1; j++)
        {
            for (int i = -1; i <= 1; i++)
            {
                // The wrapped cell feeds the hash while the point keeps its unwrapped place, so
                // distances stay right across the seam. With a repeat of 9, the cell left of 0
                // hashes as 8.
                int px = (cx + i + repeat) % repeat, py = (cy + j + repeat) % repeat;
                Vector2 point = new(cx + i + 0.15f + (0.7f * Hash(px, py)), cy + j + 0.15f + (0.7f * Hash(px + 50, py)));
                float distance = Vector2.Distance(point, new Vector2(x, y));
                if (distance < near)
                    (near, second, id) = (distance, near, Hash(px, py + 90));
                else if (distance < second)
                    second = distance;
            }
        }

        return (near, second, id);
    }
}
