using Engine;
using Sarvil;

/// <summary>The handle of a sound that a script plays. It is never reused, so a holder may keep it after the sound has ended.</summary>
[CustomLuaClass]
public class UIAudioSession : ISelfEndingHandle
{
    public Action<UIAudioSession>? destroyCallback;
    public LuaFunction? luaDestroyCallback;

    /// <summary>Null once destroyed.</summary>
    public SoundManager.AudioSession? session { get; set; }

    bool ISelfEndingHandle.IsOver => !IsPlaying();

    /// <summary>Stops the sound.</summary>
    public void Destroy() => Managers.UISound.DestroyUIAudioSession(this);

    public void DestroyFromManager(UISoundManager manager) => manager.DestroyUIAudioSession(this);

    /// <summary>The function is called when the sound ends, by itself or through <see cref="Destroy"/>.</summary>
    public void SetLuaDestroyCallback(LuaFunction? callback) => luaDestroyCallback = callback;

    public bool IsPlaying() => session?.IsPlaying() ?? false;

    void ISelfEndingHandle.End()
    {
        if (session == null)
        {
            Log.Warning("UIAudioSession DestroyFromManager again");
            return;
        }
        SelfEndingHandles.Notify(ref destroyCallback, this, ref luaDestroyCallback);
        session?.Destroyed = true;
        session = null;
    }
}
