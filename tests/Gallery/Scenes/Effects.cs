/*
 * Sets up a night scene of particles, trails, lines and special shaders, and animates the parts
 * that need code. Build places the camera, light and sky and then calls one method for each group
 * of objects. Spell and Lightning leave their object in a field, which Step moves or reshapes
 * before each frame, so Build has to run first. The textures are painted through Painter, and the
 * remaining groups are left alone once built.
 */
using System.Numerics;
using Engine;

namespace Corelay.Gallery.Scenes;

/// <summary>
/// A night courtyard: fire, sparks, a spell with its trail, lightning between two posts, a flag in the wind, rain on the ground.
/// </summary>
internal sealed class Effects : IGalleryScene
{
    /// <summary>
    /// The fixed seed gives the same sequence of shakes on each run, counted by steps.
    /// </summary>
    private readonly Random _random = new(4);
    private Transform _spell = null!;
    private LineRenderer _lightning = null!;
    private Camera _eye = null!;

    public void Build(Camera camera)
    {
        _eye = camera;
        camera.FieldOfView = 45;
        camera.Transform.Position = new Vector3(0, 2.6f, -9);
        camera.Transform.LookAt(new Vector3(0, 1.4f, 0));
        var moon = new SceneObject("Moon").AddComponent<Light>();
        (moon.Transform.Forward, moon.Color, moon.Strength) = (new Vector3(-0.4f, -0.7f, 0.5f), Color.FromRgb(0x9FB6DA), 0.55f);
        var sky = new SceneObject("Sky").AddComponent<Sky>();
        (sky.Top, sky.Horizon, sky.SunGlow, sky.FogStart, sky.FogEnd) =
            (Color.FromRgb(0x0D152A), Color.FromRgb(0x34486E), Color.FromRgb(0x6C84AC), 8, 60);
        Ground();
        Fire(new Vector3(-2.6f, 0, 0));
        Spell();
        Lightning();
        Flag();
        Runes();
    }

    public void Step(float time)
    {
        (float sin, float cos) = MathF.SinCos(time * 3);
        // A circle of radius 1.1 around the middle, one turn in about 2.1 seconds, at a height
        // between 0.8 and 1.8. The height swings at another rate than the turn, so successive
        // rounds differ.
        _spell.Position = new Vector3(cos * 1.1f, 1.3f + (0.5f * MathF.Sin(time * 4.3f)), sin * 1.1f);
        // These x values repeat those of the posts in Lightning, and 1.9 is the height of the
        // posts; change them together.
        Vector3 from = new(2.2f, 1.9f, 0), to = new(4.2f, 1.9f, 0);
        for (int i = 0; i <= 12; i++)
        {
            // The two end points stay fixed at the posts. The others move by at most 0.22 on each
            // axis: a random part of up to 0.5, times 0.22, times 2.
            float free = i is 0 or 12 ? 0 : 0.22f;
            var shake =
                new Vector3((float)_random.NextDouble() - 0.5f, (float)_random.NextDouble() - 0.5f, (float)_random.NextDouble() - 0.5f);
            _lightning.SetPoint(i, Vector3.Lerp(from, to, i / 12f) + (shake * free * 2));
        }

        // The last second shows the blur of a heavy blow.
        if (time > 4 && _eye.Effects.Count == 0)
        {
            // The test for an empty effect list lets this run once, not on each frame. A picture
            // taken at the default of 3 seconds comes before it, so --seconds has to be above 4 to
            // show the blur.
            var blur = new Material(Shader.Find("Engine/ScreenRadialBlur")!);
            blur.SetVector("_Center", new Vector4(0.5f, 0.5f, 0, 0));
            blur.SetFloat("_BlurWidth", 0.5f);
            blur.SetFloat("_BlurStrength", 3);
            _eye.Effects.Add(new ScreenEffect(blur));
        }
    }

    private static void Ground()
    {
        var ground = new SceneObject("Ground").AddComponent<MeshRenderer>();
        ground.Mesh = Shapes.Ground(80, 40, (_, _) => 0);
        var material = new Material(Shader.Find("Kaldrun/PBRTerrain")!);
        // Red is 1 everywhere and the other channels are 0, to go with _Splat0, the only layer
        // that gets a texture here.
        material.SetTexture("_Control", Painter.Paint("shares", 4, (_, _) => new Color(1, 0, 0, 0)));
        material.SetTexture("_Splat0", Painter.Cobbles());
        ground.SharedMaterial = material;
        // The keyword and the two weather values are set on Shader itself and not on this
        // material, so their reach isn't limited to the ground.
        Shader.EnableKeyword("RAIN_ENABLE");
        Shader.SetGlobalVector("weather_intensity", new Vector4(0.74f, 0.8f, 0, 0));
        Shader.SetGlobalTexture("_WeatherCtrlTex0", Painter.Paint("ripples", 128, (u, v) =>
        {
            // Taking the remainder of u * 4 and v * 4 gives a grid of 4 by 4 ring patterns. The
            // noise shifts the phase by up to 9 radians, which bends the rings, and its repeat of
            // 4 keeps the outer edges matching.
            float wave = MathF.Sin(
                (Vector2.Distance(new Vector2(u * 4 % 1, v * 4 % 1), new Vector2(0.5f)) * 40) - (Painter.Noise(u * 4, v * 4, 4, 4) * 9));
            // Red and green swing in opposite directions: a wave of 1 gives 0.8 and 0.2, a wave of
            // -1 the reverse.
            return new Color(0.5f + (0.3f * wave), 0.5f - (0.3f * wave), 0);
        }));

        // At a rate of 500 and a life of 0.9 seconds about 450 drops exist at once, well under the
        // limit of 900. A speed of 6 to 7 carries a drop 5.4 to 6.3 units in that life, which
        // matches the starting height of 6; change speed, life and height together.
        var rain = new SceneObject("Rain").AddComponent<ParticleSystem>();
        rain.SharedMaterial =
            new Material(Shader.Find("Engine/ParticleBlend")!) { MainTexture = Painter.Glow(), Color = new Color(0.8f, 0.88f, 1, 0.35f) };
        (rain.Source, rain.SourceSize, rain.Rate, rain.MaxCount) = (ParticleSource.Box, new Vector3(14, 10, 0.1f), 500, 900);
        (rain.Speed, rain.Life, rain.Size) = (new Vector2(6, 7), new Vector2(0.9f, 0.9f), new Vector2(0.03f, 0.05f));
        rain.Transform.Position = new Vector3(0, 6, 0);
        // The turn lays the box flat, so that its thin side of 0.1 is vertical and the drops start
        // from a level sheet.
        rain.Transform.EulerAngles = new Vector3(90, 0, 0);
    }

    private static void Fire(Vector3 place)
    {
        var logs = new SceneObject("Logs").AddComponent<MeshRenderer>();
        (logs.Mesh, logs.SharedMaterial) =
            (Shapes.Box(new Vector3(0.9f, 0.2f, 0.3f)), new Material(Shader.Find("Engine/Diffuse")!) { MainTexture = Painter.Planks() });
        logs.Transform.Position = place + new Vector3(0, 0.1f, 0);
        // One material serves flames, sparks and shine, so a change to it shows in all three.
        var glow = new Material(Shader.Find("Engine/ParticleAdd")!) { MainTexture = Painter.Glow() };

        ParticleSystem fire = System(place, glow, 45, new Vector2(0.7f, 1.1f), new Vector2(0.8f, 1.5f), new Vector2(0.5f, 0.8f));
        // Alpha is 0 at the first and last colour, so flames fade in and out instead of popping.
        fire.ColorOverLife = [new(1, 0.75f, 0.3f, 0), new(1, 0.6f, 0.2f, 0.6f), new(0.9f, 0.25f, 0.08f, 0.4f), new(0.5f, 0.1f, 0.05f, 0)];
        fire.SizeOverLife = [0.6f, 1, 0.3f];
        ParticleSystem sparks = System(place, glow, 14, new Vector2(1.2f, 2.2f), new Vector2(1.5f, 2.6f), new Vector2(0.04f, 0.07f));
        (sparks.StartColor, sparks.Gravity) = (new Color(1, 0.7f, 0.3f), 0.3f);
        // Few, large and without speed: about four overlap at any time, and their slow fading
        // makes a wavering light around the fire.
        ParticleSystem shine = System(place + new Vector3(0, 0.5f, 0), glow, 4, new Vector2(0.8f, 1), Vector2.Zero, new Vector2(3.4f, 4));
        shine.ColorOverLife = [new(1, 0.5f, 0.15f, 0), new(1, 0.5f, 0.15f, 0.12f), new(1, 0.5f, 0.15f, 0)];
    }

    /// <summary>
    /// Holds what the three parts of the fire share: a narrow cone, turned by -90 degrees, the
    /// opposite way to the rain, so that it points up. The vectors for life, speed and size are
    /// ranges from lowest to highest; callers set colours and gravity on the result.
    /// </summary>
    private static ParticleSystem System(Vector3 place, Material material, float rate, Vector2 life, Vector2 speed, Vector2 size)
    {
        var system = new SceneObject("particles").AddComponent<ParticleSystem>();
        (system.SharedMaterial, system.Rate, system.Life, system.Speed, system.Size) = (material, rate, life, speed, size);
        (system.Source, system.SourceSize, system.SourceAngle) = (ParticleSource.Cone, new Vector3(0.22f), 10);
        (system.Transform.Position, system.Transform.EulerAngles) = (place, new Vector3(-90, 0, 0));
        return system;
    }

    private void Spell()
    {
        _spell = new SceneObject("Spell").Transform;
        var trail = _spell.SceneObject.AddComponent<TrailRenderer>();
        trail.SharedMaterial = new Material(Shader.Find("Engine/ParticleAdd")!) { MainTexture = Soft() };
        (trail.LifeTime, trail.StartWidth, trail.StartColor, trail.EndColor) =
            (0.8f, 0.4f, new Color(0.35f, 0.75f, 1, 0.9f), new Color(0.2f, 0.3f, 1, 0));
        // The core hangs on _spell, so Step carries its source along. LocalSpace is off so that
        // particles already released stay behind in the world.
        var core = new SceneObject("Core").AddComponent<ParticleSystem>();
        core.Transform.SetParent(_spell, false);
        core.SharedMaterial = new Material(Shader.Find("Engine/ParticleAdd")!) { MainTexture = Painter.Glow() };
        (core.Rate, core.Life, core.Speed, core.Size, core.LocalSpace) =
            (50, new Vector2(0.3f, 0.6f), new Vector2(0.1f, 0.5f), new Vector2(0.15f, 0.35f), false);
        core.ColorOverLife = [new(0.7f, 0.9f, 1), new(0.2f, 0.5f, 1, 0)];
    }

    /// <summary>Bright in the middle, soft at both long edges.</summary>
    private static Texture Soft() => Painter.Paint("soft", 32, (_, v) => new Color(1, 1, 1, MathF.Pow(1 - MathF.Abs((v * 2) - 1), 1.5f)));

    private void Lightning()
    {
        var wood = new Material(Shader.Find("Engine/Diffuse")!) { MainTexture = Painter.Planks() };
        // The same x values as the ends of the bolt in Step.
        foreach (float x in new[] { 2.2f, 4.2f })
        {
            var post = new SceneObject("Post").AddComponent<MeshRenderer>();
            (post.Mesh, post.SharedMaterial, post.Transform.Position) =
                (Shapes.Box(new Vector3(0.16f, 1.9f, 0.16f)), wood, new Vector3(x, 0.95f, 0));
        }

        // Only the look is set here; Step places the 13 points before the first frame is drawn.
        _lightning = new SceneObject("Lightning").AddComponent<LineRenderer>();
        _lightning.SharedMaterial = new Material(Shader.Find("Engine/ParticleAdd")!) { MainTexture = Soft() };
        (_lightning.StartWidth, _lightning.EndWidth, _lightning.StartColor, _lightning.EndColor) =
            (0.13f, 0.13f, new Color(0.75f, 0.85f, 1), new Color(0.6f, 0.7f, 1));
    }

    private static void Flag()
    {
        var pole = new SceneObject("Pole").AddComponent<MeshRenderer>();
        (pole.Mesh, pole.SharedMaterial) =
            (Shapes.Box(new Vector3(2.2f, 0.07f, 0.07f)), new Material(Shader.Find("Engine/Diffuse")!) { MainTexture = Painter.Planks() });
        pole.Transform.Position = new Vector3(-0.2f, 3.5f, 2);
        var flag = new SceneObject("Flag").AddComponent<MeshRenderer>();
        // A flat sheet, stood upright by the turn of -90 degrees below. Being 1.8 high around a
        // centre at 2.6, it reaches up to 3.5, the height of the pole.
        flag.Mesh = Shapes.Ground(1.8f, 16, (_, _) => 0);
        flag.SharedMaterial = new Material(Shader.Find("KPX/Scene/FlapDock")!)
        {
            MainTexture = Painter.Paint("cloth", 128, (u, v) =>
            {
                // The distance from a circle of radius 0.24; below 0.035 the cloth is gold, which
                // draws a ring 0.07 wide.
                float ring = MathF.Abs(Vector2.Distance(new Vector2(u, v), new Vector2(0.5f)) - 0.24f);
                // Cuts eight notches into the strip where v is below 0.08, by setting their alpha
                // to 0 whatever the colour.
                bool tooth = v < 0.08f && u * 8 % 1 > 0.5f;
                return (ring < 0.035f ? Painter.Gold : Painter.Shade(
                    Painter.Red, 0.8f + (0.2f * Painter.Noise(u * 60, v * 60, 60, 60)))) with
                { A = tooth ? 0 : 1 };
            }),
        };
        flag.Transform.Position = new Vector3(-0.2f, 2.6f, 2);
        flag.Transform.EulerAngles = new Vector3(-90, 0, 0);
    }

    /// <summary>A sprite in the world, and a texture of 16 frames that plays.</summary>
    private static void Runes()
    {
        Texture rune = Painter.Paint("rune", 128, (u, v) =>
        {
            float far = Vector2.Distance(new Vector2(u, v), new Vector2(0.5f)) * 2;
            // Two rings at 0.85 and 0.6 of the half width. The outer one fades out within 1/14, at
            // about 0.92, so nothing is drawn at the border of the sprite.
            float ring = MathF.Max(0, 1 - (MathF.Abs(far - 0.85f) * 14)) + MathF.Max(0, 1 - (MathF.Abs(far - 0.6f) * 20));
            return new Color(0.55f, 0.85f, 1, Math.Clamp(ring, 0, 1));
        });
        var circle = new SceneObject("Rune").AddComponent<SpriteRenderer>();
        (circle.Sprite, circle.Transform.Position) =
            (new Sprite(rune, new Rect(0, 0, 128, 128), new Vector2(0.5f)), new Vector3(0, 0.03f, 0));
        (circle.Transform.EulerAngles, circle.Transform.LocalScale) = (new Vector3(90, 0, 0), new Vector3(2.4f));

        Texture frames = Painter.Paint("frames", 256, (u, v) =>
        {
            // Frames count from left to right, starting in the row with the highest v: v of 0.9
            // and u of 0.1 give frame 0, v of 0.1 and u of 0.9 give frame 15.
            int frame = (int)(u * 4) + (4 * (3 - (int)(v * 4)));
            float far = Vector2.Distance(new Vector2(u * 4 % 1, v * 4 % 1), new Vector2(0.5f)) * 2;
            // The ring grows by 1/18 for each frame and fades as it grows. In frame 15 its radius
            // is 0.83 and its outer rim about 0.98, so it stays inside its cell and doesn't show
            // in the neighbouring frame.
            return new Color(1, 0.8f, 0.4f, Math.Clamp(1 - (MathF.Abs(far - (frame / 18f)) * 7), 0, 1) * (1 - (frame / 17f)));
        });
        var wave = new SceneObject("Wave").AddComponent<MeshRenderer>();
        wave.Mesh = Shapes.Ground(2.4f, 1, (_, _) => 0);
        wave.SharedMaterial = new Material(Shader.Find("Kaldrun/XuLieAddDefault")!) { MainTexture = frames };
        // Raised by 0.05, as the rune is by 0.03, to keep both clear of the ground at height 0.
        wave.Transform.Position = new Vector3(3.2f, 0.05f, -1.8f);
    }
}
