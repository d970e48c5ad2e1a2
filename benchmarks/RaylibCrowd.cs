/*
 * Times a crowd of walking figures drawn through Raylib-cs, with the skinning done either on the
 * processor or in the vertex shader. Measure opens the window first, because the mesh upload, the
 * shader and the texture need its graphics context, then prepares one model and draws it once for
 * each figure in every frame. Convert and Walk copy the engine's mesh and skeleton into native
 * memory, which raylib reads through raw pointers. LoadClothes brings the texture over as a PNG.
 */
using System.Numerics;
using Corelay.Gallery;
using Engine;
using Raylib_cs;
using static Corelay.Bench.Crowd;
using static Raylib_cs.Raylib;
using Image = Raylib_cs.Image;
using Mesh = Engine.Mesh;

namespace Corelay.Bench;

/// <summary>The same crowd through Raylib-cs, one model after the other, as its own examples do it.</summary>
internal static unsafe class RaylibCrowd
{
    /// <summary>
    /// The flag picks the vertex shader and the update call together, and the two must match: the
    /// plain shader expects vertices that are already posed, while the skinning shader poses them
    /// itself from boneMatrices.
    /// </summary>
    public static double Measure(Mesh mesh, bool skinOnGpu)
    {
        SetTraceLogLevel(TraceLogLevel.Warning);
        InitWindow(Width, Height, "crowd");
        var camera = new Camera3D(Eye, Middle, Vector3.UnitY, 50, CameraProjection.Perspective);
        Raylib_cs.Mesh theirs = Convert(mesh);
        // The second argument asks for dynamic buffers, because skinning on the processor uploads
        // new positions and normals before each draw.
        UploadMesh(ref theirs, true);
        Model model = LoadModelFromMesh(theirs);
        // Passed by reference because Walk also writes the skeleton and the bind pose into the
        // model, which the update calls need beside the animation.
        ModelAnimation walk = Walk(ref model);
        Texture2D clothes = LoadClothes();
        Raylib_cs.Shader shader = LoadShaderFromMemory(skinOnGpu ? SkinningVertexShader : PlainVertexShader, LitFragmentShader);
        model.Materials[0].Shader = shader;
        SetMaterialTexture(ref model.Materials[0], MaterialMapIndex.Albedo, clothes);
        int pose = 0;
        double rate = Crowd.Rate(() =>
        {
            BeginDrawing();
            ClearBackground(new Raylib_cs.Color(0xD9, 0xE2, 0xE7, 255));
            BeginMode3D(camera);
            // All figures share one model, so each must be posed right before its own draw; posing
            // them all first would show the last pose everywhere.
            for (int i = 0; i < Count; i++)
            {
                // Neighbours are seven poses apart, so that they don't walk in step: in frame 2,
                // figure 3 takes pose 2 + 21 = 23, wrapped at PosesOfWalk.
                if (skinOnGpu)
                    UpdateModelAnimationBones(model, walk, (pose + (i * 7)) % PosesOfWalk);
                else
                    UpdateModelAnimation(model, walk, (pose + (i * 7)) % PosesOfWalk);
                DrawModelEx(model, Place(i), Vector3.UnitY, 180, Vector3.One, Raylib_cs.Color.White);
            }

            EndMode3D();
            EndDrawing();
            pose++;
        });
        // Taken after the timing, so that the picture doesn't count, and before CloseWindow, which
        // ends the context it is read from.
        if (Environment.GetEnvironmentVariable("CORELAY_PICTURES") is { } folder)
        {
            Image seen = LoadImageFromScreen();
            ExportImage(seen, Path.Combine(folder, $"crowd-theirs-{(skinOnGpu ? "gpu" : "cpu")}.png"));
            UnloadImage(seen);
        }

        CloseWindow();
        return rate;
    }

    /// <summary>
    /// The count is in elements, not bytes: Memory&lt;float&gt;(6) asks for 24 bytes. The memory is
    /// raylib's own, so the garbage collector neither moves nor frees it and the pointers outlive
    /// the method that made them.
    /// </summary>
    private static T* Memory<T>(int count) where T : unmanaged => (T*)MemAlloc((uint)(count * sizeof(T)));

    private static Raylib_cs.Mesh Convert(Mesh mesh)
    {
        int count = mesh.Positions.Length;
        // Only the first submesh is drawn.
        int[] indices = mesh.SubMeshes[0];
        var theirs = new Raylib_cs.Mesh
        {
            VertexCount = count,
            TriangleCount = indices.Length / 3,
            Vertices = Memory<float>(count * 3),
            Normals = Memory<float>(count * 3),
            TexCoords = Memory<float>(count * 2),
            Indices = Memory<ushort>(indices.Length),
            AnimVertices = Memory<float>(count * 3),
            AnimNormals = Memory<float>(count * 3),
            BoneIds = Memory<byte>(count * 4),
            BoneWeights = Memory<float>(count * 4),
            BoneCount = mesh.BindPoses.Length,
            BoneMatrices = Memory<Matrix4x4>(mesh.BindPoses.Length),
        };
        // The rest pose goes into both sets of arrays: raylib's processor skinning reads Vertices
        // and Normals and writes its results to AnimVertices and AnimNormals. The vertical texture
        // coordinate is turned over, so 0.25 becomes 0.75.
        for (int i = 0; i < count; i++)
        {
            ((Vector3*)theirs.Vertices)[i] = ((Vector3*)theirs.AnimVertices)[i] = mesh.Positions[i];
            ((Vector3*)theirs.Normals)[i] = ((Vector3*)theirs.AnimNormals)[i] = mesh.Normals[i];
            ((Vector2*)theirs.TexCoords)[i] = mesh.TextureCoordinates[i] with { Y = 1 - mesh.TextureCoordinates[i].Y };
            // Each vertex has four bones with four weights, in the same order; vertex 2 owns
            // BoneIds 8 to 11. An id is one byte, so bone numbers must stay below 256.
            BoneWeight weight = mesh.BoneWeights[i];
            ((Vector4*)theirs.BoneWeights)[i] = weight.Weights;
            theirs.BoneIds[i * 4] = (byte)weight.Bone0;
            theirs.BoneIds[(i * 4) + 1] = (byte)weight.Bone1;
            theirs.BoneIds[(i * 4) + 2] = (byte)weight.Bone2;
            theirs.BoneIds[(i * 4) + 3] = (byte)weight.Bone3;
        }

        // Indices have 16 bits here, so the mesh may have at most 65,536 vertices.
        for (int i = 0; i < indices.Length; i++)
            theirs.Indices[i] = (ushort)indices[i];
        return theirs;
    }

    /// <summary>The same walk, as poses in the space of the model.</summary>
    private static ModelAnimation Walk(ref Model model)
    {
        int count = Figure.Bones.Length;
        model.BoneCount = count;
        model.Bones = Memory<BoneInfo>(count);
        model.BindPose = Memory<Raylib_cs.Transform>(count);
        for (int i = 0; i < count; i++)
        {
            model.Bones[i].Parent = Figure.Bones[i].Parent;
            // Bind poses lie in the space of the model and are unrotated, so a bone's Place is
            // used as it stands.
            model.BindPose[i] =
                new Raylib_cs.Transform { Translation = Figure.Bones[i].Place, Rotation = Quaternion.Identity, Scale = Vector3.One };
        }

        // Starting from default leaves whatever follows the head zeroed; the cast then overwrites
        // just the first fields.
        ModelAnimation walk = default;
        *(AnimationHead*)&walk =
            new AnimationHead { BoneCount = count, FrameCount = PosesOfWalk, Bones = model.Bones, Poses = Memory<nint>(PosesOfWalk) };
        for (int pose = 0; pose < PosesOfWalk; pose++)
        {
            // Each pose gets its own block of transforms. The assignment goes through the pointer
            // table that the head has just put in place, so the head must be written first.
            Raylib_cs.Transform* poses = walk.FramePoses[pose] = Memory<Raylib_cs.Transform>(count);
            // Parents must come before their children in Figure.Bones, because a child reads its
            // parent's finished transform from the same array.
            for (int i = 0; i < count; i++)
            {
                (_, int parent, Vector3 place) = Figure.Bones[i];
                Quaternion above = parent < 0 ? Quaternion.Identity : poses[parent].Rotation;
                // The offset from the parent in the bind pose is turned by the parent's rotation
                // and added to its new place. With the parent at (0, 1, 0), turned 90 degrees
                // about X, a child at (0, 2, 0) has the offset (0, 1, 0), which becomes (0, 0, 1),
                // and so lands at (0, 1, 1). In the product of rotations the right one, the bone's
                // own, acts first.
                poses[i] = new Raylib_cs.Transform
                {
                    Translation =
                        parent < 0 ? place : poses[parent].Translation + Vector3.Transform(place - Figure.Bones[parent].Place, above),
                    Rotation = above * BoneRotation(i, pose),
                    Scale = Vector3.One,
                };
            }
        }

        return walk;
    }

    private static Texture2D LoadClothes()
    {
        // The engine's runtime is needed only while the clothes are painted and encoded; the PNG
        // bytes carry the picture across to raylib.
        using var runtime = new Runtime();
        byte[] png = Figure.Clothes(Painter.Red, Painter.NightBlue, Painter.Moss).ToPng();
        Image image = LoadImageFromMemory(".png", png);
        Texture2D texture = LoadTextureFromImage(image);
        // The texture has its own copy on the graphics card by now, so the image can go.
        UnloadImage(image);
        GenTextureMipmaps(ref texture);
        SetTextureFilter(texture, Raylib_cs.TextureFilter.Bilinear);
        return texture;
    }

    /// <summary>How <see cref="ModelAnimation"/> begins; its own fields can only be read.</summary>
    private struct AnimationHead
    {
        /// <summary>
        /// The order and types of these fields must equal the native layout, because the struct is
        /// written straight over the start of a ModelAnimation.
        /// </summary>
        public int BoneCount;
        public int FrameCount;
        public BoneInfo* Bones;
        public nint* Poses;
    }

    /// <summary>
    /// The input and uniform names are those that raylib binds by default, so renaming one would
    /// leave it unset. The light runs from 0.45, facing away, to 1.25, facing the lamp.
    /// </summary>
    private const string PlainVertexShader = """
        #version 330
        in vec3 vertexPosition; in vec2 vertexTexCoord; in vec3 vertexNormal;
        uniform mat4 mvp; uniform mat4 matModel;
        out vec2 uv; out float light;
        void main()
        {
            uv = vertexTexCoord;
            light = 0.45 + 0.8 * max(dot(normalize(mat3(matModel) * vertexNormal), normalize(vec3(-0.6, 0.6, -0.5))), 0.0);
            gl_Position = mvp * vec4(vertexPosition, 1.0);
        }
        """;

    /// <summary>
    /// Blends each vertex from four bones with the same light formula as the plain shader, so the
    /// two differ in skinning only. Normals get w = 0, which keeps a bone's translation out of
    /// them. The array limits the skeleton to 128 bones.
    /// </summary>
    private const string SkinningVertexShader = """
        #version 330
        #define MAX_BONE_NUM 128
        in vec3 vertexPosition; in vec2 vertexTexCoord; in vec3 vertexNormal; in vec4 vertexBoneIds; in vec4 vertexBoneWeights;
        uniform mat4 mvp; uniform mat4 matModel; uniform mat4 boneMatrices[MAX_BONE_NUM];
        out vec2 uv; out float light;
        void main()
        {
            int a = int(vertexBoneIds.x), b = int(vertexBoneIds.y), c = int(vertexBoneIds.z), d = int(vertexBoneIds.w);
            vec4 at = vec4(vertexPosition, 1.0), way = vec4(vertexNormal, 0.0);
            vec4 skinned = vertexBoneWeights.x * (boneMatrices[a] * at) + vertexBoneWeights.y * (boneMatrices[b] * at)
                + vertexBoneWeights.z * (boneMatrices[c] * at) + vertexBoneWeights.w * (boneMatrices[d] * at);
            vec4 normal = vertexBoneWeights.x * (boneMatrices[a] * way) + vertexBoneWeights.y * (boneMatrices[b] * way)
                + vertexBoneWeights.z * (boneMatrices[c] * way) + vertexBoneWeights.w * (boneMatrices[d] * way);
            uv = vertexTexCoord;
            light = 0.45 + 0.8 * max(dot(normalize(mat3(matModel) * normal.xyz), normalize(vec3(-0.6, 0.6, -0.5))), 0.0);
            gl_Position = mvp * vec4(skinned.xyz, 1.0);
        }
        """;

    private const string LitFragmentShader = """
        #version 330
        in vec2 uv; in float light; uniform sampler2D texture0; out vec4 color;
        void main() { color = vec4(texture(texture0, uv).rgb * light, 1.0); }
        """;
}
