using Corelay.Formats;

namespace Corelay.Tour;

/// <summary>Keeps every scene message that the player gets, a line of hex digits each, for the endurance tests to damage.</summary>
internal sealed class Recording : IDisposable
{
    private readonly StreamWriter _file;

    public Recording(string folder)
    {
        _file = File.CreateText(Path.Combine(folder, "messages.txt"));
        for (uint id = 0; id <= byte.MaxValue; id++)
            MessageDispatcher.CltLogicDispatcher.RegisterHandler(id, Keep);
    }

    public void Dispose() => _file.Dispose();

    private void Keep(ByteBuffer message) => _file.WriteLine(Convert.ToHexString(message.Written));
}
