using System.Globalization;
using Engine;
using static Corelay.Actors.CustomActor;

namespace Corelay.Actors;

/// <summary>The names of clips that have to be put together or read from the global keys, worked out once in a run.</summary>
internal sealed class ActionNames
{
    /// <summary>By type and number in one key, which is quicker than a tuple, also at its first use.</summary>
    private readonly Dictionary<long, string> _numbered = new(64);

    public static ActionNames Instance => Runtime.Current.Get<ActionNames>();

    /// <summary>A mount plays the first of these that it has, and its rider the clip of the same name.</summary>
    public string[] RideIdle =>
        field ??= Read("sRideIdleActionNames", ["RideIdle", "RideFlyIdle", "RideWaterIdle", "RideStandIdle", "KingRideIdle"]);

    /// <inheritdoc cref="RideIdle"/>
    public string[] RideRun => field ??= Read("sRideRunActionNames", ["RideWalk", "RideRun", "RideFlyRun", "RideWaterRun", "RideStandRun"]);

    /// <summary>Riders' clips that don't come with the body.</summary>
    public string[] LoadedOnDemand => field ??= Read("sRideLoadActions", ["KingRideIdle", "KingRideRun"]);

    public string Numbered(ActionType type, int param)
    {
        long key = ((long)type << 32) | (uint)param;
        if (!_numbered.TryGetValue(key, out string? name))
        {
            name = ActionName[(int)type].Replace("{0}", param.ToString(CultureInfo.InvariantCulture), StringComparison.Ordinal);
            _numbered.Add(key, name);
        }
        return name;
    }

    private static string[] Read(string key, string[] builtIn) =>
        DataManager.globalDataProvider.GetGlobalInfo(key)?.StringValue.Split('_', StringSplitOptions.RemoveEmptyEntries) is [_, ..] names
            ? names
            : builtIn;
}
