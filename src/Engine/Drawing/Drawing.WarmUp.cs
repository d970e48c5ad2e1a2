/*
 * Prepares shaders ahead of time, so that the first frames needn't wait for them. WarmUpShaders
 * links the shaders, then rehearses sample draw calls under the level's features: first those of
 * the world on the world's target, then those of the UI on the screen. CallsOf derives samples
 * from the renderers in the scene, while UsualCalls and UsualUiCalls name what may turn up later
 * and get their materials from With.
 */
using static Engine.ShaderFeatures;

namespace Engine;

/// <summary>Which shaders are made ready behind the loading screen.</summary>
public sealed partial class Drawing
{
    /// <summary>
    /// Every shader is linked. Machine code takes a software driver ten times as long, so that is made only for what stands in the
    /// level and for what figures and effects usually bring.
    /// </summary>
    internal void WarmUpShaders()
    {
        if (Gpu is not { } gpu)
            return;
        Runtime runtime = Runtime.Current;
        ShaderFeatures level = LevelFeatures(Newest<Sky>()) | (AntiAliasing > 1 ? AlphaToCoverage : None);
        // Kept as an array because it is walked twice, for linking and for rehearsing. DrawCall is
        // a struct that compares by value, so renderers that share a material and a way of drawing
        // leave one entry.
        DrawCall[] inUse = [.. SceneObject.FindComponents<Renderer>().SelectMany(CallsOf).Distinct()];
        foreach (Material material in ShaderTable.All.Select(shader => new Material(shader)).Union(inUse.Select(call => call.Material)))
            gpu.Link(material, Globals, level);

        // Null when the world goes straight to the screen, whose size then serves for the
        // rehearsal.
        RenderTexture? world = WorldTarget(runtime);
        RenderTexture before = RenderTextures.Take(world?.Width ?? runtime.ScreenWidth, world?.Height ?? runtime.ScreenHeight, 0, 1, true);
        gpu.DrawInto(world, before.Width, before.Height);
        Texture plain = new(4, 4, new Color32[4 * 4]), glow = new(128, 128, new Color32[128 * 128]);
        gpu.Rehearse(inUse.Concat(UsualCalls(plain, glow)), Globals, level, testsDepth: true);
        gpu.RehearseCrowd(Globals, level);
        gpu.RehearseScreen(_skyMaterial, null, Globals, level & Brightness);
        foreach (Shader effect in ShaderTable.All.Where(shader => shader.Program == ShaderProgram.Screen))
            gpu.RehearseScreen(new Material(effect), before, Globals);
        RenderTexture.GiveBack(before);
        RenderTexture.GiveBack(world);
        // WorldTarget hands out _world as long as it is set, so the next frame would otherwise
        // draw into a target already given back.
        _world = null;
        gpu.DrawInto(null, runtime.ScreenWidth, runtime.ScreenHeight);
        // Without fog, as DrawCamera draws a UI camera. The two textures are still in use here, so
        // they are destroyed only afterwards.
        gpu.Rehearse(UsualUiCalls(plain, glow), Globals, level & ~Fog, testsDepth: false);
        EngineObject.DestroyNow(plain, assetsToo: true);
        EngineObject.DestroyNow(glow, assetsToo: true);
    }

    /// <summary>
    /// Gives one call for each living material and way of drawing it. A MeshRenderer's material
    /// from FloorQueue up to 2500 counts twice, since DrawCamera may split a call and draw the near
    /// part with SkipsMipmaps. Two materials, one of them in that range, make three calls.
    /// </summary>
    private static IEnumerable<DrawCall> CallsOf(Renderer renderer) =>
        from material in renderer.SharedMaterials
        where material.IsAlive()
        from call in (IEnumerable<DrawCall>)(renderer switch
        {
            SkinnedRenderer => [new() { Skinned = true }],
            ParticleSystem => [new() { IsParticles = true, ClampsTextures = true }],
            MeshRenderer when material.Queue is >= Material.FloorQueue and <= DrawList.LastOpaqueQueue =>
                [new(), new() { SkipsMipmaps = true }],
            MeshRenderer or SpriteRenderer => [new() { ClampsTextures = renderer is SpriteRenderer }],
            _ => [new() { IndexCount = 3 }],
        })
        select call with { Material = material };

    private static IEnumerable<DrawCall> UsualCalls(Texture plain, Texture glow)
    {
        var figure = new DrawCall { Skinned = true, Texture = plain };
        DrawCall dissolving = With("Kaldrun/Character", figure);
        // The keyword stays with this one call, since With makes a new material each time. The
        // next call rehearses the same shader without it.
        dissolving.Material.EnableKeyword(Material.DissolveKeyword);
        dissolving.Material.SetTexture("_DissolveTex", plain);
        yield return dissolving;
        yield return With("Kaldrun/Character", figure with { Skinned = false });
        yield return With("KPX/Charactors/Char-BRDF-Local", figure with { IsSilhouette = true });
        foreach (string shader in (string[])["Character", "CharacterLow", "CharacterTransparent"])
            yield return With("Kaldrun/" + shader, figure);
        yield return With("KPX/Charactors/Char-BRDF", figure);
        foreach (string shader in (string[])["Engine/UnlitColor", "Engine/ParticleAdd", "Kaldrun/UnlitTransparent"])
        {
            yield return With(shader, new DrawCall());
            yield return With(shader, new DrawCall { Skinned = true });
        }

        foreach (string shader in (string[])["Engine/ParticleAdd", "Engine/ParticleBlend"])
        {
            yield return With(shader, new DrawCall { Texture = plain, IsParticles = true, ClampsTextures = true });
            yield return With(shader, new DrawCall { Texture = glow, IsParticles = true, ClampsTextures = true });
            yield return With(shader, new DrawCall { Texture = plain, IndexCount = 3 });
        }
    }

    private static IEnumerable<DrawCall> UsualUiCalls(Texture plain, Texture glow)
    {
        foreach (string shader in (string[])["Engine/Ui", "Kaldrun/UIImageGray"])
            yield return With(shader, new DrawCall { Texture = plain, IndexCount = 3, ClampsTextures = true });
        foreach (Texture texture in (Texture[])[plain, glow])
            yield return With("Engine/ParticleAdd", new DrawCall { Texture = texture, IsParticles = true, ClampsTextures = true });
    }

    /// <summary>
    /// The call's texture, which may be null, also becomes the material's main texture, so both
    /// places agree.
    /// </summary>
    private static DrawCall With(string shader, DrawCall call) =>
        call with { Material = new Material(Shader.Find(shader)!) { MainTexture = call.Texture } };
}
