/*
 * Shows the health of the player and the opponent in a duel, on a frame handed over by Init. Both
 * sides take the same path: a setter turns health into a share, and Show writes it to the bar and
 * the text. Before Init and after Dispose the sides are null and values are dropped.
 */
using Engine;

namespace Corelay.LocalPlay;

/// <summary>The two health bars of a duel, in percent. The scripts own the frame.</summary>
public sealed class ArenaTopHead : IDisposable
{
    private const int Percent = 100;

    private (Slider Bar, Text? Text)? _own, _opponent;
    private uint nDstGlobalId;

    public void Init(SceneObject go, uint nDstGlobalId)
    {
        this.nDstGlobalId = nDstGlobalId;
        (_own, _opponent) = (Side("Src"), Side("Dst"));
        // Both sides start full, at 100/100, until real health comes.
        SetSrcHp(1, 1);
        SetDstHp(1, 1);

        (Slider, Text?) Side(string side)
        {
            SceneObject group = go.Part($"oGrp{side}/oGrp{side}Hp");
            return (group.Bar($"oSlider{side}"), Util.Get<Text>(group, $"oTxt{side}Hp"));
        }
    }

    public uint GetDstGlobalId() => nDstGlobalId;

    public void SetSrcHp(long nCurHp, long nMaxHp) => Show(_own, HudText.BarShare(nCurHp, nMaxHp));

    public void SetDstHp(long nCurHp, long nMaxHp) => Show(_opponent, HudText.BarShare(nCurHp, nMaxHp));

    /// <summary>
    /// Only lets go of the widgets; the frame itself is not destroyed.
    /// </summary>
    public void Dispose() => (_own, _opponent, nDstGlobalId) = (null, null, 0);

    private static void Show((Slider Bar, Text? Text)? side, float share)
    {
        side?.Bar.Value = share;
        // The text comes from the bar's share and is cut, not rounded: 2 of 3 gives 66/100. The
        // bar's minimum share therefore reaches the text too.
        side?.Text?.Value = HudText.Fraction((uint)(share * Percent), Percent);
    }
}
