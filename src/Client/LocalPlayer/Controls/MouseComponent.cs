using Engine;

namespace Corelay.LocalPlay;

/// <summary>Makes an actor clickable where no UI lies over it.</summary>
public class MouseComponent : Component, IColliderClick
{
    public MouseDownHandle? OnMouseDownHandle;

    public delegate void MouseDownHandle();

    public void OnColliderClick()
    {
        if (!LogicManager.IsScreenPositionOverUI(Runtime.Current.Input.MousePosition))
            OnMouseDownHandle?.Invoke();
    }
}
