/*
 * Renders small scenes and reads single pixels to check characters, weather, fog, baked light,
 * particles, lines and canvases. Character, MakeCanvas and AddImage build the subjects, Row makes
 * textures of a few pure colours, and Channels reduces a lit pixel to which colours are present. A
 * test sets its scene up, takes a picture through Middle or Screenshot, and often changes one
 * thing and takes another. At 64 pixels for two world units, most expected positions can be worked
 * out by hand.
 */
using System.Numerics;

namespace Engine.Tests.Drawing;

/// <summary>Characters, fog, baked light and canvases.</summary>
public abstract partial class PixelTests
{
    private const string LocalShader = "KPX/Charactors/Char-BRDF-Local";

    private static readonly Color32 s_red = new(255, 0, 0, 255);
    private static readonly Color32 s_green = new(0, 255, 0, 255);
    private static readonly Color32 s_blue = new(0, 0, 255, 255);
    private static readonly Color32 s_black = new(0, 0, 0, 255);
    private static readonly Color32 s_white = new(255, 255, 255, 255);

    [Theory]
    [InlineData(LocalShader, "_MainTex")]
    [InlineData("Kaldrun/Character", "sam_diffuse")]
    public void A_character_keeps_its_texture_under_either_name(string shader, string name)
    {
        Character(shader).SharedMaterial!.SetTexture(name, Row(s_green));

        Assert.Equal((false, true, false), Channels(Middle()));
    }

    /// <summary>
    /// The character's silhouette is blue and the square before it red. Behind scenery the blue has
    /// to win; behind another character the red stays.
    /// </summary>
    [Theory]
    [InlineData("Engine/Diffuse", true)]
    [InlineData("Engine/Cutout", true)]
    [InlineData("Kaldrun/Character", false)]
    public void Only_scenery_calls_up_a_silhouette(string inFront, bool shows)
    {
        Character(LocalShader).SharedMaterial!.SetColor("_TransColor", new Color(0, 0, 1));
        Square(inFront, new Vector3(0, 0, -1), 1).SharedMaterial!.Color = new Color(1, 0, 0);

        Assert.Equal((!shows, false, shows), Channels(Middle()));
    }

    [Fact]
    public void Baking_or_measuring_a_character_does_not_freeze_its_pose_for_the_frame()
    {
        SkinnedRenderer character = Character("Engine/UnlitColor", size: 1);
        _camera.StartRoutine(BakeAndMove());
        Texture seen = Screenshot();

        // The square is one unit wide, or 32 pixels. At the origin it covers 16 to 48, and moved
        // by half a unit 32 to 64, so pixel 24 is lit only by the baked pose and 56 only by the
        // final one.
        Assert.Equal([0, 255], new[] { Red(seen, 24, 32), Red(seen, 56, 32) });

        System.Collections.IEnumerator BakeAndMove()
        {
            // The loop repeats baking and moving, so that whichever frame is captured has had a
            // bake at the old place before the move.
            while (true)
            {
                character.Transform.Position = Vector3.Zero;
                character.Bake(new Mesh());
                Assert.Equal(0, character.Bounds.Center.X);
                character.Transform.Position = new Vector3(0.5f, 0, 0);
                yield return null;
            }
        }
    }

    /// <summary>
    /// A negative scale turns the winding of the triangles round, and the culling must allow for
    /// that. A turn by 180 degrees shows the true back, which stays hidden unless the material is
    /// double-sided.
    /// </summary>
    [Theory]
    [InlineData(-1, 0, false, true)]
    [InlineData(1, 180, false, false)]
    [InlineData(1, 180, true, true)]
    public void A_character_shows_its_front_also_when_mirrored_and_its_back_only_when_double_sided(
        int scale, int yaw, bool doubleSided, bool shows)
    {
        SkinnedRenderer character = Character("Kaldrun/Character");
        (character.Transform.LocalScale, character.Transform.EulerAngles) = (new Vector3(scale, 1, 1), new Vector3(0, yaw, 0));
        if (doubleSided)
            character.SharedMaterial!.EnableKeyword(Material.DoubleSidedKeyword);

        Assert.Equal(shows, Middle() != s_black);
    }

    [Theory]
    [InlineData("Kaldrun/Character", Material.AlphaTestKeyword)]
    [InlineData("Kaldrun/CharacterTransparent", "")]
    public void Limbs_show_through_the_clear_pixels_of_hair(string shader, string keyword)
    {
        // The hair hangs in front, and the limb has the higher sorting order. If the clear pixels
        // of the hair left their depth behind, the limb would be missing from the right half.
        SkinnedRenderer hair = Character(shader), limb = Character(shader);
        hair.Transform.Position = new Vector3(0, 0, -1);
        hair.Mesh!.Colors = [s_red, s_red, s_red, s_red];
        // The left half is opaque and the right half fully clear. The red comes from the vertex
        // colours, so the left pixel also shows that their keyword works.
        hair.SharedMaterial!.MainTexture = Row(s_white, s_white with { A = 0 });
        hair.SharedMaterial.EnableKeyword(Material.VertexColorKeyword);
        hair.SharedMaterial.EnableKeyword(keyword);
        (limb.SharedMaterial!.Color, limb.SortingOrder) = (new Color(0, 1, 0), 1);

        Texture seen = Screenshot();

        Assert.Equal(
            [(true, false, false), (false, true, false)], new[] { Channels(seen.GetPixel(16, 32)), Channels(seen.GetPixel(48, 32)) });
    }

    [Fact]
    public void Rain_darkens_a_character_without_a_gloss_map_and_emission_lights_one_up()
    {
        Material cloth = Character("Kaldrun/Character").SharedMaterial!;
        _camera.Transform.Position = new Vector3(0, 0, -9);
        cloth.Color = new Color(0.5f, 0, 0);
        // Measured before rain and emission are switched on, as it is the yardstick for both
        // bounds below.
        int dry = Middle().R;
        Shader.EnableKeyword("RAIN_ENABLE");
        Shader.SetGlobalVector("weather_intensity", Vector4.One);
        cloth.SetColor("_EmissionColor", new Color(0, 1, 0));

        // Rain has to take away at least 15 steps but no more than half. The cloth has no green of
        // its own, so the full green can only be emission.
        Assert.InRange(Middle().R, dry / 2, dry - 15);
        Assert.Equal(255, Middle().G);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Rain_wets_only_the_scenery_whose_material_asks_for_it(bool asks)
    {
        Material paint = Square("Kaldrun/Diffuse", Vector3.Zero, 2).SharedMaterial!;
        paint.Color = new Color(0.4f, 0.4f, 0.4f);
        if (asks)
            paint.EnableKeyword(Material.WetKeyword);
        Color32 dry = Middle();
        // Rain is switched on for both cases, so only the material's own keyword can make the
        // difference.
        Shader.EnableKeyword("RAIN_ENABLE");
        Shader.SetGlobalVector("weather_intensity", Vector4.UnitX);
        Shader.SetGlobalFloat("SmoothnessRate", 0);

        Assert.Equal(asks, Middle().R < dry.R);
    }

    /// <summary>
    /// Red is 0.6 to begin with. Threshold 0.2 leaves an excess of 0.4, and a fifth of it gives
    /// 0.68, or 173 of 255; the whole of it gives 1, or 255. A threshold of 0.7 lies above the
    /// colour, which stays at 153. The screen has one even colour, so no spreading of the glow
    /// alters the sums.
    /// </summary>
    [Theory]
    [InlineData(0.2f, 0.2f, 173)]
    [InlineData(0.2f, 1f, 255)]
    [InlineData(0.7f, 1f, 153)]
    public void Bloom_adds_a_share_of_what_exceeds_its_threshold(float threshold, float intensity, int red)
    {
        var bloom = new Material(Shader.Find("Engine/ScreenBloom")!);
        bloom.SetFloat("_Threshold", threshold);
        bloom.SetFloat("_Intensity", intensity);
        _camera.ClearColor = new Color(0.6f, 0, 0);
        _camera.Effects.Add(new ScreenEffect(bloom));

        Assert.InRange(Middle().R, red - 1, red + 1);
    }

    [Fact]
    public void A_particle_shader_leaves_the_texture_of_a_character_in_place()
    {
        SkinnedRenderer character = Character("Engine/ParticleBlend");
        character.SharedMaterial!.MainTexture = Row(s_red, s_green);
        // The highlight is set on the renderer, and must neither tint nor shift the texture under
        // a shader for particles.
        character.SetFloat("_HighLight", 0.5f);

        Texture seen = Screenshot();

        Assert.Equal([s_red, s_green], new Color32[] { seen.GetPixel(16, 32), seen.GetPixel(48, 32) });
    }

    /// <summary>
    /// The square lies beyond the end of the fog. Added light must fade to nothing there, while
    /// blended smoke takes on the blue of the horizon.
    /// </summary>
    [Theory]
    [InlineData("Engine/ParticleAdd", false, 0, 0)]
    [InlineData("Engine/ParticleBlend", false, 0, 255)]
    [InlineData("Engine/ParticleBlend", true, 255, 0)]
    public void Fog_fades_light_covers_smoke_and_spares_the_UI(string shader, bool onCanvas, byte red, byte blue)
    {
        Sky sky = new SceneObject("sky").AddComponent<Sky>();
        (sky.FogStart, sky.FogEnd, sky.Horizon, sky.SunGlow) = (1, 5, new Color(0, 0, 1), Color.Clear);
        Square(shader, new Vector3(0, 0, 9), 2).SharedMaterial!.Color = new Color(1, 0, 0);
        // The square is not placed under the canvas. That the camera serves a canvas is enough to
        // keep fog off what it draws.
        if (onCanvas)
            MakeCanvas();

        Assert.Equal(new Color32(red, 0, blue, 255), Middle());
    }

    [Theory]
    [InlineData("Engine/Diffuse")]
    [InlineData("Kaldrun/Terrain2")]
    public void Index_and_offset_choose_the_baked_light(string shader)
    {
        new SceneObject("baked").AddComponent<LightMaps>().Textures = [Row(s_blue), Row(s_red, s_green)];
        MeshRenderer wall = Square(shader, Vector3.Zero, 2);
        wall.Mesh!.LightMapCoordinates = wall.Mesh.TextureCoordinates;
        Color32 Lit(int index, float offset)
        {
            (wall.LightMapIndex, wall.LightMapScaleOffset) = (index, new Vector4(0.5f, 1, offset, 0));
            return Middle();
        }

        // The scale of 0.5 maps the middle of the wall to 0.25, which is the red pixel; an offset
        // of 0.5 moves it to 0.75, the green one.
        Assert.Equal([s_blue, s_red, s_green], new[] { Lit(0, 0), Lit(1, 0), Lit(1, 0.5f) });
        // Index 2 is past the last map, so the wall must fall back to ordinary light, with all
        // three channels lit, and not turn black or fail.
        Assert.Equal((true, true, true), Channels(Lit(2, 0)));
    }

    [Theory]
    [InlineData(ParticleFacing.Camera, 0.5f, false, true)]
    [InlineData(ParticleFacing.Velocity, 0.5f, true, false)]
    [InlineData(ParticleFacing.Flat, 0.5f, true, false)]
    [InlineData(ParticleFacing.Camera, 0, false, false)]
    public void A_long_particle_points_as_its_facing_says_and_shows_through_a_wall_only_when_drawn_nearer(
        ParticleFacing facing, float depthOffset, bool isWide, bool isTall)
    {
        // The wall stands a quarter unit before the spark. An offset of 0.5 brings the spark in
        // front of it, and 0 leaves it hidden. The wall has no red, so red in the picture is the
        // spark.
        Square("Engine/UnlitColor", new Vector3(0, 0, -0.25f), 2).SharedMaterial!.Color = new Color(0, 0, 1);
        var spark = new SceneObject("spark").AddComponent<ParticleSystem>();
        // Points the source to the right, with its upper side towards the camera. Particles
        // stretched along their path or lying flat then look wide, while those facing the camera
        // stand tall.
        spark.Transform.Rotation = Quaternion.LookRotation(Vector3.UnitX, -Vector3.UnitZ);
        spark.SharedMaterial = new Material(Shader.Find("Engine/ParticleAdd")!);
        (spark.Source, spark.SourceSize, spark.Rate, spark.Bursts) = (ParticleSource.Box, Vector3.Zero, 0, [new Vector2(0, 1)]);
        (spark.Facing, spark.Stretch, spark.DepthOffset) = (facing, 8, depthOffset);
        _runtime.Frame();

        Texture seen = Screenshot();

        Assert.Equal((isWide, isTall), (Red(seen, 48, 32) > 0, Red(seen, 32, 48) > 0));
    }

    [Fact]
    public void A_zigzag_line_keeps_its_width()
    {
        var line = new SceneObject("lightning").AddComponent<LineRenderer>();
        // The points run from (-0.6, -0.9) to (-0.3, 0.9) and so on, giving four steep strokes
        // that all cross the middle row. The width of 0.125 is 4 pixels, and sharp corners must
        // not thin it.
        line.Points = [.. Enumerable.Range(0, 5).Select(i => new Vector3((i - 2) * 0.3f, i % 2 == 0 ? -0.9f : 0.9f, 0))];
        (line.StartWidth, line.EndWidth, line.SharedMaterial) = (0.125f, 0.125f, new Material(Shader.Find("Engine/ParticleBlend")!));

        Texture seen = Screenshot();

        // Four strokes of four pixels.
        Assert.InRange(Enumerable.Range(0, 64).Count(x => Red(seen, x, 32) > 0), 15, 18);
    }

    [Fact]
    public void A_render_texture_is_empty_until_it_is_drawn_and_the_rest_of_the_UI_shows()
    {
        // Leaves a red texture of the same size to be handed out again, so that old contents would
        // show up in the first image.
        RenderTexture used = RenderTexture.Take(8, 8);
        used.CopyFrom(Row(s_red));
        RenderTexture.GiveBack(used);
        Canvas canvas = MakeCanvas();
        AddImage(canvas, -400, 500).Texture = RenderTexture.Take(8, 8);
        // A texture with several samples per pixel has to read as empty too, and must not stop the
        // green image after it from being drawn.
        AddImage(canvas, 0, 200).Texture = RenderTexture.Take(16, 16, samples: 4);
        AddImage(canvas, 400, 500).Color = new Color(0, 1, 0);

        Texture seen = Screenshot();

        Assert.Equal([s_black, s_black, s_green], new Color32[] { seen.GetPixel(12, 32), seen.GetPixel(32, 32), seen.GetPixel(52, 32) });
    }

    [Fact]
    public void An_icon_has_no_rim_from_its_other_edge_and_a_tiled_image_still_repeats()
    {
        RawImage icon = AddImage(MakeCanvas(), 0, Canvas.ReferenceWidth);
        icon.Texture = Row(s_red, s_green);
        icon.Texture.Filter = TextureFilter.Linear;
        // The icon fills the width of the screen. With smooth filtering, a texture that wraps
        // round would mix green from the right edge into this first pixel.
        Assert.Equal(s_red, (Color32)Screenshot().GetPixel(0, 32));

        icon.TextureRect = new Rect(0, 0, 2, 1);
        // Two repeats put pixel 40 at about 1.27, which wraps to 0.27, near the centre of the red
        // pixel. Without repeating it would be green.
        Assert.InRange(Red(Screenshot(), 40, 32), 230, 255);
    }

    [Fact]
    public void A_canvas_goes_to_the_GPU_only_when_it_changed_and_warming_up_does_not_blank_it()
    {
        RawImage image = AddImage(MakeCanvas(), 0, 200);
        _runtime.Frame();
        Shader.WarmUpAll();
        Assert.Equal(s_white, Middle());
        // The first frame has already uploaded the canvas, so the picture just taken must make do
        // with that copy, even after the warm-up.
        Assert.Equal(0, _runtime.Drawing.Counters.Uploads);

        // Moves the image clear of the middle, which shows that a real change still reaches the
        // screen.
        image.Transform.AnchoredPosition = new Vector2(400, 0);
        Texture seen = Screenshot();
        Assert.Equal([0, 255], new[] { Red(seen, 32, 32), Red(seen, 52, 32) });
    }

    [Theory]
    [InlineData(1f)]
    [InlineData(0.5f)]
    public void An_outline_from_the_atlas_looks_like_four_copies_at_two_fifths_of_the_triangles(float alpha)
    {
        _camera.ClearColor = new Color(0, 0, 1);
        Text text = new SceneObject("name").AddComponent<Text>();
        text.Transform.SetParent(MakeCanvas().Transform, keepWorldPlacement: false);
        (text.Value, text.FontSize, text.Transform.SizeDelta) = ("R g", 500, new Vector2(1200));
        (Texture Seen, int Triangles) With(Outline outline)
        {
            (outline.EffectColor, outline.EffectDistance) = (new Color(0, 1, 0, alpha), new Vector2(42, -21));
            Texture seen = Screenshot();
            // Switched off so that the next outline does not add to this one. The counter still
            // belongs to the screenshot, as no frame runs in between.
            outline.Enabled = false;
            return (seen, _runtime.Drawing.Counters.Triangles);
        }

        (Texture Seen, int Triangles) copies = With(text.SceneObject.AddComponent<FourCopies>()),
            atlas = With(text.SceneObject.AddComponent<Outline>());

        // Two visible letters need 4 triangles. Four copies and the text make 5 x 4 = 20; one
        // outline layer and the text make 2 x 4 = 8.
        Assert.Equal((20, 8), (copies.Triangles, atlas.Triangles));
        // Guards against a comparison of two pictures without any outline. Green without red is
        // outline, as the background is blue.
        Assert.Contains(atlas.Seen.Pixels(), pixel => pixel is { R: 0, G: > 100 });
        Assert.All(copies.Seen.Pixels().Zip(atlas.Seen.Pixels()), pair => Assert.InRange(pair.First.G - pair.Second.G, -4, 4));
    }

    [Fact]
    public void More_samples_than_the_driver_has_still_draw_the_world()
    {
        Square("Engine/UnlitColor", Vector3.Zero, 2);
        // Far more than a driver offers, so the count has to be brought down to one that works.
        _runtime.Drawing.AntiAliasing = 4096;

        Assert.Equal(s_white, Middle());
    }

    /// <summary>
    /// Point filtering keeps neighbouring colours from mixing, so a pixel read away from the seams
    /// has exactly one of them.
    /// </summary>
    private static Texture Row(params Color32[] pixels) => new(pixels.Length, 1, pixels) { Filter = TextureFilter.Point };

    /// <summary>
    /// Lighting changes the strength of a colour, so a channel counts as present above 30: (200,
    /// 10, 40) gives red and blue.
    /// </summary>
    private static (bool Red, bool Green, bool Blue) Channels(Color32 color) => (color.R > 30, color.G > 30, color.B > 30);

    private static RawImage AddImage(Canvas canvas, float x, float size)
    {
        RawImage image = new SceneObject("image").AddComponent<RawImage>();
        // Local values are kept, so that position and size are measured in the units of the
        // canvas.
        image.Transform.SetParent(canvas.Transform, keepWorldPlacement: false);
        (image.Transform.AnchoredPosition, image.Transform.SizeDelta) = (new Vector2(x, 0), new Vector2(size));
        return image;
    }

    private Canvas MakeCanvas()
    {
        Canvas canvas = new SceneObject("canvas").AddComponent<Canvas>();
        canvas.WorldCamera = _camera;
        return canvas;
    }

    /// <summary>A square on one bone.</summary>
    private SkinnedRenderer Character(string shader, float size = 2)
    {
        MeshRenderer square = Square(shader, Vector3.Zero, size);
        Mesh mesh = square.Mesh!;
        (mesh.BindPoses, mesh.BoneWeights) =
            ([Matrix4x4.Identity], [.. mesh.Positions.Select(_ => new BoneWeight(0, 0, 0, 0, Vector4.UnitX))]);
        // The bone is the object's own transform with an identity bind pose, so moving the object
        // moves the picture as it would a plain square. The MeshRenderer is disabled because both
        // would otherwise draw in the same place.
        SkinnedRenderer character = square.SceneObject.AddComponent<SkinnedRenderer>();
        (character.Mesh, character.SharedMaterial, character.Bones, square.Enabled) =
            (mesh, square.SharedMaterial, [square.Transform], false);
        return character;
    }

    /// <summary>
    /// Adds nothing to Outline, yet is expected to draw four copies: the cheaper route through the
    /// atlas is meant for Outline itself and not for types derived from it.
    /// </summary>
    private sealed class FourCopies : Outline;
}
