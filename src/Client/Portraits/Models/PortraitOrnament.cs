using System.Numerics;
using Engine;

namespace Corelay.Portraits;

/// <summary>The kinds of ornament beside a player's portrait. Scripts pass the numbers.</summary>
public enum ShowType
{
    eFlyback = 1,
    eJianQi = 2,
    eFootPrint = 3,
}

/// <summary>One ornament of a portrait, and where it stands.</summary>
internal sealed class PortraitOrnament(CommonModelType family, Quaternion rotation, Vector3 position = default, float scale = 1)
{
    private readonly ModelChanges _changes = new();

    private ModelSlot Slot => field ??= new ModelSlot(_changes.Undo);

    public void Show(int modelId, Transform stand) => Slot.Load(ModelKey.Of(family, (uint)modelId), model =>
    {
        model.HangOn(stand);
        (model.Transform.LocalPosition, model.Transform.LocalRotation) = (position, rotation);
        model.Transform.LocalScale = new Vector3(scale);
        _changes.MoveToLayer(model, UiRoots.UiLayer);
    });

    public void Clear()
    {
        _changes.Undo();
        Slot.Clear();
    }
}
