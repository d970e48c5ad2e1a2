using System.Reflection;

namespace Corelay.Tour;

/// <summary>
/// Marks a static method that takes a <see cref="Trip"/> and plays one station of story/stations.csv. It finds the hero either where
/// that table puts him or where the station before has left him, with no screen open, and leaves none open.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
internal sealed class StationAttribute(string name, string title) : Attribute
{
    public string Name => name;

    public string Title => title;

    /// <summary>The letter before the number: none in the story, F on the fairground, X for what has no place of its own.</summary>
    public string Part => name.TrimEnd([.. "0123456789"]);

    public int Number => int.Parse(name.AsSpan(Part.Length), provider: null);
}

/// <summary>The stations in their order: the story, the booths, then the rest.</summary>
internal static class Itinerary
{
    private static readonly (StationAttribute Station, Action<Trip> Play)[] s_stations =
    [
        .. from type in typeof(Itinerary).Assembly.GetTypes()
           from method in type.GetMethods(BindingFlags.Static | BindingFlags.Public)
           let station = method.GetCustomAttribute<StationAttribute>()
           where station is not null
           orderby station.Part, station.Number
           select (station, method.CreateDelegate<Action<Trip>>()),
    ];

    public static IEnumerable<string> Names => s_stations.Select(entry => entry.Station.Name);

    /// <summary>Each station goes on from the one before. After a gap or a failure, the server puts the hero at the next.</summary>
    /// <param name="wanted">None for all.</param>
    public static void Walk(Trip trip, Checks checks, string[] wanted)
    {
        StationAttribute? passed = null;
        foreach ((StationAttribute station, Action<Trip> play) in s_stations)
        {
            if (wanted.Length > 0 && !wanted.Contains(station.Name, StringComparer.OrdinalIgnoreCase))
            {
                passed = null;
                continue;
            }
            bool goesOn = passed is not null && (station.Part != "" || passed.Number + 1 == station.Number);
            passed = checks.Visit($"{station.Name} {station.Title}", () => trip.Play(station, play, goesOn), isNeeded: false)
                ? station : null;
        }
    }
}
