/*
 * Pins down two rules of materials: values set on one outlast a change of shader, and a renderer
 * owns the material copy it hands out. xunit builds a new instance per test, so a fresh runtime
 * stands before the test body runs and is disposed after it. The collection name keeps these tests
 * from running beside others of that collection.
 */
using System.Numerics;

namespace Engine.Tests.Drawing;

[Collection("Runtime")]
public sealed class MaterialTests : IDisposable
{
    private readonly Runtime _runtime = new(new RuntimeOptions { ManualStep = 0.02f });

    public void Dispose() => _runtime.Dispose();

    [Fact]
    public void A_material_keeps_its_values_through_a_lower_shader_and_back()
    {
        var cloth = new Texture(1, 1);
        var material = new Material(Shader.Find("KPX/Charactors/Char-BRDF")!);
        material.SetTexture("sam_diffuse", cloth);
        material.SetFloat("_HighLight", 0.25f);

        material.Shader = Shader.Find("Kaldrun/CharacterLow")!;
        Assert.False(material.HasProperty("sam_diffuse"));
        Assert.True(material.HasTexture("sam_diffuse"));
        // An unknown name must leave the material on the shader it had.
        material.Shader = Shader.Find("no such shader")!;
        Assert.Equal("Kaldrun/CharacterLow", material.Shader.Name);
        material.Shader = Shader.Find("KPX/Charactors/Char-BRDF")!;

        Assert.Same(cloth, material.GetTexture("sam_diffuse"));
        Assert.Equal(0.25f, material.GetFloat("_HighLight"));
        // Nothing here sets this value, so it must come from the shader's defaults.
        Assert.Equal(Vector4.One, material.GetVector("_CC_LAPE"));
    }

    [Fact]
    public void Own_materials_are_what_shared_reads_and_end_with_their_renderer()
    {
        var stone = new Material(Shader.Find("Engine/Diffuse")!);
        var renderer = new SceneObject("wall").AddComponent<MeshRenderer>();
        // One material fills both slots, so replacing the first with a copy must leave the second
        // white.
        renderer.SharedMaterials = [stone, stone];

        Material own = renderer.Material!;
        own.Color = Color.Black;
        Assert.Same(own, renderer.SharedMaterial);
        Assert.Equal(Color.White, stone.Color);

        SceneObject copy = SceneObject.Copy(renderer.SceneObject);
        // The original goes first, which shows that the copied object does not lean on the dead
        // renderer's material.
        EngineObject.DestroyNow(renderer.SceneObject);
        Assert.False(own.IsAlive());
        Assert.True(stone.IsAlive());
        Assert.Equal([Color.Black, Color.White], copy.GetComponent<MeshRenderer>()!.SharedMaterials.Select(m => m.Color));
        Assert.All(copy.GetComponent<MeshRenderer>()!.SharedMaterials, m => Assert.True(m.IsAlive()));
    }
}
