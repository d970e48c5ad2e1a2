using System.Numerics;

namespace Corelay.Resources;

public enum SceneAreaPropertyType
{
    eNone = 0,
    eSafe = 1,
    eRevived = 2,
    eBattleMode = 3,
    eRevivedRule = 4,
    eCopyProperty = 5,
    eCityPoint = 6,
    eSceneBGM = 7,
    eTranfer = 8,
    ePKValue = 9,
    eDynastySoldier = 10,
    eFish = 11,
    eFamilyWar = 12,
    eAreaIndex = 13,
    eWeddingArea = 14,
    eModuleMap = 15,
    eCount = 16,
}

/// <summary>The named areas of a scene. The first one stands for all ground that no other area covers.</summary>
public sealed class SceneArea(int sceneId, SceneAreaData defaultArea)
{
    public readonly int sceneId = sceneId;
    public readonly SceneAreaData defaultArea = defaultArea;
    public readonly List<SceneAreaData> areas = [];
}

/// <summary>A polygon on the ground with rules of its own.</summary>
public sealed class SceneAreaData
{
    public int nId;
    public int nSceneId;
    public string sName = "";
    public float fCenterX;

    /// <summary>The centre's z: maps call it y.</summary>
    public float fCenterY;

    /// <summary>The map writes the area's own name, not the general one of safe areas.</summary>
    public bool bRename;

    public string sPoints = "";
    public Vector3[] points = [];

    /// <summary>A slot for each <see cref="SceneAreaPropertyType"/>.</summary>
    public readonly SceneAreaProperty?[] properties = new SceneAreaProperty?[(int)SceneAreaPropertyType.eCount];

    public int nAreaId => nId;
}

public sealed class SceneAreaProperty
{
    public int nAreaId;
    public int nPropType;
    public string sStrParam1 = "";
    public string sStrParam2 = "";
    public string sStrParam3 = "";
    public string sStrParam4 = "";
    public string sStrParam5 = "";
    public string sStrParam6 = "";
    public readonly SceneAreaPropertyValue value = new();
}

/// <summary>The decoded parameters of a property. Which members are set depends on its type.</summary>
public sealed class SceneAreaPropertyValue
{
    public int n;
    public RevivedRule? revivedRule;
    public CityPoint? cityPoint;
    public TransferLimit? transferLimit;
    public string? bgm;

    public sealed class RevivedRule
    {
        public byte enableLocal;
        public byte disableSafe;
        public short consumeType;
        public uint consumeCount;
        public byte callbackId;
    }

    public sealed class CityPoint
    {
        public short sceneId;
        public float posX;
        public float posY;
    }

    public sealed class TransferLimit
    {
        public byte enableLoadProcess;
        public byte enableTransfer;
    }
}

/// <summary>An area that can be closed off by walls along its border.</summary>
public sealed class SceneAreaAloneData
{
    public int nId;
    public int nSceneId;
    public float fCenterX;
    public float fCenterY;
    public string sPoints = "";
    public string sBlockPoints = "";
    public Vector3[] points = [];

    /// <summary>Two numbers of <see cref="points"/> for each wall.</summary>
    public int[] blockPointIndices = [];
}
