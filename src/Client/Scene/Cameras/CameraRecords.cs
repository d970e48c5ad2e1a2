using System.Numerics;

namespace Corelay.Scene;

/// <summary>The view that a camera returns to.</summary>
public sealed class CameraParam
{
    public float fieldOfView = 40;

    /// <summary>Euler angles in degrees.</summary>
    public Vector3 rotation = Vector3.UnitZ;
}

/// <summary>A turn of the follow camera that waits for the late frame.</summary>
public readonly record struct CameraRotateInfo(CameraRotateInfo.Axis axis, float changeAngle, CameraRotateInfo.Space space)
{
    /// <summary>Only noted: the axis alone decides what the camera turns about.</summary>
    public enum Space
    {
        World,
        Self,
    }

    public enum Axis
    {
        /// <summary>Pitch, about the camera's own right axis.</summary>
        eX = 1,

        /// <summary>Yaw, about the world's up axis.</summary>
        eY = 2,
    }
}
