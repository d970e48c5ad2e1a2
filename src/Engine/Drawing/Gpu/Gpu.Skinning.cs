namespace Engine;

/// <summary>Skinned meshes on software drivers.</summary>
internal sealed partial class Gpu
{
    private readonly SoftwareSkinning _skinning = new();

    /// <summary>Skins all meshes of a list on the CPU, where that is faster than the driver's own vertex stage.</summary>
    public void SkinInSoftware(DrawList list, int width, int height, int samples)
    {
        if (!IsSoftware)
            return;
        _skinning.Clear();
        foreach (ref DrawCall call in list.Calls.All)
        {
            if (!call.Skinned)
                continue;
            call.FirstFigure = _skinning.Count;
            foreach (ref readonly Instance instance in _frame.Instances.All.Slice(call.FirstInstance, call.InstanceCount))
                _skinning.Add(call, (int)instance.Values.Z, list.Camera.Replacement ?? call.Material.Shader);
        }

        if (_skinning.Count == 0)
            return;
        _skinning.Run(_frame, list.ViewProjection, width, height, samples);
        _meshes.SendPreSkinned(_skinning.Vertices, _skinning.Indices.All);
    }

    /// <summary>Neighbours with equal colour, flash and dissolve are drawn together.</summary>
    private void DrawPreSkinned(in DrawCall call)
    {
        _meshes.BindPreSkinned();
        ReadOnlySpan<Instance> instances = _frame.Instances.All.Slice(call.FirstInstance, call.InstanceCount);
        for (int first = 0, end; first < instances.Length; first = end)
        {
            end = first + 1;
            while (end < instances.Length && LooksLike(instances[end], instances[first]))
                end++;
            _meshes.PointAtInstances(call.FirstInstance + first);
            int to = _skinning.IndicesOf(call.FirstFigure + end - 1).End;
            for (int from = _skinning.IndicesOf(call.FirstFigure + first).First; from < to; from += TrianglesPerFlush * 3)
                DrawElements(from, Math.Min(to - from, TrianglesPerFlush * 3), wideIndices: true, instances: 1);
        }
    }

    private static bool LooksLike(in Instance a, in Instance b) =>
        a.Color == b.Color && a.Values.X == b.Values.X && a.Values.Y == b.Values.Y;
}
