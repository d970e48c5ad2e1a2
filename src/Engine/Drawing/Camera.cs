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

public sealed class Camera : Component
{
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

    /// <summary>The oldest active camera whose object is named "Main Camera".</summary>
    public static Camera? Main => throw new NotImplementedException();

    public static Camera[] All => throw new NotImplementedException();

    public int PixelWidth => throw new NotImplementedException();

    public int PixelHeight => throw new NotImplementedException();

    public Matrix4x4 Projection => throw new NotImplementedException();

    public Matrix4x4 WorldToCamera => throw new NotImplementedException();

    /// <summary>Pixels from the bottom left; z is the distance in front of the camera, negative behind it.</summary>
    public Vector3 WorldToScreen(Vector3 world) => throw new NotImplementedException();

    public Vector3 WorldToViewport(Vector3 world) => throw new NotImplementedException();

    public Vector3 ScreenToWorld(Vector3 screen) => throw new NotImplementedException();

    public Ray ScreenToRay(Vector2 screen) => throw new NotImplementedException();
}
