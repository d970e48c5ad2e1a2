using System.Numerics;

namespace Corelay.Demo.Server;

/// <summary>
/// Holds a client's reports against its speed. Walking earns distance and each report spends it, so reports that come late and
/// all at once are still believed.
/// </summary>
internal sealed class Pace(Vector2 start)
{
    private const float Slack = 6, Leniency = 1.25f, MaxEarned = 200, SecondsBetweenJumps = 0.5f;

    private float _earned = Slack;
    private double _nextJump;

    /// <summary>The last place that was believed.</summary>
    public Vector2 Reported { get; private set; } = start;

    /// <summary>Between a client's "begin" and its "end".</summary>
    public bool IsUnderWay { get; set; }

    public void Pass(float seconds, float speed) =>
        _earned = Math.Min(_earned + (seconds * speed * Leniency), IsUnderWay ? MaxEarned : Math.Max(_earned, Slack));

    public bool TryReach(Vector2 point)
    {
        float distance = Vector2.Distance(Reported, point);
        if (distance > _earned)
            return false;
        _earned -= distance;
        Reported = point;
        return true;
    }

    public bool TryJump(double now)
    {
        if (now < _nextJump)
            return false;
        _nextJump = now + SecondsBetweenJumps;
        return true;
    }

    /// <summary>He stands at a place that the world knows for sure. A little of what he has earned stays for the next steps.</summary>
    public void Restart(Vector2 point) => (Reported, IsUnderWay, _earned) = (point, false, Math.Min(_earned, 3 * Slack));
}
