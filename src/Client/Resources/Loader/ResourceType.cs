namespace Corelay.Game.ResourceLoader;

/// <summary>What a file of the package becomes when it is loaded.</summary>
public enum ResourceType
{
    AssetBundle,
    AudioClipOGG,
    AudioClipWAV,

    /// <summary>Start-up files: they only have to be in the cache, and are read when somebody asks for them.</summary>
    Bytes,
    Text,
    Texture,
}

/// <summary>Folders with the resources of the regional editions.</summary>
public static class PkgResKey
{
    public const string eTaiWan = "zh-TW";
    public const string eHanGuo = "zh-HG";
    public const string eYueNan = "zh-YN";
}
