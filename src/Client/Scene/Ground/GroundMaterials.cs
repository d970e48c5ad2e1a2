using System.Numerics;
using Engine;

namespace Corelay.Scene;

/// <summary>On painted terrain: the ground material of each channel of its control map, red to alpha.</summary>
public sealed class TerrainMaterialDesc : Component
{
    public uint[] MaterialIDs = new uint[4];
}

/// <summary>On anything else that one walks on: the ground material of the whole object.</summary>
public sealed class ObjectMaterialDesc : Component
{
    public uint MaterialID;
}

/// <summary>The footprints of one layer in one scene.</summary>
public sealed class SceneFootPrint : FootPrintInfo
{
    public string SceneName = "";
    public int layer;
}

/// <summary>The values of a model's material that darkening changes, kept so that they can be given back.</summary>
public sealed class MaterialRecord
{
    public Vector4 ccLAPE;
    public Color metallicColor;
    public Vector4 ccNMRB;
}
