/*
 * Creates and fills what the graphics card holds: textures, render targets, meshes, bones and the
 * streams of a frame. Textures are made empty and then sent in slices, either by SendSlice, one
 * for each call, or by Ready, which sends all that is missing. Render targets are made when
 * TargetOf is first asked for them. Most of the code changes whatever OpenGL has bound at that
 * moment, so the order of binding matters, above all for vertex arrays, which remember their
 * attributes and element buffer.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Engine;

/// <summary>Buffers, textures and targets on the graphics card.</summary>
internal sealed unsafe partial class Gpu
{
    /// <summary>
    /// The most pixels in a slice, unless a single row is wider. A texture 1024 pixels wide goes in
    /// slices of 64 rows.
    /// </summary>
    private const int SlicePixels = 1 << 16;

    /// <summary>The texture on the card, whole. What is missing is sent now.</summary>
    public GpuTexture Ready(Texture texture)
    {
        // A render texture has no levels to send. TargetOf sets OnGpu when it makes the target, so
        // it has to be called before OnGpu is read.
        if (texture is RenderTexture target)
            return TargetOf(target) is not null ? texture.OnGpu! : throw new InvalidOperationException();
        GpuTexture onGpu = texture.OnGpu ??= MakeTexture(texture);
        while (!onGpu.IsComplete)
            SendSlice(texture, onGpu);
        return onGpu;
    }

    /// <summary>One part of a picture, so that a frame can stop in time. True when it was the last.</summary>
    public bool SendSlice(Texture texture)
    {
        // A texture that is already complete gives true without sending anything, so callers can
        // repeat this until it is true.
        GpuTexture onGpu = texture.OnGpu ??= MakeTexture(texture);
        if (!onGpu.IsComplete)
            SendSlice(texture, onGpu);
        return onGpu.IsComplete;
    }

    /// <summary>
    /// Replaces a rectangle of the largest level only. The smaller levels keep their old picture
    /// unless withMipmaps has them computed again. The pixels lie row after row without gaps, width
    /// × height of them.
    /// </summary>
    public void Change(GpuTexture onGpu, int x, int y, int width, int height, ReadOnlySpan<Color32> pixels, bool withMipmaps)
    {
        BindToChange(onGpu.Name);
        fixed (Color32* data = pixels)
            _gl.TexSubImage2D(TextureTarget.Texture2D, 0, x, y, (uint)width, (uint)height, PixelFormat.Rgba, PixelType.UnsignedByte, data);
        if (withMipmaps)
            _gl.GenerateMipmap(TextureTarget.Texture2D);
        Counters.Uploads++;
    }

    /// <summary>
    /// OpenGL ES can't read a texture directly, so it is attached to a framebuffer that lives just
    /// for this call. Afterwards the screen is bound for reading again.
    /// </summary>
    public Color32[] Read(GpuTexture onGpu)
    {
        uint framebuffer = _gl.GenFramebuffer();
        _gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, framebuffer);
        _gl.FramebufferTexture2D(FramebufferTarget.ReadFramebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, onGpu.Name, 0);
        Color32[] pixels = ReadPixels(0, 0, onGpu.Width, onGpu.Height);
        _gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, 0);
        _gl.DeleteFramebuffer(framebuffer);
        return pixels;
    }

    /// <summary>A rectangle of the screen as it stands.</summary>
    public Color32[] ReadScreen(int x, int y, int width, int height)
    {
        _gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, 0);
        return ReadPixels(x, y, width, height);
    }

    /// <summary>
    /// Made once and then kept in texture.Target. Making it leaves its framebuffer bound, so
    /// DrawInto, Resolve and CopyDrawn get their targets before they bind what they need.
    /// </summary>
    public GpuTarget TargetOf(RenderTexture texture)
    {
        if (texture.Target is { } made)
            return made;
        // A single sample counts as none: then samples is 0 and drawing goes straight into the
        // texture.
        uint width = (uint)texture.Width, height = (uint)texture.Height, samples = (uint)(texture.Samples > 1 ? texture.Samples : 0);
        InternalFormat format = texture.WithAlpha ? InternalFormat.Rgba8 : InternalFormat.Rgb565;
        uint name = _gl.GenTexture();
        BindToChange(name);
        if (texture.WithAlpha)
            _gl.TexImage2D(TextureTarget.Texture2D, 0, format, width, height, 0, PixelFormat.Rgba, PixelType.UnsignedByte, null);
        else
            _gl.TexImage2D(TextureTarget.Texture2D, 0, format, width, height, 0, PixelFormat.Rgb, PixelType.UnsignedShort565, null);
        SetSampling(TextureTarget.Texture2D, GLEnum.Linear, GLEnum.Linear, GLEnum.ClampToEdge);
        // 256 × 128 pixels make 131,072 bytes with alpha and 65,536 without. Only the texture is
        // counted here, not the depth and sample buffers.
        long bytes = width * height * (texture.WithAlpha ? 4 : 2);
        _memory.CountTexture(bytes);
        // Complete from the start, since its pixels come from drawing and not from slices.
        texture.OnGpu = new GpuTexture(_memory, name, texture.Width, texture.Height, bytes) { IsComplete = true };

        uint framebuffer = _gl.GenFramebuffer(), drawnInto = framebuffer, depth = 0, color = 0;
        _gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
        _gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, name, 0);
        // A texture can't hold several samples here, so drawing goes into a second framebuffer
        // with its own colour buffer, and Resolve brings the result into the texture. Without
        // samples, both names are the same.
        if (samples > 0)
        {
            drawnInto = _gl.GenFramebuffer();
            _gl.BindFramebuffer(FramebufferTarget.Framebuffer, drawnInto);
            color = MakeBuffer(format, FramebufferAttachment.ColorAttachment0);
        }

        // Goes to the framebuffer bound last, which is the one drawn into. Any depth other than 16
        // bits becomes 24; 0 means no depth buffer.
        if (texture.DepthBits > 0)
            depth = MakeBuffer(texture.DepthBits == 16 ? InternalFormat.DepthComponent16 : InternalFormat.DepthComponent24, FramebufferAttachment.DepthAttachment);
        return texture.Target = new GpuTarget(_memory, framebuffer, drawnInto, depth, color);

        // Colour and depth get the same number of samples, as a framebuffer is incomplete
        // otherwise.
        uint MakeBuffer(InternalFormat kind, FramebufferAttachment place)
        {
            uint buffer = _gl.GenRenderbuffer();
            _gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, buffer);
            if (samples > 0)
                _gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, samples, kind, width, height);
            else
                _gl.RenderbufferStorage(RenderbufferTarget.Renderbuffer, kind, width, height);
            _gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, place, RenderbufferTarget.Renderbuffer, buffer);
            return buffer;
        }
    }

    /// <summary>Everything drawn from here on goes into the texture, or to the screen.</summary>
    public void DrawInto(RenderTexture? target, int width, int height)
    {
        _gl.BindFramebuffer(FramebufferTarget.Framebuffer, target is null ? 0 : TargetOf(target).DrawnInto);
        _gl.Viewport(0, 0, (uint)width, (uint)height);
    }

    /// <summary>
    /// A null colour leaves the picture as it is. OpenGL clears only inside the rectangle of ClipTo
    /// while one is set.
    /// </summary>
    public void Clear(Color? color, bool depth)
    {
        ClearBufferMask mask = 0;
        if (color is { } c)
        {
            _gl.ClearColor(c.R, c.G, c.B, c.A);
            mask |= ClearBufferMask.ColorBufferBit;
        }

        if (depth)
        {
            // OpenGL doesn't clear depth while writing it is off. The switch is noted in _faces
            // too, so that the remembered state agrees with the real one.
            _gl.DepthMask(true);
            _faces.DepthWritten = true;
            mask |= ClearBufferMask.DepthBufferBit;
        }

        if (mask != 0)
            _gl.Clear(mask);
    }

    /// <summary>Averages the samples of a target into its texture.</summary>
    public void Resolve(RenderTexture target)
    {
        GpuTarget onGpu = TargetOf(target);
        // Equal names mean that there are no samples and the texture already has the picture.
        if (onGpu.DrawnInto != onGpu.Framebuffer)
            Blit(onGpu.DrawnInto, onGpu.Framebuffer, target.Width, target.Height);
    }

    /// <summary>Copies what was drawn so far, of equal size, into a texture without samples.</summary>
    public void CopyDrawn(RenderTexture? from, RenderTexture to) =>
        Blit(from is null ? 0 : TargetOf(from).DrawnInto, TargetOf(to).Framebuffer, to.Width, to.Height);

    /// <summary>
    /// Null turns clipping off.
    /// </summary>
    public void ClipTo(Rect? clip)
    {
        if (clip is { } r)
        {
            // The edges are rounded, not the size, so that neighbouring rectangles still meet:
            // from 10.4 to 20.6 becomes 10 to 21, 11 pixels wide. A reversed rectangle gets size
            // 0, because a negative one would turn into a huge unsigned number.
            int left = (int)MathF.Round(r.X), bottom = (int)MathF.Round(r.Y);
            _gl.Enable(EnableCap.ScissorTest);
            _gl.Scissor(left, bottom, (uint)Math.Max(0, (int)MathF.Round(r.Right) - left), (uint)Math.Max(0, (int)MathF.Round(r.Top) - bottom));
        }
        else
        {
            _gl.Disable(EnableCap.ScissorTest);
        }
    }

    public void TestDepth(bool on)
    {
        if (on)
            _gl.Enable(EnableCap.DepthTest);
        else
            _gl.Disable(EnableCap.DepthTest);
    }

    /// <summary>
    /// Copies colour only. Both framebuffers stay bound afterwards, so DrawInto must be called
    /// before drawing goes on elsewhere.
    /// </summary>
    private void Blit(uint from, uint to, int width, int height)
    {
        _gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, from);
        _gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, to);
        _gl.BlitFramebuffer(0, 0, width, height, 0, 0, width, height, ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Nearest);
    }

    private Color32[] ReadPixels(int x, int y, int width, int height)
    {
        var pixels = new Color32[width * height];
        fixed (Color32* data = pixels)
            _gl.ReadPixels(x, y, (uint)width, (uint)height, PixelFormat.Rgba, PixelType.UnsignedByte, data);
        return pixels;
    }

    /// <summary>
    /// Reserves memory for each level but sends no pixels; SendSlice fills them in. Needs
    /// texture.Levels, from the largest to the smallest.
    /// </summary>
    private GpuTexture MakeTexture(Texture texture)
    {
        uint name = _gl.GenTexture();
        BindToChange(name);
        long bytes = 0;
        int width = texture.Width, height = texture.Height, levels = texture.Levels!.Length;
        // Sizes are halved but stay at least 1: 8 × 2 is followed by 4 × 1, 2 × 1 and 1 × 1,
        // together 92 bytes. SendSlice must arrive at the same sizes.
        for (int i = 0; i < levels; i++)
        {
            _gl.TexImage2D(TextureTarget.Texture2D, i, InternalFormat.Rgba8, (uint)width, (uint)height, 0, PixelFormat.Rgba, PixelType.UnsignedByte, null);
            bytes += width * height * 4L;
            (width, height) = (Math.Max(1, width / 2), Math.Max(1, height / 2));
        }

        // Without this, OpenGL expects levels down to 1 × 1 and treats a shorter chain as
        // incomplete when it filters with mipmaps.
        _gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMaxLevel, levels - 1);
        _memory.CountTexture(bytes);
        // Filter and wrap are still OpenGL's defaults; the flag says that ApplySampling has yet to
        // set them.
        texture.SamplingChanged = true;
        Counters.Uploads++;
        return new GpuTexture(_memory, name, texture.Width, texture.Height, bytes);
    }

    /// <summary>
    /// Sends the next rows of the current level, and NextRow and NextLevel remember where to go on.
    /// A slice never crosses into another level, so even a tiny level takes a call of its own. Must
    /// not be called once the texture is complete, as NextLevel is then past the end.
    /// </summary>
    private void SendSlice(Texture texture, GpuTexture onGpu)
    {
        Color32[][] levels = texture.Levels!;
        int level = onGpu.NextLevel;
        int width = Math.Max(1, texture.Width >> level), height = Math.Max(1, texture.Height >> level);
        // At least one row, or a texture wider than SlicePixels would never advance. With 1024 ×
        // 100 pixels, the first slice has 64 rows and the second the remaining 36.
        int rows = Math.Min(height - onGpu.NextRow, Math.Max(1, SlicePixels / width));
        BindToChange(onGpu.Name);
        fixed (Color32* data = &levels[level][onGpu.NextRow * width])
            _gl.TexSubImage2D(TextureTarget.Texture2D, level, 0, onGpu.NextRow, (uint)width, (uint)rows, PixelFormat.Rgba, PixelType.UnsignedByte, data);
        onGpu.NextRow += rows;
        if (onGpu.NextRow < height)
            return;
        (onGpu.NextRow, onGpu.NextLevel) = (0, level + 1);
        if (onGpu.NextLevel < levels.Length)
            return;
        // From here on, Ready and the public SendSlice no longer read the levels for this
        // GpuTexture.
        onGpu.IsComplete = true;
        texture.UploadFinished();
    }

    /// <summary>
    /// The texture must already be bound to this unit, which stays the active one.
    /// </summary>
    private void ApplySampling(Texture texture, int unit)
    {
        texture.SamplingChanged = false;
        _gl.ActiveTexture(TextureUnit.Texture0 + unit);
        bool point = texture.Filter == TextureFilter.Point;
        // The first match counts: point filtering ignores mipmaps. Software drivers read one
        // mipmap level instead of blending two, which takes half as many texels.
        GLEnum smaller = (point, texture.HasMipmaps) switch
        {
            (true, _) => GLEnum.Nearest,
            (_, true) when IsSoftware => GLEnum.LinearMipmapNearest,
            (_, true) => GLEnum.LinearMipmapLinear,
            _ => GLEnum.Linear,
        };
        SetSampling(TextureTarget.Texture2D, smaller, point ? GLEnum.Nearest : GLEnum.Linear, texture.Wrap == TextureWrap.Clamp ? GLEnum.ClampToEdge : GLEnum.Repeat);
    }

    /// <summary>Of the texture bound to the active unit.</summary>
    private void SetSampling(TextureTarget target, GLEnum smaller, GLEnum larger, GLEnum wrap)
    {
        _gl.TexParameter(target, TextureParameterName.TextureMinFilter, (int)smaller);
        _gl.TexParameter(target, TextureParameterName.TextureMagFilter, (int)larger);
        _gl.TexParameter(target, TextureParameterName.TextureWrapS, (int)wrap);
        _gl.TexParameter(target, TextureParameterName.TextureWrapT, (int)wrap);
    }

    /// <summary>
    /// Replaces the whole buffer, so its size follows the data and nothing from before remains. An
    /// element buffer also becomes that of the bound vertex array, so the right array must be in
    /// use.
    /// </summary>
    private void SendStream<T>(BufferTargetARB target, uint buffer, Span<T> data) where T : unmanaged
    {
        _gl.BindBuffer(target, buffer);
        fixed (T* first = data)
            _gl.BufferData(target, (nuint)(data.Length * sizeof(T)), first, BufferUsageARB.StreamDraw);
    }

    /// <summary>
    /// Lays the bones out in rows of 768 pixels, three to a bone. The texture grows when needed and
    /// never shrinks; without bones nothing is sent.
    /// </summary>
    private void SendBones(FrameData frame)
    {
        const int RowPixels = FrameData.BonesInRow * 3;
        Span<Vector4> pixels = frame.Bones.All;
        // 300 bones are 900 pixels: one full row, a rest of 132, so two rows.
        int fullRows = pixels.Length / RowPixels, rest = pixels.Length % RowPixels, rows = fullRows + (rest > 0 ? 1 : 0);
        BindToChange(_bones);
        if (rows > _boneRows)
        {
            // At least doubled, so that a slowly growing count doesn't allocate in each frame. The
            // old content is lost, which does no harm because all bones are sent below.
            _boneRows = Math.Max(rows, _boneRows * 2);
            _gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba32f, RowPixels, (uint)_boneRows, 0, PixelFormat.Rgba, PixelType.Float, null);
        }

        fixed (Vector4* first = pixels)
        {
            if (fullRows > 0)
                _gl.TexSubImage2D(TextureTarget.Texture2D, 0, 0, 0, RowPixels, (uint)fullRows, PixelFormat.Rgba, PixelType.Float, first);
            // The last row goes separately, since sending it at full width would read past the end
            // of the bones.
            if (rest > 0)
                _gl.TexSubImage2D(TextureTarget.Texture2D, 0, 0, fullRows, (uint)rest, 1, PixelFormat.Rgba, PixelType.Float, first + (fullRows * RowPixels));
        }
    }

    /// <summary>
    /// Packs the mesh into one interleaved buffer and records its layout in a new vertex array.
    /// Missing normals point up, missing texture coordinates are zero and missing colours are
    /// white.
    /// </summary>
    private GpuMesh SendMesh(Mesh mesh)
    {
        int count = mesh.Positions.Length;
        var vertices = new MeshVertex[count];
        for (int i = 0; i < count; i++)
        {
            Vector3 normal = i < mesh.Normals.Length ? mesh.Normals[i] : Vector3.UnitY;
            vertices[i] = new MeshVertex
            {
                Position = mesh.Positions[i],
                NormalX = (sbyte)(Math.Clamp(normal.X, -1, 1) * 127),
                NormalY = (sbyte)(Math.Clamp(normal.Y, -1, 1) * 127),
                NormalZ = (sbyte)(Math.Clamp(normal.Z, -1, 1) * 127),
                TextureCoordinate = i < mesh.TextureCoordinates.Length ? mesh.TextureCoordinates[i] : default,
                Color = i < mesh.Colors.Length ? mesh.Colors[i] : new Color32(255, 255, 255, 255),
            };
        }

        uint name = _gl.GenVertexArray(), vertexBuffer = _gl.GenBuffer(), cornerBuffer = _gl.GenBuffer(), boneBuffer = 0;
        Use(name);
        _gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertexBuffer);
        fixed (MeshVertex* data = vertices)
            _gl.BufferData(BufferTargetARB.ArrayBuffer, (nuint)(count * sizeof(MeshVertex)), data, BufferUsageARB.StaticDraw);
        uint size = (uint)sizeof(MeshVertex);
        Attribute(0, 3, VertexAttribPointerType.Float, false, size, 0);
        Attribute(1, 4, VertexAttribPointerType.Byte, true, size, 12);
        Attribute(2, 2, VertexAttribPointerType.Float, false, size, 16);
        Attribute(3, 4, VertexAttribPointerType.UnsignedByte, true, size, 24);
        // Weights count only when there is one entry for each vertex; otherwise places 4 and 5
        // stay off and the name stays 0. SendWeights binds another buffer, but the attributes
        // above have already remembered theirs.
        if (mesh.BoneWeights.Length == count && count > 0)
            boneBuffer = SendWeights(mesh.BoneWeights);
        EnableInstances();

        // Where each submesh starts, with the total at the end: 6, 3 and 9 corners give 0, 6, 9,
        // 18. The difference of two neighbours is the length of a submesh.
        var firstCorners = new int[mesh.SubMeshes.Length + 1];
        for (int i = 0; i < mesh.SubMeshes.Length; i++)
            firstCorners[i + 1] = firstCorners[i] + mesh.SubMeshes[i].Length;
        // Up to 65,535 vertices, each corner fits into two bytes, which halves the buffer.
        bool wide = count > ushort.MaxValue;
        SendCorners(mesh, cornerBuffer, firstCorners[^1], wide);
        Counters.Uploads++;
        return mesh.OnGpu = new GpuMesh(_memory, name, cornerBuffer, vertexBuffer, boneBuffer, wide, firstCorners);
    }

    /// <summary>
    /// Joins the submeshes in the order that firstCorners describes; count must be their total. The
    /// mesh's vertex array has to be bound, as it remembers this buffer.
    /// </summary>
    private void SendCorners(Mesh mesh, uint buffer, int count, bool wide)
    {
        _gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, buffer);
        if (wide)
        {
            int[] corners = [.. mesh.SubMeshes.SelectMany(c => c)];
            fixed (int* data = corners)
                _gl.BufferData(BufferTargetARB.ElementArrayBuffer, (nuint)(count * 4), data, BufferUsageARB.StaticDraw);
        }
        else
        {
            ushort[] corners = [.. mesh.SubMeshes.SelectMany(c => c).Select(c => (ushort)c)];
            fixed (ushort* data = corners)
                _gl.BufferData(BufferTargetARB.ElementArrayBuffer, (nuint)(count * 2), data, BufferUsageARB.StaticDraw);
        }
    }

    /// <summary>Heaviest first: the program stops at the first weight of 0.</summary>
    private uint SendWeights(BoneWeight[] weights)
    {
        // Eight numbers, 16 bytes, for each vertex: four bones, then their four weights.
        var sent = new ushort[weights.Length * 8];
        Span<(float Weight, int Bone)> sorted = stackalloc (float, int)[4];
        for (int i = 0; i < weights.Length; i++)
        {
            BoneWeight w = weights[i];
            sorted[0] = (w.Weights.X, w.Bone0);
            sorted[1] = (w.Weights.Y, w.Bone1);
            sorted[2] = (w.Weights.Z, w.Bone2);
            sorted[3] = (w.Weights.W, w.Bone3);
            sorted.Sort(static (a, b) => b.Weight.CompareTo(a.Weight));
            // The lower limit avoids dividing by zero. If all weights are 0, the first bone after
            // sorting gets the full share.
            float sum = Math.Max(w.Weights.X + w.Weights.Y + w.Weights.Z + w.Weights.W, 1e-6f);
            int left = ushort.MaxValue;
            // From lightest to heaviest, so that the heaviest takes what rounding left over and
            // the sum is exactly 65,535. Weights of 0.75 and 0.25 become 49,152 and 16,383.
            for (int j = 3; j >= 0; j--)
            {
                int share = j == 0 ? left : Math.Clamp((int)(sorted[j].Weight / sum * ushort.MaxValue), 0, left);
                left -= share;
                sent[(i * 8) + j] = (ushort)sorted[j].Bone;
                sent[(i * 8) + 4 + j] = (ushort)share;
            }
        }

        uint buffer = _gl.GenBuffer();
        _gl.BindBuffer(BufferTargetARB.ArrayBuffer, buffer);
        fixed (ushort* data = sent)
            _gl.BufferData(BufferTargetARB.ArrayBuffer, (nuint)(sent.Length * 2), data, BufferUsageARB.StaticDraw);
        // Bones reach the program as plain numbers, weights scaled to between 0 and 1.
        Attribute(4, 4, VertexAttribPointerType.UnsignedShort, false, 16, 0);
        Attribute(5, 4, VertexAttribPointerType.UnsignedShort, true, 16, 8);
        return buffer;
    }

    private void BuildStreamArray()
    {
        _gl.BindVertexArray(_streamArray);
        _gl.BindBuffer(BufferTargetARB.ArrayBuffer, _streamVertices);
        uint size = (uint)sizeof(UiVertex);
        Attribute(0, 3, VertexAttribPointerType.Float, false, size, (int)Marshal.OffsetOf<UiVertex>(nameof(UiVertex.Position)));
        Attribute(2, 2, VertexAttribPointerType.Float, false, size, (int)Marshal.OffsetOf<UiVertex>(nameof(UiVertex.TextureCoordinate)));
        Attribute(3, 4, VertexAttribPointerType.UnsignedByte, true, size, (int)Marshal.OffsetOf<UiVertex>(nameof(UiVertex.Color)));
        _gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, _streamCorners);
        EnableInstances();
        // UiVertex has no attribute for place 1, so every vertex gets this constant, the same
        // upward direction that SendMesh uses for missing normals. It belongs to the context, not
        // to the array.
        _gl.VertexAttrib4(1, 0f, 1f, 0f, 0f);
        _gl.BindVertexArray(0);
    }

    /// <summary>
    /// Places 6 to 10 take the five vectors of an Instance and advance once for each instance, not
    /// each vertex. Where they read from is left to PointAtInstances, which must run before
    /// drawing.
    /// </summary>
    private void EnableInstances()
    {
        for (uint i = 6; i <= 10; i++)
        {
            _gl.EnableVertexAttribArray(i);
            _gl.VertexAttribDivisor(i, 1);
        }
    }

    /// <summary>OpenGL ES 3.0 can't start at a later instance, so the array looks there instead.</summary>
    private void PointAtInstances(int first)
    {
        // The pointers take the buffer bound now and go into the vertex array in use, so that
        // array must be bound by the caller. With 80 bytes for an instance, first = 10 gives the
        // offsets 800, 816, 832, 848 and 864.
        _gl.BindBuffer(BufferTargetARB.ArrayBuffer, _instanceBuffer);
        for (uint i = 0; i < 5; i++)
            _gl.VertexAttribPointer(6 + i, 4, VertexAttribPointerType.Float, false, (uint)s_instanceSize, (void*)((first * s_instanceSize) + (i * 16)));
    }

    /// <summary>
    /// Reads from the buffer bound as ArrayBuffer and is stored in the bound vertex array. With
    /// toOne, whole numbers are scaled to 0 to 1, or -1 to 1 if signed.
    /// </summary>
    private void Attribute(uint place, int count, VertexAttribPointerType kind, bool toOne, uint size, int offset)
    {
        _gl.EnableVertexAttribArray(place);
        _gl.VertexAttribPointer(place, count, kind, toOne, size, (void*)offset);
    }

    /// <summary>
    /// The order and sizes of the fields must match the offsets in SendMesh: 0, 12, 16 and 24, in
    /// 28 bytes altogether.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    private struct MeshVertex
    {
        public Vector3 Position;
        public sbyte NormalX;
        public sbyte NormalY;
        public sbyte NormalZ;
        /// <summary>
        /// Fills the normal up to four bytes, which keeps the texture coordinate at offset 16. The
        /// attribute reads it as a fourth component of 0.
        /// </summary>
        private readonly sbyte _unused;
        public Vector2 TextureCoordinate;
        public Color32 Color;
    }
}
