using System.Numerics;
using Engine;

namespace Corelay.Ui;

/// <summary>Shrinks the particles below it with the UI, on a screen that is narrower than the one they were made for.</summary>
public class UIParticleScale : Component
{
    private const float ReferenceAspect = 1334f / 750;

    private (Transform Node, Vector3 Scale)[] _systems = [];

    protected override void OnCreated() => _systems =
        [.. SceneObject.GetComponentsInChildren<ParticleSystem>(inactiveToo: true).Select(s => (s.Transform, s.Transform.LocalScale))];

    protected override void OnFirstFrame()
    {
        float aspect = Runtime.Current.ScreenWidth / (float)Runtime.Current.ScreenHeight;
        foreach ((Transform node, Vector3 scale) in _systems)
            node.LocalScale = scale * MathF.Min(1, aspect / ReferenceAspect);
    }
}
