using Engine;

namespace Corelay.ActorKinds;

internal static class MissingRow
{
    /// <summary>What <c>Init</c> answers for an actor that its table doesn't know. The log tells of each id once.</summary>
    public static bool Refuse(string table, uint id)
    {
        Runtime.Current.Log.WriteOnce(LogKind.Warning, $"{table} has no row {id}; actors with that id are left out");
        return false;
    }
}
