using System.Numerics;

namespace Engine;

/// <summary>Place, rotation and scale of a scene object, and its position in the tree.</summary>
public sealed partial class Transform : Component
{
    public Vector3 Position { get; set; }

    public Vector3 LocalPosition { get; set; }

    public Quaternion Rotation { get; set; } = Quaternion.Identity;

    public Quaternion LocalRotation { get; set; } = Quaternion.Identity;

    /// <summary>Degrees, read back in [0, 360).</summary>
    public Vector3 EulerAngles { get; set; }

    public Vector3 LocalEulerAngles { get; set; }

    public Vector3 LocalScale { get; set; } = Vector3.One;

    /// <summary>The scale in the world, as far as one vector can tell it.</summary>
    public Vector3 Scale => throw new NotImplementedException();

    /// <summary>Setting a zero vector changes nothing.</summary>
    public Vector3 Forward { get; set; }

    public Vector3 Up => throw new NotImplementedException();

    public Vector3 Right => throw new NotImplementedException();

    public Matrix4x4 LocalToWorld => throw new NotImplementedException();

    public Matrix4x4 WorldToLocal => throw new NotImplementedException();

    public Transform? Parent { get => throw new NotImplementedException(); set => SetParent(value); }

    public void SetParent(Transform? parent, bool keepWorldPlacement = true) => throw new NotImplementedException();

    public int ChildCount => throw new NotImplementedException();

    public Transform GetChild(int index) => throw new NotImplementedException();

    public int SiblingIndex { get; set; }

    public void SetAsFirstSibling() => SiblingIndex = 0;

    public void SetAsLastSibling() => SiblingIndex = int.MaxValue;

    public Transform? Find(string path) => SceneObject.FindChild(path)?.Transform;

    public bool IsChildOf(Transform ancestor) => throw new NotImplementedException();

    /// <summary>Moves along the own axes, or the world's.</summary>
    public void Translate(Vector3 distance, bool alongWorldAxes = false) => throw new NotImplementedException();

    public void Rotate(Vector3 eulerAngles, bool aroundWorldAxes = false) => throw new NotImplementedException();

    public void RotateAround(Vector3 point, Vector3 axis, float degrees) => throw new NotImplementedException();

    public void LookAt(Vector3 point) => LookAt(point, Vector3.UnitY);

    public void LookAt(Vector3 point, Vector3 up) => throw new NotImplementedException();

    public Vector3 TransformPoint(Vector3 local) => Vector3.Transform(local, LocalToWorld);

    public Vector3 InverseTransformPoint(Vector3 world) => Vector3.Transform(world, WorldToLocal);

    public Vector3 TransformDirection(Vector3 local) => Vector3.Transform(local, Rotation);
}
