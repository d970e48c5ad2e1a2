using Engine;

namespace Corelay.Ui;

/// <summary>Draws nothing, but takes the clicks that would reach what lies behind it.</summary>
public class NoDrawingRayCast : Graphic
{
    protected override void OnShapeChanged() { }
}
