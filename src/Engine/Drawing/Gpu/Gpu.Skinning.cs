using System.Numerics;

namespace Engine;

/// <summary>Skinned meshes on software drivers.</summary>
internal sealed partial class Gpu
{
    /// <summary>As the first figure of a call: it is only rehearsed.</summary>
    private const int NoFigure = -1;

    private readonly SoftwareSkinning _skinning = new();
    private readonly CrowdRasterizer _rasterizer = new();
    private readonly GpuCrowd _crowd;

    /// <summary>The size of the target while a finished crowd waits for its turn.</summary>
    private Vector2? _crowdIsDue;

    /// <summary>From so many figures on they are a crowd, which the driver would draw more slowly than we do.</summary>
    public int CrowdSize { get; set; } = 20;

    /// <summary>Skins all meshes of a list on the CPU, where that is faster than the driver's own vertex stage.</summary>
    public void SkinInSoftware(DrawList list, ShaderValues globals, ShaderFeatures level, int width, int height, int samples)
    {
        if (!IsSoftware)
            return;
        _skinning.Clear();
        _crowdIsDue = null;
        bool isCrowd = samples <= 1 && list.Camera.Replacement is null && FiguresIn(list) >= CrowdSize;
        foreach (ref DrawCall call in list.Calls.All)
        {
            if (!call.Skinned)
                continue;
            Shader shader = list.Camera.Replacement ?? call.Material.Shader;
            CrowdShading? shading = !isCrowd || call.Material.Queue > DrawList.LastOpaqueQueue ? null : CrowdShading.Of(
                call, ShaderVariants.Choose(shader, call, globals, level, IsSoftware), new CallValues(in call, globals, Standard));
            (call.FirstFigure, call.IsInCrowd) = (_skinning.Count, shading.HasValue);
            _skinning.Add(call, _frame.Instances.All.Slice(call.FirstInstance, call.InstanceCount), shader, shading);
        }

        if (_skinning.Count == 0)
            return;
        _skinning.Run(_frame, list.ViewProjection, width, height, samples);
        _meshes.SendPreSkinned(_skinning.Vertices, _skinning.Indices.All);
        if (_skinning.Crowd.IsEmpty)
            return;
        _rasterizer.Run(_skinning.Crowd, width, height);
        _crowdIsDue = new Vector2(width, height);
    }

    private static int FiguresIn(DrawList list)
    {
        int figures = 0;
        foreach (ref readonly DrawCall call in list.Calls.All)
            figures += call.Skinned ? call.InstanceCount : 0;
        return figures;
    }

    /// <summary>All of the crowd comes with the first of its calls. False when that leaves the driver nothing of this call.</summary>
    private bool DrawCrowd(in DrawCall call)
    {
        if (_crowdIsDue is { } size)
        {
            _crowd.Draw(_programs.Get(_crowd.Shader, ShaderFeatures.None), _rasterizer.Origins, _rasterizer.Pixels, size);
            (_crowdIsDue, Counters.Calls) = (null, Counters.Calls + 1);
            Counters.Triangles += _rasterizer.TriangleCount;
        }

        return _skinning.IndicesOf(call.FirstFigure).First < _skinning.IndicesOf(call.FirstFigure + call.InstanceCount - 1).End;
    }

    /// <summary>Neighbours with equal colour, flash and dissolve are drawn together.</summary>
    private void DrawPreSkinned(in DrawCall call)
    {
        _meshes.BindPreSkinned();
        if (call.FirstFigure == NoFigure)
        {
            _meshes.PointAtInstances(call.FirstInstance);
            DrawElements(0, 3, wideIndices: true, instances: 1);
            return;
        }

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
