using static Corelay.LocalPlay.Control;

namespace Corelay.LocalPlay;

/// <summary>Which keys and buttons are held, and since when. Acting on one doesn't release it.</summary>
internal sealed class KeyStates
{
    /// <summary>0 for one that is up.</summary>
    private readonly float[] _pressTimes = new float[(int)EControl.eControlCount];

    public bool IsDown(EControl slot) => _pressTimes[(int)slot] > 0;

    /// <summary>One that is down already keeps its time.</summary>
    public void Press(EControl slot, float now)
    {
        if (!IsDown(slot))
            _pressTimes[(int)slot] = now;
    }

    public void Release(EControl slot) => _pressTimes[(int)slot] = 0;

    public void Release(EControl first, EControl last) => _pressTimes.AsSpan((int)first..((int)last + 1)).Clear();

    public void Clear() => Array.Clear(_pressTimes);

    /// <summary>The held attack key that was pressed last; of those from one frame the lowest.</summary>
    public EControl LastAttackKey()
    {
        (EControl last, float latest) = (EControl.eNone, 0);
        for (EControl slot = EControl.eSkillNormal; slot <= EControl.eSkillJN; slot++)
        {
            if (_pressTimes[(int)slot] > latest)
                (last, latest) = (slot, _pressTimes[(int)slot]);
        }
        return last;
    }
}
