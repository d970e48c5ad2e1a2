namespace Engine;

/// <summary>A text file or bytes that an archive or the program brings along.</summary>
public sealed class TextAsset : EngineObject
{
    public byte[] Bytes { get; init; } = [];

    public string Text => System.Text.Encoding.UTF8.GetString(Bytes);
}
