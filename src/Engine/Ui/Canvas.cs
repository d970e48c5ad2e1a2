using System.Numerics;

namespace Engine;

/// <summary>The root of a UI tree, drawn by its world camera only.</summary>
/// <remarks>
/// A canvas shows while its own object's layer is in the camera's mask; the layers of what stands on it do not count.
/// A canvas below another one belongs to the same camera.
/// </remarks>
public sealed class Canvas : Component
{
    public const float ReferenceWidth = 1334;

    private Camera? _worldCamera;
    private float _planeDistance = 100;
    private float _scaleFactor = 1;
    private (Camera?, Matrix4x4, float, int, int, float) _fittedTo;
    private Matrix4x4 _fitted;

    public Camera? WorldCamera
    {
        get => _worldCamera;
        set
        {
            _worldCamera = value;
            if (value is not null)
                Runtime.Current.Canvases.Add(this);
        }
    }

    public float PlaneDistance
    {
        get => _planeDistance;
        set
        {
            // A copy gets its values before it has a parent, and a nested canvas must not be fitted to the screen then.
            if (_planeDistance == value)
                return;
            _planeDistance = value;
            Fit();
        }
    }

    /// <summary>A nested canvas draws in place unless it has its own sort order.</summary>
    public bool OwnSortOrder { get; set; }

    public int SortOrder { get; set; }

    /// <summary>Only canvases that take hits block touches on what lies behind.</summary>
    public bool TakesHits { get; set; }

    /// <summary>Screen pixels for a UI unit.</summary>
    public float ScaleFactor => Root._scaleFactor;

    /// <summary>The outermost canvas above this one, or itself.</summary>
    public Canvas Root => Transform.Parent?.SceneObject.GetComponentInParent<Canvas>()?.Root ?? this;

    internal bool IsRoot => Root == this;

    protected internal override void OnCreated() => Runtime.Current.Canvases.Add(this);

    internal override void OnAttached()
    {
        Transform.MakeRect();
        Transform.Ui!.Canvas = this;
    }

    /// <summary>Fills the camera's view: 1334 units wide, as high as the window makes it.</summary>
    internal void Fit()
    {
        if (IsDestroyed || !IsRoot)
            return;
        Camera? camera = _worldCamera.IsAlive() ? _worldCamera : null;
        int width = Math.Max(1, camera?.PixelWidth ?? Runtime.Current.ScreenWidth);
        int height = Math.Max(1, camera?.PixelHeight ?? Runtime.Current.ScreenHeight);
        float viewHeight = camera is null ? 0
            : camera.Orthographic ? camera.OrthographicSize * 2
            : 2 * _planeDistance * MathF.Tan(camera.FieldOfView * MathF.PI / 360);
        var wanted = (camera, camera?.Transform.LocalToWorld ?? default, viewHeight, width, height, _planeDistance);
        if (wanted == _fittedTo && Transform.LocalToWorld == _fitted)
            return;

        _scaleFactor = width / ReferenceWidth;
        var size = new Vector2(ReferenceWidth, height / _scaleFactor);
        Transform.Pivot = new Vector2(0.5f);
        Transform.SetSize(size);
        if (camera is not null)
        {
            Transform.Rotation = camera.Transform.Rotation;
            Transform.Position = camera.Transform.Position + (camera.Transform.Forward * _planeDistance);
            Vector3 outer = Transform.Parent?.Scale ?? Vector3.One;
            Transform.LocalScale = new Vector3(viewHeight / size.Y) / outer;
        }

        (_fittedTo, _fitted) = (wanted, Transform.LocalToWorld);
    }
}

/// <summary>Alpha and hits of a whole tree.</summary>
public sealed class CanvasGroup : Component
{
    public float Alpha { get; set; } = 1;

    public bool TakesHits { get; set; } = true;

    /// <summary>Controls in the tree react.</summary>
    public bool Interactable { get; set; } = true;

    internal override void OnAttached()
    {
        Transform.MakeRect();
        Transform.Ui!.Group = this;
    }
}

/// <summary>Clips the tree below it to its rectangle; nested masks clip to what they share.</summary>
public class RectMask : Component
{
    internal override void OnAttached()
    {
        Transform.MakeRect();
        Transform.Ui!.Mask = this;
    }
}

/// <summary>Scripts and templates may add one; it does nothing.</summary>
public sealed class UiRenderer : Component;

/// <summary>
/// For the root of a small widget that follows something around, such as a name plate: while it is off the screen, nothing below it
/// is walked or built.
/// </summary>
public sealed class OffScreenCulling : Component
{
    /// <summary>How far the widget reaches from its pivot at most, in its own units.</summary>
    public float Radius { get; set; } = 300;

    internal override void OnAttached()
    {
        Transform.MakeRect();
        Transform.Ui!.Culling = this;
    }
}
