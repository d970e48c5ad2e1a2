using Engine;

namespace Corelay.Startup;

/// <summary>Tells the scripts when the application rests, goes on or ends.</summary>
public class QuitComponent : Component
{
    protected override void OnQuit() => Util.PCallMethod("", "OnQuit");

    protected override void OnPause(bool paused) => Util.PCallMethod("", "OnPauseStateChange", paused);
}
