using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.Scene;

/// <summary>
/// The walkable ground of the scene as a mesh. Its x axis is mirrored: callers negate x on the way in and out. Main thread only.
/// </summary>
public static class NavMesh
{
    private static RunState State => Runtime.Current.Get<RunState>();

    private static MeshPaths? Paths => State.Paths;

    /// <summary>The scene's mesh is missing or damaged. Every ray is false then, and the grid has to answer in its place.</summary>
    public static bool HasFailed => State.HasFailed;

    /// <summary>Takes the mesh of a scene file. When that fails, there is none.</summary>
    public static bool LoadNav(string name)
    {
        ReleaseNav();
        try
        {
            byte[] file = DataManager.GetConfigByte(name) ?? throw new FormatException("the file is missing");
            State.Paths = new MeshPaths(WalkMesh.Read(file));
            return true;
        }
        catch (FormatException error)
        {
            Log.Error($"{name}: {error.Message}");
            State.HasFailed = true;
            return false;
        }
    }

    public static void ReleaseNav() => (State.Paths, State.HasFailed) = (null, false);

    /// <summary>The farthest point that can be reached in a straight line, or false when there is no way to go.</summary>
    public static bool Raycast(
        float startX, float startY, float startZ, float endX, float endY, float endZ,
        out float resultX, out float resultY, out float resultZ)
    {
        var start = new Vector3(startX, startY, startZ);
        Vector3 result = start;
        bool canGo = Paths?.WalkStraight(start, new Vector3(endX, endY, endZ), out result) ?? false;
        (resultX, resultY, resultZ) = (result.X, result.Y, result.Z);
        return canGo;
    }

    /// <summary>
    /// The way from one point to another, which begins with the start. Answers the number of its points, 0 when the two aren't
    /// connected. <paramref name="result"/> has x, y and z of each and is only good until the next question.
    /// </summary>
    public static int QueryPathSimple(float startX, float startY, float startZ, float endX, float endY, float endZ, out float[] result)
    {
        result = Paths?.Points ?? [];
        return Paths?.FindPath(new Vector3(startX, startY, startZ), new Vector3(endX, endY, endZ)) ?? 0;
    }

    private sealed class RunState
    {
        public MeshPaths? Paths;
        public bool HasFailed;
    }
}
