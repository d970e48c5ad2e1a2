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
    public static readonly AttrDataProvider attrDataProvider = new();
    public static readonly SkillDataProvider skillDataProvider = new();
    public static readonly ActorModelDataProvider actorModelDataProvider = new();
    public static readonly SceneDataProvider sceneDataProvider = new();
    public static readonly NPCDataProvider npcDataProvider = new();
    public static readonly CollectionDataProvider collectionDataProvider = new();
    public static readonly EffectDataProvider effectDataProvider = new();
    public static readonly ActorShowDataProvider actorShowDataProvider = new();
    public static readonly GateDataProvider gateDataProvider = new();
    public static readonly LangDataProvider langDataProvider = new();
    public static readonly MonsterDataProvider monsterDataProvider = new();
    public static readonly PetDataProvider petDataProvider = new();
    public static readonly ItemDataProvider itemDataProvider = new();
    public static readonly GlobalDataProvider globalDataProvider = new();
    public static readonly MountDataProvider mountDataProvider = new();
    public static readonly WujiangDataProvider wujiangDataProvider = new();
    public static readonly BonFireDataProvider bonFireDataProvider = new();
    public static readonly LineDataProvider lineDataProvider = new();
    public static readonly FamilyRoastDataProvider familyRoastDataProvider = new();
    public static readonly PlotDataProvider plotDataProvider = new();
    public static readonly TitleDataProvider titleDataProvider = new();
    public static readonly MilitaryDataProvider militaryDataProvide = new();

    private const int FileMissing = 0;
    private const int TextMalformed = 2;

    private static readonly CompositeFormat s_progressText = CompositeFormat.Parse(Language.TipsLoadConfig);

    // Tables read ahead of their use, by file name. Also the lock of the cache.
    private static readonly Dictionary<string, CSVDocument> s_cache = [];

    /// <summary>The list of game servers, or null when the package has none.</summary>
    public static XmlDocument? serverListXml { get; private set; }

    /// <summary>Where configuration files come from: a path below the package's root gives bytes or null.</summary>
    internal static Func<string, byte[]?> ReadFile { get; set; } = path => Brisa.GetPkgFileData(path, true);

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
        lock (s_cache)
        {
            if (s_cache.TryGetValue(name, out CSVDocument? cached))
                return cached;
        }

        // Parsing is the long part and needs no lock.
        var document = new CSVDocument();
        byte[]? text = ReadFile(name);
        if (text is null || !document.LoadFromBytes(text))
        {
            int code = text is null ? FileMissing : TextMalformed;
            Log.Error($"GetCSVLoader {name} failure, parse error errorcdoe={code} ==nColCode=-1, nRowC=-1");
            if (document.Problem is { } problem)
                Log.Error($"{name}: {problem}");
            return null;
        }
        if (!cache)
            return document;

        lock (s_cache)
        {
            // Another thread may have been faster. Everybody gets the same document.
            return s_cache.TryAdd(name, document) ? document : s_cache[name];
        }
    }

    public static bool RemoveCsvCache(string name)
    {
        lock (s_cache)
            return s_cache.Remove(name);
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
}
