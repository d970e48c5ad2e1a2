using Corelay.Formats;
using Engine;

namespace Corelay.Actors;

/// <summary>
/// Numbers that the server keeps for an actor and for its skills: longer cooldowns, counts, conditions. NaN is "not set".
/// </summary>
public sealed class ValueModule : ActorModule
{
    private float[] _values = [];
    private Dictionary<uint, float[]>? _skillValues;

    public static void OnValueCmd(ByteBuffer buffer)
    {
        switch ((ValueCommand)buffer.ReadByte())
        {
            case ValueCommand.Values:
                S2C.ValueSync values = buffer.Read<S2C.ValueSync>();
                ActorMgr.GetActor(values.ActorId)?.valueModule?.ReplaceValues(values);
                break;
            case ValueCommand.SkillValues:
                S2C.SkillValueSync skills = buffer.Read<S2C.SkillValueSync>();
                ActorMgr.GetActor(skills.ActorId)?.valueModule?.UpdateSkillValues(skills);
                break;
        }
    }

    public override ModuleId GetModuleId() => ModuleId.eValue;

    public float GetValue(int index) => index >= 0 && index < _values.Length ? _values[index] : float.NaN;

    /// <summary>The index counts from 1. For a skill that has values, index 0 gives 0.</summary>
    public float GetSkillValue(uint skillId, uint index)
    {
        if (_skillValues?.GetValueOrDefault(skillId) is not { } values || index > values.Length)
            return float.NaN;
        return index == 0 ? 0 : values[index - 1];
    }

    /// <summary>What the message doesn't name is no longer set.</summary>
    private void ReplaceValues(in S2C.ValueSync sync)
    {
        if (sync.Values.Length == 0)
            _values = [];
        else if (_values.Length < sync.Length)
            _values = new float[sync.Length];
        Array.Fill(_values, float.NaN);

        foreach ((ushort index, int thousandths) in sync.Values)
        {
            if (index < _values.Length)
                _values[index] = WireUnits.FromThousandths(thousandths);
            else
                Runtime.Current.Log.WriteOnce(LogKind.Warning, "The server sent an actor's value with an index past the end of its list");
        }
    }

    /// <summary>Skills that the message doesn't name keep their values.</summary>
    private void UpdateSkillValues(in S2C.SkillValueSync sync)
    {
        _skillValues ??= [];
        foreach ((ushort skillId, int[] thousandths) in sync.Skills)
            _skillValues[skillId] = Array.ConvertAll(thousandths, value => WireUnits.FromThousandths(value));
    }
}
