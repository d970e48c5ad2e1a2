namespace Corelay.Resources;

/// <summary>A scene to enter, and the point of the world at which the player arrives.</summary>
/// <param name="Archive">Holds the level "SceneName_s".</param>
/// <param name="ConfigId">The scene's row. Several rows may share a level and a grid, each with areas of its own.</param>
public sealed record SceneRequest(string Archive, uint ConfigId, string SceneName, string GridName, float X, float Y)
{
    internal string MaskFile => $"configs/block/{GridName}/{ConfigId}.area_alone";

    internal string GroundFile(string extension) => $"configs/block/{GridName}/{GridName}.{extension}";
}
