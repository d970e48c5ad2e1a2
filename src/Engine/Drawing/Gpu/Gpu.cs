/*
 * Turns draw calls into OpenGL calls and counts what they cost. In a frame, Send comes before the
 * draws, which refer to its instances by position; DrawInto picks the target, and Draw or
 * DrawScreen set the state and issue. Issue applies the uniforms, binds the geometry and hands
 * index ranges to DrawElements. The triangles summed there decide, on a software driver, whether
 * the next frame is flushed in pieces. Names of dropped objects wait in Memory for DeleteDropped.
 */
using Silk.NET.OpenGL;
using static Engine.ShaderFeatures;

namespace Engine;

/// <summary>Issues draw calls. The classes of this folder are the only ones that speak to OpenGL. Main thread only.</summary>
internal sealed unsafe partial class Gpu : IDisposable
{
    /// <summary>
    /// A software driver fills pixels on other threads, but only begins when it is flushed. Each flush takes it over the whole screen
    /// once more, so only large frames are split.
    /// </summary>
    private const int TrianglesPerFlush = 14_000, TrianglesOfLargeFrame = 50_000;

    private readonly GL _gl;
    private readonly GpuState _state;
    private readonly GpuPrograms _programs;
    private readonly GpuUniforms _uniforms;
    private readonly GpuMeshes _meshes;
    private FrameData _frame = new();
    private int _trianglesOfFrame;
    private int _trianglesSinceFlush;
    private bool _framesAreLarge;

    public FrameCounters Counters;

    /// <param name="isSoftware">Null: as the driver's name says.</param>
    public Gpu(GL gl, bool embedded, bool? isSoftware)
    {
        _gl = gl;
        // Name asks the driver through _gl, so _gl has to be set first; the textures below need
        // the answer.
        IsSoftware = isSoftware ?? SoftwareDriver.Is(Name);
        if (IsSoftware)
            SoftwareDriver.KeepMemoryBetweenFrames();
        _state = new GpuState(gl);
        _programs = new GpuPrograms(gl, _state, embedded);
        Textures = new GpuTextures(gl, _state, Memory, IsSoftware);
        _uniforms = new GpuUniforms(gl, _state, Textures);
        _meshes = new GpuMeshes(gl, _state, Memory);
        _crowd = new GpuCrowd(gl, _state, embedded);
        gl.FrontFace(FrontFaceDirection.CW);
    }

    /// <summary>Whether the driver draws on the CPU.</summary>
    public bool IsSoftware { get; }

    public GpuMemory Memory { get; } = new();

    public GpuTextures Textures { get; }

    /// <inheritdoc cref="GpuUniforms.Standard"/>
    public ShaderValues Standard => _uniforms.Standard;

    public string Name => _gl.GetStringS(StringName.Renderer) ?? "";

    /// <summary>Sends what all cameras of the frame share.</summary>
    public void Send(FrameData frame)
    {
        _frame = frame;
        _meshes.Send(frame);
        // On a software driver, Issue sends skinned calls through DrawPreSkinned, so the bones are
        // not uploaded here.
        if (frame.Bones.Count > 0 && !IsSoftware)
            Textures.SendBones(frame.Bones.All);
    }

    /// <summary>Everything drawn from here on goes into the texture, or to the screen.</summary>
    public void DrawInto(RenderTexture? target, int width, int height)
    {
        _state.BindFramebuffer(target is null ? 0 : Textures.TargetOf(target).DrawnInto);
        _gl.Viewport(0, 0, (uint)width, (uint)height);
    }

    public void Clear(Color? color, bool depth) => _state.Clear(color, depth);

    public void Draw(in DrawCall call, ShaderValues globals, ShaderFeatures level, Shader? replacement, bool testsDepth)
    {
        Shader shader = replacement ?? call.Material.Shader;
        ShaderFeatures features = ShaderVariants.Choose(shader, call, globals, level, IsSoftware);
        (_state.Clip, _state.DepthTest, _state.AlphaToCoverage) = (call.Clip, testsDepth, (features & AlphaToCoverage) != 0);
        // A silhouette passes where something nearer already stands in the depth buffer. The
        // others also pass at equal depth, which the colour pass after a prepass needs: it meets
        // the very depths that were just written.
        _state.DepthFunction = call.IsSilhouette ? DepthFunction.Greater : DepthFunction.Lequal;
        _state.SetCulling(shader.DoubleSided || call.Material.DoubleSided, call.Mirrored);
        _state.SetBlend(call.IsSilhouette ? ShaderKind.Transparent : shader.Kind);
        if ((shader.Features & DepthPrepass) != 0)
        {
            (_state.ColorWrite, _state.DepthWrite) = (false, true);
            // Fills in depth alone, so that the colour pass below only passes at the nearest
            // surface.
            Issue(_programs.Get(shader, features | DepthPrepass), call, globals);
        }

        (_state.ColorWrite, _state.DepthWrite) = (true, shader.Kind <= ShaderKind.Cutout && !call.IsSilhouette);
        // Where DrawCrowd answers false, nothing is issued here, so the instances that Issue would
        // have counted are added by hand.
        if (call.IsInCrowd && !DrawCrowd(call))
            Counters.Instances += call.InstanceCount;
        else
            Issue(_programs.Get(shader, features), call, globals);
    }

    /// <summary>One triangle over the whole target. The sky fills only what is still empty.</summary>
    public void DrawScreen(Material material, Texture? texture, ShaderValues globals, ShaderFeatures features = None, Rect? clip = null)
    {
        Shader shader = material.Shader;
        (_state.Clip, _state.DepthTest, _state.AlphaToCoverage) = (clip, shader.Program == ShaderProgram.Sky, false);
        (_state.ColorWrite, _state.DepthWrite, _state.DepthFunction) = (true, false, DepthFunction.Lequal);
        _state.SetBlend(ShaderKind.Screen);
        _state.SetCulling(doubleSided: true, mirrored: false);
        _uniforms.Apply(
            _programs.Get(shader, shader.Features | features), new DrawCall { Material = material, Texture = texture }, globals);
        // The three corners come from no buffer, so the program has to make them from the vertex
        // number. The core profile still wants a vertex array bound, if only an empty one.
        _meshes.BindNothing();
        _gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
        Counters.Calls++;
    }

    /// <summary>The counts since the last call.</summary>
    public FrameCounters TakeCounters()
    {
        // Uploads are those of one frame, while TextureBytes and ShadersCompiled are totals that
        // the reset below leaves alone.
        FrameCounters counted =
            Counters with { Uploads = Memory.Uploads, TextureBytes = Memory.TextureBytes, ShadersCompiled = _programs.Count };
        // Has to be read before the reset below. After a frame of 60,000 triangles, a software
        // driver is flushed about every 14,000 during the next one.
        _framesAreLarge = IsSoftware && _trianglesOfFrame >= TrianglesOfLargeFrame;
        (Counters, Memory.Uploads, _trianglesOfFrame, _trianglesSinceFlush) = (default, 0, 0, 0);
        return counted;
    }

    /// <summary>Lets the driver begin with what it was given.</summary>
    public void Flush() => _gl.Flush();

    public void Finish() => _gl.Finish();

    /// <summary>Deletes what was dropped since the last call.</summary>
    public void DeleteDropped()
    {
        // Finalizers fill this queue from their own thread, which has no OpenGL context, so the
        // deletion waits until here.
        while (Memory.Dropped.TryDequeue(out (GpuObject Kind, uint Name) dropped))
        {
            switch (dropped.Kind)
            {
                case GpuObject.Texture: _gl.DeleteTexture(dropped.Name); break;
                case GpuObject.Buffer: _gl.DeleteBuffer(dropped.Name); break;
                case GpuObject.VertexArray: _gl.DeleteVertexArray(dropped.Name); break;
                case GpuObject.Framebuffer: _gl.DeleteFramebuffer(dropped.Name); break;
                case GpuObject.Renderbuffer: _gl.DeleteRenderbuffer(dropped.Name); break;
            }

            // Deleting unbinds an object, and the driver may give its name to a new one. A
            // remembered binding could then suppress a bind that is needed.
            _state.ForgetBindings();
        }
    }

    public void Dispose() => DeleteDropped();

    /// <summary>
    /// Skinned is tested before Mesh, or a skinned call with a mesh would take the instanced path
    /// on a software driver too. A call with neither draws an index range of a canvas or of the
    /// ribbons. It counts as one call even where DrawInstances splits it.
    /// </summary>
    private void Issue(LinkedProgram program, in DrawCall call, ShaderValues globals)
    {
        _uniforms.Apply(program, call, globals);
        if (call.Skinned && IsSoftware)
        {
            DrawPreSkinned(call);
        }
        else if (call.Mesh is { } mesh)
        {
            DrawInstances(call, _meshes.Bind(mesh));
        }
        else
        {
            _meshes.BindStream(call.Canvas);
            // Comes after BindStream, because the pointers are stored in the vertex array that is
            // bound.
            _meshes.PointAtInstances(call.FirstInstance);
            DrawElements(call.FirstIndex, call.IndexCount, wideIndices: true, instances: 1);
        }

        Counters.Calls++;
        Counters.Instances += call.InstanceCount;
    }

    private void DrawInstances(in DrawCall call, GpuMesh mesh)
    {
        int first = mesh.FirstIndices[call.SubMesh], count = mesh.FirstIndices[call.SubMesh + 1] - first;
        // A sub-mesh of 3,000 indices has 1,000 triangles, so a software driver gets 42,000 /
        // 3,000 = 14 instances at once, and 30 instances go as 14, 14 and 2. Above 42,000 indices
        // the quotient is 0, and the outer Max keeps the loop moving; the inner one prevents a
        // division by 0. Other drivers get all instances in one go.
        int atOnce = IsSoftware ? Math.Max(1, TrianglesPerFlush * 3 / Math.Max(count, 1)) : call.InstanceCount;
        for (int done = 0; done < call.InstanceCount; done += atOnce)
        {
            _meshes.PointAtInstances(call.FirstInstance + done);
            DrawElements(first, count, mesh.WideIndices, Math.Min(atOnce, call.InstanceCount - done));
        }
    }

    private void DrawElements(int firstIndex, int indexCount, bool wideIndices, int instances)
    {
        DrawElementsType type = wideIndices ? DrawElementsType.UnsignedInt : DrawElementsType.UnsignedShort;
        // With an index buffer bound, the pointer is an offset in bytes: index 300 lies at 600 if
        // narrow, at 1,200 if wide.
        _gl.DrawElementsInstanced(
            PrimitiveType.Triangles, (uint)indexCount, type, (void*)(firstIndex * (wideIndices ? 4 : 2)), (uint)instances);
        int triangles = indexCount / 3 * instances;
        Counters.Triangles += triangles;
        _trianglesOfFrame += triangles;
        // The sum only grows while frames are large. Draws of 9,000 and 6,000 triangles make
        // 15,000, so the second one flushes and the sum starts again at 0.
        if (!_framesAreLarge || (_trianglesSinceFlush += triangles) < TrianglesPerFlush)
            return;
        _trianglesSinceFlush = 0;
        _gl.Flush();
    }
}
