/*
 * On software drivers, skinned meshes are bent by the processor and drawn as plain triangles.
 * PoseFigures collects the instances of a list's skinned calls, runs _skinning over them and
 * streams the result into one shared vertex array. DrawFigures then draws a call's share of that
 * array, found through the call's FirstFigure. So a list must be posed before its calls are drawn,
 * and posing the next list replaces what the buffers held.
 */
using Silk.NET.OpenGL;

namespace Engine;

/// <summary>Skinned meshes on software drivers.</summary>
internal sealed unsafe partial class Gpu
{
    private readonly SoftwareSkinning _skinning = new();
    private uint _posedArray;
    private uint _posedVertices;
    private uint _posedCorners;

    /// <summary>Bends all skinned meshes of a list, where the processor is faster at it than the driver.</summary>
    public void PoseFigures(DrawList list, int width, int height, int samples)
    {
        if (!IsSoftware)
            return;
        _skinning.Clear();
        foreach (ref DrawCall call in list.Calls.All)
        {
            if (!call.Skinned)
                continue;
            Shader shader = list.Camera.Replacement ?? call.Material.Shader;
            // Figures are numbered in the order of calls and their instances: after five figures,
            // a call with three instances gets 5 to 7.
            call.FirstFigure = _skinning.Count;
            foreach (ref readonly Instance instance in _frame.Instances.All.Slice(call.FirstInstance, call.InstanceCount))
                _skinning.Add(call.Mesh!, call.SubMesh, (int)instance.Values.Z, shader, call.Material);
        }

        if (_skinning.Count == 0)
            return;
        _skinning.Run(_frame, list.ViewProjection, width, height, samples);
        if (_posedArray == 0)
            BuildPosedArray();
        // The array must be bound first, because it is the bound array that remembers the element
        // buffer.
        Use(_posedArray);
        SendStream(BufferTargetARB.ArrayBuffer, _posedVertices, _skinning.Vertices);
        SendStream(BufferTargetARB.ElementArrayBuffer, _posedCorners, _skinning.Corners.All);
    }

    /// <summary>Neighbours of one colour go together; the others wait for their turn.</summary>
    private void DrawFigures(in DrawCall call)
    {
        Use(_posedArray);
        ReadOnlySpan<Instance> instances = _frame.Instances.All.Slice(call.FirstInstance, call.InstanceCount);
        for (int first = 0, end; first < instances.Length; first = end)
        {
            // One instance is drawn for the whole run, so all its triangles take colour and values
            // from the first. Colours A, A, B give the runs 0 to 2 and 2 to 3.
            for (end = first + 1; end < instances.Length && LooksLike(instances[end], instances[first]); end++)
            {
            }

            PointAtInstances(call.FirstInstance + first);
            (int from, int to) = (_skinning.CornersOf(call.FirstFigure + first).First, _skinning.CornersOf(call.FirstFigure + end - 1).End);
            // Both ends count corners, hence three for each triangle and four bytes for each
            // corner in the offset.
            for (; from < to; from += FlushedTriangles * 3)
            {
                int count = Math.Min(to - from, FlushedTriangles * 3);
                _gl.DrawElementsInstanced(PrimitiveType.Triangles, (uint)count, DrawElementsType.UnsignedInt, (void*)(from * 4), 1);
                CountTriangles(count / 3);
            }
        }
    }

    private static bool LooksLike(in Instance a, in Instance b) =>
        a.Color == b.Color && a.Values.X == b.Values.X && a.Values.Y == b.Values.Y;

    private void BuildPosedArray()
    {
        (_posedArray, _posedVertices, _posedCorners) = (_gl.GenVertexArray(), _gl.GenBuffer(), _gl.GenBuffer());
        Use(_posedArray);
        _gl.BindBuffer(BufferTargetARB.ArrayBuffer, _posedVertices);
        // The offsets below must match the layout of PosedVertex.
        uint size = (uint)sizeof(PosedVertex);
        Attribute(0, 3, VertexAttribPointerType.Float, false, size, 0);
        Attribute(3, 4, VertexAttribPointerType.UnsignedByte, true, size, 12);
        Attribute(2, 2, VertexAttribPointerType.Float, false, size, 16);
        Attribute(1, 4, VertexAttribPointerType.Short, true, size, 24);
        _gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, _posedCorners);
        EnableInstances();
    }
}
