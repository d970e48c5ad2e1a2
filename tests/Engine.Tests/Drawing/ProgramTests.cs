/*
 * Compiles each shader of the table, and the crowd shader besides, for desktop and embedded
 * OpenGL, once with few features and once with many; nothing is asserted, so only an exception
 * fails the test.
 */
using static Engine.ShaderFeatures;

namespace Engine.Tests.Drawing;

[Collection("Runtime")]
public sealed class ProgramTests
{
    /// <summary>
    /// Each shader with everything that a level, a mesh or a material can ask of it, on the OpenGL of desktops and of phones.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Every_shader_of_the_table_compiles_in_its_plainest_and_its_richest_variant(bool embedded)
    {
        Display.SkipWithout();
        using var runtime = new Runtime(new RuntimeOptions { Window = true, Title = "test", Width = 16, Height = 16, Embedded = embedded });
        foreach (Shader shader in ShaderTable.All.Append(new Shader("crowd", ShaderProgram.Crowd, ShaderKind.Opaque, None, [])))
        {
            ShaderFeatures level = Fog | Brightness | Rain | Skinned;
            // Normal map and gloss are asked only of character shaders with at least three
            // textures.
            if (shader.Program == ShaderProgram.Character)
                level |= Dissolve | Cutout | DoubleSided | VertexColor | EmissionMap
                    | (shader.Textures.Length >= 3 ? NormalMap | Gloss : None);
            if (shader.Program is ShaderProgram.Scenery or ShaderProgram.Ground)
                level |= LightMap | EmissionMap | Cutout | AlphaToCoverage | Textured;
            runtime.Drawing.Gpu!.Compile(shader, shader.Features & ~ProjectedShadow);
            // Silhouette and depth prepass are taken out last, so that they are missing even where
            // the shader itself lists them.
            runtime.Drawing.Gpu!.Compile(shader, (shader.Features | level) & ~(Silhouette | DepthPrepass));
        }
    }
}
