using System.Globalization;
using System.Numerics;

namespace Corelay.Formats;

/// <summary>One event of a cut-scene. Scripts get those of sound and dialogue, and call its members by name.</summary>
public sealed class PlotEvent
{
    private const string WaitList = "wait_event";

    // Scripts read these fields by exactly these names.
    private readonly Dictionary<string, Param> m_params = [];
    private PlotEventType m_type = PlotEventType.None;
    private float m_time;
    private int m_index;
    private bool m_fired;
    private bool m_complete;

    private List<int>? _awaited;

    /// <summary>Its place in the script, from 0. Wait lists name events by it.</summary>
    public int index { get => m_index; set => m_index = value; }

    public PlotEventType Type { get => m_type; set => m_type = value; }

    /// <summary>Where it begins in its file.</summary>
    public int Line { get; private set; }

    /// <summary>Such an event can fire while the clock is held, once those of its wait list are complete.</summary>
    public bool CanWait => Type is PlotEventType.CharacterMoveReal or PlotEventType.CharacterFaceToTarget;

    // Scripts call this member by exactly this name.
    public new PlotEventType GetType() => Type;

    public void SetType(PlotEventType type) => Type = type;

    /// <summary>Seconds on the plot's clock. With a negative time it fires while the plot is set up.</summary>
    public float GetTime() => m_time;

    public void SetTime(float time) => m_time = time;

    public void Fire() => m_fired = true;

    public void Complete() => m_complete = true;

    public bool IsFired() => m_fired;

    public bool IsComplete() => m_complete;

    public Dictionary<string, Param> GetParams() => m_params;

    public Param? GetParam(string name) => m_params.GetValueOrDefault(name);

    /// <summary>The value of a parameter that the event must have.</summary>
    public object? GetObject(string name) => (GetParam(name) ?? throw Unusable(name)).value;

    // A parameter that is left out is 0, false or null. One of another kind, or a number that didn't convert, is an error.
    public int GetInt(string name) => Get<int>(name);

    public float GetFloat(string name) => Get<float>(name);

    public bool GetBool(string name) => Get<bool>(name);

    public string? GetString(string name) => GetParam(name)?.value is null ? null : Get<string>(name);

    /// <summary>"pos" reads pos_x, pos_y and pos_z.</summary>
    public Vector3 GetVector(string name) => new(GetFloat(name + "_x"), GetFloat(name + "_y"), GetFloat(name + "_z"));

    /// <summary>Adds a parameter. One that is there stays as it is.</summary>
    public void SetParam(string name, string desc, object value) =>
        m_params.TryAdd(name, new Param { desc = desc, value = value, type = value.GetType() });

    /// <summary>The indices in "wait_event", which blanks separate. What is no index is passed over.</summary>
    public List<int> GetWaitEvents() => _awaited ??=
    [
        .. (GetString(WaitList) ?? throw Unusable(WaitList)).Split(' ')
            .Select(piece => int.TryParse(piece, CultureInfo.InvariantCulture, out int awaited) ? awaited : -1)
            .Where(awaited => awaited >= 0),
    ];

    /// <summary>Reads a line each for type, time and the number of parameters, then one for each parameter.</summary>
    public void ReadText(PlotReader reader)
    {
        string typeName = reader.ReadValue("type");
        Line = reader.Line;
        Type = Enum.TryParse(typeName, out PlotEventType type) && !typeName.Contains(',', StringComparison.Ordinal)
            ? type
            : throw reader.Mistake($"there is no event type \"{typeName}\"");
        PlotEventDef definition = reader.Definitions((int)type) ?? throw reader.Mistake($"{PlotEventDef.Table} has no row for {type}");
        m_time = reader.Parse<float>(reader.ReadValue("time"));

        int count = reader.Parse<int>(reader.ReadValue("param count"));
        if (count > Math.Min(definition.sParam.Length, definition.sParamType.Length))
            throw reader.Mistake($"{type} doesn't have {count} parameters");
        for (int i = 0; i < count; i++)
        {
            string text = reader.ReadValue(definition.sParam[i]);
            var param = m_params[definition.sParam[i]] = new Param { type = KindOf(definition.sParamType[i]) };
            param.SetValue(text);
            reader.Doubt(param.value is null, PlotReader.NotA(param.type, text));
        }
        reader.Doubt(CanWait && GetParam(WaitList) is null, $"{type} needs \"{WaitList}\", even an empty one");
    }

    public void WriteText(TextWriter writer)
    {
        PlotScript.WriteLines(writer, ("type", Type), ("time", m_time), ("param count", m_params.Count));
        foreach ((string name, Param p) in m_params)
            PlotScript.WriteLines(writer, ("param", null), ("key", name), ("desc", p.desc), ("value", p.value), ("type", p.type));
    }

    private static Type? KindOf(string letter) => letter switch
    {
        "I" or "i" => typeof(int),
        "F" or "f" => typeof(float),
        "s" => typeof(string),
        "b" => typeof(bool),
        _ => null,
    };

    private T? Get<T>(string name) => GetParam(name) switch
    {
        null => default,
        { value: T value } => value,
        _ => throw Unusable(name),
    };

    private InvalidOperationException Unusable(string name) => new($"Event {index} ({Type}, line {Line}) has no usable \"{name}\"");

    public sealed class Param
    {
        public string desc = "";

        /// <summary>Null when its text didn't convert.</summary>
        public object? value;

        public Type? type;

        public void SetValue(string text) => value = PlotReader.Convert(text, type);
    }
}
