namespace Engine;

public sealed partial class SceneObject
{
    /// <summary>Calls every active component that handles the event. True when there was one.</summary>
    internal bool Send<THandler, TData>(TData data, Action<THandler, TData> call) where THandler : class
    {
        bool handled = false;
        for (Component? component = _firstComponent; component is not null; component = component.Next)
        {
            if (component is not THandler handler || !component.IsActiveAndEnabled)
                continue;
            handled = true;
            try
            {
                call(handler, data);
            }
            catch (Exception e)
            {
                Runtime.Current.Log.WriteRepeated(e, component.ToString());
            }
        }

        return handled;
    }

    /// <summary>The nearest object, from this one upwards, with an active component for the event.</summary>
    internal SceneObject? FindHandler<THandler>() where THandler : class
    {
        for (Transform? node = Transform; node is not null; node = node.Parent)
        {
            for (Component? component = node.SceneObject._firstComponent; component is not null; component = component.Next)
            {
                if (component is THandler && component.IsActiveAndEnabled)
                    return node.SceneObject;
            }
        }

        return null;
    }
}
