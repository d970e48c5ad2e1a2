/*
 * Times how long configuration tables take to become lists of records, through CSVDocument and
 * through CsvHelper. Each Table<T> loads one demo file when it is constructed, grows it to a fixed
 * number of rows and keeps it in memory as two texts that differ only in their header. Run first
 * has each table check that both readers agree, and then times whole passes over the list, so
 * reading from disk is not part of the result.
 */
using System.Globalization;
using System.Reflection;
using System.Text;
using Corelay.Formats;
using CsvHelper;
using CsvHelper.Configuration;

namespace Corelay.Bench;

/// <summary>
/// Reads every configuration table into its records, beside CsvHelper. The demo's tables are grown by repeating their rows.
/// </summary>
[Benchmark("tables", "every configuration table, from its text to records; beside CsvHelper")]
public static class Tables
{
    private const int Rows = 5000;

    /// <summary>
    /// Constructing these reads the files by a path relative to the working directory, so the
    /// program must start in the folder that holds demo. A missing file surfaces as a
    /// TypeInitializationException.
    /// </summary>
    private static readonly ITable[] s_tables =
    [
        new Table<PlayerDef>("player/player_def"), new Table<Camp>("attr/camp_define"),
        new Table<AttrDataProvider.JumpConfig>("player/jump"), new Table<Skill>("skill/skill"), new Table<SkillLevel>("skill/skill_level"),
        new Table<SkillPosture>("skill/posture"), new Table<SkillPostureLevel>("skill/posture_level"),
        new Table<SkillTimePointDef>("skill/timepoint"), new Table<BornSkill>("skill/born_skill"),
        new Table<SkillGroup>("skill/skill_group"), new Table<BuffData>("skill/buff"), new Table<PassiveSkill>("skill/passive_skill"),
        new Table<ActorModelData>("player/actor_model"), new Table<SceneInfo>("scene/scene"), new Table<SceneMapInfo>("scene/sceneMap"),
        new Table<SceneAreaData>("scene/sceneArea"), new Table<SceneAreaProperty>("scene/sceneAreaProps"),
        new Table<MaterialDesc>("scene/objectMaterialDesc"), new Table<SceneAreaAloneData>("scene/sceneAreaAlone"),
        new Table<SceneTimeDefine>("weather/time_define"), new Table<SceneWeatherDefine>("weather/weather_define"),
        new Table<SceneWeatherConfig>("weather/scene_weather"), new Table<NPCInfo>("scene/sceneNpc"),
        new Table<TaskNPCInfo>("scene/sceneTaskNpc"), new Table<Trigger>("scene/sceneTrigger"),
        new Table<CommonEffectData>("effect/effect"), new Table<SkillEffectData>("skill/skill_effect"),
        new Table<ActorShowData>("player/actor_show"), new Table<FootPrint>("player/foot_print"),
        new Table<WeaponShowData>("player/weapon_show"), new Table<GateInfo>("scene/sceneGate"),
        new Table<LangDataDefine.LanguageData>("lang/Lang3"), new Table<LangDataDefine.LanguageData>("lang/Lang8"),
        new Table<MonsterInfo>("monster/monster"), new Table<MonsterSpawnInfo>("scene/sceneMonster"),
        new Table<PetInfo>("advance/PetAdvance"), new Table<DropShowWayInfo>("itemclient/DropShowWay"),
        new Table<ItemTypeModelInfo>("itemclient/itemTypeModel"), new Table<PreLoadInfo>("preload"), new Table<GlobalInfo>("global"),
        new Table<Download>("DownloadInfo"), new Table<PlayFuncInfo>("playfunc/playFunc"), new Table<QualityData>("quality"),
        new Table<QualityInfo>("qualityInfo"), new Table<CollectionInfo>("collection/collection"),
        new Table<MountFacadeInfo>("mount/mountFacade"), new Table<WujiangInfo>("wujiangclient/wujiang"),
        new Table<BonfireInfo>("bonfire/bonFire"), new Table<FamilyRoastInfo>("familyroastclient/FamilyRoast"),
        new Table<LineData>("line/line"), new Table<PlotEventDef>("plot/plotEventTyprInfo"), new Table<TitleData>("title/titleConfig"),
        new Table<MilitaryDataDefine>("militaryrank/militaryRank"),
    ];

    /// <summary>
    /// Hides the record type, so that tables of different types fit into one array and one loop.
    /// </summary>
    private interface ITable
    {
        void Read();

        void ReadWithCsvHelper();

        void Compare();
    }

    public static void Run()
    {
        // The check comes before the timing and throws at the first difference, so no times are
        // printed for readers that disagree.
        foreach (ITable table in s_tables)
            table.Compare();
        var comparison = new Comparison("this client", "CsvHelper 33.1.0");
        // Each table has the same number of rows, so the count of work is simply tables times
        // Rows.
        comparison.Add($"a row of {s_tables.Length} tables", s_tables.Length * Rows, () => ReadAll(table => table.Read()),
            () => ReadAll(table => table.ReadWithCsvHelper()));
        comparison.Finish();
    }

    /// <summary>
    /// Both readers go through this same loop and delegate, so its small cost falls on both alike.
    /// </summary>
    private static void ReadAll(Action<ITable> read)
    {
        foreach (ITable table in s_tables)
            read(table);
    }

    private sealed class Table<T> : ITable
        where T : class, new()
    {
        private readonly string _name;
        private readonly byte[] _text;

        // CsvHelper gets the same rows under plain column names.
        private readonly byte[] _plainText;
        private readonly ClassMap<T> _map = new DefaultClassMap<T>();

        public Table(string name)
        {
            _name = name;
            string[] lines = File.ReadAllLines(Path.Combine("demo", "Content", "configs", name + ".csv"));
            // Reduces a header cell to its bare name by dropping leading # signs and whatever
            // follows the first colon: "#nId:x" becomes "nId".
            string[] columns = [.. lines[0].Split(',').Select(column => column.TrimStart('#').Split(':')[0])];
            // A table with only a header gets one row of zeros, "0,0,0" for three columns, so that
            // there is something to repeat; without it the modulo below would divide by zero.
            string[] rows = lines.Length > 1 ? lines[1..] : [string.Join(',', columns.Select(_ => "0"))];
            // Goes round the rows until there are enough: with 3 rows, row 4 is rows[1] again.
            string body = string.Join('\n', Enumerable.Range(0, Rows).Select(row => rows[row % rows.Length]));
            _text = Encoding.UTF8.GetBytes(lines[0] + "\n" + body);
            _plainText = Encoding.UTF8.GetBytes(string.Join(',', columns) + "\n" + body);
            // Only fields that share their exact name with a column are mapped. A field without a
            // column keeps what the record's constructor gave it.
            foreach (FieldInfo field in Fields.Where(field => columns.Contains(field.Name)))
            {
                MemberMap column = _map.Map(typeof(T), field).Name(field.Name);
                // An empty cell is 0.
                if (field.FieldType.IsValueType)
                    column.Default(Activator.CreateInstance(field.FieldType)!);
            }
        }

        /// <summary>
        /// Readonly fields are left out. The map and the comparison both use this list, so they
        /// cover the same fields.
        /// </summary>
        private static IEnumerable<FieldInfo> Fields => typeof(T).GetFields().Where(member => !member.IsInitOnly);

        /// <summary>
        /// The records are dropped; only the work of making them matters.
        /// </summary>
        public void Read() => ReadRecords();

        public void ReadWithCsvHelper() => ReadRecordsWithCsvHelper();

        public void Compare()
        {
            // Both lists are read in full, but only the first 50 pairs are compared. Zip stops at
            // the shorter list, so a difference in length goes unreported.
            foreach ((T ours, T theirs) in ReadRecords().Zip(ReadRecordsWithCsvHelper()).Take(50))
            {
                foreach (FieldInfo field in Fields)
                {
                    // Doubles are compared as floats, because 0.1 read as a float and then widened
                    // is about 0.1000000015 and no longer equals the double 0.1.
                    object? value = field.GetValue(ours), other = field.GetValue(theirs);
                    // The table's column is narrower than the field.
                    if (value is double number && other is double otherNumber)
                        (value, other) = ((float)number, (float)otherNumber);
                    // The values are boxed, so Equals is needed to compare contents. Collections
                    // are passed over, because Equals tells two arrays apart even when their items
                    // are the same.
                    if (!Equals(value, other) && value is not System.Collections.ICollection)
                        throw new InvalidOperationException($"{_name}, {field.Name}: {value} here, {other} there");
                }
            }
        }

        private List<T> ReadRecords()
        {
            // A new document each time, so that parsing the text is part of the measured work.
            var document = new CSVDocument();
            if (!document.LoadFromBytes(_text))
                throw new InvalidOperationException($"{_name}: {document.Problem}");
            return [.. document.Read<T>()];
        }

        private List<T> ReadRecordsWithCsvHelper()
        {
            // The stream is used up by one pass, so each call builds a new reader, while the
            // column map is made once and reused. The invariant culture keeps the decimal point
            // independent of the machine's settings.
            using var reader = new CsvReader(new StreamReader(new MemoryStream(_plainText)),
                new CsvConfiguration(CultureInfo.InvariantCulture) { CacheFields = true });
            reader.Context.RegisterClassMap(_map);
            // GetRecords yields its records lazily, so the list must be filled before the reader
            // is disposed.
            return [.. reader.GetRecords<T>()];
        }
    }

    // The client reads these tables cell by cell; here both sides make records of them.
    public sealed class Camp
    {
        /// <summary>
        /// Field names in these records are looked up among the column names, so renaming one takes
        /// it out of CsvHelper's map.
        /// </summary>
        public byte None, Player, Monster, PvpA, PvpB, GvGA, GvGB, PlayerPeace;
    }

    public sealed class Trigger
    {
        public int nId, nSceneId, nShowRes;
        public float fPosX, fPosZ, fWidth, fHeight, fDirDeg;
        public string sData = "";
        public bool bInitInActive;
    }

    public sealed class FootPrint
    {
        public byte Type, Count;
        public uint Id, FootPrintEffect1, FootPrintEffect2, FootPrintEffect3, FootPrintEffect4;
        public float StartTime1, StartTime2, StartTime3, StartTime4;
        public float StartOffsetX1, StartOffsetX2, StartOffsetX3, StartOffsetX4, StartOffsetY1, StartOffsetY2, StartOffsetY3, StartOffsetY4;
    }

    public sealed class Download
    {
        public string MD5 = "";
    }
}
