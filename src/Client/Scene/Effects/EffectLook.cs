/*
 * Records the rotation, scales, colours, speeds and sorting orders of a new effect copy, and
 * writes them back when its play ends. EffectInstance builds it straight after copying the
 * template, before anything changes the copy, and calls Restore from __Discard. The component
 * arrays found here also serve the instance while it plays.
 */
using System.Numerics;
using Engine;

namespace Corelay.Scene;

/// <summary>How a fresh copy of an effect looks. Plays fade, scale, turn and reorder the copy; the next one must find it as new.</summary>
internal sealed class EffectLook
{
    private readonly Transform _root;
    private readonly Quaternion _rotation;
    private readonly Vector3 _scale;
    private readonly (ParticleSystem System, Color Color, float Speed, bool ScalesWithHierarchy, Vector3 Scale)[] _systems;
    private readonly int[] _sortingOrders;

    public EffectLook(SceneObject copy, ParticleSystem? main)
    {
        _root = copy.Transform;
        (_rotation, _scale) = (_root.LocalRotation, _root.LocalScale);
        // Without a main system both arrays are empty, and only the root's rotation and scale are
        // recorded.
        Systems = main?.SceneObject.GetComponentsInChildren<ParticleSystem>(inactiveToo: true) ?? [];
        Renderers = main?.SceneObject.GetComponentsInChildren<Renderer>(inactiveToo: true) ?? [];
        Trails = copy.GetComponentsInChildren<TrailRenderer>(inactiveToo: true);
        // The spread reads the values at once; a lazy query would see them after a play had
        // changed them.
        _systems = [.. Systems.Select(s => (s, s.StartColor, s.SimulationSpeed, s.ScalesWithHierarchy, s.Transform.LocalScale))];
        _sortingOrders = [.. Renderers.Select(renderer => renderer.SortingOrder)];
    }

    /// <summary>The main particle system and all below it.</summary>
    public ParticleSystem[] Systems { get; }

    public Renderer[] Renderers { get; }

    public TrailRenderer[] Trails { get; }

    /// <summary>
    /// Leaves the root's position alone, because ChangeParentPos sets it anew for the next play.
    /// </summary>
    public void Restore()
    {
        foreach ((ParticleSystem system, Color color, float speed, bool scalesWithHierarchy, Vector3 scale) in _systems)
        {
            (system.StartColor, system.SimulationSpeed, system.ScalesWithHierarchy) = (color, speed, scalesWithHierarchy);
            system.Transform.LocalScale = scale;
        }
        for (int i = 0; i < Renderers.Length; i++)
            Renderers[i].SortingOrder = _sortingOrders[i];
        (_root.LocalRotation, _root.LocalScale) = (_rotation, _scale);
    }
}
