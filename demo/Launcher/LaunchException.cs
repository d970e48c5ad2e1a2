namespace Corelay.Demo.Launcher;

/// <summary>The game can't be started. The message tells the player what to do.</summary>
public sealed class LaunchException(string message) : Exception(message);
