/*
 * Turns the draw calls of a frame into OpenGL commands and counts what they cost. Send comes
 * first, because the calls hold offsets into the instance, vertex and index data that it puts into
 * buffers. Draw then picks a shader variant, binds its program, sets blending, faces and depth,
 * and lets Issue set the values and textures and draw the mesh or the streamed corners. DrawScreen
 * does the same without a mesh. The class remembers the bound program, vertex array, textures and
 * switches to skip repeated commands, so changes to these must go through its helper methods or
 * the memory no longer matches OpenGL.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Silk.NET.OpenGL;
using static Engine.ShaderFeatures;

namespace Engine;

/// <summary>Counts of one frame.</summary>
public struct FrameCounters
{
    /// <summary>
    /// Counts passes, not objects: a shader with Silhouette adds two for one DrawCall, since Draw
    /// issues it twice. The portions into which DrawInstances splits a call add nothing here.
    /// </summary>
    public int Calls;
    public int Instances;
    /// <summary>
    /// Corners divided by three, times the instances drawn, so 100 copies of a mesh with 50
    /// triangles add 5000.
    /// </summary>
    public int Triangles;

    /// <summary>Textures and meshes that went to the graphics card.</summary>
    public int Uploads;
    public long TextureBytes;

    /// <summary>Animation, culling and draw lists are measured by the frame; this is the handing over of the calls.</summary>
    public double ProcessorMilliseconds;

    /// <summary>Of the frame before, since the card works behind.</summary>
    public double GpuMilliseconds;
}

/// <summary>The only place that speaks to OpenGL: sends data, sets values, draws calls. Main thread only.</summary>
internal sealed unsafe partial class Gpu : IDisposable
{
    /// <summary>
    /// Matters on software drivers alone. It is both the number of triangles after which
    /// CountTriangles flushes and the size that DrawInstances aims at for one portion.
    /// </summary>
    private const int FlushedTriangles = 14_000;

    private static readonly int s_mainTexture = ShaderProperty.Id("_MainTex");
    private static readonly int s_boneTexture = ShaderProperty.Id("_Bones");
    private static readonly int s_instanceSize = sizeof(Instance);

    private readonly GL _gl;
    private readonly GpuMemory _memory = new();
    private readonly GpuPrograms _programs;
    /// <summary>
    /// This and the next two stand in where no living texture is found, so that a sampler has
    /// something defined to read. SetTexture picks one by the property's id.
    /// </summary>
    private readonly Texture _white;
    private readonly Texture _flatNormals;
    private readonly Texture _black;
    private readonly uint _instanceBuffer;
    private readonly uint _streamArray;
    private readonly uint _streamVertices;
    private readonly uint _streamCorners;
    private readonly uint _emptyArray;
    private readonly uint _bones;
    /// <summary>
    /// The texture name last bound to each unit, with the unit as index. Bind trusts it and sends
    /// nothing when the name is already there.
    /// </summary>
    private readonly uint[] _boundTextures = new uint[16];
    private readonly HashSet<int> _normalMapProperties = [.. new[] { "_Bump", "_Normal", "sam_normal", "_Bump2", "_Normal2", "sam_normal2" }.Select(ShaderProperty.Id)];
    private readonly HashSet<int> _blackProperties = [.. new[] { "_Shadow", "_WeatherCtrlTex0" }.Select(ShaderProperty.Id)];
    private FrameData _frame = new();
    private int _trianglesSinceFlush;
    private int _boneRows;
    /// <summary>
    /// Last program made current by Use. SetValues walks its values, so one must be in use before
    /// anything is issued.
    /// </summary>
    private LinkedProgram? _program;
    /// <summary>
    /// Null until the first SetBlendState, so that the first kind differs and is sent whichever it
    /// is.
    /// </summary>
    private ShaderKind? _laidOver;
    private (bool BothSides, bool Mirrored, bool DepthWritten) _faces = (false, true, true);
    private uint _array;
    private bool _coversByAlpha;

    /// <summary>
    /// The order matters: Name reads _gl, and IsSoftware is decided from Name before anything else
    /// asks for it. The current OpenGL context must belong to the calling thread, as commands are
    /// sent at once.
    /// </summary>
    public Gpu(GL gl, bool embedded)
    {
        _gl = gl;
        _programs = new GpuPrograms(gl, embedded);
        IsSoftware = SoftwareDriver.Is(Name);
        if (IsSoftware)
            SoftwareDriver.KeepMemoryBetweenFrames();
        _white = new Texture(1, 1, [new Color32(255, 255, 255, 255)]) { Name = "white" };
        // The usual coding of a normal that points straight out: 128 / 255 * 2 - 1 is about 0 for
        // x and y, and 255 gives 1 for z.
        _flatNormals = new Texture(1, 1, [new Color32(128, 128, 255, 255)]) { Name = "flat" };
        _black = new Texture(1, 1, [new Color32(0, 0, 0, 255)]) { Name = "black" };
        _instanceBuffer = gl.GenBuffer();
        _streamVertices = gl.GenBuffer();
        _streamCorners = gl.GenBuffer();
        _emptyArray = gl.GenVertexArray();
        _streamArray = gl.GenVertexArray();
        BuildStreamArray();
        _bones = gl.GenTexture();
        BindToChange(_bones);
        // Nearest, because the texels are numbers to be read back as stored; filtering would mix
        // neighbouring values.
        SetSampling(TextureTarget.Texture2D, GLEnum.Nearest, GLEnum.Nearest, GLEnum.ClampToEdge);
        // Rows are taken as tightly packed. With OpenGL's default of 4, a row of 3 bytes would be
        // read as if it took up 4, and later rows would be shifted.
        gl.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        gl.PixelStore(PixelStoreParameter.PackAlignment, 1);
        // Clockwise triangles are the front, the reverse of OpenGL's default. SetBlendState relies
        // on this when it chooses the side to cull.
        gl.FrontFace(FrontFaceDirection.CW);
        // Equal depth must pass, since Draw can lay a second pass over the very same surface after
        // the depth-only one. Draw returns to this setting after a silhouette.
        gl.DepthFunc(DepthFunction.Lequal);
    }

    /// <summary>
    /// A field and not a property: it is a struct, and a property would hand out a copy, so that
    /// counting in place could not work.
    /// </summary>
    public FrameCounters Counters;

    /// <summary>Whether the driver draws on the processor.</summary>
    public bool IsSoftware { get; }

    public GpuMemory Memory => _memory;

    /// <summary>Values that the engine itself sets: camera, light, sky. They count where nobody else set one.</summary>
    public ShaderValues Standard { get; } = new();

    public string Name => _gl.GetStringS(StringName.Renderer) ?? "";

    /// <summary>Sends what all cameras of the frame share.</summary>
    public void Send(FrameData frame)
    {
        // Kept beyond this call, because later steps of the same frame read the instances again.
        _frame = frame;
        if (frame.Instances.Count > 0)
            SendStream(BufferTargetARB.ArrayBuffer, _instanceBuffer, frame.Instances.All);
        if (frame.Vertices.Count > 0)
        {
            SendStream(BufferTargetARB.ArrayBuffer, _streamVertices, frame.Vertices.All);
            // The binding of an index buffer is stored in the vertex array that is bound. Without
            // this line the corners would be attached to whichever array was used last.
            Use(_streamArray);
            SendStream(BufferTargetARB.ElementArrayBuffer, _streamCorners, frame.Corners.All);
        }

        if (frame.Bones.Count > 0 && !IsSoftware)
            SendBones(frame);
    }

    /// <summary>
    /// Needs the frame's data from Send. A replacement decides program, blending and faces in place
    /// of the material's shader, while values and textures still come from the material.
    /// </summary>
    public void Draw(in DrawCall call, ShaderValues globals, ShaderFeatures level, Shader? replacement)
    {
        Shader shader = replacement ?? call.Material.Shader;
        ShaderFeatures features = VariantOf(shader, call, level);
        // Asks PictureOf, as SetTexture does later, so that the variant and the texture that is
        // bound agree on whether there is a picture.
        if (MayBePlain(shader) && PictureOf(call, globals) is not null)
            features |= Textured;
        // The replacement does not know that the material has holes, so this is carried over from
        // the material's own shader.
        if (replacement is not null && call.Material.Shader.Kind == ShaderKind.Cutout)
            features |= Cutout;
        if ((shader.Features & Silhouette) != 0)
        {
            // First where something stands in front of the figure, then the figure itself.
            Use(_programs.Get(shader, features));
            // Depth is left unwritten here, so that the figure's own pass still compares against
            // what the scene has put there.
            SetBlendState(ShaderKind.Transparent, false, call.Mirrored, false);
            _gl.DepthFunc(DepthFunction.Greater);
            Issue(call, globals);
            _gl.DepthFunc(DepthFunction.Lequal);
        }

        Use(_programs.Get(shader, features & ~Silhouette));
        CoverByAlpha((features & SmoothEdges) != 0);
        bool depthFirst = (shader.Features & DepthFirst) != 0;
        if (depthFirst)
        {
            // Lays down depth alone with colours masked off. The pass below then keeps only the
            // nearest surface, so that a blended figure does not show its own far parts through
            // the near ones.
            SetBlendState(shader.Kind, shader.BothSides, call.Mirrored, true);
            _gl.ColorMask(false, false, false, false);
            Issue(call, globals);
            _gl.ColorMask(true, true, true, true);
        }

        // Kinds after Cutout write no depth in this pass, so what is drawn behind them later is
        // not cut off by them.
        SetBlendState(shader.Kind, shader.BothSides, call.Mirrored, shader.Kind <= ShaderKind.Cutout);
        Issue(call, globals);
    }

    /// <summary>Draws a program without a mesh over the whole target.</summary>
    public void DrawScreen(Material material, Texture? picture, ShaderValues globals, ShaderFeatures level = None)
    {
        Shader shader = material.Shader;
        ShaderFeatures features = shader.Features | (shader.Program == ShaderProgram.Sky ? level & (Brightness | Textured) : None);
        Use(_programs.Get(shader, features));
        SetBlendState(ShaderKind.Screen, true, false, false);
        CoverByAlpha(false);
        // Three vertices are drawn without any buffer, so the program must make their positions
        // from the vertex number. An array without attributes is bound because core OpenGL draws
        // nothing without one.
        Use(_emptyArray);
        SetValues(new DrawCall { Material = material, Texture = picture }, globals);
        _gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
        Counters.Calls++;
    }

    /// <summary>Compiles a variant now, so that no frame waits for it later.</summary>
    public void Compile(Shader shader, ShaderFeatures variant) => _programs.Get(shader, variant);

    /// <summary>
    /// Builds a throwaway call so that VariantOf chooses here as it would for a real one. The
    /// textured variant is added because Draw decides on it by call, when a picture is found.
    /// </summary>
    public void WarmUp(Shader shader, ShaderFeatures level)
    {
        ShaderFeatures features = VariantOf(shader, new DrawCall { Material = new Material(shader), Skinned = shader.Program == ShaderProgram.Character }, level);
        Compile(shader, features);
        if (MayBePlain(shader))
            Compile(shader, features | Textured);
    }

    /// <summary>Lets the driver begin with what it was given.</summary>
    public void Flush() => _gl.Flush();

    /// <summary>
    /// Blocks until the card has carried out everything sent so far, whereas Flush returns at once.
    /// </summary>
    public void Finish() => _gl.Finish();

    /// <summary>Gives back to the driver what was dropped since the last call.</summary>
    public void Collect()
    {
        while (_memory.Dropped.TryDequeue(out (GpuObject Kind, uint Name) dropped))
        {
            switch (dropped.Kind)
            {
                case GpuObject.Texture:
                    _gl.DeleteTexture(dropped.Name);
                    // OpenGL unbinds a deleted texture and may give its number to a new one. If
                    // the old number stayed here, Bind would take the new texture for bound and
                    // skip it.
                    Array.Clear(_boundTextures);
                    break;
                case GpuObject.Buffer:
                    _gl.DeleteBuffer(dropped.Name);
                    break;
                case GpuObject.VertexArray:
                    _gl.DeleteVertexArray(dropped.Name);
                    // The number may be given out again in the same way. This value matches no
                    // array in use, so the next Use binds for certain.
                    _array = uint.MaxValue;
                    break;
                case GpuObject.Framebuffer:
                    _gl.DeleteFramebuffer(dropped.Name);
                    break;
                default:
                    _gl.DeleteRenderbuffer(dropped.Name);
                    break;
            }
        }
    }

    public void Dispose() => Collect();

    /// <summary>What this material on this mesh needs in the present level, and nothing more: the fewer steps, the faster.</summary>
    private ShaderFeatures VariantOf(Shader shader, in DrawCall call, ShaderFeatures level)
    {
        // These four are taken out because they concern passes and state or depend on the level;
        // FacesBothWays and ProjectedShadow come back below for the programs that want them.
        ShaderFeatures features = shader.Features & ~(FacesBothWays | Unlit | DepthFirst | ProjectedShadow);
        if (call.Skinned)
            features |= IsSoftware ? Posed : Skinned;
        if (shader.Program is ShaderProgram.Ui or ShaderProgram.Caster)
            return features;
        features |= level & (Fog | Brightness);
        // Unlit things drop Brightness again, and those with Mask drop Fog too: at a level with
        // both, a masked one ends with neither.
        if (shader.Program == ShaderProgram.Unlit)
            return features & ~Brightness & ~((shader.Features & Mask) != 0 ? Fog : None);
        // The shader's FacesBothWays is taken as it is, but ProjectedShadow needs both the shader
        // and the level to have it.
        features |= shader.Features & (FacesBothWays | (level & ProjectedShadow));
        if (shader.Program == ShaderProgram.Scenery && shader.Kind == ShaderKind.Cutout)
            features |= level & SmoothEdges;
        if (shader.Program == ShaderProgram.Ground)
            features |= level & Rain;
        if (shader.Program == ShaderProgram.Water && call.Material.Values.GetTexture(s_mainTexture) is not null)
            features |= Textured;
        if (shader.Program != ShaderProgram.Character)
            return features;
        ShaderValues values = call.Material.Values;
        if (call.Material.Dissolves)
            features |= Dissolve;
        // Texture 1 switches on NormalMap and texture 2 Gloss. The length is checked first, so a
        // shader with fewer than three textures gets neither and no index runs out of range.
        if (shader.Textures.Length >= 3 && values.GetTexture(shader.TextureIds[1]) is not null)
            features |= NormalMap;
        if (shader.Textures.Length >= 3 && values.GetTexture(shader.TextureIds[2]) is not null)
            features |= Gloss | (level & Rain);
        return features;
    }

    /// <summary>
    /// Sends one pass with the state already set by the caller. Skinned calls on a software driver
    /// go to DrawFigures, calls with a mesh are instanced, and those without one draw a range of
    /// the streamed corners once.
    /// </summary>
    private void Issue(in DrawCall call, ShaderValues globals)
    {
        SetValues(call, globals);
        if (call.Skinned && IsSoftware)
        {
            DrawFigures(call);
        }
        else if (call.Mesh is { } mesh)
        {
            // A mesh is sent at its first draw, and sent again when its data on the card belongs
            // to another GpuMemory, whose names mean nothing here.
            GpuMesh onGpu = mesh.OnGpu is { } sent && sent.BelongsTo(_memory) ? sent : SendMesh(mesh);
            Use(onGpu.Array);
            DrawInstances(call, onGpu);
        }
        else
        {
            Use(_streamArray);
            PointAtInstances(call.FirstInstance);
            // The offset is in bytes and corners are 32 bits wide, so a call that starts at corner
            // 6 begins at byte 24.
            _gl.DrawElementsInstanced(PrimitiveType.Triangles, (uint)call.CornerCount, DrawElementsType.UnsignedInt, (void*)(call.FirstCorner * 4), 1);
            CountTriangles(call.CornerCount / 3);
        }

        Counters.Calls++;
        Counters.Instances += call.InstanceCount;
    }

    private void DrawInstances(in DrawCall call, GpuMesh mesh)
    {
        // FirstCorners has one entry more than there are submeshes: the start of the next is the
        // end of this one, and the last entry closes the list.
        int first = mesh.FirstCorners[call.SubMesh], count = mesh.FirstCorners[call.SubMesh + 1] - first;
        // With 3000 corners a copy has 1000 triangles, and 42000 / 3000 gives 14 copies at a time;
        // 30 copies are drawn as 14, 14 and 2. The inner Max guards against an empty submesh, the
        // outer one lets a mesh above the limit still go singly. Other drivers get all copies at
        // once.
        int inOneGo = IsSoftware ? Math.Max(1, FlushedTriangles * 3 / Math.Max(count, 1)) : int.MaxValue;
        for (int done = 0; done < call.InstanceCount; done += inOneGo)
        {
            int instances = Math.Min(inOneGo, call.InstanceCount - done);
            PointAtInstances(call.FirstInstance + done);
            _gl.DrawElementsInstanced(PrimitiveType.Triangles, (uint)count,
                mesh.WideCorners ? DrawElementsType.UnsignedInt : DrawElementsType.UnsignedShort,
                (void*)(first * (mesh.WideCorners ? 4 : 2)), (uint)instances);
            CountTriangles(count / 3 * instances);
        }
    }

    /// <summary>A software driver fills pixels on other threads, but only begins when a batch is complete.</summary>
    private void CountTriangles(int count)
    {
        Counters.Triangles += count;
        _trianglesSinceFlush += count;
        if (!IsSoftware || _trianglesSinceFlush < FlushedTriangles)
            return;
        _trianglesSinceFlush = 0;
        _gl.Flush();
    }

    /// <summary>Renderer before material before global value before what the engine or the shader gives.</summary>
    private void SetValues(in DrawCall call, ShaderValues globals)
    {
        // Textures go to SetTexture; the rest take the first source that has the property. Find
        // answers with a null reference when it has none, which avoids copying the value, so each
        // result must be tested before it is read.
        ShaderValues material = call.Material.Values;
        foreach (ProgramValue value in _program!.Values)
        {
            if (value.Unit >= 0)
            {
                SetTexture(value, call, material, globals);
                continue;
            }

            ShaderValues source = material;
            ref readonly ShaderValue found = ref Unsafe.NullRef<ShaderValue>();
            if (call.Overrides is { } own)
                found = ref (source = own).Find(value.Property);
            if (Unsafe.IsNullRef(in found))
                found = ref (source = material).Find(value.Property);
            if (Unsafe.IsNullRef(in found))
                found = ref (source = globals).Find(value.Property);
            if (Unsafe.IsNullRef(in found))
                found = ref (source = Standard).Find(value.Property);
            // OpenGL keeps values in the program even while another is in use, so the same source
            // at the same version needs no sending. When nobody has the property, source ends as
            // Standard and the shader's default is remembered under that.
            if (value.SentFrom == source && value.SentVersion == source.Version)
                continue;
            (value.SentFrom, value.SentVersion) = (source, source.Version);
            if (Unsafe.IsNullRef(in found))
                Set(value, Shader.Default(value.Property), null);
            else
                Set(value, found.Vector, found.Reference as Vector4[]);
        }
    }

    /// <summary>
    /// Writes into the program in use, so Use must have come before. A kind without a case here is
    /// passed over.
    /// </summary>
    private void Set(ProgramValue value, Vector4 vector, Vector4[]? list)
    {
        switch (value.Kind)
        {
            case UniformType.Float:
                _gl.Uniform1(value.Location, vector.X);
                break;
            case UniformType.FloatVec4 when list is null:
                _gl.Uniform4(value.Location, vector.X, vector.Y, vector.Z, vector.W);
                break;
            case UniformType.FloatVec4:
                // The shorter of the two lengths counts: 5 vectors for an array of 8 set the first
                // 5, and the other 3 keep what they had.
                fixed (Vector4* first = list)
                    _gl.Uniform4(value.Location, (uint)Math.Min(value.Count, list.Length), (float*)first);
                break;
            // Four vectors make the 16 numbers of a matrix, taken column by column as nothing is
            // transposed. With a shorter list or none, nothing is sent.
            case UniformType.FloatMat4 when list is { Length: >= 4 }:
                fixed (Vector4* first = list)
                    _gl.UniformMatrix4(value.Location, 1, false, (float*)first);
                break;
        }
    }

    private void SetTexture(ProgramValue value, in DrawCall call, ShaderValues material, ShaderValues globals)
    {
        // The bones come from the frame and not from a material, so no source is asked.
        if (value.Property == s_boneTexture)
        {
            Bind(value.Unit, _bones);
            return;
        }

        Texture? texture = value.Property == s_mainTexture
            ? PictureOf(call, globals)
            : call.Overrides?.GetTexture(value.Property) ?? material.GetTexture(value.Property) ?? globals.GetTexture(value.Property);
        if (!texture.IsAlive())
            texture = _normalMapProperties.Contains(value.Property) ? _flatNormals : _blackProperties.Contains(value.Property) ? _black : _white;
        GpuTexture onGpu = Ready(texture);
        Bind(value.Unit, onGpu.Name);
        // Sampling belongs to the texture bound to a unit, so this has to follow Bind.
        if (texture.SamplingChanged)
            ApplySampling(texture, value.Unit);
    }

    /// <summary>Alpha decides how many samples of a pixel are covered.</summary>
    private void CoverByAlpha(bool on)
    {
        if (_coversByAlpha == on)
            return;
        _coversByAlpha = on;
        if (on)
            _gl.Enable(EnableCap.SampleAlphaToCoverage);
        else
            _gl.Disable(EnableCap.SampleAlphaToCoverage);
    }

    /// <summary>Things in plain colours save the look into a picture.</summary>
    private static bool MayBePlain(Shader shader) => shader.Program is ShaderProgram.Unlit or ShaderProgram.Scenery;

    /// <summary>
    /// The first that is set wins: the call's own picture, then its overrides, the material and the
    /// global values. Null means that the thing is drawn in plain colour.
    /// </summary>
    private static Texture? PictureOf(in DrawCall call, ShaderValues globals) =>
        call.Texture ?? call.Overrides?.GetTexture(s_mainTexture) ?? call.Material.Values.GetTexture(s_mainTexture) ?? globals.GetTexture(s_mainTexture);

    private void SetBlendState(ShaderKind kind, bool bothSides, bool mirrored, bool depthWritten)
    {
        if (_laidOver != kind)
        {
            _laidOver = kind;
            if (kind is ShaderKind.Solid or ShaderKind.Cutout or ShaderKind.Screen)
            {
                _gl.Disable(EnableCap.Blend);
            }
            else
            {
                _gl.Enable(EnableCap.Blend);
                (BlendingFactor source, BlendingFactor under, BlendingFactor sourceAlpha, BlendingFactor underAlpha) = kind switch
                {
                    ShaderKind.Added => (BlendingFactor.SrcAlpha, BlendingFactor.One, BlendingFactor.Zero, BlendingFactor.One),
                    ShaderKind.Multiplied => (BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha, BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha),
                    _ => (BlendingFactor.SrcAlpha, BlendingFactor.OneMinusSrcAlpha, BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha),
                };
                // Alpha is blended apart from colour. Added leaves the target's alpha as it was;
                // the others build up cover, so 0.5 laid over 0.5 gives 0.5 + 0.5 * 0.5 = 0.75.
                _gl.BlendFuncSeparate(source, under, sourceAlpha, underAlpha);
            }
        }

        if (_faces == (bothSides, mirrored, depthWritten))
            return;
        _faces = (bothSides, mirrored, depthWritten);
        if (bothSides)
            _gl.Disable(EnableCap.CullFace);
        else
            _gl.Enable(EnableCap.CullFace);
        // Mirroring turns the winding of triangles round, so the side facing the camera then
        // counts as the back and the other one must be culled.
        _gl.CullFace(mirrored ? TriangleFace.Front : TriangleFace.Back);
        _gl.DepthMask(depthWritten);
    }

    private void Use(LinkedProgram wanted)
    {
        if (_program == wanted)
            return;
        _program = wanted;
        _gl.UseProgram(wanted.Name);
    }

    private void Use(uint vertexArray)
    {
        if (_array == vertexArray)
            return;
        _array = vertexArray;
        _gl.BindVertexArray(vertexArray);
    }

    /// <summary>On a unit that no program reads: what is bound for the next draw stays so.</summary>
    private void BindToChange(uint texture)
    {
        int unit = _boundTextures.Length - 1;
        _boundTextures[unit] = texture;
        // Done without asking whether the texture is bound already: Bind may leave another unit
        // active, and the changes that follow would then hit the texture on that one.
        _gl.ActiveTexture(TextureUnit.Texture0 + unit);
        _gl.BindTexture(TextureTarget.Texture2D, texture);
    }

    private void Bind(int unit, uint texture)
    {
        if (_boundTextures[unit] == texture)
            return;
        _boundTextures[unit] = texture;
        _gl.ActiveTexture(TextureUnit.Texture0 + unit);
        _gl.BindTexture(TextureTarget.Texture2D, texture);
    }
}
