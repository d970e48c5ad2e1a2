namespace Corelay.Startup;

/// <summary>The kinds of telemetry marks.</summary>
public enum RbiType
{
    /// <summary>Progress of the start-up. Each is sent once per installation.</summary>
    eClient = 1,
    eDup = 2,
    ePlot = 3,
    eGuide = 4,
    eLoadScene = 5,
    eFrameRate = 6,
    eLoad = 7,
    eTask = 8,
}

public enum RbiState
{
    eCompelete = 0,
    eStart = 1,
    eStep2 = 2,
    eStep3 = 3,
    eStep4 = 4,
    eStep5 = 5,
    eStep6 = 6,
    eStep7 = 7,
    eStep8 = 8,
}

/// <summary>The values of the loading marks.</summary>
public static class RbiLogDefine
{
    public static string sLoadData = "1";
    public static string sLoadShader = "2";
    public static string sLoadCommonPre = "3";
    public static string sLoadText = "4";
}

/// <summary>The names under which a publisher's SDK counts what players do.</summary>
public static class TrachEventName
{
    public static string createRole => "createdRole";
    public static string upgradeRole10 => "upgradeRole_l10";
    public static string upgradeRole30 => "upgradeRole_l30";
    public static string upgradeRole160 => "upgradeRole_l160";
    public static string upgradeRole190 => "upgradeRole_l190";
    public static string upgradeRole260 => "upgradeRole_l260";
    public static string upgradeRole320 => "upgradeRole_l320";
    public static string upgradeRole350 => "upgradeRole_l350";
    public static string finishGuide => "finishguide";
    public static string firstPruchase => "first_pruchase";
}
