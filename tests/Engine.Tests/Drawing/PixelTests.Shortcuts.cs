/*
 * Holds the renderer's cheaper routes to the picture that the plain route gives. One test looks at
 * a textured floor for gaps and flicker. The other draws the same crowd twice, first with the
 * crowd route out of reach and then with it open to a single figure, and compares pixels and
 * triangle counts. Both use the camera and runtime that the class shares, and set up the camera
 * before anything is drawn.
 */
using System.Numerics;

namespace Engine.Tests.Drawing;

/// <summary>What spares a software driver work must not show.</summary>
public abstract partial class PixelTests
{
    [Fact]
    public void A_floor_is_drawn_whole_and_its_far_part_does_not_flicker()
    {
        (_camera.Orthographic, _camera.Near, _camera.ClearColor) = (false, 0.1f, new Color(0, 0, 1));
        (_camera.Transform.Position, _camera.Transform.EulerAngles) = (new Vector3(0, 1, 0), new Vector3(35, 0, 0));
        MeshRenderer floor = Square("Engine/Diffuse", Vector3.Zero, 1);
        // Lays the upright square flat by turning its Y into Z, and makes it 32 times as large so
        // that it runs far into the distance.
        floor.Mesh!.Positions = [.. floor.Mesh.Positions.Select(at => new Vector3(at.X, 0, at.Y) * 32)];
        floor.SharedMaterial!.RenderQueue = Material.FloorQueue;
        // A checkerboard of single pixels: red is 0 at i = 0, 255 at i = 1 and 255 again at i =
        // 512, where the next row starts. Blue stays 0, so blue on the screen can only be the
        // clear colour showing through a gap.
        floor.SharedMaterial.MainTexture = new Texture(512, 512,
            [.. Enumerable.Range(0, 512 * 512).Select(i => new Color32((byte)((i + (i / 512)) % 2 * 255), 255, 0, 255))]);
        Texture seen = Screenshot();

        Assert.All(Enumerable.Range(0, 64), row => Assert.Equal(0, seen.GetPixel(32, row).B));
        // Near the eye the checks must stay apart; far off they must have been averaged to an even
        // tone, since single checks there would flicker as the camera moves.
        Assert.InRange(Contrast(row: 2), 20, 255);
        Assert.InRange(Contrast(row: 58), 0, 2);

        int Contrast(int row) => Enumerable.Range(0, 64).Max(x => Red(seen, x, row)) - Enumerable.Range(0, 64).Min(x => Red(seen, x, row));
    }

    [Theory]
    [InlineData("Kaldrun/Character", false)]
    [InlineData("Kaldrun/Character", true)]
    [InlineData("Kaldrun/CharacterLow", false)]
    [InlineData("Kaldrun/CharacterCombine", false)]
    public void A_crowd_looks_as_if_the_driver_had_drawn_each_figure(string shader, bool inRainAtNight)
    {
        // No multiple of a block or a tile.
        const int Width = 150, Height = 101;
        _camera.Target = RenderTexture.Take(Width, Height, 24);
        (_camera.Orthographic, _camera.Near, _camera.ClearColor) = (false, 0.1f, new Color(0, 0, 1));
        Sky sky = new SceneObject("sky").AddComponent<Sky>();
        (sky.FogStart, sky.FogEnd) = (3, 20);
        foreach (float yaw in (float[])[40, -70, 160])
            new SceneObject("light").AddComponent<Light>().Transform.EulerAngles = new Vector3(30, yaw, 0);
        if (inRainAtNight)
        {
            Shader.EnableKeyword("RAIN_ENABLE");
            Shader.EnableKeyword("BRIGHTNESS_ON");
            Shader.SetGlobalVector("weather_intensity", Vector4.One);
            Shader.SetGlobalColor("_Brightness", new Color(0.3f, 0.35f, 0.4f));
        }

        var cloth = new Material(Shader.Find(shader)!) { MainTexture = Checks(200, 40) };
        cloth.SetTexture("_MainTex2", Checks(40, 200));

        // It comes first, among the opaque ones, as a material's own queue outlasts a change of its shader.
        var veil = new Material(Shader.Find("Kaldrun/CharacterTransparent")!) { MainTexture = cloth.MainTexture, RenderQueue = 1900 };
        Mesh ball = Ball(14), other = Ball(14);
        ball.TextureCoordinates = other.TextureCoordinates = [.. ball.Positions.Select(at => new Vector2(at.X, at.Y) * 0.8f)];
        // Figures alternate between two meshes that differ in vertex colours, so the crowd has to
        // cope with a change of vertex data under one material.
        other.Colors = [.. ball.Positions.Select(_ => new Color32(0, 0, 0, 255))];
        for (int i = 0; i < 16; i++)
        {
            // The last reaches behind the eye.
            var figure = new SceneObject("figure").AddComponent<SkinnedRenderer>();
            (figure.Mesh, figure.SharedMaterial, figure.Bones) = (i % 2 == 0 ? ball : other, i == 12 ? veil : cloth, [figure.Transform]);
            figure.Transform.Position =
                i == 15 ? new(-1.1f, 0, 0.5f) : new((i % 5 * 1.7f) - 2.6f, (i / 5 * 1.6f) - 1.9f, 4 + (i % 4 * 0.9f));
            // These values belong to single renderers while the material is shared. Figure 7 is
            // highlighted, 6 has less green and 12 is translucent; none of it may spill over to a
            // neighbour.
            figure.SetFloat("_HighLight", i == 7 ? 0.3f : 0);
            figure.SetColor("_Color", new Color(0.6f, i == 6 ? 0.2f : 0.6f, 0.6f, i == 12 ? 0.4f : 1));
        }

        // The figures stand at depths from 4 to 6.7, apart from the last, so this square at 4.2
        // cuts in among them and shows whether both routes agree on depth.
        Square("Engine/UnlitColor", new Vector3(0.4f, 0, 4.2f), 2);
        (Texture expected, int triangles) = Draw(crowdSize: int.MaxValue);
        (Texture seen, int trianglesOfCrowd) = Draw(crowdSize: 1);

        int different = Enumerable.Range(0, Width * Height).Count(i =>
            (seen.GetPixel(i % Width, i / Width).ToVector() - expected.GetPixel(i % Width, i / Width).ToVector()).Length() > 0.04f);
        // One pixel in a hundred may differ, here 15150 / 100 = 151, which leaves room for edges
        // that the two routes round differently.
        Assert.InRange(different, 0, Width * Height / 100);
        // The crowd route must spare a software driver triangles, and must not lower the count on
        // any other.
        Assert.Equal(_runtime.Drawing.Gpu!.IsSoftware, trianglesOfCrowd < triangles);

        (Texture, int) Draw(int crowdSize)
        {
            // The size is set before the frame, and the picture and counters are read straight
            // after it, so both describe that frame.
            _runtime.Drawing.Gpu!.CrowdSize = crowdSize;
            _runtime.Frame();
            return (_camera.Target.ReadBack(), _runtime.Drawing.Counters.Triangles);
        }

        // Stripes two pixels wide that shift by one in each row: row 0 starts with two pixels of
        // the first colour, row 1 with one. A swapped or mirrored coordinate therefore shows.
        static Texture Checks(byte red, byte green) => new(8, 8,
            [.. Enumerable.Range(0, 64).Select(i => (i + (i / 8)) % 4 < 2 ? new Color32(red, green, 90, 255) : new(160, 160, 20, 255))]);
    }
}
