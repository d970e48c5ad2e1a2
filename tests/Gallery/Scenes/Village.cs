/*
 * Builds a small landscape from formulas and fixed tables, and animates the people in it. River
 * and Height define the terrain, and the ground mesh, trees, houses, lanterns and people all take
 * their places from them, so a change there moves everything together. Light from the sun is
 * lessened in two ways: Daylight paints still shadows into the ground's vertex colours, and a
 * shadow camera renders the people into a texture that the ground material reads. Build must run
 * before Step, since it creates the shadow camera and the list of walkers.
 */
using System.Numerics;
using Engine;

namespace Corelay.Gallery.Scenes;

/// <summary>A village at a river at dusk: ground, water, houses, trees, lanterns, smoke, people and their shadows.</summary>
internal sealed class Village : IGalleryScene
{
    /// <summary>
    /// Lies between the river bed at -1.6 and the lowest dry ground at -0.25, so the flat water
    /// shows only along the river.
    /// </summary>
    private const float Water = -0.55f;
    /// <summary>
    /// Yaw is in degrees, and Size holds width, wall height and depth. The height in Place is
    /// replaced by that of the terrain. Daylight reads this table too, so a moved house takes its
    /// painted shadow along.
    /// </summary>
    private static readonly (Vector3 Place, float Yaw, Vector3 Size)[] s_housePlaces =
    [
        (new(-12.5f, 0, 0), 78, new(6, 3, 4.4f)), (new(-12, 0, 9), 96, new(5, 2.8f, 4)), (new(-10, 0, 18), 60, new(6, 3.2f, 4.6f)),
        (new(10.5f, 0, 4), -80, new(6, 3, 4.4f)), (new(12, 0, 14), -100, new(5.4f, 3, 4)), (new(9, 0, 24), -60, new(6, 3, 4.4f)),
        (new(-19, 0, 12), 80, new(5, 2.8f, 4)), (new(18, 0, 22), -70, new(6, 3, 4.2f)),
    ];

    /// <summary>
    /// Stored as an array because Daylight walks through it for each ground vertex, and the
    /// iterator would otherwise draw its random numbers anew each time.
    /// </summary>
    private static readonly (Vector3 Place, float Size)[] s_plantedTrees = [.. TreePlaces()];
    private readonly List<(Transform[] Bones, float Phase)> _walkers = [];
    private Camera _shadowCamera = null!;

    public void Build(Camera camera)
    {
        camera.FieldOfView = 50;
        camera.Transform.Position = new Vector3(1.5f, 4.6f, -21);
        camera.Transform.LookAt(new Vector3(0, 1.7f, 4));
        Light();
        Ground();
        Houses();
        Trees();
        Lanterns();
        People();
    }

    public void Step(float time)
    {
        foreach ((Transform[] bones, float phase) in _walkers)
        {
            for (int i = 0; i < bones.Length; i++)
                bones[i].LocalEulerAngles = new Vector3(Figure.Walk(i, time + phase), 0, 0);
        }

        // The view comes first and the projection second; this takes a world position to the place
        // in the shadow texture where the ground looks it up.
        Shader.SetGlobalMatrix("shadow_projector", _shadowCamera.WorldToCamera * _shadowCamera.Projection);
    }

    private static void Light()
    {
        var sun = new SceneObject("Sun").AddComponent<Light>();
        sun.Transform.Forward = new Vector3(0.84f, -0.24f, 0.1f);
        (sun.Color, sun.Strength) = (Color.FromRgb(0xFFB46A), 0.95f);
        var sky = new SceneObject("Sky").AddComponent<Sky>();
        (sky.Top, sky.Horizon, sky.SunGlow) = (Color.FromRgb(0x2A3F6B), Color.FromRgb(0xB7A9AE), Color.FromRgb(0xF6AE55));
        (sky.FogStart, sky.FogEnd) = (18, 120);
    }

    private static float Height(float x, float z)
    {
        // Distance from the middle of the river, measured along x only.
        float bank = MathF.Abs(x - River(z));
        // Gentle waves of at most 0.25, plus slopes that rise beyond 22 to either side and beyond
        // z = 26. At x = 32 the side slope adds 1.6.
        float ground = 0.25f * MathF.Sin(x * 0.21f) * MathF.Cos(z * 0.17f) + MathF.Max(0, (MathF.Abs(x) - 22) * 0.16f)
            + MathF.Max(0, (z - 26) * 0.1f);
        // Up to 2.2 from the middle this is the bed, from 4.8 on it is the full ground, with a
        // straight slope between. On level ground at 0 the water's edge falls about 3.9 from the
        // middle.
        return float.Lerp(-1.6f, ground, Math.Clamp((bank - 2.2f) / 2.6f, 0, 1));
    }

    /// <summary>
    /// What houses and trees leave of the light, painted into the vertex colours of the ground: long soft shadows away from the sun.
    /// </summary>
    private static float Daylight(float x, float z)
    {
        // Shadows multiply, so overlapping ones get darker without going below zero: two at their
        // darkest give 0.38 × 0.38, about 0.14.
        float light = 1;
        foreach ((Vector3 place, float yaw, Vector3 size) in s_housePlaces)
            light *= Shadow(x - place.X, z - place.Z, yaw, size.X / 2, size.Z / 2, 5);
        foreach ((Vector3 place, float size) in s_plantedTrees)
            light *= Shadow(x - place.X, z - place.Z, 0, 0.5f * size, 0.5f * size, 4);
        return light;
    }

    /// <summary>
    /// Returns the share of light left at a point given relative to the caster: 1 in the open, 0.38
    /// right under it.
    /// </summary>
    private static float Shadow(float x, float z, float yaw, float halfWidth, float halfDepth, float length)
    {
        const int Steps = 5;
        (float sin, float cos) = MathF.SinCos(yaw * MathF.PI / 180);
        float darkest = 0;
        // Slides the caster's footprint along the ground in six samples, from far = 0 to 1, and
        // keeps the darkest, so overlapping samples do not add up.
        for (int i = 0; i <= Steps; i++)
        {
            float far = i / (float)Steps, px = x - (far * length * 0.93f), pz = z - (far * length * 0.42f);
            // Turns the point into the caster's own axes and takes off the half sizes; a negative
            // result means inside along that axis.
            float alongX = MathF.Abs((px * cos) - (pz * sin)) - halfWidth, alongZ = MathF.Abs((px * sin) + (pz * cos)) - halfDepth;
            // Distance to the rectangle, which is 0 inside because negative parts count as 0.
            float away = MathF.Sqrt((MathF.Max(alongX, 0) * MathF.Max(alongX, 0)) + (MathF.Max(alongZ, 0) * MathF.Max(alongZ, 0)));
            // With distance from the caster the edge softens from 0.6 to 1.5 and the strength
            // falls from 0.62 to 0.32, so the far end still lets 0.68 of the light through.
            darkest = MathF.Max(darkest, Math.Clamp(1 - (away / (0.6f + (far * 0.9f))), 0, 1) * (0.62f - (far * 0.3f)));
        }

        return 1 - darkest;
    }

    private static IEnumerable<(Vector3 Place, float Size)> TreePlaces()
    {
        // The fixed seed matters: the trees are listed once for the shadows and again for the
        // meshes, and both runs must give the same places.
        var random = new Random(5);
        for (int i = 0; i < 90; i++)
        {
            // All three numbers are drawn before the test below, so a rejected tree does not
            // depend on it and the rest of the sequence stays put.
            float x = ((float)random.NextDouble() - 0.5f) * 100, z = ((float)random.NextDouble() * 75) - 13,
                size = 0.9f + ((float)random.NextDouble() * 0.8f);
            // Keeps trees at least 6 from the middle of the river and out of the village, 17 to
            // either side up to z = 30.
            bool inTheWay = MathF.Abs(x - River(z)) < 6 || (MathF.Abs(x) < 17 && z < 30) || (z < 0 && MathF.Abs(x) < 12);
            if (!inTheWay)
                yield return (new Vector3(x, Height(x, z), z), size);
        }
    }

    /// <summary>
    /// The x of the river's middle at a given z, swinging between -2.2 and 4.2.
    /// </summary>
    private static float River(float z) => 1 + (3.2f * MathF.Sin(z * 0.09f));

    private void Ground()
    {
        const float Size = 130;
        var ground = new SceneObject("Ground").AddComponent<MeshRenderer>();
        ground.Mesh = Shapes.Ground(Size, 180, Height);
        // Reads mesh positions as world positions, which holds because the ground object stays at
        // the origin.
        ground.Mesh.Colors = [.. ground.Mesh.Positions.Select(p => (Color32)Painter.Shade(Color.White, Daylight(p.X, p.Z)))];
        var material = new Material(Shader.Find("Kaldrun/ShadowTerrain")!);
        Texture shares = Painter.Paint("shares", 256, (u, v) =>
        {
            // Spreads the texture over the same 130 units as the mesh, from -65 to 65, so the sand
            // can follow River.
            float x = (u - 0.5f) * Size, z = (v - 0.5f) * Size, bank = MathF.Abs(x - River(z));
            float rough = Painter.Noise(u * 90, v * 90, 90, 90) - 0.5f;
            // Without the noise, sand is full up to about 4.2 from the river's middle and gone at
            // 5; the noise frays that edge by up to half a unit.
            float sand = Math.Clamp((5 - bank + rough) * 1.2f, 0, 1);
            // A winding path around x = -7.5, full within 0.6 of its middle and gone at 1.6.
            float path = Math.Clamp(1.6f - MathF.Abs(x + 7.5f + (0.8f * MathF.Sin(z * 0.3f))) + rough, 0, 1);
            float soil = Math.Clamp(Painter.Noise(u * 16, v * 16, 16, 16) - 0.55f, 0, 0.5f) * 2;
            // Grass takes what the others leave, and is held at 0 where they add up to more than
            // 1.
            float grass = Math.Max(0, 1 - sand - path - soil);
            // Sand pushes back path and soil, and path pushes back soil. The channels must keep
            // the order of _Splat0 to _Splat3 set below: grass, soil, cobbles, sand.
            return new Color(grass, soil * (1 - sand) * (1 - path), path * (1 - sand), sand);
        });
        shares.Wrap = TextureWrap.Clamp;
        material.SetTexture("_Control", shares);
        material.SetTexture("_Splat0", Painter.Grass());
        material.SetTexture("_Splat1", Painter.Soil());
        material.SetTexture("_Splat2", Painter.Cobbles());
        material.SetTexture("_Splat3", Painter.Sand());
        material.SetVector("_SplatSize", new Vector4(0.33f, 0.3f, 0.4f, 0.5f));
        ground.SharedMaterial = material;
        CastShadows(material);

        var water = new SceneObject("River").AddComponent<MeshRenderer>();
        water.Mesh = Shapes.Ground(Size, 2, (_, _) => Water);
        water.SharedMaterial = new Material(Shader.Find("Kaldrun/Water")!) { Color = Painter.RiverBlue };
    }

    /// <summary>
    /// Sets up a camera that sees only layer 9, where People puts its figures, and gives its
    /// picture to the ground material. The negative near distance lets it catch figures behind its
    /// own position as well.
    /// </summary>
    private void CastShadows(Material ground)
    {
        _shadowCamera = new SceneObject("Shadow Camera").AddComponent<Camera>();
        _shadowCamera.Transform.EulerAngles = new Vector3(30, 82, 0);
        _shadowCamera.Transform.Position = new Vector3(-4, 0, -8);
        (_shadowCamera.Orthographic, _shadowCamera.OrthographicSize, _shadowCamera.Near, _shadowCamera.Far, _shadowCamera.Order) =
            (true, 15, -20, 20, -2);
        (_shadowCamera.Clear, _shadowCamera.ClearColor, _shadowCamera.LayerMask) = (CameraClear.Color, Color.Clear, 1 << 9);
        _shadowCamera.Target = RenderTexture.Take(1024, 1024, 0, withAlpha: false);
        // Draws the figures with the shadow shader in place of their own materials.
        _shadowCamera.SetReplacement(Shader.Find("Kaldrun/CharacterShadowCast"));
        Shader.EnableKeyword("SHADOW_ON");
        ground.SetTexture("_Shadow", _shadowCamera.Target);
        ground.SetFloat("_ShadowStrength", 0.55f);
        ground.SetTexture("_ShadowFade", Painter.Paint("fade", 64, (u, v) =>
        {
            // Rises from 0 at the rim to 1 an eighth of the way in, so shadows fade out before the
            // texture ends: u = 0.0625 gives 0.5.
            float rim = Math.Clamp(Math.Min(Math.Min(u, 1 - u), Math.Min(v, 1 - v)) * 8, 0, 1);
            return new Color(rim, rim, rim);
        }));
    }

    private static void Houses()
    {
        var wall = new Material(Shader.Find("Engine/Diffuse")!) { MainTexture = Painter.Framework() };
        var roof = new Material(Shader.Find("Engine/Diffuse")!) { MainTexture = Painter.Tiles() };
        var wood = new Material(Shader.Find("Engine/Diffuse")!) { MainTexture = Painter.Planks() };
        var window = new Material(Shader.Find("Engine/UnlitColor")!) { Color = Color.FromRgb(0xFFC768) };
        // The terrain is sampled only at the middle of the house; sinking it by 0.1 helps hide
        // gaps where the ground falls away.
        foreach ((Vector3 place, float yaw, Vector3 size) in s_housePlaces)
            House(new Vector3(place.X, Height(place.X, place.Z) - 0.1f, place.Z), yaw, size, wall, roof, wood, window);
        Jetty(wood);
    }

    private static void House(Vector3 place, float yaw, Vector3 size, Material wall, Material roof, Material wood, Material window)
    {
        // Parts are placed in the house's own space, with the front at -Z. Moving and turning the
        // house at the end carries them along.
        var house = new SceneObject("House");
        Add(house, Walls(size), wall, Vector3.Zero);
        // The roof mesh has its zero at the top of the walls, so it is raised by their height.
        Add(house, Roof(size), roof, new Vector3(0, size.Y, 0));
        Add(house, Shapes.Box(new Vector3(0.95f, 1.9f, 0.12f)), wood, new Vector3(0.2f, 0.95f, (-size.Z / 2) - 0.03f));
        Add(house, Shapes.Box(new Vector3(0.55f, 1.6f, 0.55f)), wood, new Vector3(size.X * 0.28f, size.Y + 1.3f, 0.5f));
        // Runs for -1 and 1 only, giving a left and a right window at the front and one pane in
        // each side wall.
        for (int i = -1; i <= 1; i += 2)
        {
            float x = i * size.X * 0.32f;
            Add(house, Shapes.Box(new Vector3(1.05f, 1.05f, 0.1f)), wood, new Vector3(x, 1.6f, (-size.Z / 2) - 0.02f));
            // The panes are 0.14 deep and the board 0.1 with the same centre, so the glass stands
            // out by 0.02 and no faces coincide.
            Add(house, Shapes.Box(new Vector3(0.38f, 0.85f, 0.14f)), window, new Vector3(x - 0.22f, 1.6f, (-size.Z / 2) - 0.02f));
            Add(house, Shapes.Box(new Vector3(0.38f, 0.85f, 0.14f)), window, new Vector3(x + 0.22f, 1.6f, (-size.Z / 2) - 0.02f));
            Add(house, Shapes.Box(new Vector3(0.14f, 0.8f, 0.6f)), window, new Vector3(i * size.X / 2, 1.6f, 0));
        }

        var smoke = new SceneObject("Smoke").AddComponent<ParticleSystem>();
        smoke.Transform.SetParent(house.Transform, false);
        // The chimney is centred at 1.3 above the walls and 1.6 tall, so its top is at 2.1, where
        // the smoke starts.
        smoke.Transform.LocalPosition = new Vector3(size.X * 0.28f, size.Y + 2.1f, 0.5f);
        smoke.Transform.LocalEulerAngles = new Vector3(-90, 0, 0);
        smoke.SharedMaterial = new Material(Shader.Find("Engine/ParticleBlend")!) { MainTexture = Painter.Glow() };
        (smoke.Source, smoke.SourceSize, smoke.SourceAngle, smoke.Rate, smoke.Life) =
            (ParticleSource.Cone, new Vector3(0.1f), 8, 5, new Vector2(4, 6));
        (smoke.Speed, smoke.Size, smoke.LocalSpace, smoke.SizeOverLife) =
            (new Vector2(0.5f, 0.8f), new Vector2(0.5f, 0.8f), false, [0.6f, 1.8f, 3]);
        smoke.ColorOverLife = [new(0.75f, 0.72f, 0.74f, 0), new(0.7f, 0.66f, 0.68f, 0.35f), new(0.6f, 0.58f, 0.64f, 0)];
        (house.Transform.Position, house.Transform.EulerAngles) = (place, new Vector3(0, yaw, 0));
    }

    /// <summary>Four walls and two gables.</summary>
    private static Mesh Walls(Vector3 size)
    {
        var mesh = new MeshBuilder();
        float x = size.X / 2, z = size.Z / 2, y = size.Y, top = size.Y + Ridge(size);
        // Rounding gives whole repeats of the texture, so it is not cut at the corners: a width of
        // 5 gives 1.67, hence 2.
        mesh.Quad(new(-x, 0, -z), new(-x, y, -z), new(x, y, -z), new(x, 0, -z), new Vector2(MathF.Round(size.X / 3), 1));
        mesh.Quad(new(x, 0, z), new(x, y, z), new(-x, y, z), new(-x, 0, z), new Vector2(MathF.Round(size.X / 3), 1));
        foreach (int side in new[] { -1, 1 })
        {
            // The side flips both x and z, which keeps the corners in the same order seen from
            // outside, so both end walls face outward.
            Vector3 a = new(side * x, 0, -side * z), b = new(side * x, 0, side * z), up = new(0, y, 0);
            mesh.Quad(a, a + up, b + up, b, new Vector2(1, 1));
            mesh.Triangle(a + up, new Vector3(side * x, top, 0), b + up, new(0, 0), new(0.5f, 0.6f), new(1, 0));
        }

        return mesh.Build("walls");
    }

    /// <summary>
    /// Walls and Roof both use this, so the tips of the gables meet the ridge: a depth of 4.4 gives
    /// 1.848.
    /// </summary>
    private static float Ridge(Vector3 size) => size.Z * 0.42f;

    /// <summary>Two slopes that hang over the walls, with a thickness.</summary>
    private static Mesh Roof(Vector3 size)
    {
        var mesh = new MeshBuilder();
        // The eave reaches 0.5 past the wall, and drop carries the slope on down to it. With Ridge
        // as it stands this is -0.42 for any depth, and the roof passes through 0 right above the
        // wall.
        float x = (size.X / 2) + 0.45f, rise = Ridge(size), eave = (size.Z / 2) + 0.5f, drop = -rise * 0.5f / (size.Z / 2);
        foreach (int side in new[] { -1, 1 })
        {
            Vector3 low = new(side * x, drop, side * eave), high = new(side * x, rise, 0), along = new(-side * 2 * x, 0, 0),
                thick = new(0, 0.16f, 0);
            float slope = Vector3.Distance(low, high);
            // One repeat covers 2.2 units, so tiles keep their size on larger roofs. The quads
            // that follow close the underside, the eave and both ends.
            mesh.Quad(low + thick, high + thick, high + along + thick, low + along + thick, new Vector2(2 * x, slope) / 2.2f);
            mesh.Quad(low + along, high + along, high, low, new Vector2(2 * x, slope) / 2.2f);
            mesh.Quad(low, low + thick, low + along + thick, low + along, new Vector2(2 * x / 2.2f, 0.06f));
            mesh.Quad(high, high + thick, low + thick, low, new Vector2(slope / 2.2f, 0.06f));
            mesh.Quad(low + along, low + along + thick, high + along + thick, high + along, new Vector2(slope / 2.2f, 0.06f));
        }

        return mesh.Build("roof");
    }

    private static void Jetty(Material wood)
    {
        var jetty = new SceneObject("Jetty");
        Add(jetty, Shapes.Box(new Vector3(4.6f, 0.12f, 1.6f), 1.6f), wood, Vector3.Zero);
        // Whole-number division pairs the posts: x goes -2, -2, 0, 0, 2, 2 while z alternates
        // between the two edges.
        for (int i = 0; i < 6; i++)
            Add(jetty, Shapes.Box(new Vector3(0.18f, 1.9f, 0.18f)), wood,
                new Vector3(-2 + (i / 2 * 2), -0.55f, i % 2 == 0 ? -0.72f : 0.72f));
        // Follows the river at z = -9. The deck is 4.6 long and centred 4.3 from the middle, so it
        // runs from the bank to 2 short of the middle.
        jetty.Transform.Position = new Vector3(River(-9) - 4.3f, 0.18f, -9);
    }

    private static void Trees()
    {
        var leaves = new Material(Shader.Find("Kaldrun/Tree")!) { MainTexture = Painter.Leaves() };
        var bark = new Material(Shader.Find("Engine/Diffuse")!) { MainTexture = Painter.Planks() };
        Mesh crown = Crown(), trunk = Shapes.Box(new Vector3(0.34f, 3, 0.34f));
        // Lists the places again with the same seed, so the trees stand where their painted
        // shadows expect them. Trunk and crown meshes are shared, and only scale and turn differ.
        foreach ((Vector3 place, float size) in TreePlaces())
        {
            var tree = new SceneObject("Tree");
            Add(tree, trunk, bark, new Vector3(0, 1.4f, 0));
            Add(tree, crown, leaves, Vector3.Zero);
            (tree.Transform.Position, tree.Transform.LocalScale) = (place, new Vector3(size));
            // Derives a varied but repeatable turn from the place: x = 20 gives 1140 degrees, the
            // same as 60.
            tree.Transform.EulerAngles = new Vector3(0, place.X * 57, 0);
        }
    }

    /// <summary>Cards of leaves, turned every way around a ball. Their light is that of the ball.</summary>
    private static Mesh Crown()
    {
        var mesh = new MeshBuilder();
        var random = new Random(3);
        var center = new Vector3(0, 3.9f, 0);
        for (int i = 0; i < 26; i++)
        {
            // Heights step evenly from 0.96 down to -0.96, and 2.4 radians between cards spread
            // them around the ball without lining up. The width makes each direction a unit
            // vector.
            float height = 1 - (2 * (i + 0.5f) / 26), around = i * 2.4f, width = MathF.Sqrt(1 - (height * height));
            Vector3 way = new(MathF.Cos(around) * width, height, MathF.Sin(around) * width);
            Vector3 place = center + (way * new Vector3(1.25f, 1.05f, 1.25f));
            Vector3 facing =
                Vector3.Normalize(way + new Vector3((float)random.NextDouble() - 0.5f, 0.3f, (float)random.NextDouble() - 0.5f));
            // Two axes across the facing direction, each 1.05 long, span a card of 2.1 by 2.1. A
            // facing straight up would make the cross product zero and the result NaN.
            Vector3 x = Vector3.Normalize(Vector3.Cross(Vector3.UnitY, facing)) * 1.05f,
                y = Vector3.Normalize(Vector3.Cross(facing, x)) * 1.05f;
            mesh.Quad(place - x - y, place - x + y, place + x + y, place + x - y, Vector2.One);
        }

        Mesh crown = mesh.Build("crown");
        // Normals point away from the ball's centre, lifted a little, instead of following the
        // cards, so the crown is shaded as one round shape.
        crown.Normals = [.. crown.Positions.Select(p => Vector3.Normalize(p - center + new Vector3(0, 0.4f, 0)))];
        return crown;
    }

    private static void Lanterns()
    {
        var wood = new Material(Shader.Find("Engine/Diffuse")!) { MainTexture = Painter.Planks() };
        var paper = new Material(Shader.Find("Engine/UnlitColor")!) { Color = Color.FromRgb(0xFFD488) };
        var glow =
            new Material(Shader.Find("Engine/ParticleAdd")!) { MainTexture = Painter.Glow(), Color = new Color(1, 0.62f, 0.24f, 0.75f) };
        var onGround = new Material(Shader.Find("Engine/ParticleAdd")!)
        { MainTexture = glow.MainTexture, Color = new Color(0.95f, 0.5f, 0.18f, 0.42f) };
        foreach (Vector2 at in new Vector2[] { new(-5.6f, -11), new(-5.4f, -4), new(-5.8f, 3), new(-6, 10), new(6.2f, -3), new(7.5f, 6),
            new(7, 16) })
        {
            var post = new SceneObject("Lantern");
            Add(post, Shapes.Box(new Vector3(0.12f, 2.3f, 0.12f)), wood, new Vector3(0, 1.15f, 0));
            Add(post, Shapes.Box(new Vector3(0.6f, 0.08f, 0.08f)), wood, new Vector3(0.22f, 2.25f, 0));
            Add(post, Shapes.Box(new Vector3(0.26f, 0.36f, 0.26f)), paper, new Vector3(0.42f, 1.98f, 0));
            post.Transform.Position = new Vector3(at.X, Height(at.X, at.Y), at.Y);
            var pool = new SceneObject("Light on the ground").AddComponent<MeshRenderer>();
            // Heights are sampled at world places, so the pool hugs the terrain and its object
            // stays at height 0. The lift of 0.04 keeps it from flickering against the ground, and
            // 0.4 puts it under the hanging lamp.
            pool.Mesh = Shapes.Ground(7, 8, (x, z) => Height(at.X + 0.4f + x, at.Y + z) + 0.04f);
            (pool.SharedMaterial, pool.Transform.Position) = (onGround, new Vector3(at.X + 0.4f, 0, at.Y));
            var light = new SceneObject("Glow").AddComponent<ParticleSystem>();
            light.Transform.SetParent(post.Transform, false);
            light.Transform.LocalPosition = new Vector3(0.42f, 1.98f, 0);
            (light.SharedMaterial, light.Rate, light.Speed, light.Life, light.Size) =
                (glow, 3, Vector2.Zero, new Vector2(1, 1.4f), new Vector2(1.7f, 2.1f));
            // Particles stand still and fade in and out. At a rate of 3 and a life of 1 to 1.4 a
            // few overlap, so the glow wavers without going out.
            light.ColorOverLife = [new(1, 1, 1, 0), new(1, 1, 1, 0.5f), new(1, 1, 1, 0)];
        }
    }

    private void People()
    {
        Mesh mesh = Figure.BuildMesh();
        Material[] clothes =
        [
            new(Shader.Find("Kaldrun/Character")!) { MainTexture = Figure.Clothes(Painter.Red, Painter.NightBlue, Painter.Earth) },
            new(Shader.Find("Kaldrun/Character")!) { MainTexture = Figure.Clothes(Painter.Paper, Painter.Moss, Painter.RiverBlue) },
            new(Shader.Find("Kaldrun/Character")!) { MainTexture = Figure.Clothes(Painter.RiverBlue, Painter.Earth, Painter.Red) },
        ];
        (Vector2 At, float Yaw)[] places = [(new(-4.2f, -13), 20), (new(-6.8f, -9.5f), 160), (new(-7.6f, -2), 170), (new(-7.2f, 5), 5),
            (new(5.4f, -8), -60), (new(6.4f, -7.4f), -110)];
        for (int i = 0; i < places.Length; i++)
        {
            Vector2 at = places[i].At;
            (SceneObject root, Transform[] bones) =
                Figure.Place(mesh, clothes[i % clothes.Length], new Vector3(at.X, Height(at.X, at.Y), at.Y), places[i].Yaw);
            // Must match the mask of the shadow camera, or the figures would cast no shadow.
            root.SetLayerOfTree(9);
            // Shifts each walk by 0.37, so the figures do not step in time.
            _walkers.Add((bones, i * 0.37f));
        }
    }

    /// <summary>
    /// Sets the place after parenting, so it counts in the parent's space and the parent can still
    /// be moved later.
    /// </summary>
    private static void Add(SceneObject parent, Mesh mesh, Material material, Vector3 place)
    {
        var part = new SceneObject(mesh.Name).AddComponent<MeshRenderer>();
        (part.Mesh, part.SharedMaterial) = (mesh, material);
        part.Transform.SetParent(parent.Transform, false);
        part.Transform.LocalPosition = place;
    }
}
