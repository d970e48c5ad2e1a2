using System.Numerics;
using Engine;

namespace Corelay.Ui;

/// <summary>
/// One of many rectangles on a layer, of which most show nothing: the plates of a crowd, the pooled tips. Hidden ones wait under one
/// parked node, so that the canvas doesn't pass each of them in every frame.
/// </summary>
internal sealed class LayerPiece(Transform node)
{
    private const string WaitingRoom = "Hidden";

    private readonly Transform? _layer = node.Parent;
    private readonly Transform? _waitingRoom = node.Parent is { } layer ? WaitingRoomOf(layer) : null;

    /// <summary>Null hides it.</summary>
    public void MoveTo(Vector2? anchor)
    {
        Transform? parent = anchor is null ? _waitingRoom : _layer;
        if (node.Parent != parent)
            node.SetParent(parent, keepWorldPlacement: false);
        node.AnchoredPosition = anchor ?? Transform.ParkedPosition;
    }

    private static Transform WaitingRoomOf(Transform layer)
    {
        if (layer.SceneObject.FindChild(WaitingRoom) is { } found)
            return found.Transform;
        Transform room = new SceneObject(WaitingRoom) { Layer = layer.SceneObject.Layer }.Transform;
        room.SetParent(layer, keepWorldPlacement: false);
        room.AnchoredPosition = Transform.ParkedPosition;
        return room;
    }
}
