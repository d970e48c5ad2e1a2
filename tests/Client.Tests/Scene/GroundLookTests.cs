/*
 * Checks what the scene's ground tells and shows: the material under a foot, the walls around a
 * limited zone, and the switch that hides the scenery. The first test builds its own terrain
 * object, while the others enter a prepared scene through the rig and then look up objects by
 * name.
 */
using System.Numerics;
using Engine;

namespace Client.Tests.Scene;

[Collection("Runtime")]
public sealed class GroundLookTests : IDisposable
{
    private const uint None = TerrainUtil.NoMaterial;

    private readonly SceneRig _rig = new();

    public void Dispose() => _rig.Dispose();

    // From west to east the control map is grey, green, blue and alpha, a metre each; the object's own marker says 9.
    [Theory]
    [InlineData("Kaldrun/ShadowTerrain", 0.5f, 0, 1u)]
    [InlineData("Kaldrun/ShadowTerrain", 1.5f, 1.5f, 2u)]
    [InlineData("Kaldrun/ShadowTerrain", 1.5f, 2.5f, None)]
    [InlineData("Kaldrun/ShadowTerrain", 4, 0, 4u)]
    [InlineData("Kaldrun/Terrain3", 2.5f, 0, 3u)]
    [InlineData("Kaldrun/Terrain3", 3.5f, 0, 9u)]
    [InlineData("Kaldrun/Terrain2", 2.5f, 0, 9u)]
    [InlineData("Kaldrun/Diffuse", 1.5f, 0, 9u)]
    public void A_foot_finds_what_the_ground_is_made_of(string shader, float x, float height, uint material)
    {
        var terrain = new SceneObject { Layer = TerrainUtil.GroundLayer };
        terrain.AddComponent<MeshCollider>().Mesh = new Mesh
        {
            Positions = [new(0, 0, 0), new(0, 0, 4), new(4, 0, 4), new(4, 0, 0)],
            TextureCoordinates = [new(0, 0), new(0, 1), new(1, 1), new(1, 0)],
            SubMeshes = [[0, 1, 2, 2, 3, 0]],
        };
        var paint = new Material(Shader.Find(shader)!);
        // The mesh is 4 m wide with u = x / 4, so x = 1.5 reads the second pixel. Grey is a tie,
        // which the first channel wins, and x = 4 reads the last pixel instead of wrapping round
        // to the first. A strongest channel that the shader does not use leads to the object's
        // marker.
        paint.SetTexture("_Control",
            new Texture(4, 1, [new(50, 50, 50, 50), new(9, 99, 0, 0), new(0, 9, 99, 0), new(0, 0, 9, 99)], readable: true));
        terrain.AddComponent<MeshRenderer>().SharedMaterial = paint;
        terrain.AddComponent<TerrainMaterialDesc>().MaterialIDs = [1, 2, 3, 4];
        terrain.AddComponent<ObjectMaterialDesc>().MaterialID = 9;
        Assert.Equal(material, TerrainUtil.SampleGroundLayer(new Vector3(x, height, 1)));
    }

    [Fact]
    public void A_limit_zone_has_four_walls_that_face_outwards_until_it_is_cleared()
    {
        _rig.Enter(SceneRig.Cove);
        // The sizes are half extents: walls stand 3 m away in z with a width of 18, and 9 m away
        // in x with a width of 6. Three of them stand at height 1, while the one at x = -5 keeps
        // the 7 passed in.
        SceneAreaAloneBlock.LoadLimitArea(new Vector3(4, 7, 10), 9, 3);
        Assert.Equal(
            [(4, 1, 13, 18, 0), (4, 1, 7, 18, 180), (13, 1, 10, 6, 90), (-5, 7, 10, 6, 270)],
            SceneRig.Named("zudang").Select(wall => wall.Transform).Select(wall =>
                (Whole(wall.Position.X), Whole(wall.Position.Y), Whole(wall.Position.Z),
                    Whole(wall.LocalScale.X * 4.5f), Whole(wall.EulerAngles.Y))));
        SceneAreaAloneBlock.LoadLimitArea(Vector3.Zero, 0, 3);
        Assert.Empty(SceneRig.Named("zudang"));

        static int Whole(float value) => (int)MathF.Round(value);
    }

    [Fact]
    public void The_scenery_can_be_hidden_and_comes_back_as_the_quality_has_it()
    {
        _rig.Enter(SceneRig.Cove);
        Managers.Quality.level = QualityLevels.Low;
        // An unusual mask proves that the second call restores the camera's own value and not a
        // default. While the map is hidden, 1025 leaves layers 0 and 10.
        Camera.Main!.LayerMask = ~32u;
        _rig.World.Lua("Export2Lua.SMap()");
        Assert.Equal((null, 1025u, CameraClear.Color), (SceneObject.Find("Map"), Camera.Main!.LayerMask, Camera.Main.Clear));
        _rig.World.Lua("Export2Lua.SMap() assert(Export2Lua.smapShow)");
        Assert.NotNull(SceneObject.Find("Map"));
        Assert.Equal((null, ~32u, CameraClear.Sky), (SceneObject.Find("Effect"), Camera.Main.LayerMask, Camera.Main.Clear));
    }
}
