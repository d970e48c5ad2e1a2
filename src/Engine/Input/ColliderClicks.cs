namespace Engine;

/// <summary>For components that want clicks on their object's collider.</summary>
public interface IColliderClick
{
    void OnColliderClick();
}

/// <summary>
/// A click is a touch that is lifted over the collider on which it began. UI in front does not stop it: handlers ask for that themselves.
/// </summary>
internal sealed class ColliderClicks
{
    private readonly Dictionary<int, SceneObject> _pressed = [];
    private readonly List<Camera> _cameras = [];

    public void Update(Input input)
    {
        for (int i = 0; i < input.TouchCount; i++)
        {
            Touch touch = input.GetTouch(i);
            if (Input.IsFromWheel(touch))
                continue;
            if (touch.Phase == TouchPhase.Began && Find(touch) is { } began)
                _pressed[touch.FingerId] = began;
            else if (touch.Phase == TouchPhase.Ended && _pressed.Remove(touch.FingerId, out SceneObject? target) && !input.HasLostFocus
                && Find(touch) == target)
                Click(target);
        }
    }

    /// <summary>The camera that draws on top decides first, and each sees its own layers only.</summary>
    private SceneObject? Find(Touch touch)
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
            if (Rays.Cast(camera.ScreenToRay(touch.Position), out RayHit hit, camera.Far, camera.LayerMask))
                return hit.Object;
        }

        return null;
    }

    private static void Click(SceneObject target)
    {
        foreach (IColliderClick handler in target.GetComponents<IColliderClick>())
        {
            try
            {
                handler.OnColliderClick();
            }
            catch (Exception e)
            {
                Runtime.Current.Log.WriteRepeated(e, $"{handler}, collider click");
            }
        }
    }
}
