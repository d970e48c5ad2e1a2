using System.Numerics;

namespace Engine.Tests.Drawing;

public sealed class TriangleCullingTests
{
    [Theory]
    [InlineData("around the middle of a pixel", true, 3.2f, 3.2f, 3.4f, 3.9f, 3.9f, 3.3f)]
    [InlineData("seen from its back", false, 3.2f, 3.2f, 3.9f, 3.3f, 3.4f, 3.9f)]
    [InlineData("between the middles of pixels", false, 3.6f, 3.2f, 3.7f, 4.4f, 4.4f, 3.2f)]
    [InlineData("beside the middle of a pixel", false, 3.1f, 3.1f, 3.1f, 3.7f, 3.7f, 3.1f)]
    [InlineData("left of the screen", false, -9f, 3f, -6f, 9f, -3f, 3f)]
    [InlineData("larger than the screen", true, -90f, -90f, 0f, 190f, 90f, -90f)]
    [InlineData("partly behind the eye", true, float.NaN, float.NaN, 3.9f, 3.3f, 3.4f, 3.9f)]
    public void A_triangle_shows_where_it_covers_the_middle_of_a_pixel(
        string triangle, bool shows, float ax, float ay, float bx, float by, float cx, float cy)
    {
        var cover = new TriangleCulling();
        cover.Start(16, 16, searches: true);
        Assert.True(
            shows == cover.Add(new(ax, ay, 1, 1), new(bx, by, 1, 1), new(cx, cy, 1, 1), doubleSided: false, occludes: true), triangle);
    }

    [Fact]
    public void Solid_triangles_hide_what_lies_behind_them()
    {
        var cover = new TriangleCulling();
        cover.Start(16, 16, searches: true);
        Assert.True(Add(near: 0.2f, size: 6, occludes: true));
        Assert.True(Add(near: 0.4f, size: 5, occludes: false));
        Assert.True(Add(near: 0.1f, size: 4, occludes: true));

        Assert.True(Shows(near: 0.2f, size: 6));
        Assert.False(Shows(near: 0.1f, size: 4));
        Assert.True(Shows(near: 0.1f, size: 9));
        Assert.True(Shows(near: 0.3f, size: 4));

        bool Add(float near, float size, bool occludes) =>
            cover.Add(new(2, 2, near, 1), new(2, 2 + size, near, 1), new(2 + size, 2, near, 1), false, occludes);
        bool Shows(float near, float size) => cover.Shows(new(2, 2, near, 1), new(2, 2 + size, near, 1), new(2 + size, 2, near, 1));
    }
}
