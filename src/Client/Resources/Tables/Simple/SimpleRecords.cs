namespace Corelay.Resources;

/// <summary>A general who fights at the player's side.</summary>
public sealed class WujiangInfo
{
    public uint nId;

    /// <summary>The monster whose model and name the general has.</summary>
    public uint nMonsterId;

    public uint nHeadIcon;
}

/// <summary>The effect that a general of so many stars wears.</summary>
public sealed class WujiangStar
{
    public uint Id;
    public uint Star;
    public uint nDescEffectId;
    public string sDescEffectBone = "";
}

public sealed class PetInfo
{
    public uint nId;
    public string sName = "";
    public uint nMonsterId;
}

/// <summary>The look of a mount.</summary>
public sealed class MountFacadeInfo
{
    public int nId;
    public string sName = "";

    /// <summary>Where the rider's name plate hangs.</summary>
    public float nHeight;

    public int nModel;

    /// <summary>The mount's steps are heard.</summary>
    public bool bForceSoundFoot;
}

/// <summary>An effect that runs from one actor to another.</summary>
public sealed class LineData
{
    public ushort Id;
    public string AssetBundleName = "";
    public string AssetName = "";
    public string sStartAttachPosName = "";
    public string sEndAttachPosName = "";
    public double nDisplacement;
    public byte nCount;
}

public sealed class TitleData
{
    public uint nId;
    public uint nEffectId;
}

public sealed class MilitaryDataDefine
{
    public uint nId;
    public string sName = "";
}

/// <summary>The roast at a family's feast.</summary>
public sealed class FamilyRoastInfo
{
    public int nId;
    public ushort nModelId;
    public float nHeight = 2.2f;

    /// <summary>Thousandths.</summary>
    public int nScale = 1000;
}

public sealed class BonfireInfo
{
    public int nId;
    public ushort nModelId;
    public float nHeight = 2.2f;

    /// <summary>Thousandths.</summary>
    public int nScale = 1000;
}

/// <summary>A thing in the scene that players gather.</summary>
public sealed class CollectionInfo
{
    public int nId;
    public string sName = "";
    public ushort nModelId;
    public float nHeight = 2.2f;

    /// <summary>Thousandths.</summary>
    public int nScale = 1000;

    public int nSceneId;
    public int nPosX;
    public int nPosZ;

    /// <summary>The thing appears with this task; 0 means that it is always there.</summary>
    public int nShowTaskId;

    public uint nEffectId;
    public VisibleType nShowName;

    public enum VisibleType
    {
        eVisible = 0,
        eHide = 1,
        eCollectShow = 2,
    }
}
