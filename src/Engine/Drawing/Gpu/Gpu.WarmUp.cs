using System.Numerics;
using static Engine.ShaderFeatures;

namespace Engine;

/// <summary>
/// Spares frames the wait for a shader. That takes two steps: a program is linked, and then the driver makes machine code for it when
/// it first draws with it, anew for each blend state, vertex layout and kind of texture.
/// </summary>
internal sealed partial class Gpu
{
    /// <summary>Mesa lays a vertex array out anew once its pointers have changed a few times, and that needs other code.</summary>
    private const int Rehearsals = 6;

    private static readonly Rect s_nowhere = new(0, 0, 0, 0);

    public void Compile(Shader shader, ShaderFeatures variant) => _programs.Get(shader, variant);

    /// <summary>Links the variants that a material, and most of its like, need in this level.</summary>
    public void Link(Material material, ShaderValues globals, ShaderFeatures level)
    {
        Shader shader = material.Shader;
        var call = new DrawCall { Material = material };
        if (shader.Program is ShaderProgram.Screen or ShaderProgram.Sky)
        {
            Compile(shader, shader.Features | (shader.Program == ShaderProgram.Sky ? level & Brightness : None));
            return;
        }

        // Weapons are rigid, and a figure may have parts that glow. Unlit things also show before a UI camera, which knows no fog.
        // A UI scene has projected shadows at every quality.
        Link(call, globals, level);
        Link(call, globals, level | ProjectedShadow);
        if (shader.Program is ShaderProgram.Character or ShaderProgram.Caster or ShaderProgram.Unlit)
            Link(call with { Skinned = true }, globals, level);
        if (shader.Program != ShaderProgram.Unlit)
            return;
        Link(call, globals, level & ~Fog);
        if ((shader.Features & Particle) == 0)
            return;
        Link(call with { IsParticles = true }, globals, level);
        Link(call with { IsParticles = true }, globals, level & ~Fog);
    }

    /// <summary>Draws calls into the present target without touching a pixel. Those with indices stand for streamed vertices.</summary>
    public void Rehearse(IEnumerable<DrawCall> calls, ShaderValues globals, ShaderFeatures level, bool testsDepth)
    {
        (FrameData frame, FrameCounters counted, int triangles, int uploads) = (_frame, Counters, _trianglesOfFrame, Memory.Uploads);
        var blank = new FrameData();
        blank.Instances.Take(Rehearsals);
        blank.Bones.Take(3);
        blank.Vertices.Take(1);
        blank.Indices.Take(3);
        Send(blank);
        _meshes.SendPreSkinned([default], blank.Indices.All);
        foreach (DrawCall call in calls)
        {
            Mesh? mesh = call.IndexCount > 0 ? null
                : new Mesh { Positions = [default], BoneWeights = call.Skinned ? [default] : [], SubMeshes = [[0, 0, 0]] };
            DrawCall nothing = call with { Mesh = mesh, InstanceCount = 1, FirstFigure = NoFigure, Clip = s_nowhere };
            for (int i = 0; i < Rehearsals; i++)
                Draw(nothing with { FirstInstance = i }, globals, level, replacement: null, testsDepth);
            mesh?.ReleaseAsset();
        }

        (_frame, Counters, _trianglesOfFrame, Memory.Uploads) = (frame, counted, triangles, uploads);
    }

    /// <inheritdoc cref="Rehearse(IEnumerable{DrawCall}, ShaderValues, ShaderFeatures, bool)"/>
    public void RehearseScreen(Material material, Texture? texture, ShaderValues globals, ShaderFeatures features = None)
    {
        DrawScreen(material, texture, globals, features, s_nowhere);
        Counters.Calls--;
    }

    public void RehearseCrowd(ShaderValues globals, ShaderFeatures level)
    {
        if (!IsSoftware)
            return;

        // A crowd is drawn in the state that its first call has set.
        Rehearse([new DrawCall { Material = new Material(Shader.Find("Kaldrun/Character")!) }], globals, level, testsDepth: true);
        _crowd.Draw(_programs.Get(_crowd.Shader, None), [default], new CrowdPixel[CrowdRasterizer.BlockPixels], Vector2.One);
    }

    private void Link(in DrawCall call, ShaderValues globals, ShaderFeatures level)
    {
        Shader shader = call.Material.Shader;
        ShaderFeatures features = ShaderVariants.Choose(shader, call, globals, level, IsSoftware);
        Compile(shader, features);
        if (shader.Program is ShaderProgram.Unlit or ShaderProgram.Scenery or ShaderProgram.Ui or ShaderProgram.Water && !call.Skinned)
            Compile(shader, features | Textured);
        if (shader.Program == ShaderProgram.Character && (shader.Features & PortraitLight) == 0)
            Compile(shader, features | Dissolve);
        if ((shader.Features & DepthPrepass) != 0)
            Compile(shader, features | DepthPrepass);
        if ((shader.Features & Silhouette) != 0)
            Compile(shader, ShaderVariants.Choose(shader, call with { IsSilhouette = true }, globals, level, IsSoftware));
    }
}
