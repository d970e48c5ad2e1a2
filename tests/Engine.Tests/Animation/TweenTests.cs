/*
 * Checks tweens and sequences by what they do to the test's own fields: the tweens read and write
 * _value and _points, and calls leave a word in _seen, which shows their order. Frames moves the
 * clock, a tenth of a second a frame unless ManualStep says otherwise.
 */
namespace Engine.Tests;

public sealed class TweenTests : RuntimeTest
{
    private readonly List<string> _seen = [];
    private float _value;
    private long _points = 100;

    [Fact]
    public void A_sequence_runs_its_parts_in_turn_and_one_beside_them()
    {
        var sequence = new TweenSequence { Completed = () => _seen.Add("done") };
        // The joined tween runs from the start of the sequence, so its 0.5 s end together with 0.2
        // + 0.2 + 0.1.
        sequence.Append(Value(10, 0.2f)).AppendPause(0.2f).AppendCall(() => _seen.Add("call")).Append(Value(0, 0.1f))
            .Join(Tween.Number(() => _points, p => _points = p, long.MaxValue, 0.5f));
        Frames(1);
        Assert.Equal(5, _value, 0.01);
        Frames(2);
        Assert.Equal((10, 0), (_value, _seen.Count));
        Frames(2);
        Assert.Equal(["call", "done"], _seen);
        Assert.Equal((0, long.MaxValue, true), (_value, _points, sequence.IsDone));
    }

    [Fact]
    public void A_long_frame_leaves_no_part_out()
    {
        _ = new TweenSequence().Append(Value(10, 0.1f)).AppendCall(() => _seen.Add($"{_value}")).Append(Value(3, 0.1f));
        // One frame of 5 s passes over everything; the call must still see 10, between the two
        // tweens.
        Runtime.Clock.ManualStep = 5;
        Frames(1);
        Assert.Equal(("10", 3), (Assert.Single(_seen), _value));
    }

    [Fact]
    public void A_sequence_may_be_killed_in_its_own_call()
    {
        TweenSequence sequence = null!;
        sequence = new TweenSequence { Completed = () => _seen.Add("done") }.AppendCall(() =>
        {
            _seen.Add("call");
            // Completing from inside the call still takes the later part to 7 and reports the end
            // once.
            sequence.Kill(complete: true);
        }).Append(Value(7, 1));
        Frames(2);
        Assert.Equal(["call", "done"], _seen);
        Assert.Equal(7, _value);
    }

    [Fact]
    public void A_tween_ends_with_its_target_and_a_killed_one_stays_where_it_is()
    {
        var target = new SceneObject("lamp");
        Tween tween = Tween.Float(() => _value, v => _value = v, 10, 1, target);
        Frames(3);
        EngineObject.Destroy(target);
        Frames(3);
        Assert.Equal((3, true), (MathF.Round(_value, 3), tween.IsDone));
        // Killed without completing, so the value never goes to 100.
        Value(100, 1).Kill();
        Frames(2);
        Assert.Equal(3, _value, 0.001);
    }

    private Tween Value(float to, float seconds) => Tween.Float(() => _value, v => _value = v, to, seconds);
}
