using System.Numerics;
using Engine;

namespace Corelay.LocalPlay;

/// <summary>Makes an actor clickable where no UI lies over it.</summary>
public class MouseComponent : Component, IColliderClick
{
    public MouseDownHandle? OnMouseDownHandle;

    public delegate void MouseDownHandle();

    public bool IsCovered(Vector2 screen) => LogicManager.IsScreenPositionOverUI(screen);

    public void OnColliderClick(Vector2 screen) => OnMouseDownHandle?.Invoke();
}
