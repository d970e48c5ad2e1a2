using Engine;

namespace Corelay.Scene;

// Animation clips that move the camera inside the rig, or the whole rig. They stay loaded as long as the rig lives.
public sealed partial class AttachCamera
{
    private readonly Dictionary<(string Archive, string Name), AnimationClip> _clips = [];
    private ResHelper _clipArchives = null!;
    private Animation _cameraAnimation = null!;
    private Animation _rootAnimation = null!;

    public void PlayCameraAnimation(string archive, string clip) => PlayAnimation(_cameraAnimation, archive, clip);

    public void PlayRootCameraAnimation(string archive, string clip) => PlayAnimation(_rootAnimation, archive, clip);

    /// <summary>A clip that isn't loaded yet plays when it arrives. One that fails to load is tried again the next time.</summary>
    public void PlayAnimation(Animation animation, string archive, string clip)
    {
        if (_clips.TryGetValue((archive, clip), out AnimationClip? known))
        {
            Util.PlayAnimation(animation, known);
            return;
        }
        _clipArchives.AsyncLoadAnima(archive, clip, loaded =>
        {
            if (IsDestroyed || loaded is not [AnimationClip original, ..] || _clips.ContainsKey((archive, clip)))
                return false;
            AnimationClip copy = _clips[(archive, clip)] = original.Copy();
            // A clip that never ended would keep the view for good.
            if (animation == _cameraAnimation)
                copy.End = ClipEnd.Once;
            Util.PlayAnimation(animation, copy);
            return true;
        });
    }

    private void PrepareClips()
    {
        _clipArchives = ResHelper.Get();
        _rootAnimation = AnimationOf(SceneObject);
        _cameraAnimation = AnimationOf(_camera?.SceneObject ?? SceneObject);
        _cameraAnimation.PlaysByItself = false;

        static Animation AnimationOf(SceneObject owner) => owner.GetComponent<Animation>() ?? owner.AddComponent<Animation>();
    }

    private void ReleaseClips()
    {
        foreach (AnimationClip clip in _clips.Values)
            Destroy(clip);
        ResHelper.Put(_clipArchives);
    }
}
