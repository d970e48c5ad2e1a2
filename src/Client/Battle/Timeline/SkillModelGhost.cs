using System.Numerics;
using Engine;

namespace Corelay.Battle;

/// <summary>Leaves fading after-images of a model for a while, then takes itself off the model.</summary>
public sealed class SkillModelGhost : Component
{
    public List<SkinnedRenderer> mesh = [];

    /// <summary>Degrees added to the rotation of each image.</summary>
    public Vector3 rotOffset;

    /// <summary>Every image gets a copy. It ends with this component.</summary>
    public Material? material;

    /// <summary>Seconds in which an image fades.</summary>
    public float disappearTime = 0.5f;

    /// <summary>Seconds for which images are left.</summary>
    public float duration = 1;

    /// <summary>At least so many seconds lie between two images.</summary>
    public float delta = 0.02f;

    /// <summary>Oldest first.</summary>
    private readonly Queue<(MeshRenderer Image, float MadeAt)> _ghosts = [];
    private float _startTime;
    private float _genTime = float.NegativeInfinity;

    protected override void OnFirstFrame() => _startTime = GameTime.Now;

    protected override void OnFrame()
    {
        float now = GameTime.Now;
        Fade(now);
        if (now - _startTime <= duration)
        {
            foreach (SkinnedRenderer renderer in mesh)
            {
                if (now - _genTime > delta && renderer.IsAlive() && material != null)
                    Generate(renderer, material, now);
            }
        }
        else if (_ghosts.Count == 0)
        {
            Destroy(this);
        }
    }

    // A model that is hidden or goes back to its pool gets no more frames, and its images would stand for ever.
    protected override void OnDisabled() => Destroy(this);

    protected override void OnDestroyed()
    {
        while (_ghosts.TryDequeue(out (MeshRenderer Image, float) ghost))
            Destroy(ghost.Image.SceneObject);
        Destroy(material);
    }

    private void Generate(SkinnedRenderer renderer, Material template, float now)
    {
        var pose = new Mesh();
        renderer.Bake(pose);
        MeshRenderer image = GeneratedMesh.Show("ghost", renderer.SceneObject.Layer, pose, new Material(template) { Color = Color.White });
        image.Transform.Position = renderer.Transform.Position;
        image.Transform.LocalEulerAngles = renderer.Transform.EulerAngles + rotOffset;
        image.Transform.LocalScale = renderer.Transform.Scale;
        _ghosts.Enqueue((image, now));
        _genTime = now;
    }

    private void Fade(float now)
    {
        while (_ghosts.TryPeek(out (MeshRenderer, float MadeAt) oldest) && now - oldest.MadeAt >= disappearTime)
            Destroy(_ghosts.Dequeue().Image.SceneObject);
        foreach ((MeshRenderer image, float madeAt) in _ghosts)
            image.SharedMaterial?.Color = new Color(1, 1, 1, 1 - ((now - madeAt) / disappearTime));
    }
}
