using System.Numerics;

namespace Corelay.Demo.Server;

/// <summary>The words of the steps' column Unlocks that the world's code asks for.</summary>
public static class Feature
{
    public const string Team = "team", Pet = "pet", Mount = "mount", General = "general", Lantern = "lantern", Talent = "talent";
    public const string Warden = "warden";

    /// <summary>Is had while one stands on the fairground.</summary>
    public const string Fair = "fair";
}

/// <summary>What the world remembers of a name, also while nobody plays it.</summary>
public sealed class Character(GameData data, string name, uint id)
{
    public string Name { get; } = name;

    public uint Id { get; } = id;

    public StepRow Step { get; private set; } = data.Steps[1];

    /// <summary>How many of the step's count are done.</summary>
    public int Done { get; internal set; }

    public int Experience { get; internal set; }

    public LevelRow Level => data.Levels.Last(level => level.Experience <= Experience);

    /// <summary>Counts by item id.</summary>
    public Dictionary<int, int> Bag { get; } = [];

    public Dictionary<Slot, ItemRow> Worn { get; } = [];

    /// <summary>What the steps before his have opened.</summary>
    public HashSet<string> Features { get; } = [];

    internal uint PhotoVersion { get; set; }

    internal int SceneId { get; set; }

    internal Vector2 Place { get; set; }

    /// <summary>From where he went to the fairground.</summary>
    internal (int SceneId, Vector2 Place) WayBack { get; set; }

    /// <summary>The bushes that he has picked and the robbers that he has beaten.</summary>
    internal HashSet<RoleRow> Spent { get; } = [];

    internal Hero? Hero { get; set; }

    internal void Add(int itemId, int count)
    {
        if (itemId != 0 && (Bag[itemId] = Bag.GetValueOrDefault(itemId) + count) <= 0)
            Bag.Remove(itemId);
    }

    /// <summary>Takes the step's rewards and goes on to the next.</summary>
    internal void CompleteStep()
    {
        Add(Step.Gives, 1);
        Add(Step.Takes, -1);
        foreach (string feature in Cells.Words(Step.Unlocks))
        {
            Features.Add(feature);
            foreach (ItemRow gift in data.Items.Values.Where(item => item.ComesWith == feature))
            {
                Add(gift.Id, 1);
                Worn[gift.WornAs] = gift;
            }
        }
        (Step, Done) = (data.Steps[Step.Id + 1], 0);
        Experience = Math.Max(Experience, data.Levels[Step.Level - 1].Experience);
    }

    /// <summary>An escort that he has left begins again, with the goods that he had then.</summary>
    internal void RestartEscort()
    {
        int first = Step.RestartAt;
        while (first != 0 && Step.Id > first)
        {
            (Step, Done) = (data.Steps[Step.Id - 1], 0);
            Add(Step.Gives, -1);
            Add(Step.Takes, 1);
        }
        Spent.RemoveWhere(role => first != 0 && role.FromStep >= first);
    }

    internal void StartAt(PlaceRow station)
    {
        (Step, Done, Experience) = (data.Steps[1], 0, 0);
        Bag.Clear();
        Worn.Clear();
        Features.Clear();
        Spent.Clear();
        while (Step.Id < station.Step)
        {
            if (Step.Kind == StepTask.Wear)
                Worn[data.Items[Step.Target].WornAs] = data.Items[Step.Target];
            else if (Step.Kind == StepTask.Gather)
                Add(data.Collections[Step.Target].Item, Step.Count);
            else if (Step.Kind == StepTask.Fish)
                Add(Step.Target, Step.Count);
            CompleteStep();
        }
        (SceneId, Place, WayBack) = (station.SceneId, station.Place, (Step.SceneId, Step.Place));
    }
}
