using Engine;
using Sarvil;

/// <summary>Tells the scripts when the object's animation has ended. An object without one has ended at once.</summary>
[CustomLuaClass]
public class LuaAnimationCallBack : Component
{
    private Animation? _animation;
    private LuaFunction? _finished;

    public void SetFinishCallBack(LuaFunction? func) => _finished = func;

    protected override void OnEnabled() => _animation = GetComponent<Animation>();

    protected override void OnFrame()
    {
        if (_finished == null || (_animation.IsAlive() && _animation.IsPlaying()))
            return;
        // The function may set the next one.
        LuaFunction finished = _finished;
        _finished = null;
        finished.call();
    }

    protected override void ForgetListeners() => _finished = null;
}
