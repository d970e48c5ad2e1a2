using System.Diagnostics;
using Corelay.DLL;
using Engine;
using Sarvil;

/// <summary>The player's settings. Every change is stored at once and told to whom it concerns.</summary>
[CustomLuaClass]
public class SettingManager : Manager
{
    public const string SETTING_QUALITY_LEVEL = "SETTING_QUALITY_LEVEL_NEW";
    public const string CHECK_QUALITY_LEVEL = "CHECK_QUALITY_LEVEL";
    public const string SETTING_PLAYER_NUM = "SETTING_PLAYER_NUM";
    public const string SETTING_MUSIC_ON = "SETTING_MUSIC_ON";
    public const string SETTING_MUSIC_AMOUNT = "SETTING_MUSIC_AMOUNT";
    public const string SETTING_EFFECT_ON = "SETTING_EFFECT_ON";
    public const string SETTING_EFFECT_AMOUNT = "SETTING_EFFECT_AMOUNT";
    public const string SETTING_STICK_DYNAMIC = "SETTING_STICK_DYNAMIC";
    public const string SETTING_TARGET_SELECT = "SETTING_TARGET_SELECT";
    public const string SETTING_PICK_COLOR = "SETTING_PICK_COLOR";
    public const string SETTING_PRIVATE_TOGGLE_OTHER = "SETTING_PRIVATE_TOGGLE_OTHER";
    public const string SETTING_PRIVATE_DEFAULT_VALUE = "0000111";
    public const string RESOURCE_DOWNLOAD_NETWORK = "RESOURCE_DOWN_LOAD_NETWORK";
    public const string MINGREN_MOPUP_TOGGLE = "MINGREN_MOP_UP_TOGGLE";
    public const string ADVANCE_BFSKILL_TOGGLE = "ADVANCE_BFSKILL_TOGGLE";
    public const string ADVANCE_AQSKILL_TOGGLE = "ADVANCE_AQSKILL_TOGGLE";
    public const string ADVANCE_JNSKILL_TOGGLE = "ADVANCE_JNSKILL_TOGGLE";

    private const string QualityRule = "QualityRule";
    private const string CustomPrefix = "SETTING_";

    private int _playerNum;
    private bool _musicOn;
    private int _musicAmount;
    private bool _effectOn;
    private int _effectAmount;
    private bool _stickDynamic;
    private int _targetSelect;
    private string _pickColor = "";
    private string _privateToggleOther = "";

    private static StoredSettings Store => Runtime.Current.Settings;

    protected override void OnCreated()
    {
        _playerNum = Store.GetInt(SETTING_PLAYER_NUM);
        _musicOn = Store.GetInt(SETTING_MUSIC_ON, 1) == 1;
        _musicAmount = Store.GetInt(SETTING_MUSIC_AMOUNT, 40);
        _effectOn = Store.GetInt(SETTING_EFFECT_ON, 1) == 1;
        _effectAmount = Store.GetInt(SETTING_EFFECT_AMOUNT, 90);
        _stickDynamic = Store.GetInt(SETTING_STICK_DYNAMIC, 0) == 1;
        _targetSelect = Store.GetInt(SETTING_TARGET_SELECT, 1);
        _pickColor = Store.GetText(SETTING_PICK_COLOR, "111111");
        private_toggle_other = Store.GetText(SETTING_PRIVATE_TOGGLE_OTHER, SETTING_PRIVATE_DEFAULT_VALUE);
    }

    /// <summary>How many other players are shown at once.</summary>
    public int player_num
    {
        get => _playerNum;
        set
        {
            Store.SetInt(SETTING_PLAYER_NUM, _playerNum = value);
            ActorMgr.MaxViewPlayer = value;
        }
    }

    public bool HasPlayerNum => Store.Has(SETTING_PLAYER_NUM);

    public bool music_on
    {
        get => _musicOn;
        set
        {
            SetFlag(SETTING_MUSIC_ON, _musicOn = value);
            SoundManager.SetMusicMute(!value);
        }
    }

    /// <summary>0 to 100.</summary>
    public int music_amount
    {
        get => _musicAmount;
        set
        {
            Store.SetInt(SETTING_MUSIC_AMOUNT, _musicAmount = value);
            SoundManager.SetMusicVolume(value / 100f);
        }
    }

    public bool effect_on
    {
        get => _effectOn;
        set
        {
            SetFlag(SETTING_EFFECT_ON, _effectOn = value);
            SoundManager.SetEffectMute(!value);
        }
    }

    /// <summary>0 to 100.</summary>
    public int effect_amount
    {
        get => _effectAmount;
        set
        {
            Store.SetInt(SETTING_EFFECT_AMOUNT, _effectAmount = value);
            SoundManager.SetEffectVolume(value / 100f);
        }
    }

    /// <summary>A finger that slides off the joystick drags the whole stick along.</summary>
    public bool stick_dynamic
    {
        get => _stickDynamic;
        set => SetFlag(SETTING_STICK_DYNAMIC, _stickDynamic = value);
    }

    /// <summary>How targets are chosen.</summary>
    public int target_select
    {
        get => _targetSelect;
        set
        {
            Store.SetInt(SETTING_TARGET_SELECT, _targetSelect = value);
            if (ActorMgr.localPlayer is { } player)
                player.targetType = value;
        }
    }

    /// <summary>A '1' for each kind of drop that is picked up by itself, the first kind first.</summary>
    public string pick_color
    {
        get => _pickColor;
        set
        {
            Store.SetText(SETTING_PICK_COLOR, _pickColor = value);
            ActorMgr.localPlayer?.SetPickUpTypes(value);
        }
    }

    /// <summary>Seven switches of '0' and '1'. What is missing is taken from the default, what is too much is cut.</summary>
    public string private_toggle_other
    {
        get => _privateToggleOther;
        set
        {
            int known = Math.Min(value.Length, SETTING_PRIVATE_DEFAULT_VALUE.Length);
            _privateToggleOther = value[..known] + SETTING_PRIVATE_DEFAULT_VALUE[known..];
            Store.SetText(SETTING_PRIVATE_TOGGLE_OTHER, _privateToggleOther);
            ActorMgr.bHidePet = _privateToggleOther[2] == '1';
            ActorMgr.autoChangeShow = _privateToggleOther[5] == '1';
            ActorMgr.autoSpecialSkill = _privateToggleOther[6] == '1';
        }
    }

    /// <summary>Which networks resources may be downloaded through.</summary>
    public int resource_download_network
    {
        get => Store.GetInt(RESOURCE_DOWNLOAD_NETWORK, 0);
        set => Store.SetInt(RESOURCE_DOWNLOAD_NETWORK, value);
    }

    public int mingren_mopup_toggle
    {
        get => Store.GetInt(MINGREN_MOPUP_TOGGLE, -1);
        set => Store.SetInt(MINGREN_MOPUP_TOGGLE, value);
    }

    public int advance_bfskill_toggle
    {
        get => Store.GetInt(ADVANCE_BFSKILL_TOGGLE, 1);
        set
        {
            Store.SetInt(ADVANCE_BFSKILL_TOGGLE, value);
            ActorMgr.autoBFSkill = value == 1;
        }
    }

    public int advance_aqskill_toggle
    {
        get => Store.GetInt(ADVANCE_AQSKILL_TOGGLE, 1);
        set
        {
            Store.SetInt(ADVANCE_AQSKILL_TOGGLE, value);
            ActorMgr.autoAQSkill = value == 1;
        }
    }

    public int advance_jnskill_toggle
    {
        get => Store.GetInt(ADVANCE_JNSKILL_TOGGLE, 1);
        set
        {
            Store.SetInt(ADVANCE_JNSKILL_TOGGLE, value);
            ActorMgr.autoJNSkill = value == 1;
        }
    }

    /// <summary>1 low, 2 medium, 3 high. The quality manager sets it after it has changed its own level.</summary>
    public int quality_level
    {
        get => Store.GetInt(SETTING_QUALITY_LEVEL, 2);
        set
        {
            Store.SetInt(SETTING_QUALITY_LEVEL, value);
            InitPlayerNum();
            SetOtherConfig();
        }
    }

    public bool HasQualityLevel => Store.Has(SETTING_QUALITY_LEVEL);

    /// <summary>The level that this device was found fit for.</summary>
    public int check_device_level => Store.GetInt(CHECK_QUALITY_LEVEL, 2);

    public string GetCustomStringValue(string key, string defaultValue) => Store.GetText(CustomPrefix + key, defaultValue);

    public void SetCustomStringValue(string key, string value) => Store.SetText(CustomPrefix + key, value);

    public string GetStringValue(string key) => Store.GetText(key);

    /// <summary>Removes the local player and his HUD, so that another one can come.</summary>
    public void OnClickChangeRole()
    {
        ActorMgr.localPlayer?.Dispose();
        ActorMgr.localPlayer = null;
    }

    // The settings screen binds a button to each of these; the host has nothing to do for them.
    public void OnClickShare() { }
    public void OnClickDevice() { }
    public void OnClickService() { }
    public void OnClickBillboard() { }
    public void OnClickLogout() { }

    /// <summary>For scripts: the rules are a list of tables with the fields Name and Quality.</summary>
    public void BuildQualityLevel(LuaTable qualitys)
    {
        var rules = new List<QualityData>();
        for (int i = 1; i <= qualitys.length(); i++)
        {
            using var rule = qualitys[i] as LuaTable;
            if (rule?["Name"] is not string name || rule["Quality"] is not double quality)
                throw new ArgumentException($"Rule {i} lacks its Name or Quality.");
            rules.Add(new QualityData { Name = name, Quality = (int)quality });
        }
        BuildQualityLevel(rules);
    }

    /// <summary>Finds the level that suits this device, on the first start. The first rule that matches a name decides.</summary>
    [NotForScripts]
    public void BuildQualityLevel(List<QualityData> qualitys)
    {
        Device device = Runtime.Current.Device;
        long memory = Math.Max(device.MemoryMegabytes, Brisa.GetSystemTotalMemeorySizeKB() / 1024);
        int frequency = device.ProcessorMegahertz;
        int level = DeviceLevel(memory, frequency);

        string? cpuName = getCpuName();
        string? cpuBuildName = getCpuBuildName();
        Log.Info($"cpu name: {cpuName}, cpu build name {cpuBuildName}, {qualitys.Count}");

        string?[] names = [cpuName, cpuBuildName, device.Model];
        string? rule = null;
        foreach (QualityData quality in qualitys)
        {
            int found = Array.FindIndex(names, name => !string.IsNullOrEmpty(name) && Brisa.Match(quality.Name, name));
            if (found < 0)
                continue;
            Log.Info($"{(found < 2 ? "cpumatch" : "match")}: {quality.Name} == > {names[found]}, {LevelName(quality.Quality)}");
            level = quality.Quality;
            rule = quality.Name;
            break;
        }

        string text = $"{device.Model}_{frequency}_{memory / 1024}_{rule ?? "unknown"}_{cpuName ?? "unknownCpuName"}_" +
            $"{cpuBuildName ?? "unknownCpuBuildName"}_{LevelName(level)}";
        Log.Info("match_rule: " + text);

        Store.SetInt(SETTING_QUALITY_LEVEL, level);
        Store.SetInt(CHECK_QUALITY_LEVEL, level);
        Store.SetText(QualityRule, text);
        QualityManager.Setup();
    }

    /// <summary>The processor's name on Android; null elsewhere.</summary>
    public static string? getCpuName()
    {
        if (Runtime.Current.Device.Platform != DevicePlatform.Android)
            return null;
        try
        {
            var start = new ProcessStartInfo("getprop", "ro.board.platform") { RedirectStandardOutput = true, CreateNoWindow = true };
            using Process? program = Process.Start(start);
            return program?.StandardOutput.ReadToEnd().ReplaceLineEndings("");
        }
        catch (Exception e)
        {
            Log.Info($"getprop: {e.Message}");
            return null;
        }
    }

    /// <summary>The name of the hardware on Android; null elsewhere.</summary>
    public static string? getCpuBuildName() => Runtime.Current.Device.Hardware;

    internal static int DeviceLevel(long memory, int frequency)
    {
        // Most systems don't tell the processor's speed; the memory decides alone there, unless the table asks for what none has.
        const int FastestMegahertz = 10_000;
        if (frequency == 0)
            frequency = FastestMegahertz;
        if (memory < 2000 || frequency < GlobalValues.Integer("nMidProcessor"))
            return 1;
        return memory < 4000 || frequency < GlobalValues.Integer("nHighProcessor") ? 2 : 3;
    }

    private static string LevelName(int level) => level switch { 1 => "Low", 2 => "Medium", 3 => "High", _ => $"{level}" };

    private static void SetFlag(string key, bool value) => Store.SetInt(key, value ? 1 : 0);

    private QualityInfo? CurrentQuality => DataManager.globalDataProvider.GetQualityInfo((int)QualityManager.m_level);

    private void InitPlayerNum()
    {
        if (HasPlayerNum)
            return;
        if (CurrentQuality is { } info)
            player_num = info.nShowPlayers;
        else
            Log.Error("InitPlayerNum qualityinfo is null");
    }

    private void SetOtherConfig()
    {
        if (CurrentQuality is { } info)
        {
            ListBox.bShowListOnCreate = info.bShowList;
            ListBox.nListBoxStaticBreakTime = info.nStaticBreakTime;
        }
        else
        {
            Log.Error("SetOtherConfig qualityinfo is null");
        }
    }
}
