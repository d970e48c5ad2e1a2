namespace Corelay.Demo.Packer;

/// <summary>A mistake in the content. The message names the file.</summary>
public sealed class ContentException(string message) : Exception(message);
