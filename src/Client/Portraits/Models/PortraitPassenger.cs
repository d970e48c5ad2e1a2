using Engine;

namespace Corelay.Portraits;

/// <summary>A second model that hangs on a node of a portrait's model, as a rider does on his mount.</summary>
internal sealed class PortraitPassenger
{
    private readonly ModelChanges _changes = new();
    private uint _modelId;

    /// <summary>The path of the node, from the carrying model.</summary>
    public string Point { get; set; } = "";

    public string Clip { get; set; } = "";

    public bool HidesShadow { get; set; }

    private ModelSlot Slot => field ??= new ModelSlot(TakeDown);

    /// <summary>Nothing happens for the model that is there or on its way.</summary>
    public void Load(uint modelId, DisplayedModel carrier)
    {
        if (modelId == _modelId)
            return;
        _modelId = modelId;
        Slot.Load(ModelKey.Of(CommonModelType.eActorModel, modelId), model =>
        {
            model.Name = "additionModel";
            _changes.MoveToLayer(model, UiRoots.UiLayer);
            _changes.UseDisplayShaders(model);
            AttachTo(carrier.Model);
        });
    }

    /// <summary>It waits unseen while there is no carrier, or the carrier has no such node.</summary>
    public void AttachTo(SceneObject? carrier)
    {
        if (Slot.Model is not { } model)
            return;
        SceneObject? point = Point.Length == 0 ? carrier : carrier?.FindChild(Point);
        model.AttachTo((point ?? ActorMgr.ModelCacheRoot).Transform);
        model.SetActive(point is not null);
        if (HidesShadow)
            model.FindChild("shadow")?.SetActive(point is null);
        if (point is not null && Clip.Length > 0)
            model.GetComponent<Animation>()?.Play(Clip);
    }

    public void Detach() => AttachTo(null);

    public void Clear()
    {
        TakeDown();
        Slot.Clear();
        _modelId = 0;
    }

    private void TakeDown()
    {
        Detach();
        _changes.Undo();
    }
}
