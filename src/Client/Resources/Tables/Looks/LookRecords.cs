namespace Corelay.Resources;

/// <summary>The model of an actor.</summary>
public sealed class ActorModelData
{
    public ushort Id;
    public string Name = "";
    public string AssetBundleName = "";
    public string AssetName = "";
    public string WeaponIdle0 = "";
    public string WeaponIdle1 = "";
    public string Weapon0 = "";
    public string Weapon1 = "";
    public string Back = "";
    public string Wings = "";
    public float BodyHeight;
    public float CameraYOffset;
    public float CameraZOffset;
    public string sActionName = "";

    /// <summary>Where the first weapon can hang: at rest, then in a fight.</summary>
    public List<string> weapon_0_attach = [];

    public List<string> weapon_1_attach = [];

    /// <summary>Some editions have a model of their own for this row.</summary>
    public bool bSpeRes;

    public string? sSpeAssetBundleName;
    public string? sSpeAssetName;
}

/// <summary>One part of an outfit.</summary>
public sealed class ActorShowData
{
    public ushort ModelId;
    public ushort ShowId;
    public ushort PartId;

    /// <summary>The name of a <see cref="CommonModelType"/>, until the table is loaded.</summary>
    public string? Type;

    public string Mesh = "";
    public string Mat = "";
    public bool IsAnim;
    public string AssetBundle = "";
    public bool bSpeRes;
    public string? sSpeAssetBundle;
    public string? sSpeMesh;

    /// <summary>Which part it is: body, weapon, back piece or wings.</summary>
    public CommonModelType Family { get; internal set; }
}

public sealed class WeaponShowData
{
    public uint nUniId;
    public string AssetBundle = "";
}

/// <summary>A particle effect.</summary>
public class CommonEffectData
{
    public ushort Id;
    public string AssetBundleName = "";
    public string AssetName = "";

    /// <summary>The effect is drawn over the screens, not in the scene.</summary>
    public bool uiEffect;

    public string AssetName_H = "";
    public string AssetName_M = "";
    public string AssetName_L = "";

    /// <summary>The effect follows its bone.</summary>
    public bool AttachPositon;

    public bool AttachRotation;
    public string AttachBone = "";

    /// <summary>A copy that follows nobody.</summary>
    public CommonEffectData Detached()
    {
        var copy = (CommonEffectData)MemberwiseClone();
        copy.AttachPositon = copy.AttachRotation = false;
        return copy;
    }
}

/// <summary>An effect that only the skills of one actor use.</summary>
public sealed class SkillEffectData : CommonEffectData
{
    /// <summary>The actor's model.</summary>
    public ushort ActorId;
}
