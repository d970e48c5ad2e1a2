/*
 * Keeps geometry in vertex arrays and binds the one that the next draw needs. A mesh is uploaded
 * when Bind first meets it in this window; canvases, ribbons and pre-skinned vertices have streams
 * that are refilled. The instances of a frame share one buffer, so after a vertex array is bound,
 * PointAtInstances has to aim it at the first instance of the draw. Attributes and the index
 * buffer are recorded in whichever vertex array is bound, so the order of binding matters
 * throughout.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Engine;

/// <summary>Vertex, index and instance buffers. The attribute locations are those of common.glsl.</summary>
internal sealed unsafe class GpuMeshes
{
    private const uint Position = 0;
    private const uint Normal = 1;
    private const uint TextureCoordinate = 2;
    private const uint VertexColor = 3;
    private const uint Bones = 4;
    private const uint Weights = 5;
    /// <summary>
    /// The five vectors of an instance take locations 6 to 10, so the light map follows at 11.
    /// </summary>
    private const uint FirstOfInstance = 6;
    private const uint InstanceVectors = 5;
    private const uint LightMapCoordinate = 11;

    private readonly GL _gl;
    private readonly GpuState _state;
    private readonly GpuMemory _memory;
    private readonly uint _instances;
    private readonly uint _emptyArray;
    private readonly VertexStream _ribbons;
    private readonly VertexStream _preSkinned;

    /// <summary>The canvas system reuses its few draw lists, so this doesn't grow.</summary>
    private readonly Dictionary<UiDrawList, VertexStream> _canvases = [];

    public GpuMeshes(GL gl, GpuState state, GpuMemory memory)
    {
        (_gl, _state, _memory) = (gl, state, memory);
        (_instances, _emptyArray) = (gl.GenBuffer(), gl.GenVertexArray());
        _ribbons = MakeUiStream();
        _preSkinned = MakeStream();
        Attribute(Position, 3, VertexAttribPointerType.Float, sizeof(SkinnedVertex), 0);
        Attribute(VertexColor, 4, VertexAttribPointerType.UnsignedByte, sizeof(SkinnedVertex), 12);
        Attribute(TextureCoordinate, 2, VertexAttribPointerType.Float, sizeof(SkinnedVertex), 16);
        Attribute(Normal, 4, VertexAttribPointerType.Short, sizeof(SkinnedVertex), 24);

        // For streams that have no normals.
        gl.VertexAttrib4(Normal, 0f, 1f, 0f, 0f);
    }

    public void Send(FrameData frame)
    {
        // Draw calls index into this buffer by FirstInstance, so it is replaced as a whole before
        // they run. An empty list sends nothing and leaves the old contents.
        if (frame.Instances.Count > 0)
            Fill<Instance>(BufferTargetARB.ArrayBuffer, _instances, frame.Instances.All, BufferUsageARB.StreamDraw);
        if (frame.Vertices.Count > 0)
            Send<UiVertex>(_ribbons, frame.Vertices.All, frame.Indices.All);
    }

    public void SendPreSkinned(ReadOnlySpan<SkinnedVertex> vertices, ReadOnlySpan<int> indices) => Send(_preSkinned, vertices, indices);

    public void BindPreSkinned() => _state.BindVertexArray(_preSkinned.Array);

    public void BindNothing() => _state.BindVertexArray(_emptyArray);

    /// <summary>The vertices of a canvas, which are only sent again when they changed; without one, those of lines and trails.</summary>
    public void BindStream(UiDrawList? canvas)
    {
        VertexStream? stream = _ribbons;
        if (canvas is not null && !_canvases.TryGetValue(canvas, out stream))
            _canvases.Add(canvas, stream = MakeUiStream());
        _state.BindVertexArray(stream.Array);
        // The ribbons were already sent with the frame. A new stream has version -1, so a canvas
        // that counts from 0 or more is sent at its first use.
        if (canvas is null || stream.Version == canvas.Version)
            return;
        stream.Version = canvas.Version;
        // The arrays may be longer than what is in use, so only the counted part is sent.
        Send<UiVertex>(stream, canvas.Vertices.AsSpan(0, canvas.VertexCount), canvas.Indices.AsSpan(0, canvas.IndexCount));
        _memory.Uploads++;
    }

    /// <summary>Uploads the mesh first if it has to.</summary>
    public GpuMesh Bind(Mesh mesh)
    {
        GpuMesh onGpu = mesh.OnGpu is { } sent && sent.BelongsTo(_memory) ? sent : mesh.OnGpu = Upload(mesh);
        _state.BindVertexArray(onGpu.Array);
        return onGpu;
    }

    /// <summary>OpenGL ES 3.0 can't start at a later instance, so the bound vertex array points there instead.</summary>
    public void PointAtInstances(int first)
    {
        // An attribute pointer takes the buffer that is bound at that moment, and the vertex array
        // keeps it from one draw to the next. Without this call a draw would show the instances of
        // an earlier one.
        _gl.BindBuffer(BufferTargetARB.ArrayBuffer, _instances);
        for (uint i = 0; i < InstanceVectors; i++)
        {
            // Vector 2 of instance 10 begins at 10 times the size of an Instance plus 32 bytes.
            // The product is a long, so a high instance number doesn't overflow.
            long offset = (first * (long)sizeof(Instance)) + (i * sizeof(Vector4));
            _gl.VertexAttribPointer(FirstOfInstance + i, 4, VertexAttribPointerType.Float, false, (uint)sizeof(Instance), (void*)offset);
        }
    }

    private GpuMesh Upload(Mesh mesh)
    {
        int count = mesh.Positions.Length;
        // Made and bound first, because the attributes and the index buffer below are recorded in
        // it. Each Attribute call reads from the buffer made just before it.
        uint array = MakeVertexArray();
        List<uint> buffers = [MakeBuffer<MeshVertex>(BufferTargetARB.ArrayBuffer, VerticesOf(mesh))];
        Attribute(Position, 3, VertexAttribPointerType.Float, sizeof(MeshVertex), 0);
        Attribute(Normal, 4, VertexAttribPointerType.Byte, sizeof(MeshVertex), 12);
        Attribute(TextureCoordinate, 2, VertexAttribPointerType.Float, sizeof(MeshVertex), 16);
        Attribute(VertexColor, 4, VertexAttribPointerType.UnsignedByte, sizeof(MeshVertex), 24);
        // Weights are taken only if there is one entry for each vertex; otherwise the mesh goes
        // without bone attributes.
        if (count > 0 && mesh.BoneWeights.Length == count)
        {
            buffers.Add(MakeBuffer<ushort>(BufferTargetARB.ArrayBuffer, Pack(mesh.BoneWeights)));
            // Bone numbers arrive unscaled, 7 as 7.0, while the weights are normalized, so that
            // 65,535 becomes 1.
            Attribute(Bones, 4, VertexAttribPointerType.UnsignedShort, 16, 0, normalized: false);
            Attribute(Weights, 4, VertexAttribPointerType.UnsignedShort, 16, 8);
        }

        if (mesh.TakesLightMap)
        {
            buffers.Add(MakeBuffer<Vector2>(BufferTargetARB.ArrayBuffer, mesh.LightMapCoordinates));
            Attribute(LightMapCoordinate, 2, VertexAttribPointerType.Float, sizeof(Vector2), 0);
        }

        int[] indices = [.. mesh.SubMeshes.SelectMany(part => part)];
        // With up to 65,535 vertices the greatest index is 65,534, which fits into 16 bits and
        // halves the index buffer.
        bool wide = count > ushort.MaxValue;
        buffers.Add(wide
            ? MakeBuffer<int>(BufferTargetARB.ElementArrayBuffer, indices)
            : MakeBuffer<ushort>(BufferTargetARB.ElementArrayBuffer, Array.ConvertAll(indices, index => (ushort)index)));
        // Sub-meshes of 6 and 3 indices give 0, 6, 9: the second begins at 6 and has 9 - 6 = 3.
        // The extra entry lets Gpu.DrawInstances compute the length of the last one in the same
        // way.
        var firstIndices = new int[mesh.SubMeshes.Length + 1];
        for (int i = 0; i < mesh.SubMeshes.Length; i++)
            firstIndices[i + 1] = firstIndices[i] + mesh.SubMeshes[i].Length;
        _memory.Uploads++;
        return new GpuMesh(_memory, array, [.. buffers], wide, firstIndices);
    }

    /// <summary>
    /// Interleaves the lists of a mesh. Where a list is shorter than the positions, the vertex gets
    /// a normal that points up, texture coordinate 0 or the colour white.
    /// </summary>
    private static MeshVertex[] VerticesOf(Mesh mesh)
    {
        var vertices = new MeshVertex[mesh.Positions.Length];
        for (int i = 0; i < vertices.Length; i++)
        {
            // The clamp keeps the product within -127 to 127, the range of an sbyte. The cast cuts
            // off the fraction: 0.5 becomes 63.5, then 63.
            Vector3 normal = Vector3.Clamp(i < mesh.Normals.Length ? mesh.Normals[i] : Vector3.UnitY, -Vector3.One, Vector3.One) * 127;
            vertices[i] = new MeshVertex
            {
                Position = mesh.Positions[i],
                NormalX = (sbyte)normal.X,
                NormalY = (sbyte)normal.Y,
                NormalZ = (sbyte)normal.Z,
                TextureCoordinate = i < mesh.TextureCoordinates.Length ? mesh.TextureCoordinates[i] : default,
                Color = i < mesh.Colors.Length ? mesh.Colors[i] : new Color32(255, 255, 255, 255),
            };
        }

        return vertices;
    }

    /// <summary>Four bones, then their weights, the heaviest first: the shader stops at the first weight of 0.</summary>
    private static ushort[] Pack(BoneWeight[] weights)
    {
        var packed = new ushort[weights.Length * 8];
        Span<(float Weight, int Bone)> sorted = stackalloc (float, int)[4];
        for (int i = 0; i < weights.Length; i++)
        {
            BoneWeight w = weights[i];
            sorted[0] = (w.Weights.X, w.Bone0);
            sorted[1] = (w.Weights.Y, w.Bone1);
            sorted[2] = (w.Weights.Z, w.Bone2);
            sorted[3] = (w.Weights.W, w.Bone3);
            sorted.Sort(static (a, b) => b.Weight.CompareTo(a.Weight));
            // The lower limit prevents a division by 0. If all four weights are 0, the bone sorted
            // first receives the full 65,535.
            float sum = Math.Max(w.Weights.X + w.Weights.Y + w.Weights.Z + w.Weights.W, 1e-6f);
            int left = ushort.MaxValue;
            // Runs from the lightest to the heaviest, which takes what is left, so the four shares
            // add up to exactly 65,535 despite rounding. Weights of 0.5, 0.25, 0.25 and 0 give 0,
            // 16,383 and 16,383, which leaves 32,769.
            for (int j = 3; j >= 0; j--)
            {
                int share = j == 0 ? left : Math.Clamp((int)(sorted[j].Weight / sum * ushort.MaxValue), 0, left);
                left -= share;
                packed[(i * 8) + j] = (ushort)sorted[j].Bone;
                packed[(i * 8) + 4 + j] = (ushort)share;
            }
        }

        return packed;
    }

    /// <summary>
    /// These vertices have no normal, so programs read the constant one that the constructor sets.
    /// </summary>
    private VertexStream MakeUiStream()
    {
        VertexStream stream = MakeStream();
        Attribute(Position, 3, VertexAttribPointerType.Float, sizeof(UiVertex), 0);
        Attribute(TextureCoordinate, 2, VertexAttribPointerType.Float, sizeof(UiVertex), 12);
        Attribute(VertexColor, 4, VertexAttribPointerType.UnsignedByte, sizeof(UiVertex), 20);
        return stream;
    }

    /// <summary>Leaves its vertex buffer bound, for the attributes.</summary>
    private VertexStream MakeStream()
    {
        var stream = new VertexStream(MakeVertexArray(), _gl.GenBuffer(), _gl.GenBuffer());
        _gl.BindBuffer(BufferTargetARB.ArrayBuffer, stream.Vertices);
        return stream;
    }

    private uint MakeVertexArray()
    {
        uint array = _gl.GenVertexArray();
        _state.BindVertexArray(array);
        // A divisor of 1 moves on once per instance instead of once per vertex. Where the data
        // lies is only said by PointAtInstances, which therefore has to run before an instanced
        // draw.
        for (uint i = FirstOfInstance; i < FirstOfInstance + InstanceVectors; i++)
        {
            _gl.EnableVertexAttribArray(i);
            _gl.VertexAttribDivisor(i, 1);
        }

        return array;
    }

    private void Send<T>(VertexStream stream, ReadOnlySpan<T> vertices, ReadOnlySpan<int> indices) where T : unmanaged
    {
        // The index buffer belongs to the bound vertex array; without this line, the second Fill
        // would swap the indices of whatever was bound before.
        _state.BindVertexArray(stream.Array);
        Fill(BufferTargetARB.ArrayBuffer, stream.Vertices, vertices, BufferUsageARB.StreamDraw);
        Fill(BufferTargetARB.ElementArrayBuffer, stream.Indices, indices, BufferUsageARB.StreamDraw);
    }

    private uint MakeBuffer<T>(BufferTargetARB target, ReadOnlySpan<T> data) where T : unmanaged
    {
        uint buffer = _gl.GenBuffer();
        Fill(target, buffer, data, BufferUsageARB.StaticDraw);
        return buffer;
    }

    private void Fill<T>(BufferTargetARB target, uint buffer, ReadOnlySpan<T> data, BufferUsageARB usage) where T : unmanaged
    {
        _gl.BindBuffer(target, buffer);
        // An empty span gives a null pointer and a size of 0. BufferData replaces the whole store,
        // so a shorter upload leaves no old data behind, and the buffer stays bound for Attribute.
        fixed (T* first = data)
            _gl.BufferData(target, (nuint)(data.Length * sizeof(T)), first, usage);
    }

    /// <summary>
    /// Works on the bound vertex array and the bound vertex buffer. Integers are scaled to 0 to 1,
    /// or -1 to 1 if signed, unless normalized is false; floats pass unchanged.
    /// </summary>
    private void Attribute(uint location, int count, VertexAttribPointerType type, int stride, int offset, bool normalized = true)
    {
        _gl.EnableVertexAttribArray(location);
        _gl.VertexAttribPointer(location, count, type, normalized && type != VertexAttribPointerType.Float, (uint)stride, (void*)offset);
    }

    /// <summary>Buffers that are filled again and again.</summary>
    private sealed record VertexStream(uint Array, uint Vertices, uint Indices)
    {
        public long Version { get; set; } = -1;
    }

    /// <summary>
    /// Upload gives the offsets 0, 12, 16 and 24 by hand, so they have to change together with the
    /// order or size of these fields.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    private struct MeshVertex
    {
        public Vector3 Position;
        public sbyte NormalX;
        public sbyte NormalY;
        public sbyte NormalZ;
        /// <summary>
        /// Read as the fourth part of the normal, where it stays 0, and brings the texture
        /// coordinate to offset 16.
        /// </summary>
        private readonly sbyte _unused;
        public Vector2 TextureCoordinate;
        public Color32 Color;
    }
}
