using Engine;

namespace Corelay.App;

public static class GameTime
{
    /// <summary>Seconds of game time since the start; the same throughout a frame.</summary>
    public static float Now => (float)Runtime.Current.Clock.Time;
}
