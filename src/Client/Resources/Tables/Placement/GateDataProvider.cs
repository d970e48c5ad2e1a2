namespace Corelay.Resources;

/// <summary>The gates between scenes, and the way from one scene to another.</summary>
public sealed class GateDataProvider : IBaseProvider
{
    private const int MaxScenesSearched = 100;

    private readonly KeyedTable<uint, GateInfo> _gates = new("configs/scene/sceneGate.csv", gate => (uint)gate.nId);
    private readonly Dictionary<int, List<GateInfo>> _gatesOfScene = [];

    public void Load()
    {
        _gatesOfScene.Clear();
        _gates.Load(gate => _gatesOfScene.AddToList(gate.nSceneId, gate));
    }

    public GateInfo? GetGateInfo(uint gateId) => _gates.Find(gateId);

    public List<GateInfo>? GetSceneGateInfo(int sceneId) => _gatesOfScene.GetValueOrDefault(sceneId);

    /// <summary>
    /// The gate of the base scene with which the way through the fewest gates begins, or null. Asked anew in every scene, the
    /// answers never lead round in a circle.
    /// </summary>
    public GateInfo? GetFirstGateTo(int baseScene, int targetScene)
    {
        HashSet<int> visited = [baseScene];
        Queue<(int Scene, GateInfo? First)> open = new([(baseScene, null)]);
        for (int searched = 0; searched < MaxScenesSearched && open.TryDequeue(out (int Scene, GateInfo? First) way); searched++)
        {
            foreach (GateInfo gate in GetSceneGateInfo(way.Scene) ?? [])
            {
                if (gate.nTargetSceneId == targetScene)
                    return way.First ?? gate;
                if (visited.Add(gate.nTargetSceneId))
                    open.Enqueue((gate.nTargetSceneId, way.First ?? gate));
            }
        }
        return null;
    }

    /// <summary>
    /// The last gate on a way to the target scene, or null when no way is found. It stands in the base scene when one gate is enough.
    /// </summary>
    public GateInfo? GetGateToTargetScene(int baseScene, int targetScene)
    {
        int searched = 0;
        var visited = new HashSet<int>();
        return Search(baseScene);

        GateInfo? Search(int scene)
        {
            if (++searched > MaxScenesSearched)
                return null;
            visited.Add(scene);
            if (!_gatesOfScene.TryGetValue(scene, out List<GateInfo>? gates))
                return null;
            foreach (GateInfo gate in gates)
            {
                if (gate.nTargetSceneId == targetScene)
                    return gate;
            }
            foreach (GateInfo gate in gates)
            {
                if (!visited.Contains(gate.nTargetSceneId) && Search(gate.nTargetSceneId) is { } found)
                    return found;
            }
            return null;
        }
    }
}
