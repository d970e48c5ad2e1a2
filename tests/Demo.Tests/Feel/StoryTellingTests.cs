/*
 * Checks how the story is told while the demo runs: the length of speeches, skipping, the pace of
 * new events, and what automatic fighting does. Tests that follow events over time hook into the
 * game, through Client.Stepped for each step or Game.Overhear for each scene message, and gather
 * results in captured locals that are asserted at the end. ExpectTwoLines measures texts in the
 * real UI component, so its font and width count.
 */
using System.Numerics;
using Corelay.Demo.Server;
using Corelay.Formats;
using Demo.Tests.LongPlay;
using Engine;

namespace Demo.Tests.Feel;

public sealed class StoryTellingTests() : FeelTest(1 / 20f)
{
    [Fact]
    public void A_speech_is_at_most_two_lines()
    {
        Enter("4");
        // A step's speech holds several cards parted by '|', and each is measured on its own.
        IEnumerable<string> ofNpcs = Game.Server.Data.Table<Spoken>("story/steps").SelectMany(step => step.Speech.Split('|'))
            .Concat(Game.Server.Data.Table<Spoken>("scene/sceneNpc").Select(npc => npc.Greeting));
        Game.Script("Events.Emit('NpcAddressed', 1)");
        ExpectTwoLines("Dialogue", "Card/Speech", ofNpcs);

        // Splitting at "\ntype:" makes each part begin with its type, so its first line tells
        // whether it is a dialogue. The speech is the rest of the line after "content:".
        IEnumerable<string> ofPlots =
            from id in Enumerable.Range(1, 4)
            from part in System.Text.Encoding.UTF8.GetString(TestContent.OfDemo($"configs/plot/plot_{id}.txt")!).Split("\ntype:")
            where part.Split('\n')[0].Contains("DialogPlay", StringComparison.Ordinal)
            select part.Split("content:")[1].Split('\n')[0].Trim();
        Game.StartAt("2");
        ExpectTwoLines("Subtitle", "Line", ofPlots);
    }

    [Theory]
    [InlineData("2", 1)]
    [InlineData("12", 3)]
    [InlineData("13", 2)]
    [InlineData("F7", 4)]
    public void Every_cut_scene_can_be_skipped(string station, int plot)
    {
        Game.StartAt(station);
        Game.UntilInWorld();
        Game.Script($"Story.Watch({plot})");
        Game.Until("it offers to skip", () => Find("plot_main", "right_top") is not null);
        Assert.Equal(plot, Managers.Plot.playingId);
        Tap(Key.Escape);
        // The limit of 1.5 s is what proves the skip, as the default of 30 s might let a cut-scene
        // simply run out.
        Game.Until("the game is back", () => !Managers.Plot.IsPlaying() && DemoGame.Shows("Hud"), seconds: 1.5);
    }

    [Fact]
    public void Who_follows_the_goal_meets_something_new_every_minute()
    {
        (double longest, double since, object? last) = (0, 0, null);
        Enter("3");
        Game.Client.Stepped += () =>
        {
            // New are a goal, a cut-scene, and the brood that the boss calls at half health.
            object now = (Hero.Step.Id, Managers.Plot.IsPlaying(),
                Game.Server.Actors.OfType<Boss>().Any(boss => boss.Hp <= boss.MaxHp / 2));
            // Tuples compare by value, so a change in any of the three parts restarts the count.
            // With changes at 100 s and 130 s, longest becomes nearly 30.
            if (!now.Equals(last))
                (since, last) = (Game.Seconds, now);
            longest = Math.Max(longest, Game.Seconds - since);
        };
        new LongPlay.Robot(Game, new Random(1)).PlayUntil("the story is told", () => Hero.Step.Kind == StepTask.None, seconds: 900);
        Report($"{Game.Seconds:0} s in all, at most {longest:0} s without anything new");
        // The lower bound fails a run in which nothing was measured.
        Assert.InRange(longest, 1, 60);
    }

    [Fact]
    public void Automatic_fighting_that_begins_far_from_the_goal_leads_there_and_stays()
    {
        Enter("3");
        Game.Script("Export2Lua.SetAutoFight(true, nil)");
        Game.Until("the elder is the goal", () => Hero.Step.Kind == StepTask.Talk);
        Game.Wait(5);
        // Asserts in each frame for 10 s, so walking off and coming back fails as well. Nearer
        // than 1 is also wrong.
        for (double end = Game.Seconds + 10; Game.Seconds < end; Game.Frames(1))
            Assert.InRange(Vector2.Distance(Place, Hero.Step.Place), 1, 2);
    }

    /// <summary>Automatic fighting would ask for the same peach again, and be refused.</summary>
    [Fact]
    public void What_he_has_gathered_is_gone_when_his_hands_are_free()
    {
        (bool isGone, bool? wasGone) = (false, null);
        Enter("6");
        Game.Overhear = message =>
        {
            // isGone stays true once the follower is destroyed. Each TryRead gets its own buffer,
            // which starts at the first byte.
            isGone |= new ByteBuffer(message, takeOver: true).TryRead(out S2C.DestroyFollower _);
            // Keeps the first answer only: if state 0 comes before the follower's end, wasGone
            // stays false whatever follows.
            if (new ByteBuffer(message, takeOver: true).TryRead(out S2C.UpdatePlayerState his) && his.ActorId == Hero.Id && his.State == 0)
                wasGone ??= isGone;
        };
        Game.Script("Export2Lua.SetAutoFight(true, nil)");
        Game.Until("his hands are free", () => wasGone is not null);
        Assert.True(wasGone);
    }

    private void ExpectTwoLines(string screen, string node, IEnumerable<string> speeches)
    {
        Game.Until($"{node} is there", () => Find(screen, node) is not null);
        Game.Frames(1);
        Text text = Find(screen, node)!.GetComponent<Text>()!;
        // The limit is measured in the same component, so it holds for whatever font size and
        // spacing that has.
        float limit = HeightOf("one\ntwo");
        // Without wrapping, a long speech would measure as one line and pass. The count guards
        // against a list that came out nearly empty.
        Assert.True(text.Wrap && speeches.Count() > 3);
        Assert.DoesNotContain(speeches, speech => HeightOf(speech) > limit);

        float HeightOf(string speech)
        {
            text.Value = speech;
            return text.PreferredHeight;
        }
    }

    /// <summary>
    /// One row type serves both tables: the steps are read for Speech, the NPCs for Greeting.
    /// </summary>
    public sealed class Spoken
    {
        public string Speech = "", Greeting = "";
    }
}
