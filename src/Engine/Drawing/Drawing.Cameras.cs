using System.Numerics;
using static Engine.ShaderFeatures;

namespace Engine;

/// <summary>From draw lists to pixels: targets, sky, light, screen effects.</summary>
public sealed partial class Drawing
{
    private static readonly int s_viewProjection = ShaderProperty.Id("_ViewProjection");
    private static readonly int s_eye = ShaderProperty.Id("_Eye");
    private static readonly int s_eyeForward = ShaderProperty.Id("_EyeForward");
    private static readonly int s_fromScreen = ShaderProperty.Id("_FromScreen");
    private static readonly int s_frameTime = ShaderProperty.Id("FrameTime");
    private static readonly int s_sunColor = ShaderProperty.Id("_SunColor");
    private static readonly int s_sunDirection = ShaderProperty.Id("_SunDirection");
    private static readonly int s_skyTop = ShaderProperty.Id("_SkyTop");
    private static readonly int s_skyHorizon = ShaderProperty.Id("_SkyHorizon");
    private static readonly int s_skyGlow = ShaderProperty.Id("_SkyGlow");
    private static readonly int s_brightness = ShaderProperty.Id("_Brightness");
    private static readonly int s_fog = ShaderProperty.Id("_Fog");
    private static readonly int s_characterLight = ShaderProperty.Id("shadow_light_new");
    private static readonly int s_characterLightDirection = ShaderProperty.Id("shadow_light_newdir");
    private static readonly int s_characterLights = ShaderProperty.Id("ShadowLightAttr");
    private static readonly int s_environmentRotation = ShaderProperty.Id("envRot");
    private static readonly int s_environmentTerms = ShaderProperty.Id("_Environment");
    private static readonly int[] s_environment = [ShaderProperty.Id("envSHR"), ShaderProperty.Id("envSHG"), ShaderProperty.Id("envSHB")];

    private readonly Material _skyMaterial = new(Shader.Find("Engine/Sky")!);
    private readonly Material _copyMaterial = new(Shader.Find("Engine/ScreenCopy")!);
    private RenderTexture? _world;
    private int _renderWidth;

    /// <summary>
    /// Draws the world at this width; the height follows the window. Screen size, touch points and the UI stay at full resolution.
    /// 0 is the window's own width.
    /// </summary>
    public void SetRenderSize(int width, int height = 0) => _renderWidth = height >= 0 ? Math.Max(0, width) : 0;

    /// <summary>Copies a texture of any size into a render texture.</summary>
    internal void Copy(Texture source, RenderTexture target)
    {
        if (Gpu is not { } gpu)
            return;
        gpu.DrawInto(target, target.Width, target.Height);
        gpu.DrawScreen(_copyMaterial, source, Globals);
        gpu.Textures.Resolve(target);
    }

    private void DrawLists(Gpu gpu)
    {
        Runtime runtime = Runtime.Current;
        Sky? sky = Newest<Sky>();
        SetLight(gpu.Standard, sky);
        SetEnvironment(gpu.Standard);
        ShaderFeatures level = LevelFeatures(sky);

        // The world may be drawn at another size than the screen. It is put on the screen before the first camera that shows UI.
        bool worldIsOver = false;
        if (_listCount == 0 || _lists[0].Camera.Target is not null)
            ClearScreen(gpu, runtime);
        for (int i = 0; i < _listCount; i++)
        {
            DrawList list = _lists[i];
            RenderTexture? target = list.Camera.Target;
            if (target is null && !worldIsOver)
            {
                if (list.ShowsUi)
                {
                    PutWorldOnScreen(gpu, runtime);
                    worldIsOver = true;
                }
                else
                {
                    target = WorldTarget(runtime);
                }
            }

            DrawCamera(gpu, list, target.IsAlive() ? target : null, level, sky, NeedsDepth(i));
        }

        PutWorldOnScreen(gpu, runtime);
    }

    /// <summary>A camera that would only clear the depth buffer and test against nothing can do without it.</summary>
    private bool NeedsDepth(int number)
    {
        if (_lists[number].Camera.Clear is CameraClear.Nothing or CameraClear.Sky || _lists[number].WritesDepth)
            return true;
        foreach (DrawList later in Lists[(number + 1)..])
        {
            if (later.Camera.Clear == CameraClear.Nothing && later.Calls.Count > 0)
                return true;
        }

        return false;
    }

    private ShaderFeatures LevelFeatures(Sky? sky) =>
        (sky is { FogEnd: > 0 } ? ShaderFeatures.Fog : None)
        | (Keywords.Contains("BRIGHTNESS_ON") ? Brightness : None)
        | (Keywords.Contains("RAIN_ENABLE") ? Rain : None)
        | (Keywords.Contains("SHADOW_ON") ? ProjectedShadow : None);

    private static void ClearScreen(Gpu gpu, Runtime runtime)
    {
        gpu.DrawInto(null, runtime.ScreenWidth, runtime.ScreenHeight);
        gpu.Clear(Color.Black, true);
    }

    /// <summary>Null where the world can go straight to the screen.</summary>
    private RenderTexture? WorldTarget(Runtime runtime)
    {
        int width = _renderWidth == 0 ? runtime.ScreenWidth : Math.Min(_renderWidth, runtime.ScreenWidth);
        if (width == runtime.ScreenWidth && AntiAliasing <= 1)
            return null;
        int height = Math.Max(1, (int)(((float)runtime.ScreenHeight / runtime.ScreenWidth * width) + 0.5f));
        return _world ??= RenderTextures.Take(width, height, 24, Math.Max(1, AntiAliasing), withAlpha: true);
    }

    private void PutWorldOnScreen(Gpu gpu, Runtime runtime)
    {
        if (_world is null)
            return;
        gpu.Textures.Resolve(_world);
        gpu.DrawInto(null, runtime.ScreenWidth, runtime.ScreenHeight);
        gpu.DrawScreen(_copyMaterial, _world, Globals);
        RenderTexture.GiveBack(_world);
        _world = null;
    }

    private void DrawCamera(Gpu gpu, DrawList list, RenderTexture? target, ShaderFeatures level, Sky? sky, bool needsDepth)
    {
        Camera camera = list.Camera;
        if (target is not null && target == _world && target.Samples > 1)
            level |= AlphaToCoverage;

        // A UI camera stands outside of the world; effects on its canvas keep their colours.
        if (list.ShowsUi && camera.Clear != CameraClear.Sky)
            level &= ~Fog;
        int width = target?.Width ?? camera.PixelWidth, height = target?.Height ?? camera.PixelHeight;
        gpu.DrawInto(target, width, height);

        // Looking down, the sky shows only through gaps in the ground, where its plain colour does. That spares a pass over all pixels.
        bool skyIsDue = camera.Clear == CameraClear.Sky && (sky is not { FogEnd: > 0 } || sky.Texture.IsAlive() || !list.SeesOnlyGround);
        Color? background = camera.Clear switch
        {
            CameraClear.Color => camera.ClearColor,
            CameraClear.Sky when !skyIsDue => Dimmed(sky!.Horizon, level),
            _ => null,
        };
        gpu.Clear(background, needsDepth && camera.Clear != CameraClear.Nothing);
        gpu.Standard.SetMatrix(s_viewProjection, list.ViewProjection);
        gpu.Standard.SetVector(s_eye, new Vector4(list.Eye, 1));
        gpu.Standard.SetVector(s_eyeForward, new Vector4(list.Forward, 0));

        gpu.SkinInSoftware(list, Globals, level, width, height, target?.Samples ?? 1);

        // The sky comes after opaque things, where they leave it to be seen, and before transparent ones.
        foreach (ref readonly DrawCall call in list.Calls.All)
        {
            if (skyIsDue && call.Material.Queue > DrawList.LastOpaqueQueue)
            {
                DrawSky(gpu, list, level, sky);
                skyIsDue = false;
            }

            int near = gpu.IsSoftware ? NearFloor.Rows(list, call, height) : 0;
            if (near > 0)
                Draw(call with { Clip = new Rect(0, 0, width, near), SkipsMipmaps = true });
            Draw(near > 0 ? call with { Clip = new Rect(0, near, width, height - near) } : call);
        }

        if (skyIsDue)
            DrawSky(gpu, list, level, sky);
        foreach (ScreenEffect effect in camera.Effects)
        {
            for (int pass = 0; effect.Enabled && effect.Material.IsAlive() && pass < effect.Passes; pass++)
                Apply(gpu, effect.Material, target, width, height);
        }

        if (target is not null && target != _world)
            gpu.Textures.Resolve(target);

        void Draw(in DrawCall call) => gpu.Draw(call, Globals, level, camera.Replacement, needsDepth);
    }

    private Color Dimmed(Color color, ShaderFeatures level)
    {
        Vector4 brightness = (level & Brightness) == 0 ? Vector4.One : Globals.GetVector(s_brightness, Vector4.One) * 2;
        return Color.FromVector((color.ToVector() * Vector4.Min(brightness, Vector4.One)) with { W = 1 });
    }

    private void Apply(Gpu gpu, Material effect, RenderTexture? target, int width, int height)
    {
        RenderTexture before = RenderTextures.Take(width, height, 0, 1, withAlpha: true);
        gpu.Textures.CopyDrawn(target, before);
        gpu.DrawInto(target, width, height);
        gpu.DrawScreen(effect, before, Globals);
        RenderTexture.GiveBack(before);
    }

    private void DrawSky(Gpu gpu, DrawList list, ShaderFeatures level, Sky? sky)
    {
        Matrix4x4.Invert(list.ViewProjection, out Matrix4x4 fromScreen);
        gpu.Standard.SetMatrix(s_fromScreen, fromScreen);
        Texture? texture = sky?.Texture;
        gpu.DrawScreen(_skyMaterial, texture, Globals, (level & Brightness) | (texture.IsAlive() ? Textured : None));
    }

    /// <summary>Light of the level for whoever sets no lighting of its own: the sun, and from above and below what the sky gives.</summary>
    private void SetLight(ShaderValues standard, Sky? sky)
    {
        ReadOnlySpan<Light> lights = Running<Light>();
        Light? sun = Shining(lights, 0) ?? (lights.IsEmpty ? null : lights[0]);

        Vector3 shines = sun?.Transform.Forward ?? Vector3.Normalize(new Vector3(0.5f, -0.6f, 0.6f));
        Vector3 color = sun?.Emitted ?? new Vector3(0.8f);
        standard.SetVector(s_sunColor, new Vector4(color, 1));
        standard.SetVector(s_sunDirection, new Vector4(-shines, 0));
        standard.SetVector(s_characterLight, new Vector4(color * 2, 0));
        standard.SetVector(s_characterLightDirection, new Vector4(shines, 1));
        (Vector4 secondColor, Vector4 secondDirection) = CharacterLight(lights, 1);
        (Vector4 thirdColor, Vector4 thirdDirection) = CharacterLight(lights, 2);
        standard.SetVectors(s_characterLights, [secondColor, thirdColor, secondDirection, thirdDirection]);
        standard.SetMatrix(s_environmentRotation, Matrix4x4.Identity);
        standard.SetVector(s_frameTime, new Vector4(Runtime.Current.Clock.ShaderTime, 0, 0, 0));

        Vector4 top = (sky?.Top ?? Color.FromRgb(0x2F6690)).ToVector(), horizon = (sky?.Horizon ?? Color.FromRgb(0xD9E2E7)).ToVector();
        standard.SetVector(s_skyTop, top);
        standard.SetVector(s_skyHorizon, horizon);
        standard.SetVector(s_skyGlow, sky?.SunGlow.ToVector() ?? default);
        if (sky is { FogEnd: > 0 })
            standard.SetVector(s_fog, new Vector4(sky.FogStart, 1 / Math.Max(0.01f, sky.FogEnd - sky.FogStart), 0, 0));

        float ambient = sky?.Ambient ?? 1;
        Vector4 above = (top + horizon) * (0.42f * ambient), below = ((horizon * 0.22f) + new Vector4(0.06f, 0.05f, 0.04f, 0)) * ambient;
        for (int i = 0; i < 3; i++)
        {
            float middle = (above[i] + below[i]) / 2, slope = (above[i] - below[i]) / 4;
            standard.SetMatrix(s_environment[i], new Matrix4x4(0, 0, 0, 0, 0, 0, 0, slope, 0, 0, 0, 0, 0, slope, 0, middle));
        }
    }

    /// <summary>
    /// What reaches a surface of the normal n in one colour channel is m · M · m, with m = (n turned by "envRot", 1). Written out that is
    /// a sum of nine terms, which the programs work out much faster.
    /// </summary>
    private void SetEnvironment(ShaderValues standard)
    {
        Matrix4x4 rotation = Matrix(s_environmentRotation, standard);
        rotation.Translation = Vector3.Zero;
        (rotation.M14, rotation.M24, rotation.M34, rotation.M44) = (0, 0, 0, 1);
        Matrix4x4 back = Matrix4x4.Transpose(rotation);
        Span<Vector4> terms = stackalloc Vector4[9];
        for (int i = 0; i < 3; i++)
        {
            Matrix4x4 m = rotation * Matrix(s_environment[i], standard) * back;
            terms[0][i] = m.M44 + m.M33;
            terms[1][i] = m.M14 + m.M41;
            terms[2][i] = m.M24 + m.M42;
            terms[3][i] = m.M34 + m.M43;
            terms[4][i] = m.M12 + m.M21;
            terms[5][i] = m.M23 + m.M32;
            terms[6][i] = m.M31 + m.M13;
            terms[7][i] = m.M11 - m.M33;
            terms[8][i] = m.M22 - m.M33;
        }

        standard.SetVectors(s_environmentTerms, terms);
    }

    private Matrix4x4 Matrix(int property, ShaderValues standard) =>
        Globals.GetMatrix(property) ?? standard.GetMatrix(property) ?? Matrix4x4.Identity;

    /// <summary>Colour and direction, so that a strength of 1 is as bright as that of the sun.</summary>
    private static (Vector4 Color, Vector4 Direction) CharacterLight(ReadOnlySpan<Light> lights, int number) =>
        Shining(lights, number) is { } light ? (new Vector4(light.Emitted * 7, 0), new Vector4(light.Transform.Forward, 0)) : default;

    /// <summary>Lights that are out don't count: a UI scene is lit by its own while the world's sun is out.</summary>
    private static Light? Shining(ReadOnlySpan<Light> lights, int number)
    {
        foreach (Light light in lights)
        {
            if (!light.IsOut && number-- == 0)
                return light;
        }

        return null;
    }
}
