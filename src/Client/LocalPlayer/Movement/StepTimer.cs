namespace Corelay.LocalPlay;

/// <summary>When each foot touches the ground next.</summary>
internal sealed class StepTimer
{
    /// <summary>0 for a foot that doesn't step.</summary>
    private readonly float[] _due = new float[ActorFootPrint.MaxFootCount];

    private float _cycle;

    /// <param name="cycle">Seconds between two steps of one foot.</param>
    public void Start(ActorFootPrint? print, float cycle, float now)
    {
        _cycle = cycle;
        for (int foot = 0; foot < _due.Length; foot++)
            _due[foot] = print != null && foot < print.FootCount && print.StartTime[foot] != 0 ? now + (print.StartTime[foot] * cycle) : 0;
    }

    /// <summary>One foot at most. Steps that a long frame has missed are left out.</summary>
    public int? TakeDueFoot(float now)
    {
        for (int foot = 0; foot < _due.Length; foot++)
        {
            if (_due[foot] == 0 || _due[foot] > now)
                continue;
            if (_cycle > 0)
                _due[foot] += _cycle * (MathF.Floor((now - _due[foot]) / _cycle) + 1);
            return foot;
        }
        return null;
    }
}
