/*
 * Checks, triangle by triangle in screen coordinates, whether culling on a 16 × 16 target keeps
 * what may cover a sample.
 */
namespace Engine.Tests.Drawing;

public sealed class TriangleCullingTests
{
    /// <summary>
    /// Middles of pixels lie at .5. The first triangle holds (3.5, 3.5); the third spans x from 3.6
    /// to 4.4 and misses both 3.5 and 4.5.
    /// </summary>
    [Theory]
    [InlineData("around the middle of a pixel", true, 3.2f, 3.2f, 3.4f, 3.9f, 3.9f, 3.3f)]
    [InlineData("seen from its back", false, 3.2f, 3.2f, 3.9f, 3.3f, 3.4f, 3.9f)]
    [InlineData("between the middles of pixels", false, 3.6f, 3.2f, 3.7f, 4.4f, 4.4f, 3.2f)]
    [InlineData("there, but pixels have several samples", true, 3.6f, 3.2f, 3.7f, 4.4f, 4.4f, 3.2f, 4)]
    [InlineData("left of the screen", false, -9f, 3f, -6f, 9f, -3f, 3f)]
    [InlineData("larger than the screen", true, -90f, -90f, 0f, 190f, 90f, -90f)]
    [InlineData("partly behind the eye", true, float.NaN, float.NaN, 3.9f, 3.3f, 3.4f, 3.9f)]
    public void A_triangle_shows_where_it_may_cover_a_sample(
        string triangle, bool shows, float ax, float ay, float bx, float by, float cx, float cy, int samples = 1)
    {
        var culling = new TriangleCulling(16, 16, samples);
        Assert.True(shows == culling.Shows(new(ax, ay, 1, 1), new(bx, by, 1, 1), new(cx, cy, 1, 1), doubleSided: false, out _), triangle);
    }
}
