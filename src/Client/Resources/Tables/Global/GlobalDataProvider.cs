using Corelay.Formats;

namespace Corelay.Resources;

/// <summary>
/// The tables that set up the whole client. It loads thirteenth: the providers before it can't read global keys while they load.
/// </summary>
public sealed class GlobalDataProvider : IBaseProvider
{
    private readonly KeyedTable<string, GlobalInfo> _globals =
        new("configs/global.csv", info => info.Name, DuplicateKey.FirstRowWins);

    private readonly KeyedTable<int, PlayFuncInfo> _playFuncs =
        new("configs/playfunc/playFunc.csv", info => info.nType, DuplicateKey.FirstRowWins);

    private QualityInfo[] _qualityInfos = [];

    /// <summary>The steps of the preload, in order.</summary>
    public List<PreLoadInfo> PreLoadInfos { get; private set; } = [];

    /// <summary>Hashed names of the files that are fetched in the background. The download takes them off as they arrive.</summary>
    public List<string> DownloadInfos { get; private set; } = [];

    public void Load()
    {
        PreLoadInfos = [.. Table.Read<PreLoadInfo>("configs/preload.csv")];
        _globals.Load();
        DownloadInfos = ReadDownloadNames();
        _playFuncs.Load();

        // A player who has chosen a level keeps it, whatever the device.
        if (AppFacade.Instance.GetManager<SettingManager>(ManagerName.Setting) is { HasQualityLevel: false } settings)
            settings.BuildQualityLevel([.. Table.Read<QualityData>("configs/quality.csv")]);

        _qualityInfos = [.. Table.Read<QualityInfo>("configs/qualityInfo.csv")];
    }

    public GlobalInfo? GetGlobalInfo(string sName) => _globals.Find(sName);

    /// <summary>The settings of a quality level, counted from 1.</summary>
    public QualityInfo? GetQualityInfo(int level) => level > 0 && level <= _qualityInfos.Length ? _qualityInfos[level - 1] : null;

    public PlayFuncInfo? GetPlayFuncDataInfo(int nType) => _playFuncs.Find(nType);

    private static List<string> ReadDownloadNames()
    {
        const string File = "configs/DownloadInfo.csv";
        CSVDocument document = Table.Open(File);
        CSVDocument.Column names = document.GetColumn("MD5") ?? throw new TableException($"{File} has no column MD5");
        return [.. Enumerable.Range(0, document.RowCount).Select(names.GetString)];
    }
}
