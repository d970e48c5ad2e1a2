using System.Numerics;

namespace Engine;

public enum CameraClear
{
    Sky,
    Color,
    Depth,
    Nothing,
}

public record struct Ray(Vector3 Origin, Vector3 Direction);

/// <summary>A post-processing pass over what a camera drew.</summary>
public sealed class ScreenEffect(Material material, int passes = 1)
{
    public Material Material { get; } = material;

    public int Passes { get; set; } = passes;

    public bool Enabled { get; set; } = true;
}

public sealed class Camera : Component
{
    private float _zoomedFieldOfView;

    public bool Orthographic { get; set; }

    /// <summary>Vertical, in degrees.</summary>
    public float FieldOfView { get; set; } = 60;

    /// <summary>Half the height that an orthographic camera shows.</summary>
    public float OrthographicSize { get; set; } = 5;

    public float Near { get; set; } = 0.1f;

    public float Far { get; set; } = 1000;

    /// <summary>Lower ones draw first.</summary>
    public float Order { get; set; }

    public uint LayerMask { get; set; } = uint.MaxValue;

    public CameraClear Clear { get; set; }

    public Color ClearColor { get; set; } = Color.Black;

    public RenderTexture? Target { get; set; }

    /// <summary>Stored; no shader reads a depth texture.</summary>
    public bool MakesDepthTexture { get; set; }

    /// <summary>Applied in order when the camera has drawn everything.</summary>
    public List<ScreenEffect> Effects { get; } = [];

    public static bool AreEffectsSupported => true;

    /// <summary>The oldest active camera whose object is named "Main Camera".</summary>
    public static Camera? Main
    {
        get
        {
            foreach (Camera camera in Running)
            {
                if (camera.Name == "Main Camera")
                    return camera;
            }

            return null;
        }
    }

    /// <summary>The active ones in drawing order.</summary>
    public static Camera[] All => [.. Running.ToArray().OrderBy(c => c.Order)];

    /// <summary>The oldest first.</summary>
    internal static ReadOnlySpan<Camera> Running => Runtime.Current.Scenes.Cameras.Items;

    public int PixelWidth => Target?.Width ?? Runtime.Current.ScreenWidth;

    public int PixelHeight => Target?.Height ?? Runtime.Current.ScreenHeight;

    /// <summary>Depth runs from -1 to 1.</summary>
    public Matrix4x4 Projection
    {
        get
        {
            float aspect = Aspect;
            float depth = Math.Max(Far - Near, 1e-4f);
            if (Orthographic)
            {
                float height = Math.Max(OrthographicSize, 1e-4f);
                return new Matrix4x4(
                    1 / (height * aspect), 0, 0, 0,
                    0, 1 / height, 0, 0,
                    0, 0, 2 / depth, 0,
                    0, 0, -(Far + Near) / depth, 1);
            }

            float zoom = Zoom;
            return new Matrix4x4(
                zoom / aspect, 0, 0, 0,
                0, zoom, 0, 0,
                0, 0, (Far + Near) / depth, 1,
                0, 0, -2 * Far * Near / depth, 0);
        }
    }

    /// <summary>Without the object's scale.</summary>
    public Matrix4x4 WorldToCamera =>
        Matrix4x4.CreateTranslation(-Transform.Position) * Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(Transform.Rotation));

    /// <summary>The program that all others are replaced by; see <see cref="SetReplacement"/>.</summary>
    internal Shader? Replacement { get; private set; }

    /// <summary>
    /// Draws everything with one shader. With the tag "RenderType" only things whose own shader carries a value that the replacement lists
    /// are drawn; without a tag, all.
    /// </summary>
    public void SetReplacement(Shader? shader, string tag = "RenderType") =>
        (Replacement, ReplacesAll) = (shader, string.IsNullOrEmpty(tag));

    internal bool ReplacesAll { get; private set; }

    /// <summary>Pixels from the bottom left; z is the distance in front of the camera, negative behind it.</summary>
    public Vector3 WorldToScreen(Vector3 world) => WorldToViewport(world) * new Vector3(PixelWidth, PixelHeight, 1);

    public Vector3 WorldToViewport(Vector3 world)
    {
        Vector3 seen = Vector3.Transform(world - Transform.Position, Quaternion.Conjugate(Transform.Rotation));
        float halfHeight = Orthographic ? Math.Max(OrthographicSize, 1e-4f) : (MathF.Abs(seen.Z) < 1e-6f ? 1e-6f : seen.Z) / Zoom;
        return new Vector3(((seen.X / (halfHeight * Aspect)) + 1) / 2, ((seen.Y / halfHeight) + 1) / 2, seen.Z);
    }

    /// <summary>The point under a pixel at z units in front of the camera.</summary>
    public Vector3 ScreenToWorld(Vector3 screen)
    {
        Vector2 half = HalfExtent(screen.Z);
        Vector3 seen = new(Centered(new Vector2(screen.X, screen.Y)) * half, screen.Z);
        return Vector3.Transform(seen, Transform.Rotation) + Transform.Position;
    }

    /// <summary>From the near plane through a pixel.</summary>
    public Ray ScreenToRay(Vector2 screen)
    {
        Vector3 start = ScreenToWorld(new Vector3(screen, Near));
        Vector3 direction = Orthographic
            ? Vector3.UnitZ
            : Vector3.Normalize(new Vector3(Centered(screen) * HalfExtent(1), 1));
        return new Ray(start, Vector3.Transform(direction, Transform.Rotation));
    }

    private float Aspect => PixelWidth / (float)Math.Max(1, PixelHeight);

    /// <summary>Kept, because every plate asks for it.</summary>
    private float Zoom
    {
        get
        {
            if (field == 0 || _zoomedFieldOfView != FieldOfView)
                (field, _zoomedFieldOfView) = (1 / MathF.Tan(Math.Clamp(FieldOfView, 0.1f, 179) * MathF.PI / 360), FieldOfView);
            return field;
        }
    }

    private Vector2 Centered(Vector2 screen) => (screen / new Vector2(PixelWidth, PixelHeight) * 2) - Vector2.One;

    private Vector2 HalfExtent(float distance)
    {
        float height = Orthographic ? OrthographicSize : distance * MathF.Tan(FieldOfView * MathF.PI / 360);
        return new Vector2(height * PixelWidth / Math.Max(1, PixelHeight), height);
    }
}
