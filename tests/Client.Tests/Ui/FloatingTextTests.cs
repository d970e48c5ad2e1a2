/*
 * Checks the numbers and tips that float over the scene, from the formatting of their digits to
 * the return of their objects to a pool. What is shown is read back as sprite names: SpritesIn
 * joins the names of the images below a node and leaves out those parked far away for later use. A
 * digit's name holds its style and its character, so 2_7 is a 7 in the green style. Time passes
 * through Tick, because the manager that moves and ends the tips has to be updated after the world
 * has advanced.
 */
using System.Numerics;
using Engine;

namespace Client.Tests.Ui;

[Collection("Runtime")]
public class FloatingTextTests
{
    private static readonly Vector3 s_ahead = new(0, -10, 10);

    /// <summary>
    /// Zero gets no plus even when a sign is asked for. The smallest long is included because its
    /// negation does not fit into a long.
    /// </summary>
    [Theory]
    [InlineData(0, true, "0")]
    [InlineData(5, true, "+5")]
    [InlineData(-5, false, "-5")]
    [InlineData(long.MinValue, false, "-9223372036854775808")]
    public void Integers_are_signed_when_negative_or_asked(long number, bool showSign, string shown) =>
        Assert.Equal(shown, NumberFormat.Integer(number, showSign, new char[NumberFormat.MaxLength]).ToString());

    /// <summary>
    /// Below 10 two decimals are kept, below 100 at least one, and from 100 on trailing zeros go
    /// altogether: 7.50, 42.0, 100. Down means towards minus infinity, so -1.234 becomes -1.24.
    /// 0.29f lies slightly under 0.29 and must still not drop to 0.28. Infinity shows the digits of
    /// the largest float divided by 100.
    /// </summary>
    [Theory]
    [InlineData(0, "0.00")]
    [InlineData(float.NaN, "0.00")]
    [InlineData(0.29f, "+0.29")]
    [InlineData(7.5f, "+7.50")]
    [InlineData(42, "+42.0")]
    [InlineData(12.34f, "+12.34")]
    [InlineData(100, "+100")]
    [InlineData(123.456f, "+123.45")]
    [InlineData(123.5f, "+123.5")]
    [InlineData(-1.234f, "-1.24")]
    [InlineData(float.PositiveInfinity, "+3402823466385288598117041834845169254.4")]
    public void Fractions_are_rounded_down_and_lose_zeros_as_they_grow(float number, string shown) =>
        Assert.Equal(shown, NumberFormat.Fraction(number, true, new char[NumberFormat.MaxLength]).ToString());

    [Fact]
    public void A_number_is_laid_out_again_for_any_other_value_style_or_sign()
    {
        using var world = new TestWorld();
        Transform parent = UiRoots.Instance.TopLayer!.Transform;
        // 16777216 is 2 to the power of 24, and a float cannot tell it from 16777217. A check for
        // a changed value that went through float would miss the next number.
        NumText text = NumText.ShowWithSpace(NumTextType.eRed, parent, 0, 0, 16777216, nSpacing: 2);
        int tight = text.setNumber(16777216);

        // Setting the same value again gave a width without the spacing. The new value is laid out
        // with it, and 8 digits at 2 each make 16 more.
        Assert.Equal(tight + (8 * 2), text.setNumber(16777217));
        Assert.EndsWith("0_1 0_7", SpritesIn(parent), StringComparison.Ordinal);
        text.setNumber(12);
        // The value stays 12 here and in the next steps; only the style, the sign or the kind of
        // number differs, and each must lead to a new layout.
        text.init(NumTextType.eGreen, parent, 0, 0);
        text.setNumber(12);
        Assert.Equal("2_1 2_2", SpritesIn(parent));
        text.setNumber(12, true);
        Assert.Equal("2_+ 2_1 2_2", SpritesIn(parent));
        text.setFloatNumber(12, true);
        Assert.Equal("2_+ 2_1 2_2 2_. 2_0", SpritesIn(parent));

        // The next number gets the glyphs, but not their fade.
        text.DOFade(new TweenSequence(), 1, 0, 1);
        text.onDestory();
        Assert.Equal("", SpritesIn(parent));
        world.Lua("NumText.Show(NumTextType.eBlue, LogicManager.TopLayer.Transform, 0, 0, 7)");
        // The eight digits of the longest number are in the pool, and the 7 has taken one of them.
        Assert.Equal(8 - 1, NumText.GameObjRoot.ChildCount);
        // Long enough for the fade begun above to act on the reused glyph if it were still
        // running.
        world.Advance(2);
        Assert.Equal(1, parent.SceneObject.GetComponentsInChildren<Image>().Single(image => image.Sprite?.Name == "1_7").Color.A);
    }

    [Theory]
    [InlineData(FloatTipType.eNum, 12, "3_+ 3_1 3_2")]
    [InlineData(FloatTipType.eCostHuDun, 7, "3_+ 3_7")]
    [InlineData(FloatTipType.eExp, 5, "jingyan 12_5")]
    [InlineData(FloatTipType.eBaoji, 5, "baoji1 3_5")]
    [InlineData(FloatTipType.eBeiBaoji, 5, "baoji 3_5")]
    [InlineData(FloatTipType.eWuJiang, 5, "wujiang 3_5")]
    [InlineData(FloatTipType.eShanbi, 0, "shanbi0")]
    [InlineData(FloatTipType.eShanbi, 1, "shanbi1")]
    [InlineData(FloatTipType.eInvincible, 0, "invincible")]
    [InlineData(FloatTipType.eFireSkill, 900, "Passiveskill2")]
    [InlineData(FloatTipType.eFireSkill, 999, "")]
    public void Each_kind_of_tip_shows_its_own_content_also_from_the_pool_and_goes(FloatTipType type, long number, string sprites)
    {
        // No global keys name this skill's colours.
        using var world = new TestWorld(c => c.AddRows("configs/skill/passive_skill.csv", "Id=900;Name=Luck;FrieEffectIcon=Passiveskill2"));
        // These two tips leave a picture and up to five digits in the pool. The tip under test
        // must show none of that.
        PanelFloatTip.Show(FloatTipType.eBaoji, s_ahead, Vector3.UnitX, 98765, NumTextType.eRed).onDestroy();
        PanelFloatTip.Show(FloatTipType.eNum, s_ahead, Vector3.UnitX, number, NumTextType.eRed).onDestroy();

        PanelFloatTip.Show(type, s_ahead, Vector3.UnitX, number, NumTextType.eYellow, true, 1);
        // The yellow style passed in gives the 3, but experience keeps its own style 12. For
        // eShanbi the number picks the picture, and for eFireSkill it is the id of a row; 999 has
        // none, so nothing is shown.
        Assert.Equal(sprites, Tips());
        Tick(world, 2.5f);
        Assert.Equal(("", 0), (Tips(), CameraRelatedMgr.Instance().Count));
    }

    [Fact]
    public void A_tip_floats_with_its_point_of_the_world_and_leaves_no_garbage()
    {
        // The runtime makes a few objects of its own when a process first takes this path.
        GarbageOfSecondTip();
        Assert.Equal(0, GarbageOfSecondTip());
    }

    private static long GarbageOfSecondTip()
    {
        using var world = new TestWorld();
        PanelFloatTip.Show(FloatTipType.eExp, s_ahead, Vector3.UnitX, 5, NumTextType.eExp).SetOffset(0, 30);
        // Tips in the pool keep their frames, so the one in use is told apart by its valid
        // position.
        Transform frame = SceneObject.FindComponents<Transform>().Single(node => node.Name == "FloatParent" && node.IsValidPos());
        Tick(world, 0.3f);
        Assert.InRange(frame.AnchoredPosition.X, 10, 200);
        Assert.Equal(30, frame.AnchoredPosition.Y, 0.1);
        // Lets the first tip end, so that the measured one below can take its objects from the
        // pool.
        Tick(world, 2);

        long before = GC.GetAllocatedBytesForCurrentThread();
        PanelFloatTip tip = PanelFloatTip.Show(FloatTipType.eExp, s_ahead, Vector3.UnitX, 6, NumTextType.eExp);
        tip.onUpdate(0);
        tip.onDestroy();
        // Ending a tip twice must neither fail nor allocate.
        tip.onDestroy();
        return GC.GetAllocatedBytesForCurrentThread() - before;
    }

    [Fact]
    public void Tips_whose_canvas_was_destroyed_end_and_are_not_used_again()
    {
        using var world = new TestWorld();
        PanelFloatTip.Show(FloatTipType.eNum, s_ahead, Vector3.UnitX, 1, NumTextType.eRed);
        // Takes the tip's objects away with their canvas. The manager must drop the tip, and the
        // next one must get a new canvas instead of the destroyed nodes.
        EngineObject.Destroy(UiRoots.Instance.PanelFloat);
        Tick(world, 0.1f);
        Assert.Equal(0, CameraRelatedMgr.Instance().Count);

        PanelFloatTip.Show(FloatTipType.eNum, s_ahead, Vector3.UnitX, 2, NumTextType.eRed);
        Assert.Equal("0_2", Tips());
    }

    /// <summary>The names of the sprites that the live tips show.</summary>
    internal static string Tips() => SpritesIn(UiRoots.Instance.PanelFloat!.Transform);

    private static string SpritesIn(Transform root) => string.Join(' ', root.SceneObject.GetComponentsInChildren<Image>()
        .Where(image => image.Sprite != null && !IsParked(image.Transform))
        .Select(image => image.Sprite!.Name));

    /// <summary>Not the exact parking place: that shifts when the parent is resized.</summary>
    private static bool IsParked(Transform? node) => node != null && (node.LocalPosition.Length() > 5000 || IsParked(node.Parent));

    /// <summary>
    /// Leaves the manager one update after the whole time has passed, so callers see the state at
    /// the end of it.
    /// </summary>
    private static void Tick(TestWorld world, float seconds)
    {
        world.Advance(seconds);
        CameraRelatedMgr.Instance().onUpdate(0);
    }
}
