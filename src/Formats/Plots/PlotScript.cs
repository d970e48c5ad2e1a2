namespace Corelay.Formats;

/// <summary>A cut-scene as its file describes it: a few settings, and timed events that fire in the order of the file.</summary>
public sealed class PlotScript
{
    /// <summary>The plot camera shows no NPCs and monsters but the plot's own characters.</summary>
    public bool hide_actors;

    /// <summary>There is no skip button.</summary>
    public bool not_skip;

    /// <summary>The screen goes black for a moment after the end.</summary>
    public bool screen_black;

    private readonly List<PlotEvent> _events = [];
    private int _id;
    private int _fileId = -1;
    private string _name = "Name";
    private int _sceneId = -1;
    private int _startEffect;
    private bool _showsUi;
    private bool _fadesWhenSkipped = true;
    private bool _recoversCameraAtOnce;

    public static string PathOf(int id) => $"configs/plot/plot_{id}.txt";

    /// <summary>A file that doesn't begin with "1" gives a script without any event, which never ends by itself.</summary>
    /// <exception cref="PlotFormatException">The file has a mistake.</exception>
    public static PlotScript Load(PlotReader reader)
    {
        var script = new PlotScript();
        reader.Doubt(!reader.HasPreamble || !reader.IsPreambleALine, "a plot begins with the bytes \"1\", CR and LF");
        if (!reader.HasPreamble)
            return script;

        int count = script.ReadHeader(reader);
        for (int i = 0; i < count; i++)
        {
            script._events.Add(new PlotEvent { index = i });
            script._events[i].ReadText(reader);
        }
        if (reader.IsStrict && !reader.IsAtEnd)
            throw reader.Mistake($"the last of {count} events ends here, but the file goes on");
        if (!script._events.Exists(e => e.Type == PlotEventType.End))
            script._events.Add(new PlotEvent { index = script._events.Count, Type = PlotEventType.End });
        return script;
    }

    public int GetId() => _id;

    public void SetId(int id) => _id = id;

    public int GetFileId() => _fileId;

    public string GetName() => _name;

    public void SetName(string name) => _name = name;

    public int GetSceneId() => _sceneId;

    public void SetSceneId(int sceneId) => _sceneId = sceneId;

    public List<PlotEvent> GetEvents() => _events;

    /// <summary>0 none, 1 a fade to black before the plot, 2 black at once. Both last until it is ready.</summary>
    public int GetStartEffect() => _startEffect;

    /// <summary>The game's UI stays, and no world is drawn.</summary>
    public bool IsShowUI() => _showsUi;

    /// <summary>Skipping fades to black first.</summary>
    public bool SkipFadeIn() => _fadesWhenSkipped;

    /// <summary>After the plot, the game's camera jumps to its old angle. Otherwise it turns there.</summary>
    public bool IsRecoverCameraOnce() => _recoversCameraAtOnce;

    /// <summary>For tools. Playing never sorts.</summary>
    public void SortEvents() => _events.Sort((a, b) => (a.GetTime(), a.index).CompareTo((b.GetTime(), b.index)));

    /// <summary>Whether all that the event waits for are complete. Numbers that name no event don't count.</summary>
    public bool IsWaitEventsComplete(int index)
    {
        foreach (int awaited in _events[index].GetWaitEvents())
        {
            if (awaited < _events.Count && !_events[awaited].IsComplete())
                return false;
        }
        return true;
    }

    /// <summary>A listing for tools, with each parameter's kind. <see cref="Load"/> can't read it.</summary>
    public void WriteText(TextWriter writer)
    {
        WriteLines(
            writer, ("id", _id), ("name", _name), ("scene id", _sceneId), ("hide actors", hide_actors), ("not skip", not_skip),
            ("event count", _events.Count));
        foreach (PlotEvent e in _events)
        {
            WriteLines(writer, ("event", null));
            e.WriteText(writer);
        }
    }

    // Plots have no binary form: these two leave the stream and the script as they are.
    public void ReadBinary(BinaryReader reader) { }

    public void WriteBinary(BinaryWriter writer) { }

    internal static void WriteLines(TextWriter writer, params ReadOnlySpan<(string Name, object? Value)> lines)
    {
        foreach ((string name, object? value) in lines)
            writer.Write(FormattableString.Invariant($"{name}:{value}\r\n"));
    }

    /// <returns>The number of events.</returns>
    private int ReadHeader(PlotReader reader)
    {
        while (true)
        {
            (string name, string value) = reader.ReadLine();
            switch (name)
            {
                case "id": _id = _fileId = reader.Parse<int>(value); break;
                case "name": _name = value; break;
                case "scene id": _sceneId = reader.Parse<int>(value); break;
                case "starteffect": _startEffect = reader.Parse<int>(value); break;
                case "hide actors": hide_actors = reader.Parse<bool>(value); break;
                case "not skip": not_skip = reader.Parse<bool>(value); break;
                case "is screenblack": screen_black = reader.Parse<bool>(value); break;
                case "is bShowUI": _showsUi = reader.Parse<bool>(value); break;
                case "skip fadein": _fadesWhenSkipped = reader.Parse<bool>(value); break;
                case "is_recoverCameraOnce": _recoversCameraAtOnce = reader.Parse<bool>(value); break;
                case "event count": return reader.Parse<int>(value);
                default: reader.Doubt(true, $"there is no setting \"{name}\""); break;
            }
        }
    }
}
