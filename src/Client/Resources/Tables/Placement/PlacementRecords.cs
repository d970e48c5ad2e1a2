namespace Corelay.Resources;

/// <summary>A villager or other figure that stands in a scene for everybody.</summary>
public sealed class NPCInfo
{
    public int nId;
    public string sName = "";
    public ushort nModelId;
    public float nHeight = 2.2f;

    /// <summary>Thousandths.</summary>
    public int nScale = 1000;

    public int nSceneId;
    public float nPosX;
    public float nPosZ;
    public string sTitle = "";
    public string sTitleColor = "";
    public int nTitleSize;
    public bool bHideInMap = true;
    public int nNearVoice1;
    public int nNearVoice2;
    public int nNearVoice3;
    public int nVoice1;
    public int nVoice2;
    public int nVoice3;
    public string sIdleClip = "";
    public bool bVisibleTask;
    public bool bHideName;
    public bool bNotInteractive;
    public bool bFacePlayer = true;
}

/// <summary>A figure that only one player sees, for a task.</summary>
public sealed class TaskNPCInfo
{
    public int nId;
    public string sName = "";
    public ushort nModelId;
    public float nHeight = 2.2f;
    public int nScale = 1000;

    /// <summary>The ordinary figure that is away meanwhile.</summary>
    public int nHideNpcId;
}

public sealed class MonsterInfo
{
    public ushort Id;
    public string Name = "";
    public ushort Level;
    public ushort ModelId = 1;
    public float Height = 2.2f;
    public int Scale = 1000;
    public byte nDucTiredValue;
    public byte nBossFatigueValue;
    public VisibleType nShowName;
    public VisibleType nShowHpBar;
    public uint nDescEffectId;
    public string sDescEffectBone = "";
    public bool bNotShowLevel;
    public ushort nBornActionId;
    public ushort nBornActionTime;
    public int nMonsterType;
    public ushort nBornEffectId;
    public ushort nHurtVoiceId;

    /// <summary>The health that one segment of the bar stands for.</summary>
    public uint nPerHpValue;

    public string sNameColor = "";
    public bool bNotBattleDelHp;
    public bool bShowTargetInfo;
    public byte nAngerValue;
    public bool bHideHpVal;
    public byte nSpecialTiredType;
    public byte nSpecialTiredValue;
    public ushort nCanFightLevel;

    public enum VisibleType
    {
        eVisible = 0,
        eHide = 1,
        eAttackShow = 2,
        eSelectShow = 3,
        eAttackSelectShow = 4,
    }

    /// <summary>What a set bit of <see cref="flag"/> means; the values are bit numbers.</summary>
    public enum FlagType
    {
        eBoss = 6,
        eInvicibility = 7,
        eSuperBody = 8,
    }

    /// <summary>A bit for each of the table's columns F0 to F8 that isn't 0.</summary>
    public uint flag { get; internal set; }
}

/// <summary>A place where monsters appear.</summary>
public sealed class MonsterSpawnInfo
{
    public int nSceneId;
    public float nPosX;
    public float nPosZ;
    public int nMonsterId;

    /// <summary>What kind of id <see cref="nMonsterId"/> is. The map draws kind 0.</summary>
    public int nIdType;

    public bool bHideInMap = true;
}

/// <summary>A way from one scene to another.</summary>
public sealed class GateInfo
{
    public int nId;
    public string sName = "";
    public ushort nModelId;
    public int nScale = 1000;
    public int nSceneId;
    public float nPosX;
    public float nPosZ;
    public bool bHideInMap = true;
    public int nTargetSceneId;
    public bool bVisibleTask;

    /// <summary>How near the player has to come.</summary>
    public float nScope;
}
