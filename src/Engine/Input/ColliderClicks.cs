using System.Numerics;

namespace Engine;

/// <summary>For components that want clicks on their object's collider.</summary>
public interface IColliderClick
{
    /// <summary>Whether UI in front keeps clicks away. Asked when the finger goes down, and again when it is lifted.</summary>
    bool IsCovered(Vector2 screen);

    void OnColliderClick(Vector2 screen);
}

/// <summary>
/// A click is a touch that is lifted over the collider on which it began. UI in front does not stop it: handlers decide that themselves.
/// </summary>
internal sealed class ColliderClicks
{
    /// <summary>Who hears the click of each finger if it is lifted in the right place.</summary>
    private readonly Dictionary<int, IColliderClick[]> _pressed = [];
    private readonly List<Camera> _cameras = [];

    public void Update(Input input)
    {
        for (int i = 0; i < input.TouchCount; i++)
        {
            Touch touch = input.GetTouch(i);
            if (Input.IsFromWheel(touch))
                continue;
            if (touch.Phase == TouchPhase.Began)
                _pressed[touch.FingerId] = FindHandlers(touch.Position);
            else if (touch.Phase == TouchPhase.Ended && _pressed.Remove(touch.FingerId, out IColliderClick[]? began) && !input.HasLostFocus)
                Click(began.Intersect(FindHandlers(touch.Position)), touch.Position);
        }
    }

    private IColliderClick[] FindHandlers(Vector2 screen) =>
        [.. Find(screen)?.GetComponents<IColliderClick>().Where(handler => !handler.IsCovered(screen)) ?? []];

    /// <summary>The camera that draws on top decides first, and each sees its own layers only.</summary>
    private SceneObject? Find(Vector2 screen)
    {
        if (Runtime.Current.Scenes.Running<Collider>().Count == 0)
            return null;
        _cameras.Clear();
        foreach (Camera camera in Camera.Running)
        {
            if (camera.Target is null)
                _cameras.Add(camera);
        }

        _cameras.Sort(static (a, b) => a.Order != b.Order ? b.Order.CompareTo(a.Order) : b.CreationOrder.CompareTo(a.CreationOrder));
        foreach (Camera camera in _cameras)
        {
            if (Rays.Cast(camera.ScreenToRay(screen), out RayHit hit, camera.Far, camera.LayerMask))
                return hit.Object;
        }

        return null;
    }

    private static void Click(IEnumerable<IColliderClick> handlers, Vector2 screen)
    {
        foreach (IColliderClick handler in handlers)
        {
            try
            {
                handler.OnColliderClick(screen);
            }
            catch (Exception e)
            {
                Runtime.Current.Log.WriteRepeated(e, $"{handler}, collider click");
            }
        }
    }
}
