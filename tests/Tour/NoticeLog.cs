using Engine;

namespace Corelay.Tour;

/// <summary>Reads the short lines at the top of the screen in every frame, so that none is missed.</summary>
internal sealed class NoticeLog
{
    private readonly List<string> _unread = [];
    private Text[] _shown = [];

    public NoticeLog(Tourist player) => player.FrameEnded += _ => Look();

    /// <summary>Whether a line has said so since the last time that this was true.</summary>
    public bool Take(string part) => _unread.RemoveAll(line => line.Contains(part, StringComparison.Ordinal)) > 0;

    private void Look()
    {
        Text[] shown = SceneObject.Find("TopCanvas/TopLayer/Notices/Lines")?.GetComponentsInChildren<Text>() ?? [];
        _unread.AddRange(shown.Except(_shown).Select(line => line.Value));
        _shown = shown;
    }
}
