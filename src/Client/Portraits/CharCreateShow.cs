/*
 * Each enabling hides the canvas and shows the figures, then OnFrame polls the animation and swaps
 * the two once it has stopped.
 */
using Engine;
using Sarvil;

/// <summary>An opening: its figures play their clip once, then give way to the child "Canvas".</summary>
[CustomLuaClass]
public class CharCreateShow : Component
{
    private Animation? _animation;
    private SceneObject? _canvas;
    private Renderer[] _figures = [];
    private bool _isFinished;

    protected override void OnEnabled()
    {
        _animation = GetComponent<Animation>();
        // A looping clip would never stop playing, and the canvas would never appear.
        foreach (AnimationClip clip in _animation?.Clips ?? [])
            _animation![clip.Name]?.End = ClipEnd.Once;
        _canvas = SceneObject.FindChild("Canvas");
        // Inactive ones are included because an earlier finish has switched the figures off.
        _figures = [.. SceneObject.GetComponentsInChildren<Renderer>(inactiveToo: true).Where(r => r is MeshRenderer or SkinnedRenderer)];
        SetFinished(false);
    }

    protected override void OnFrame()
    {
        // Without an Animation this is true at once, so the canvas appears on the first frame.
        if (!_isFinished && _animation?.IsPlaying() != true)
            SetFinished(true);
    }

    private void SetFinished(bool finished)
    {
        _isFinished = finished;
        _canvas?.SetActive(finished);
        foreach (Renderer figure in _figures)
            figure.SceneObject.SetActive(!finished);
    }
}
