/*
 * Keeps an actor's list of links in step with the effects that show them. OnLineCmd decodes a
 * message, finds the line module of the actor it names and passes the change on; the instance
 * methods update the list and have the actor play or remove the effects. A message for an actor
 * that isn't found, or has no such module, is read and dropped.
 */
using Corelay.Formats;

namespace Corelay.Actors;

/// <summary>The visible links, such as lightning, that run from an actor to others.</summary>
public sealed class LineModule : ActorModule
{
    /// <summary>In order of arrival.</summary>
    public List<LineInfo> lineInfos { get; private set; } = [];

    public static void OnLineCmd(ByteBuffer buffer)
    {
        switch ((LineCommand)buffer.ReadByte())
        {
            case LineCommand.Add:
                S2C.AddLine added = buffer.Read<S2C.AddLine>();
                Of(added.ActorId)?.AddLine(ToInfo(added.Line));
                break;
            case LineCommand.Remove:
                S2C.RemoveLine removed = buffer.Read<S2C.RemoveLine>();
                Of(removed.ActorId)?.RemoveLine(removed.LineId);
                break;
            case LineCommand.List:
                S2C.LineList list = buffer.Read<S2C.LineList>();
                Of(list.ActorId)?.SetLineInfos([.. list.Lines.Select(ToInfo)]);
                break;
        }
    }

    public override ModuleId GetModuleId() => ModuleId.eLine;

    public List<LineInfo> GetLines() => lineInfos;

    public void AddLine(LineInfo line)
    {
        // Ids aren't checked for duplicates: after two lines with id 7, one RemoveLine(7) leaves
        // the second.
        lineInfos.Add(line);
        actor.PlayLineEffect(line);
    }

    /// <summary>Removes the first line of that id.</summary>
    public void RemoveLine(uint lineId)
    {
        if (lineInfos.Find(line => line.lineId == lineId) is not { } first)
            return;
        actor.RemoveLineEffect(first);
        lineInfos.Remove(first);
    }

    /// <summary>The effects of lines that the new list lacks go on playing.</summary>
    public void SetLineInfos(List<LineInfo> lines)
    {
        // The list is taken over, not copied, and one fetched earlier through GetLines no longer
        // follows the changes.
        lineInfos = lines;
        foreach (LineInfo line in lines)
            actor.PlayLineEffect(line);
    }

    private static LineModule? Of(uint actorId) => ActorMgr.GetActor(actorId)?.lineModule;

    private static LineInfo ToInfo(S2C.Line line) => new() { lineId = line.LineId, lineConfigId = line.ConfigId, destId = line.DestId };
}
