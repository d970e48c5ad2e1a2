/*
 * Gives the value and line modules the ids that tell them apart from other modules.
 */
namespace Corelay.Actors;

public class ValueModule : ActorModule
{
    public override ModuleId GetModuleId() => ModuleId.eValue;
}

public class LineModule : ActorModule
{
    public List<LineInfo> lineInfos { get; } = [];
    public override ModuleId GetModuleId() => ModuleId.eLine;
}
