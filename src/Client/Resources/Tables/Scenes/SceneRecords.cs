using System.Numerics;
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

    /// <summary>Works out <see cref="allScale"/> from the other fields.</summary>
    public void GenSceneMapIndex() => allScale = mapScale * srcMapHeight / srcHeightUnit;

    /// <summary>A point of the scene in a view of that size, over a map that is turned by the angle in degrees.</summary>
    public void ScenePos2MapPos(
        float scenePosX, float scenePosZ, float minWidth, float minHeight, float angle, out float mapPosX, out float mapPosZ)
    {
        Vector2 turned = Util.RotationMatrix(new Vector2(scenePosX - centerPosX, scenePosZ - centerPosZ), -angle);
        Vector2 point = (turned * allScale) + Offset(minWidth, minHeight);
        (mapPosX, mapPosZ) = (point.X, point.Y);
    }

    /// <summary>The inverse of <see cref="ScenePos2MapPos"/>.</summary>
    public void MapPos2ScenePos(
        float mapPosX, float mapPosZ, float minWidth, float minHeight, float angle, out float scenePosX, out float scenePosZ)
    {
        Vector2 point = Util.RotationMatrix((new Vector2(mapPosX, mapPosZ) - Offset(minWidth, minHeight)) / allScale, angle);
        (scenePosX, scenePosZ) = (point.X + centerPosX, point.Y + centerPosZ);
    }

    private Vector2 Offset(float viewWidth, float viewHeight) =>
        new(-cutLeft - ((viewWidth - (mapScale * srcMapWidth)) / 2), cutTop + ((viewHeight - (mapScale * srcMapHeight)) / 2));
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
