using Corelay.Formats;
using Engine;

namespace Corelay.Resources;

/// <summary>What holds for all players of a job, who is whose enemy, and how players jump.</summary>
public sealed class AttrDataProvider : IBaseProvider
{
    private JumpConfig? _jump;
    private readonly KeyedTable<uint, PlayerDef> _players = new("configs/player/player_def.csv", player => player.Id);
    private readonly Dictionary<(uint Of, uint To), CampInfo> _camps = [];

    /// <summary>Null when the table has no row.</summary>
    public static JumpConfig? JumpCfg => DataManager.attrDataProvider._jump;

    public void Load()
    {
        _players.Load();
        LoadCamps();
        _jump = Table.Read<JumpConfig>("configs/player/jump.csv").FirstOrDefault();
    }

    public PlayerDef? GetPlayerDef(uint jobId) => _players.Find(jobId);

    /// <summary>One number for an ordered pair of camps.</summary>
    public static uint GetCampKey(uint campDefine1, uint campDefine2) => (campDefine1 * 1000) + campDefine2;

    /// <summary>How the first camp sees the second. The second may see it otherwise. A camp that the table lacks is at peace.</summary>
    public CampInfo GetCampInfo(uint campDefine1, uint campDefine2)
    {
        if (_camps.TryGetValue((campDefine1, campDefine2), out CampInfo relation))
            return relation;
        Log.Error($"configs/attr/camp_define.csv doesn't say how camp {campDefine1} sees camp {campDefine2}");

        // Target searches ask in every frame; once is enough for the log.
        return _camps[(campDefine1, campDefine2)] = CampInfo.Peace;
    }

    // A row for each camp, in order; behind its label a column for each camp that it looks at.
    private void LoadCamps()
    {
        const string File = "configs/attr/camp_define.csv";
        CSVDocument table = Table.Open(File);
        _camps.Clear();
        for (int to = 0; to < table.ColumnCount - 1; to++)
        {
            CSVDocument.Column column = table.GetColumn(to + 1)!.Of<byte>(File);
            for (int of = 0; of < table.RowCount; of++)
                _camps[((uint)of, (uint)to)] = (CampInfo)column.GetUInteger8(of);
        }
    }

    public sealed class JumpConfig
    {
        public float nJumpFar;

        /// <summary>A shorter jump isn't made.</summary>
        public float nJumpNear;

        /// <summary>Hundredths of a metre in a second.</summary>
        public uint nJumpSpeed;

        /// <summary>Seconds.</summary>
        public float nJumpCD;

        /// <summary>Hundredths of a metre in a second, along the ground.</summary>
        public float nBigJumpSpeed;

        /// <summary>Percent.</summary>
        public float nBigJumpInitRate;
    }
}

public sealed class PlayerDef
{
    public byte Id;

    /// <summary>How far skills look for a target.</summary>
    public byte SearchDist;
}

public enum CampInfo
{
    Friend = 0,
    Enemy = 1,
    Peace = 2,
}
