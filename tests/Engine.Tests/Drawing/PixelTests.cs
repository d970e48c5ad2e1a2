/*
 * Draws small scenes in a 64 × 64 window and compares the pixels that come back with colours
 * worked out by hand. The abstract class holds the tests, and its two sealed subclasses run them
 * with the software driver option on and off. xUnit makes a new instance for each test case, so
 * each starts with its own runtime and camera and disposes of the runtime afterwards. A test
 * usually places quads with Square, then calls Screenshot, or Middle on top of it, which advances
 * the runtime by one frame and reads the picture at its end. The "Runtime" collection keeps these
 * tests from running in parallel with others that open a runtime.
 */
using System.Numerics;

namespace Engine.Tests.Drawing;

/// <summary>
/// xUnit finds the inherited tests only through concrete subclasses, so a new driver setting needs
/// a class like this one.
/// </summary>
public sealed class PixelTestsInSoftware() : PixelTests(softwareDriver: true);

/// <summary>With skinning in the vertex shader and all else that a GPU gets, whatever the driver is.</summary>
public sealed class PixelTestsAsOnAGpu() : PixelTests(softwareDriver: false);

/// <summary>Looks at pixels that a graphics driver drew. Without a display there is nothing to look at.</summary>
[Collection("Runtime")]
public abstract partial class PixelTests : IDisposable
{
    private readonly Runtime _runtime;
    private readonly Camera _camera;

    protected PixelTests(bool softwareDriver)
    {
        // Comes before the runtime, so that no window is asked for where there is no display.
        Display.SkipWithout();
        _runtime = new Runtime(
            new RuntimeOptions
            {
                Window = true, Title = "test", Width = 64, Height = 64, ManualStep = 0.02f,
                SoftwareDriver = softwareDriver
            });
        // Half the view's height is 1, so the square window shows -1 to 1 on both axes and one
        // unit is 32 pixels: x = 0.5 lies at pixel 48. The negative near plane keeps things at z =
        // 0, where the camera itself stands, in the picture.
        _camera = new SceneObject("Main Camera").AddComponent<Camera>();
        (_camera.Orthographic, _camera.OrthographicSize, _camera.Near, _camera.Clear) = (true, 1, -10, CameraClear.Color);
    }

    public void Dispose()
    {
        _runtime?.Dispose();
        GC.SuppressFinalize(this);
    }

    [Fact]
    public void A_half_transparent_thing_looks_the_same_directly_and_through_a_render_texture()
    {
        // White at half alpha over red gives red 0.5 + 0.5 = 1 and green 0.5 + 0 = 0.5, hence
        // (255, 128, 128). The matrices set below light the square evenly, so that its white stays
        // white and only blending decides the result.
        Square("Engine/Transparent", Vector3.Zero, 2).SharedMaterial!.Color = new Color(1, 1, 1, 0.5f);
        Shader.SetGlobalMatrix("envSHR", One());
        Shader.SetGlobalMatrix("envSHG", One());
        Shader.SetGlobalMatrix("envSHB", One());
        new SceneObject("no sun").AddComponent<Light>().Strength = 0;
        _camera.ClearColor = new Color(1, 0, 0);
        Assert.Equal(new Color32(255, 128, 128, 255), Middle());

        _camera.Target = RenderTexture.Take(32, 32, 16, 4);
        _camera.ClearColor = Color.Clear;
        _runtime.Frame();
        Color32 kept = _camera.Target.ReadBack().GetPixel(16, 16);
        // Over a clear target the colour is stored already multiplied by alpha: 1 × 0.5 = 128.
        // Alpha must be 128 too; multiplying it by itself would leave 64 and let too much
        // background through later.
        Assert.Equal(new Color32(128, 128, 128, 128), kept);

        // Must happen before the second square is made, as both bear the name "square". On layer 3
        // only the first camera sees this one, while the screen camera sees layer 0 and, with
        // order 1, draws after the texture has been filled.
        SceneObject.Find("square")!.Layer = 3;
        var screen = new SceneObject("screen").AddComponent<Camera>();
        (screen.Orthographic, screen.OrthographicSize, screen.Near, screen.Clear, screen.ClearColor) =
            (true, 1, -10, CameraClear.Color, new Color(1, 0, 0));
        (_camera.LayerMask, screen.LayerMask, screen.Order) = (1 << 3, 1, 1);
        Square("Kaldrun/UIImageRT", Vector3.Zero, 2).SharedMaterial!.MainTexture = _camera.Target;
        // The stored 128 is added to what half the background leaves: red 128 + 127 = 255, green
        // 128 + 0. Multiplying by alpha a second time would darken green to 64.
        Assert.Equal(new Color32(255, 128, 128, 255), Middle());

        static Matrix4x4 One() => new() { M44 = 1 };
    }

    /// <summary>
    /// In the second row green is 2 × 0.1 × 1 = 0.2, which is 51 of 255, and the swizzle rggr
    /// copies it to blue and sets alpha to 1. The third row cannot compile, so the square turns out
    /// white, as the shader named in the source's first line draws it, with one error in the log.
    /// </summary>
    [Theory]
    [InlineData("o_color = _Paint;", 0, 0)]
    [InlineData("o_color = vec4(_Three.z, float(_Whole) * 0.1 * _Two.y, 0.0, 0.0).rggr;", 51, 0)]
    [InlineData("this is no GLSL", 255, 1)]
    public void A_shader_that_an_archive_brings_draws_its_own_way_or_else_like_the_one_it_names(string paint, byte green, int complaints)
    {
        int errors = 0;
        _runtime.Log.Written += entry => errors += entry.Kind == LogKind.Error ? 1 : 0;
        // Two dollar signs make only the doubled braces a placeholder, so GLSL's own single braces
        // stay as they are.
        var shader = Shader.Read($$"""
            // like Engine/UnlitColor
            #ifdef VERTEX
            void main() { vec3 world, normal; place(world, normal); gl_Position = _ViewProjection * vec4(world, 1.0); }
            #else
            uniform vec4 _Paint;
            uniform vec3 _Three;
            uniform vec2 _Two;
            uniform int _Whole;
            void main() { {{paint}} }
            #endif
            """, "Painted");
        Material material = Square("Engine/UnlitColor", Vector3.Zero, 2).SharedMaterial!;
        material.Shader = shader;
        material.SetColor("_Paint", new Color(1, 0, 0));
        // A Vector4 also feeds the smaller uniforms: vec3 takes its first three numbers and vec2
        // its first two. The lone 1 sits in the last component that each can hold, so a value cut
        // too short would show as a wrong colour.
        material.SetVector("_Three", Vector4.UnitZ);
        material.SetVector("_Two", Vector4.UnitY);
        material.SetFloat("_Whole", 2);

        Assert.True(material.HasProperty("_Paint"));
        Assert.Equal(new Color32(255, green, green, 255), Middle());
        // One more frame with the same shader: a failed compilation must be reported once and not
        // again with each frame.
        Middle();
        Assert.Equal(complaints, errors);
    }

    [Fact]
    public void A_clip_rectangle_of_material_or_renderer_cuts_particles()
    {
        MeshRenderer square = Square("Kaldrun/UIParticlesAlphaBlend", Vector3.Zero, 2);
        // The rectangle reads as left, bottom, right, top in world units. This one keeps x from -1
        // to 0, so pixel 16 (x = -0.5) is drawn and pixel 48 (x = 0.5) is cut.
        square.SharedMaterial!.SetVector("_Mask", new Vector4(-1, -1, 0, 1));
        Texture seen = Screenshot();
        Assert.Equal([255, 0], new[] { Red(seen, 16, 32), Red(seen, 48, 32) });

        // The renderer's own value goes before the material's: the upper half is now kept,
        // including (48, 48), which the material's rectangle would cut.
        square.SetVector("_Mask", new Vector4(-1, 0, 1, 1));
        seen = Screenshot();
        Assert.Equal([255, 255, 0], new[] { Red(seen, 16, 48), Red(seen, 48, 48), Red(seen, 16, 16) });

        // With the renderer's value gone the material's left half counts again, and (16, 16) lies
        // in it.
        square.ClearValues();
        Assert.Equal(255, Red(Screenshot(), 16, 16));
    }

    [Fact]
    public void Figures_throw_their_shape_on_ground_that_takes_shadows_while_the_keyword_is_on()
    {
        MeshRenderer ground = Square("Kaldrun/ShadowDiffuse", Vector3.Zero, 2);
        MeshRenderer figure = Square("Kaldrun/Character", new Vector3(0.5f, 0, 0), 1);
        // The main camera sees only layer 0 and the shadow camera only layer 9, so the figure
        // itself never gets into the picture and a darker pixel can only be its shadow.
        figure.SceneObject.Layer = 9;
        _camera.LayerMask = 1;
        // Order -2 lets this camera fill its texture before the main camera draws the ground that
        // reads it.
        var shadow = new SceneObject("shadow").AddComponent<Camera>();
        (shadow.Orthographic, shadow.OrthographicSize, shadow.Near, shadow.Order, shadow.LayerMask) = (true, 1, -10, -2, 1 << 9);
        (shadow.Clear, shadow.ClearColor, shadow.Target) =
            (CameraClear.Color, Color.Clear, RenderTexture.Take(64, 64, 0, withAlpha: false));
        shadow.SetReplacement(Shader.Find("Kaldrun/CharacterShadowCast"));
        // Vectors are rows in System.Numerics, so the view matrix stands left of the projection.
        Shader.SetGlobalMatrix("shadow_projector", shadow.WorldToCamera * shadow.Projection);
        ground.SharedMaterial!.SetTexture("_Shadow", shadow.Target);
        ground.SharedMaterial.SetFloat("_ShadowStrength", 0.5f);

        Texture lit = Screenshot();
        Assert.Equal(Red(lit, 16, 32), Red(lit, 48, 32));

        Shader.EnableKeyword("SHADOW_ON");
        Texture shaded = Screenshot();
        Assert.Equal(Red(lit, 16, 32), Red(shaded, 16, 32));
        // The figure covers x from 0 to 1, so pixel 48 is in shadow and pixel 16 is not. A
        // strength of 0.5 halves the light; the tolerance of 1 allows for rounding.
        Assert.Equal(Red(lit, 48, 32) / 2f, Red(shaded, 48, 32), 1f);
    }

    [Fact]
    public void A_light_that_is_out_gives_its_place_to_the_next_that_shines()
    {
        Square("Engine/Diffuse", Vector3.Zero, 2);
        // Without ambient light the colour comes from the lights alone.
        foreach (string channel in (string[])["envSHR", "envSHG", "envSHB"])
            Shader.SetGlobalMatrix(channel, default);
        Light world = new SceneObject("world").AddComponent<Light>(), room = new SceneObject("room").AddComponent<Light>();
        (world.Color, room.Color) = (new Color(1, 0, 0), new Color(0, 1, 0));
        // Pure red, not yellow: only one of the two lights reaches the square. An empty layer mask
        // then puts that light out, and the other takes over.
        Assert.Equal(new Color32(255, 0, 0, 255), Middle());
        world.LayerMask = 0;
        Assert.Equal(new Color32(0, 255, 0, 255), Middle());
        room.LayerMask = 0;
        Assert.Equal(new Color32(0, 0, 0, 255), Middle());
    }

    [Fact]
    public void A_smaller_world_fills_the_window_and_effects_change_it()
    {
        Square("Engine/UnlitColor", new Vector3(0.5f, 0, 0), 1).SharedMaterial!.Color = new Color(0, 1, 0);
        _runtime.Drawing.SetRenderSize(16);
        _runtime.Drawing.AntiAliasing = 4;
        _camera.Effects.Add(new ScreenEffect(new Material(Shader.Find("Engine/ScreenGray")!)));

        Texture seen = Screenshot();

        // The square is pure green, so the red of 150 can only come from the grey effect. Pixel 8
        // lies left of the square and stays black.
        Assert.Equal([0, 150], new[] { Red(seen, 8, 32), Red(seen, 48, 32) });
        // The game goes on seeing the window's size, not the smaller one that is drawn.
        Assert.Equal(64, _runtime.ScreenWidth);
    }

    [Fact]
    public void A_window_of_another_size_is_filled_without_stretching()
    {
        Square("Engine/UnlitColor", Vector3.Zero, 1).SharedMaterial!.Color = new Color(1, 0, 0);
        _runtime.Window!.SetSize(160, 80);
        // The new size arrives from the window system some time after the request, so the picture
        // must wait for it.
        Waiting.Until(() => _runtime.ScreenWidth == 160);

        Texture seen = Screenshot();

        Assert.Equal((160, 80), (seen.Width, seen.Height));
        // The 80 pixels of height show two units, so the unit square is 40 pixels wide and high:
        // 60 to 100 across, 20 to 60 up. Samples lie two or three pixels on either side of each
        // edge.
        Assert.Equal([0, 255, 255, 0], new[] { Red(seen, 57, 40), Red(seen, 62, 40), Red(seen, 97, 40), Red(seen, 102, 40) });
        Assert.Equal([0, 255, 255, 0], new[] { Red(seen, 80, 17), Red(seen, 80, 22), Red(seen, 80, 57), Red(seen, 80, 62) });
    }

    [Fact]
    public void A_screenshot_is_cut_to_the_screen()
    {
        _runtime.Frame();
        // From x = 40 only 64 - 40 = 24 columns remain, and of the rows -10 to 20 only 0 to 20. A
        // rectangle wholly outside gives null.
        Texture cut = _runtime.Drawing.Screenshot(40, -10, 500, 30)!;
        Assert.Equal((24, 20), (cut.Width, cut.Height));
        Assert.Null(_runtime.Drawing.Screenshot(70, 0, 10, 10));
    }

    [Fact]
    public void Textures_that_were_destroyed_or_dropped_give_their_memory_back()
    {
        MeshRenderer square = Square("Engine/UnlitTexture", Vector3.Zero, 1);
        _runtime.Frame();
        // Taken after a frame has drawn the square, so that what the scene itself needs is part of
        // the baseline.
        long before = _runtime.Drawing.Counters.TextureBytes;
        for (int i = 0; i < 20; i++)
            DrawWithNewTexture(square, destroyIt: i % 2 == 0);
        Assert.True(_runtime.Drawing.Counters.TextureBytes > before);

        // Half of the textures were only dropped, so their memory can come back only once the
        // collector has found them. The frames after that let the renderer release it.
        GC.Collect();
        GC.WaitForPendingFinalizers();
        _runtime.Frame();
        _runtime.Frame();
        Assert.Equal(before, _runtime.Drawing.Counters.TextureBytes);
    }

    /// <summary>
    /// Inlined, the local texture could stay reachable from the test's own stack frame, and the
    /// collector would not free it.
    /// </summary>
    [System.Runtime.CompilerServices.MethodImpl(System.Runtime.CompilerServices.MethodImplOptions.NoInlining)]
    private void DrawWithNewTexture(MeshRenderer square, bool destroyIt)
    {
        var texture = new Texture(64, 64, new Color32[64 * 64]);
        square.SharedMaterial!.MainTexture = texture;
        _runtime.Frame();
        square.SharedMaterial.MainTexture = null;
        if (destroyIt)
            EngineObject.DestroyNow(texture, assetsToo: true);
    }

    [Fact]
    public void Skinned_meshes_look_like_things_of_the_same_shape()
    {
        // Thousands of triangles smaller than a pixel, which partly hide each other.
        Mesh ball = Ball(50);
        (_camera.Orthographic, _camera.Near, _camera.ClearColor) = (false, 0.1f, new Color(0, 0, 1));
        var cloth = new Material(Shader.Find("Engine/Diffuse")!);
        var figures = new List<SkinnedRenderer>();
        for (int i = 0; i < 6; i++)
        {
            // The only bone is the figure's own transform, with an identity bind pose and full
            // weight, so skinning must put each vertex just where a rigid mesh has it.
            var figure = new SceneObject("figure").AddComponent<SkinnedRenderer>();
            (figure.Mesh, figure.SharedMaterial, figure.Bones) = (ball, cloth, [figure.Transform]);
            figure.Transform.Position = new Vector3((i * 0.5f) - 1.2f, i % 2 * 0.6f, 4 + (i * 0.4f));
            figures.Add(figure);
        }

        Texture skinned = Screenshot();
        foreach (SkinnedRenderer figure in figures)
        {
            var thing = figure.SceneObject.AddComponent<MeshRenderer>();
            (thing.Mesh, thing.SharedMaterial, figure.Enabled) = (ball, cloth, false);
        }

        Texture rigid = Screenshot();
        int different = 0, covered = 0;
        for (int i = 0; i < 64 * 64; i++)
        {
            Color32 a = skinned.GetPixel(i % 64, i / 64), b = rigid.GetPixel(i % 64, i / 64);
            // The background is pure blue, so any red marks a ball. The range checked below keeps
            // two empty pictures from passing as equal.
            covered += b.R > 0 ? 1 : 0;
            different += Math.Abs(a.R - b.R) + Math.Abs(a.G - b.G) + Math.Abs(a.B - b.B) > 24 ? 1 : 0;
        }

        Assert.InRange(covered, 500, 3500);
        Assert.InRange(different, 0, 4);
    }

    /// <summary>
    /// Builds a sphere of radius 0.5 from (parts + 1)² vertices and 2 × parts² triangles: 2601 and
    /// 5000 for 50 parts. The last column repeats the positions of the first to close the seam.
    /// </summary>
    private static Mesh Ball(int parts)
    {
        var positions = new List<Vector3>();
        var indices = new List<int>();
        for (int i = 0; i <= parts; i++)
        {
            for (int j = 0; j <= parts; j++)
            {
                (float up, float around) = (MathF.PI * i / parts, MathF.Tau * j / parts);
                positions.Add(new Vector3(MathF.Sin(up) * MathF.Cos(around), MathF.Cos(up), MathF.Sin(up) * MathF.Sin(around)) / 2);
                // Here a is the vertex just added and b the one below it in the next row. With 50
                // parts, i = 1 and j = 0 give 51 and 102. The last row and column only add
                // vertices, as they have no neighbours to join.
                int a = (i * (parts + 1)) + j, b = a + parts + 1;
                if (i < parts && j < parts)
                    indices.AddRange([a, a + 1, b, b, a + 1, b + 1]);
            }
        }

        return new Mesh
        {
            Positions = [.. positions],
            Normals = [.. positions.Select(Vector3.Normalize)],
            SubMeshes = [[.. indices]],
            BindPoses = [Matrix4x4.Identity],
            BoneWeights = [.. positions.Select(_ => new BoneWeight(0, 0, 0, 0, Vector4.UnitX))],
        };
    }

    [Fact]
    public void Drawing_a_steady_scene_makes_no_garbage()
    {
        new SceneObject("sky").AddComponent<Sky>().FogEnd = 100;
        (_camera.Clear, _runtime.Drawing.AntiAliasing) = (CameraClear.Sky, 4);
        for (int i = 0; i < 20; i++)
            Square(i % 2 == 0 ? "Kaldrun/Character" : "Engine/Transparent", new Vector3(i * 0.05f, 0, 0), 0.2f);
        var smoke = new SceneObject("smoke").AddComponent<ParticleSystem>();
        smoke.SharedMaterial = new Material(Shader.Find("Engine/ParticleAdd")!);
        var figure = new SceneObject("figure").AddComponent<SkinnedRenderer>();
        (figure.Mesh, figure.SharedMaterial, figure.Bones) =
            (Ball(20), new Material(Shader.Find("Kaldrun/Character")!), [figure.Transform]);
        // Lets caches, buffers and the number of particles settle first, since what they allocate
        // while growing is not what is measured.
        for (int i = 0; i < 200; i++)
            _runtime.Frame();

        // Counts this thread alone, so garbage made on other threads would go unnoticed.
        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < 100; i++)
            _runtime.Frame();
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    /// <summary>
    /// Each call makes its own mesh and material, so a test may change SharedMaterial without
    /// touching other squares. The corners run clockwise as the camera sees them, and the normals
    /// point back at it.
    /// </summary>
    private MeshRenderer Square(string shader, Vector3 center, float size)
    {
        var square = new SceneObject("square").AddComponent<MeshRenderer>();
        float half = size / 2;
        square.Mesh = new Mesh
        {
            Positions = [new(-half, -half, 0), new(-half, half, 0), new(half, half, 0), new(half, -half, 0)],
            Normals = [-Vector3.UnitZ, -Vector3.UnitZ, -Vector3.UnitZ, -Vector3.UnitZ],
            TextureCoordinates = [new(0, 0), new(0, 1), new(1, 1), new(1, 0)],
            SubMeshes = [[0, 1, 2, 0, 2, 3]],
        };
        square.Mesh.RecalculateBounds();
        square.SharedMaterial = new Material(Shader.Find(shader)!);
        square.Transform.Position = center;
        return square;
    }

    private Texture Screenshot()
    {
        Texture? seen = null;
        // The routine stops at its first yield and goes on at the end of the frame run below, when
        // the cameras have drawn. Only then is the picture read and handed over through the
        // captured variable.
        _camera.StartRoutine(Take());
        _runtime.Frame();
        return seen!;

        System.Collections.IEnumerator Take()
        {
            yield return WaitEndOfFrame.Instance;
            seen = _runtime.Drawing.Screenshot();
        }
    }

    /// <summary>
    /// Runs a frame with each call, so calling it twice also advances the game twice.
    /// </summary>
    private Color32 Middle() => Screenshot().GetPixel(32, 32);

    private static int Red(Texture image, int x, int y) => ((Color32)image.GetPixel(x, y)).R;
}
