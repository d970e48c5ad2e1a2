using Engine;

namespace Corelay.Resources;

// Small records that go with the configuration but come from the server and the scene.

/// <summary>The movement of an actor that follows another one.</summary>
public sealed class ActorMoveInfo
{
    public float startX;
    public float startY;
    public float endX;
    public float endY;
    public uint speed;
    public MoveType moveType;

    public enum MoveType
    {
        eNull = 0,
        eStatic = 1,
        eMoving = 2,
    }
}

/// <summary>A small scene that is drawn inside a screen.</summary>
public sealed class UISceneInfo
{
    public int sceneId;
    public string sceneName = "";
    public SceneObject? root;
}

/// <summary>An effect that runs from an actor to another one at the moment.</summary>
public sealed class LineInfo
{
    public uint lineId;

    /// <summary>The row of <see cref="LineData"/>.</summary>
    public ushort lineConfigId;

    public uint destId;
}

/// <summary>The thing that floats behind a player's back. Its place comes from global keys.</summary>
public sealed class FlyBackData
{
    public ushort nLevel;
    public string sOpenHole = "";
    public int nShowName;
    public string AssetBundleName = "";
    public double PosX;
    public double PosY;
    public double PosZ;
}
