namespace Corelay.World;

/// <summary>Who struck an actor first, and so gets what he drops: a player by his global id, or a team.</summary>
public readonly record struct DropTargetInfo(uint globalId, DropTargetInfo.Type targetType, uint targetId)
{
    public enum Type : uint
    {
        ePlayer = 0,
        eTeam = 1,
    }
}
