/*
 * Poses skinned meshes on the processor for software drivers and draws them from one shared vertex
 * array. PoseFigures collects a figure for each instance of a list's skinned calls, runs the
 * skinning for all of them at once and uploads the result. DrawFigures finds its corners through
 * the FirstFigure stored in the call, so it must come after PoseFigures for the same list and
 * before another list is posed.
 */
using Silk.NET.OpenGL;

namespace Engine;

/// <summary>Skinned meshes on software drivers.</summary>
internal sealed unsafe partial class GraphicsCard
{
    private readonly SoftwareSkinning skinning = new();
    private uint posedArray;
    private uint posedVertices;
    private uint posedCorners;

    /// <summary>Bends all skinned meshes of a list, where the processor is faster at it than the driver.</summary>
    public void PoseFigures(DrawList list, int width, int height, int samples)
    {
        if (!IsSoftware)
            return;
        skinning.Clear();
        foreach (ref DrawCall call in list.Calls.All)
        {
            if (!call.Skinned)
                continue;
            Shader shader = list.Camera.Replacement ?? call.Material.Shader;
            // Figures are added in instance order, so instance i of this call is figure
            // FirstFigure + i.
            call.FirstFigure = skinning.Count;
            foreach (ref readonly Instance instance in frame.Instances.All.Slice(call.FirstInstance, call.InstanceCount))
                skinning.Add(call.Mesh!, call.SubMesh, (int)instance.Values.Z, shader, call.Material);
        }

        if (skinning.Count == 0)
            return;
        skinning.Run(frame, list.ViewProjection, width, height, samples);
        if (posedArray == 0)
            BuildPosedArray();
        // The element buffer binding belongs to the current vertex array, so this one must be in
        // use before the corners are sent.
        Use(posedArray);
        SendStream(BufferTargetARB.ArrayBuffer, posedVertices, skinning.Vertices);
        SendStream(BufferTargetARB.ElementArrayBuffer, posedCorners, skinning.Corners.All);
    }

    /// <summary>Neighbours of one colour go together; the others wait for their turn.</summary>
    private void DrawFigures(in DrawCall call)
    {
        Use(posedArray);
        ReadOnlySpan<Instance> instances = frame.Instances.All.Slice(call.FirstInstance, call.InstanceCount);
        for (int first = 0, end; first < instances.Length; first = end)
        {
            for (end = first + 1; end < instances.Length && LooksLike(instances[end], instances[first]); end++)
            {
            }

            // The whole run is drawn as one instance, so its figures share the first one's colour
            // and values.
            PointAtInstances(call.FirstInstance + first);
            (int from, int to) = (skinning.CornersOf(call.FirstFigure + first).First, skinning.CornersOf(call.FirstFigure + end - 1).End);
            // Steps are whole triangles, three corners each; the draw offset is in bytes, four per
            // corner.
            for (; from < to; from += FlushedTriangles * 3)
            {
                int count = Math.Min(to - from, FlushedTriangles * 3);
                gl.DrawElementsInstanced(PrimitiveType.Triangles, (uint)count, DrawElementsType.UnsignedInt, (void*)(from * 4), 1);
                CountTriangles(count / 3);
            }
        }
    }

    /// <summary>
    /// Values.Z, the first bone, is left out because posing has already used it.
    /// </summary>
    private static bool LooksLike(in Instance a, in Instance b) =>
        a.Color == b.Color && a.Values.X == b.Values.X && a.Values.Y == b.Values.Y;

    private void BuildPosedArray()
    {
        (posedArray, posedVertices, posedCorners) = (gl.GenVertexArray(), gl.GenBuffer(), gl.GenBuffer());
        Use(posedArray);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, posedVertices);
        uint size = (uint)sizeof(PosedVertex);
        // Offsets must match PosedVertex: 12 + 4 + 8 + 8 bytes.
        Attribute(0, 3, VertexAttribPointerType.Float, false, size, 0);
        Attribute(3, 4, VertexAttribPointerType.UnsignedByte, true, size, 12);
        Attribute(2, 2, VertexAttribPointerType.Float, false, size, 16);
        Attribute(1, 4, VertexAttribPointerType.Short, true, size, 24);
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, posedCorners);
        EnableInstances();
    }
}
