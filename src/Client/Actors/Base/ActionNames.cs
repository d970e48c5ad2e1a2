using System.Globalization;
using Engine;
using static Corelay.Actors.CustomActor;

namespace Corelay.Actors;

/// <summary>The names of clips that have to be put together or read from the global keys, worked out once in a run.</summary>
internal sealed class ActionNames
{
    private readonly Dictionary<(ActionType Type, int Param), string> _numbered = [];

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
        if (!_numbered.TryGetValue((type, param), out string? name))
        {
            name = ActionName[(int)type].Replace("{0}", param.ToString(CultureInfo.InvariantCulture), StringComparison.Ordinal);
            _numbered.Add((type, param), name);
        }
        return name;
    }

    private static string[] Read(string key, string[] builtIn) =>
        DataManager.globalDataProvider.GetGlobalInfo(key)?.StringValue.Split('_', StringSplitOptions.RemoveEmptyEntries) is [_, ..] names
            ? names
            : builtIn;
}
