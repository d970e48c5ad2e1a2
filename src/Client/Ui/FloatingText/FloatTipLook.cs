/*
 * Turns a tip's type and number into a clip, a layout and a word, as a pure mapping without state.
 */
namespace Corelay.Ui;

internal enum FloatTipLayout
{
    Number,
    Word,
    WordAndNumber,
    Banner,
}

/// <summary>How a kind of tip shows: the clip of the template that it plays, and the sprite of its word.</summary>
internal readonly record struct FloatTipLook(string Clip, FloatTipLayout Layout, string? Word = null)
{
    public bool HasIcon => Layout != FloatTipLayout.Number;

    /// <summary>
    /// Only a dodge reads the number: 0 gives shanbi0, any other value shanbi1. Types without an
    /// arm, such as eNum or eXiShou, show as a plain number with the clip shanghai. A banner
    /// carries no word, since its sprite comes from the skill.
    /// </summary>
    public static FloatTipLook Of(FloatTipType type, long number) => type switch
    {
        FloatTipType.eExp => new("jinyan", FloatTipLayout.WordAndNumber, "jingyan"),
        FloatTipType.eBaoji => new("baoji", FloatTipLayout.WordAndNumber, "baoji1"),
        FloatTipType.eBeiBaoji => new("beibaoji", FloatTipLayout.WordAndNumber, "baoji"),
        FloatTipType.eWuJiang => new("shanghai", FloatTipLayout.WordAndNumber, "wujiang"),
        FloatTipType.eShanbi => new("shanbi", FloatTipLayout.Word, number == 0 ? "shanbi0" : "shanbi1"),
        FloatTipType.eInvincible => new("invincible", FloatTipLayout.Word, "invincible"),
        FloatTipType.eFireSkill => new("skilleffect", FloatTipLayout.Banner),
        FloatTipType.eRecover => new("jiaxue", FloatTipLayout.Number),
        FloatTipType.eBeiShanghai => new("beishanghai", FloatTipLayout.Number),
        _ => new("shanghai", FloatTipLayout.Number),
    };
}
