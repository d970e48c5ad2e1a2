namespace Corelay.Battle;

/// <summary>A skill that the player casts, with its target.</summary>
public class SkillEventArgs(uint skillId, uint targetId) : EventArgs
{
    public uint skillId = skillId;
    public uint targetId = targetId;
}
