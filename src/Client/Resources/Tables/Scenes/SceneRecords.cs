using Engine;

namespace Corelay.Resources;

/// <summary>A scene of the world.</summary>
public sealed class SceneInfo
{
    public int nId;
    public string sName = "";

    /// <summary>The level to load. Scenes with the same level switch without loading it again.</summary>
    public string sSceneFileName = "";

    public int nMapIndex;
    public int nLevelMin;
    public bool bCameraTop;
}

/// <summary>How the picture of a map lies over its scene.</summary>
public sealed class SceneMapInfo
{
    public int nIndex;
    public int srcMapWidth;
    public int srcMapHeight;

    /// <summary>The length in the scene that the picture's height covers.</summary>
    public float srcHeightUnit;

    public float centerPosX;
    public float centerPosZ;
    public float mapScale;
    public int cutLeft;
    public int cutTop;
    public bool bAllSafeArea;

    /// <summary>Pixels on the screen for each unit of the scene.</summary>
    public float allScale = 1;
}

/// <summary>What a step leaves behind.</summary>
public class FootPrintInfo
{
    public int footEffectId;
    public int smokeEffectId;
    public int SoundId;

    /// <summary>The file of the sound; empty without one.</summary>
    public string SoundStr = "";
}

/// <summary>A kind of ground.</summary>
public sealed class MaterialDesc : FootPrintInfo
{
    public uint MaterialID;
}

/// <summary>A part of the day.</summary>
public sealed class SceneTimeDefine
{
    public string sName = "";
    public ushort nEndTime;
    public bool IsDark;
}

public sealed class SceneWeatherDefine
{
    public int WeatherId;
    public string sName = "";
    public ushort nBrightness;
    public ushort nIcon;
    public ushort nEffectId;
    public bool bHideEffectAtNight;

    public bool bRain;

    /// <summary>Rain only, in hundredths: how much the ground ripples.</summary>
    public ushort nRaodong;

    /// <summary>Rain only, in hundredths: how much the ground shines.</summary>
    public ushort nMingliang;

    /// <summary>Rain only, in hundredths: how smooth wet ground becomes.</summary>
    public int nPinghuaRate;
}

/// <summary>How a scene shows its weather.</summary>
public sealed class SceneWeatherConfig
{
    public int DupId;
    public bool bHideInUI;
    public string sColorDay = "";
    public string sColorNight = "";
    public Color colorDay;
    public Color colorNight;
}
