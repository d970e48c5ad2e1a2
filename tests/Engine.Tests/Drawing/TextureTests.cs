/*
 * Checks what happens to pixels between an image and the texture made of it: the quads that
 * outline its visible part, the colours kept under zero alpha, and the turning of photos by their
 * orientation tag. Each test builds its image in memory, so the expected pixels follow from the
 * code here.
 */
using System.Numerics;
using Engine.Tests.Assets;
using SkiaSharp;

namespace Engine.Tests.Drawing;

public sealed class TextureTests : RuntimeTest
{
    [Fact]
    public void The_outline_of_a_ring_holds_all_its_pixels_and_leaves_out_its_middle()
    {
        const int Side = 128;
        Vector2[] middles = [.. Enumerable.Range(0, Side * Side).Select(i => new Vector2((i % Side) + 0.5f, (i / Side) + 0.5f) / Side)];
        static bool IsOnRing(Vector2 point) => Vector2.Distance(point, new Vector2(0.5f, 0.45f)) is > 0.35f and < 0.4f;
        // Alpha 1 of 255 is the faintest that still counts as visible.
        Color32[] pixels = [.. middles.Select(point => new Color32(255, 255, 255, (byte)(IsOnRing(point) ? 1 : 0)))];

        Vector2[][] quads = [.. TextureOutline.Of(pixels, Side, Side)!.Mesh.TextureCoordinates.Chunk(4)];

        // Corners 0 and 2 of each quad are its lowest and highest, so clamping leaves a point
        // unchanged only if it lies inside.
        bool IsCovered(Vector2 point) => quads.Any(quad => Vector2.Clamp(point, quad[0], quad[2]) == point);
        Assert.True(middles.Where(IsOnRing).All(IsCovered));
        // One quad around the whole ring would cover 0.8 × 0.8 = 64 % and fail.
        Assert.InRange(middles.Count(IsCovered), 0, Side * Side / 2);
    }

    [Theory]
    [InlineData("", 0, 0)]
    [InlineData(""", "data": true""", 255, 128)]
    [InlineData(""", "readable": true""", 255, 128)]
    public void Colours_under_an_alpha_of_zero_are_kept_where_alpha_is_data(string line, byte red, byte redInMipmap)
    {
        byte[] splats = new Texture(2, 1, [new Color32(255, 0, 0, 0), new Color32(0, 0, 0, 255)]).ToPng();
        string path = Runtime.Get<ArchiveFixture>()
            .Write("Ground", $$"""{ "name": "a", "kind": "texture", "file": "a"{{line}} }""", ("a", splats));

        Color32[][] levels = Runtime.Assets.Open(path)!.Load<Texture>("a")!.Levels!;

        // As data, the mipmap is the plain mean of 255 and 0, rounded to 128; otherwise the red
        // under zero alpha is lost.
        Assert.Equal((red, redInMipmap), (levels[0][0].R, levels[1][0].R));
    }

    /// <summary>The file is 32 × 16 pixels, with a white block at its top left.</summary>
    [Theory]
    [InlineData(1, 32, false, true)]
    [InlineData(2, 32, true, true)]
    [InlineData(3, 32, true, false)]
    [InlineData(4, 32, false, false)]
    [InlineData(5, 16, false, true)]
    [InlineData(6, 16, true, true)]
    [InlineData(7, 16, true, false)]
    [InlineData(8, 16, false, false)]
    public void A_photo_stands_as_its_orientation_tag_says(byte orientation, int width, bool atRight, bool atTop)
    {
        using var bitmap = new SKBitmap(32, 16);
        bitmap.Erase(SKColors.Black);
        bitmap.Erase(SKColors.White, new SKRectI(0, 0, 8, 8));
        using SKData plain = bitmap.Encode(SKEncodedImageFormat.Jpeg, 100);
        byte[] tag =
            [0xFF, 0xE1, 0, 34, .. "Exif\0\0MM\0*"u8, 0, 0, 0, 8, 0, 1, 1, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation, 0, 0, 0, 0, 0, 0];

        // The tag goes right behind the two bytes that start a JPEG.
        Texture photo = Texture.FromBytes([.. plain.Span[..2], .. tag, .. plain.Span[2..]], "photo", readable: true)!;

        Assert.Equal(width, photo.Width);
        // Rows count from the bottom. JPEG is lossy, hence the tolerance.
        Assert.InRange(photo.GetPixel(atRight ? photo.Width - 3 : 2, atTop ? photo.Height - 3 : 2).R, 0.9f, 1);
    }
}
