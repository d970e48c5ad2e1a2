using System.Collections;
using System.Text;
using System.Xml;
using Corelay.DLL;
using Corelay.Formats;
using Engine;

namespace Corelay.Resources;

/// <summary>
/// The home of every configuration table: it owns the providers, and every configuration file is read through it.
/// Providers and scripts read on the main thread; <see cref="CsvLoaderManager"/> fills the document cache beside them.
/// </summary>
public static class DataManager
{
    public static AttrDataProvider attrDataProvider => State.AttrDataProvider;
    public static SkillDataProvider skillDataProvider => State.SkillDataProvider;
    public static ActorModelDataProvider actorModelDataProvider => State.ActorModelDataProvider;
    public static SceneDataProvider sceneDataProvider => State.SceneDataProvider;
    public static NPCDataProvider npcDataProvider => State.NpcDataProvider;
    public static CollectionDataProvider collectionDataProvider => State.CollectionDataProvider;
    public static EffectDataProvider effectDataProvider => State.EffectDataProvider;
    public static ActorShowDataProvider actorShowDataProvider => State.ActorShowDataProvider;
    public static GateDataProvider gateDataProvider => State.GateDataProvider;
    public static LangDataProvider langDataProvider => State.LangDataProvider;
    public static MonsterDataProvider monsterDataProvider => State.MonsterDataProvider;
    public static PetDataProvider petDataProvider => State.PetDataProvider;
    public static ItemDataProvider itemDataProvider => State.ItemDataProvider;
    public static GlobalDataProvider globalDataProvider => State.GlobalDataProvider;
    public static MountDataProvider mountDataProvider => State.MountDataProvider;
    public static WujiangDataProvider wujiangDataProvider => State.WujiangDataProvider;
    public static BonFireDataProvider bonFireDataProvider => State.BonFireDataProvider;
    public static LineDataProvider lineDataProvider => State.LineDataProvider;
    public static FamilyRoastDataProvider familyRoastDataProvider => State.FamilyRoastDataProvider;
    public static PlotDataProvider plotDataProvider => State.PlotDataProvider;
    public static TitleDataProvider titleDataProvider => State.TitleDataProvider;
    public static MilitaryDataProvider militaryDataProvide => State.MilitaryDataProvide;

    private const int FileMissing = 0;
    private const int Loaded = 1;
    private const int TextMalformed = 2;

    private static readonly CompositeFormat s_progressText = CompositeFormat.Parse(Language.TipsLoadConfig);

    /// <summary>The list of game servers, or null when the package has none.</summary>
    public static XmlDocument? serverListXml { get => State.ServerListXml; private set => State.ServerListXml = value; }

    /// <summary>Where configuration files come from: a path below the package's root gives bytes or null.</summary>
    internal static Func<string, byte[]?> ReadFile { get => State.ReadFile; set => State.ReadFile = value; }

    /// <summary>Runs before the first download, for tables that need no file. There are none.</summary>
    public static void InitStaticInfo() { }

    /// <summary>
    /// Loads and links all tables, one provider in each frame, so that the loading screen keeps moving.
    /// Both passes together move its bar by the screen's share for a step and a fifth.
    /// </summary>
    public static IEnumerator Init(ILoadingProgress screen)
    {
        IBaseProvider[] providers =
        [
            attrDataProvider, skillDataProvider, actorModelDataProvider, sceneDataProvider, npcDataProvider, effectDataProvider,
            actorShowDataProvider, gateDataProvider, langDataProvider, monsterDataProvider, petDataProvider, itemDataProvider,
            globalDataProvider, collectionDataProvider, mountDataProvider, wujiangDataProvider, bonFireDataProvider, lineDataProvider,
            familyRoastDataProvider, plotDataProvider, titleDataProvider, militaryDataProvide,
        ];
        float step = (screen.PreProcessStep + 0.2f) / providers.Length * 0.5f;
        float progress = screen.GetCurrentProgress();

        for (int i = 0; i < 2 * providers.Length; i++)
        {
            if (i < providers.Length)
                providers[i].Load();
            else
                providers[i - providers.Length].Build();

            progress += step;
            screen.SetProgress(progress);
            screen.SetProcessStepText(progress, string.Format(null, s_progressText, i * 50f / providers.Length));
            yield return null;
        }

        ReadServerList();
    }

    /// <summary>
    /// The table of that name, or null after an error line. A cached document is always preferred;
    /// <paramref name="cache"/> says whether a new one is kept.
    /// </summary>
    public static CSVDocument? GetCSVLoader(string name, bool cache)
    {
        lock (State.Cache)
        {
            if (State.Cache.TryGetValue(name, out CSVDocument? cached))
                return cached;
        }

        // Parsing is the long part and needs no lock.
        var document = new CSVDocument();
        int code = document.LoadFromPkgFileWithError(name);
        if (code != Loaded)
        {
            Log.Error($"GetCSVLoader {name} failure, parse error errorcdoe={code} ==nColCode=-1, nRowC=-1");
            Log.Error(code == FileMissing ? $"{name} is missing from the resource package." : $"{name}: {document.Problem}");
            return null;
        }
        if (!cache)
            return document;

        lock (State.Cache)
        {
            // Another thread may have been faster. Everybody gets the same document.
            return State.Cache.TryAdd(name, document) ? document : State.Cache[name];
        }
    }

    /// <summary>Fills a document from a file of the package: 1 when it is loaded, 0 for a missing file, 2 for a malformed one.</summary>
    /// <param name="isMd5Name">Off: the name is that of a file in the cache folder, not a logical path.</param>
    public static int LoadFromPkgFileWithError(this CSVDocument document, string name, bool isMd5Name = true)
    {
        if ((isMd5Name ? ReadFile(name) : Brisa.GetPkgFileData(name, hashed: false)) is not { } text)
            return FileMissing;
        return document.LoadFromBytes(text) ? Loaded : TextMalformed;
    }

    public static bool RemoveCsvCache(string name)
    {
        lock (State.Cache)
            return State.Cache.Remove(name);
    }

    public static string? GetConfigText(string name) => GetConfigByte(name) is { } bytes ? Encoding.UTF8.GetString(bytes) : null;

    public static byte[]? GetConfigByte(string name) => ReadFile(name);

    internal static void ReadServerList()
    {
        if (GetConfigByte("configs/ServerList.xml") is not { } bytes)
            return;
        try
        {
            // The list comes from a server: it may not pull in other files.
            using var reader = XmlReader.Create(new MemoryStream(bytes), new XmlReaderSettings { DtdProcessing = DtdProcessing.Prohibit });
            var list = new XmlDocument { XmlResolver = null };
            list.Load(reader);
            serverListXml = list;
        }
        catch (XmlException error)
        {
            Log.Error(error.Message);
        }
    }

    private static RunState State => Runtime.Current.Get<RunState>();

    private sealed class RunState
    {
        public readonly AttrDataProvider AttrDataProvider = new();
        public readonly SkillDataProvider SkillDataProvider = new();
        public readonly ActorModelDataProvider ActorModelDataProvider = new();
        public readonly SceneDataProvider SceneDataProvider = new();
        public readonly NPCDataProvider NpcDataProvider = new();
        public readonly CollectionDataProvider CollectionDataProvider = new();
        public readonly EffectDataProvider EffectDataProvider = new();
        public readonly ActorShowDataProvider ActorShowDataProvider = new();
        public readonly GateDataProvider GateDataProvider = new();
        public readonly LangDataProvider LangDataProvider = new();
        public readonly MonsterDataProvider MonsterDataProvider = new();
        public readonly PetDataProvider PetDataProvider = new();
        public readonly ItemDataProvider ItemDataProvider = new();
        public readonly GlobalDataProvider GlobalDataProvider = new();
        public readonly MountDataProvider MountDataProvider = new();
        public readonly WujiangDataProvider WujiangDataProvider = new();
        public readonly BonFireDataProvider BonFireDataProvider = new();
        public readonly LineDataProvider LineDataProvider = new();
        public readonly FamilyRoastDataProvider FamilyRoastDataProvider = new();
        public readonly PlotDataProvider PlotDataProvider = new();
        public readonly TitleDataProvider TitleDataProvider = new();
        public readonly MilitaryDataProvider MilitaryDataProvide = new();
        // Tables read ahead of their use, by file name. Also the lock of the cache.
        public readonly Dictionary<string, CSVDocument> Cache = [];
        public XmlDocument? ServerListXml;
        public Func<string, byte[]?> ReadFile = path => Brisa.GetPkgFileData(path, true);
    }
}
