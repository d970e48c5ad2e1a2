/*
 * Lets the monkey romp from one station after another and then demands that the goal still leads
 * the hero to his next step. The other tests set up one awkward situation each, through script
 * calls or directly on the server, and mostly end with the same demand. ExpectToGetOn is thus the
 * real check, besides what the game's log may not contain.
 */
using System.Numerics;
using Corelay.Demo.Server;
using Engine;

namespace Demo.Tests.LongPlay;

/// <summary>Whatever a player does or suffers, the log stays clean and the goal leads him on.</summary>
[Collection("Runtime")]
public sealed class MonkeyTests : IDisposable
{
    private readonly DemoGame _game = new();
    private readonly Monkey _monkey;

    public MonkeyTests() => _monkey = new Monkey(_game, new Random(1));

    public void Dispose() => _game.Dispose();

    [Fact]
    public void After_any_clicks_and_keys_the_goal_leads_on()
    {
        // Without a window there is no picture to take.
        _game.Tolerates = entry =>
            entry.Text.Contains("made on purpose", StringComparison.Ordinal) || entry.Text.Contains("snapshot", StringComparison.Ordinal);
        // A short run takes each of the three stations once; a full run goes through the whole
        // list and starts over until 200 bouts are done.
        string[] stations = Endurance.IsFull ? [.. _game.Server.Data.Stations.Keys] : ["5", "9", "F3"];
        for (int bout = 0; bout < Endurance.Rounds(few: stations.Length, full: 200); bout++)
        {
            _game.Occasion = $"Bout {bout}";
            _game.StartAt(stations[bout % stations.Length]);
            _game.UntilInWorld();
            // Rounds serves here to choose a length in seconds, 15 or 40.
            _monkey.Romp(Endurance.Rounds(few: 15, full: 40));
            _monkey.ExpectToGetOn(steps: 1);
        }
    }

    [Fact]
    public void A_step_ends_his_fishing_and_the_goal_lands_the_carp_wherever_he_has_cast()
    {
        _game.StartAt("6");
        _game.UntilInWorld();
        // The story is advanced on the server, without playing it, because only a Fish step makes
        // the goal ask for the carp.
        while (_game.Hero!.Step.Kind != StepTask.Fish)
            _game.Server.Story.Advance(_game.Hero);
        Cast();
        // Walking must end the fishing on the server too. The second cast then shows that he can
        // begin again from the same spot.
        _monkey.Press(Key.W, frames: 20);
        Assert.Equal(FishingStep.None, _game.Hero.Fishing);
        Cast();
        _monkey.ExpectToGetOn(steps: 1);

        void Cast()
        {
            _game.Transport(1, new Vector2(64.5f, 29.8f));
            _game.UntilInWorld();
            _game.Script("Calls.Fish()");
            _game.Until("he waits for a bite", () => _game.Hero!.Fishing == FishingStep.Wait);
        }
    }

    [Fact]
    public void Auto_does_not_call_him_back_from_the_way_to_his_goal()
    {
        _game.StartAt("13");
        _game.UntilInWorld();
        _game.Transport(1, new Vector2(12, 40));
        _game.UntilInWorld();
        // Auto moves him as well, so the monkey does not take walking under auto for being led and
        // keeps clicking the goal.
        _game.Script("Export2Lua.SetAutoFight(true, '')");
        _monkey.ExpectToGetOn(steps: 1);
    }

    [Fact]
    public void Who_turns_back_as_soon_as_he_is_through_the_gate_passes_it_again()
    {
        _game.StartAt("14");
        _game.UntilInWorld();
        _game.Transport(2, new Vector2(15, 10));
        _game.UntilInWorld();
        // The goal is pursued right after the arrival, while he still stands where the transport
        // has put him.
        _game.Script("Goal.Pursue()");
        _monkey.ExpectToGetOn(steps: 1);
    }

    [Fact]
    public void Who_kneels_down_as_the_scene_changes_can_gather_again()
    {
        _game.StartAt("6");
        _game.UntilInWorld();
        _game.Script("Export2Lua.StartCollect()");
        // He is sent to the place where he already is, with no frame asked for between the start
        // of the gathering and the change.
        _game.Transport(1, _game.Hero!.Position);
        _monkey.ExpectToGetOn(steps: 1);
    }

    [Fact]
    public void Who_lies_fallen_while_another_beats_the_boss_can_still_rise()
    {
        _game.StartAt("12");
        _game.UntilInWorld();
        _game.Script("Export2Lua.StopPlot()");
        (Hero hero, Boss boss) = (_game.Hero!, _game.Server.Actors.OfType<Boss>().Single());
        // The order matters: he falls and sees the question first, and only then does the boss
        // fall, so that its film starts over the open Revival screen.
        hero.Hp = 0;
        hero.Fall(boss);
        _game.Until("he is asked to rise", () => DemoGame.Shows("Revival"));
        boss.Hp = 0;
        boss.Fall(hero);
        _game.Until("the toad's fall is shown", Managers.Plot.IsPlaying);
        // Two steps are asked for, so rising again is not enough and the story has to go on.
        _monkey.ExpectToGetOn(steps: 2);
    }
}
