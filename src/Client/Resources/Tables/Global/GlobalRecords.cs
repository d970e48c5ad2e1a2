namespace Corelay.Resources;

/// <summary>One tunable value of the client. Which of its columns counts is up to the code that reads the key.</summary>
public sealed class GlobalInfo
{
    public string Name = "";
    public int IntegerValue;
    public double DoubleValue;
    public string StringValue = "";
    public bool BooleanValue;
}

/// <summary>One step of the preload at start-up.</summary>
public sealed class PreLoadInfo
{
    public string Action = "";
    public string Arg1 = "";
    public string Arg2 = "";
    public string Arg3 = "";
    public string Arg4 = "";
}

/// <summary>The quality level that devices whose names match the pattern start with.</summary>
public sealed class QualityData
{
    public string Name = "";
    public int Quality;
}

/// <summary>The settings of one quality level.</summary>
public sealed class QualityInfo
{
    public bool sceneUseHighMat;
    public bool actorUseHighMat;
    public bool sceneUseShadow;
    public bool showSceneEffect;
    public ushort resolutionX = 1280;
    public byte antiAliasing;
    public byte normalFps = 30;
    public byte highFps = 30;
    public int nShowPlayers = 20;
    public ushort nStaticBreakTime = 5;
    public bool bShowList;
    public ushort nMaxUseEffect = 1000;
}

/// <summary>The rules of one activity.</summary>
public sealed class PlayFuncInfo
{
    public int nType;
    public bool bIdleLongTimeAction;
}
