using System.Numerics;
using Engine;

namespace Corelay.Actors;

/// <summary>Models that portraits are done with. They are taken apart and given back to the cache a few in each frame.</summary>
internal sealed class ModelReleaseQueue(ModelCache cache)
{
    private const int MaxMillisecondsPerFrame = 3;

    private readonly Stack<Item> _items = [];

    /// <param name="parts">The clones that make up the model.</param>
    /// <param name="renderers">Those whose materials the portrait replaced.</param>
    public void Add(SceneObject? model, SceneObject?[] parts, Renderer[]? renderers, IReadOnlyList<Material?>? materials) =>
        _items.Push(new Item(model, parts, renderers, materials ?? []));

    public void Update()
    {
        if (_items.Count == 0)
            return;
        var budget = new FrameBudget(MaxMillisecondsPerFrame);
        do
        {
            using FrameBudget.TimedPiece timed = budget.Time(BudgetedStep.ModelReleases);
            Item item = _items.Pop();
            if (item.Model.IsAlive())
                Restore(item.Model, item.Renderers, item.Materials);
            Array.ForEach(item.Parts, cache.Release);
        }
        while (_items.Count > 0 && !budget.IsSpent);
    }

    private static void Restore(SceneObject model, Renderer[]? renderers, IReadOnlyList<Material?> materials)
    {
        if (renderers is not null && model.FindChild("combined")?.GetComponent<SkinnedRenderer>() is { } combined)
            renderers = [combined];
        for (int i = 0; i < renderers?.Length && i < materials.Count; i++)
            renderers[i].SharedMaterial = materials[i];
        model.Transform.SetParent(null);
        model.Transform.LocalScale = Vector3.One;
    }

    private readonly record struct Item(
        SceneObject? Model, SceneObject?[] Parts, Renderer[]? Renderers, IReadOnlyList<Material?> Materials);
}
