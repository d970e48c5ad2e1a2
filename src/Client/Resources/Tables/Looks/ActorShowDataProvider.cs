/*
 * Loads three tables about an actor's appearance and answers lookups from memory. Outfit parts are
 * grouped by model, family and show number, so one lookup gives all parts of an outfit. Footsteps
 * are kept in one dictionary per movement type, and their effect ids are also collected in a set.
 * Load has to run before the getters find anything, and it clears the outfit and footstep
 * collections first, so a second run doesn't add to the old rows.
 */
using Corelay.Formats;

namespace Corelay.Resources;

/// <summary>The parts of outfits, the looks of weapons and the rhythm of footsteps.</summary>
public sealed class ActorShowDataProvider : IBaseProvider
{
    /// <summary>
    /// Taken off each step's start time while loading: 0.50 in the table is kept as 0.44.
    /// </summary>
    private const float SecondsBeforeContact = 0.06f;

    /// <summary>
    /// The keys are the exact, case-sensitive names of the enum members, so renaming a member makes
    /// the table rows that use its old name fail to load.
    /// </summary>
    private static readonly Dictionary<string, CommonModelType> s_types =
        Enum.GetValues<CommonModelType>().ToDictionary(type => type.ToString());

    private readonly Dictionary<(ushort Model, CommonModelType Type, ushort Show), List<ActorShowData>> _shows = [];
    private readonly KeyedTable<uint, WeaponShowData> _weapons = new("configs/player/weapon_show.csv", weapon => weapon.nUniId);

    // By job. Running, running in a fight, riding.
    private readonly Dictionary<uint, ActorFootPrint>[] _footPrints = [[], [], []];

    private readonly HashSet<uint> _footPrintEffects = [];

    /// <summary>Every effect that a footstep can leave.</summary>
    public IReadOnlyCollection<uint> FootPrintEffects => _footPrintEffects;

    public void Load()
    {
        LoadShows();
        LoadFootPrints();
        _weapons.Load();
    }

    /// <summary>The parts of an outfit, in a new array, or null when there is none. The type is a <see cref="CommonModelType"/>.</summary>
    public ActorShowData[]? GetActorShowData(uint model_id, int type, uint show_id) =>
        _shows.TryGetValue(((ushort)model_id, (CommonModelType)type, (ushort)show_id), out List<ActorShowData>? parts) ? [.. parts] : null;

    /// <summary>The footsteps of a job: type 1 running, 2 running in a fight, 3 riding.</summary>
    public ActorFootPrint? GetFootPrintInfo(uint type, uint jobId) =>
        type >= 1 && type <= _footPrints.Length ? _footPrints[type - 1].GetValueOrDefault(jobId) : null;

    public WeaponShowData? GetWeaponShowData(uint uniId) => _weapons.Find(uniId);

    private void LoadShows()
    {
        const string File = "configs/player/actor_show.csv";
        _shows.Clear();
        foreach (ActorShowData part in Table.Read<ActorShowData>(File))
        {
            // One unknown family name stops the whole load, because the part could not be filed
            // under any key.
            if (!s_types.TryGetValue(part.Type ?? "", out CommonModelType type))
                throw new TableException($"{File}: model {part.ModelId} has a part of the unknown type \"{part.Type}\"");
            (part.Type, part.Family) = (null, type);
            // Has to follow the read of the whole row, since it overwrites the archive and mesh in
            // place and then drops the edition's own names.
            EditionResource.Apply(Util.GetSpeRes(), part.bSpeRes, ref part.AssetBundle, ref part.Mesh, ref part.sSpeAssetBundle,
                ref part.sSpeMesh);

            // Rows with the same key are parts of one outfit, not duplicates, and stay in table
            // order.
            _shows.AddToList((part.ModelId, type, part.ShowId), part);
        }
    }

    private void LoadFootPrints()
    {
        const string File = "configs/player/foot_print.csv";
        CSVDocument table = Table.Open(File);
        CSVDocument.Column types = Column<byte>("Type"), jobs = Column<uint>("Id"), counts = Column<byte>("Count");
        _footPrintEffects.Clear();
        foreach (Dictionary<uint, ActorFootPrint> jobsOfType in _footPrints)
            jobsOfType.Clear();

        for (int row = 0; row < table.RowCount; row++)
        {
            int type = types.GetUInteger8(row);
            // Type is used below as index type - 1, so rows outside 1 to 3 are skipped before
            // anything else in them is read.
            if (type < 1 || type > _footPrints.Length)
                continue;
            uint job = jobs.GetUInteger32(row);
            var steps = new ActorFootPrint { FootCount = counts.GetUInteger8(row) };
            // Checked before the loop, because the step arrays have four slots and a count of 5
            // would write past their end.
            if (steps.FootCount > ActorFootPrint.MaxFootCount)
                throw new TableException($"{File}: job {job} has {steps.FootCount} steps, {ActorFootPrint.MaxFootCount} are the most");

            for (int i = 0; i < steps.FootCount; i++)
            {
                // Column names count from 1, so i = 0 reads StartTime1. A column is looked up only
                // for steps a row has: a missing StartTime4 fails only when some row has four
                // steps.
                steps.StartTime[i] = Column<float>($"StartTime{i + 1}").GetFloat(row) - SecondsBeforeContact;
                steps.StartOffsetX[i] = Column<float>($"StartOffsetX{i + 1}").GetFloat(row);
                steps.StartOffsetY[i] = Column<float>($"StartOffsetY{i + 1}").GetFloat(row);
                steps.EffectId[i] = Column<uint>($"FootPrintEffect{i + 1}").GetUInteger32(row);
                // Id 0 stays in the step but is left out of the set of effects.
                if (steps.EffectId[i] != 0)
                    _footPrintEffects.Add(steps.EffectId[i]);
            }
            // A job may appear once under each type; a second row of the same type stops the load.
            if (!_footPrints[type - 1].TryAdd(job, steps))
                throw new TableException($"{File}: job {job} has two rows of type {type}");
        }

        CSVDocument.Column Column<T>(string name) =>
            (table.GetColumn(name) ?? throw new TableException($"{File} has no column {name}")).Of<T>(File);
    }
}
