/*
 * Brings one client into a delicate moment, breaks in with a cut link, a change of scene or a
 * logout, and checks that the robot can still play. The main test pairs the two tables, Moments
 * and Interruptions, and each round starts at a station, reaches the moment, lets a random delay
 * pass, interrupts and then plays on. Its rounds share one client, so whatever a round leaves
 * behind meets the next. Two further tests press Esc while the link is being restored and expect
 * the login screen without a hero.
 */
using System.Numerics;
using Corelay.Demo.Server;
using Engine;

namespace Demo.Tests.LongPlay;

/// <summary>The link is cut or the scene changed at the worst moments, one after the other in the same client.</summary>
[Collection("Runtime")]
public sealed class InterruptionTests : IDisposable
{
    /// <summary>
    /// xUnit builds the class anew for each test case, so a game outlives the rounds of one test
    /// but never reaches another.
    /// </summary>
    private readonly DemoGame _game = new();
    /// <summary>
    /// The robot draws from this same generator. With the fixed seed, one draw more or less
    /// anywhere shifts the choices that follow.
    /// </summary>
    private readonly Random _dice = new(1);
    private readonly Robot _robot;

    public InterruptionTests() => _robot = new Robot(_game, _dice);

    /// <summary>
    /// Read at each use, so the lambdas in the table see the player of that moment and not the one
    /// at the time the table was built.
    /// </summary>
    private static LocalPlayer Self => DemoGame.Self!;

    /// <summary>How to get there from a station, and for how many frames it lasts.</summary>
    private (string Name, string Station, Action Reach, int Frames)[] Moments =>
    [
        ("loading", "5", () => _game.Transport(2, new Vector2(15, 10)), 30),
        ("entering", "8", () => _game.StartAt("5"), 30),
        ("leaping", "11", () => PlayUntil(() => Self.IsJumping()), 70),
        ("jumping", "5", () => _robot.Press(Key.J), 12),
        ("riding", "7", () => PlayUntil(() => Self.mountShowed), 60),
        ("casting", "10", () => _robot.Press(_dice.GetItems([Key.Digit1, Key.Digit2, Key.Digit3, Key.Digit4, Key.Digit5], 1)[0]), 25),
        ("transformed", "12", () => PlayUntil(() => Self.bChangeModelIng || Self.bChangeModel, skipsCutScenes: true), 80),
        ("dead", "8", Fall, 60),
        ("in the theft", "2", () => _game.Until("it plays", Managers.Plot.IsPlaying), 500),
        ("in the toad's film", "12", () => _game.Until("it plays", Managers.Plot.IsPlaying), 220),
        ("in slow motion", "13", () => _game.Script("Story.Watch(2)"), 200),
        ("at the theatre", "F7", () => _game.Script("Booths.Theatre.Open()"), 200),
        ("in the recording view", "F4", OpenRecordingView, 20),
        ("recording his voice", "5", RecordVoice, 40),
        ("in the wardrobe", "F3", () => _game.Script("Booths.Wardrobe.Open()"), 40),
        ("in a duel", "F1", () => _game.Script("Calls.Duel()"), 100),
        ("talking", "4", () => PlayUntil(() => DemoGame.Shows("Dialogue")), 10),
        ("fishing", "6", Fish, 100),
    ];

    /// <summary>
    /// Twice takes the gap as an upper bound and draws the real pause below it, so the second blow
    /// may fall before or after the first has been dealt with.
    /// </summary>
    private (string Name, Action Happen)[] Interruptions =>
    [
        ("the link is cut", _game.CutLink),
        ("the scene changes", ChangeScene),
        ("the link is cut, and again while he returns", () => Twice(_game.CutLink, _game.CutLink, gap: 70)),
        ("the scene changes twice", () => Twice(ChangeScene, ChangeScene, gap: 30)),
        ("the scene changes and the link is cut", () => Twice(ChangeScene, _game.CutLink, gap: 30)),
        ("he logs out", LogOutAndIn),
    ];

    public void Dispose() => _game.Dispose();

    [Fact]
    public void After_any_interruption_he_walks_and_fights_again()
    {
        for (int round = 0; round < Endurance.Rounds(few: Moments.Length, full: 500); round++)
        {
            var moment = Moments[round % Moments.Length];
            // There are 18 moments and 6 interruptions, and 18 is a multiple of 6, so round alone
            // would give a moment the same interruption in each pass. Adding the number of the
            // pass shifts it by one: moment 0 meets interruption 0 in round 0 and (18 + 1) % 6 = 1
            // in round 18. After 108 rounds all pairs have met.
            var interruption = Interruptions[(round + (round / Moments.Length)) % Interruptions.Length];
            // The bound is exclusive: a moment of 12 frames is interrupted after 0 to 11 of them.
            int delay = _dice.Next(moment.Frames);
            _game.Occasion = $"Round {round}, {delay} frames {moment.Name}, {interruption.Name}";
            _game.StartAt(moment.Station);
            _game.UntilInWorld();
            moment.Reach();
            _game.Frames(delay);
            interruption.Happen();
            _game.Frames(2);
            _robot.ExpectToPlayOn();
            // Checked in all rounds, not just after the voice recording, since the client is the
            // same and a recording left on would go unnoticed otherwise.
            _game.Expect(!_game.Client.Runtime.Microphone.IsRecording, "The microphone is still on");
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Esc_leads_from_a_broken_link_back_to_the_login(bool hasArrived)
    {
        _game.StartAt("8");
        // Without arrival the link is cut as soon as there is a hero and the login screen is gone,
        // while the scene may still be loading.
        if (hasArrived)
            _game.UntilInWorld();
        else
            _game.Until("the first scene loads", () => _game.Hero is not null && !DemoGame.Shows("Login"));
        _game.CutLink();
        // The script returns an untyped value, so "is true" also takes null as not yet.
        _game.Until("he is told", () => _game.Script("return Session.isReconnecting") is true);
        _robot.Press(Key.Escape);
        _game.Until("the login screen is back", () => DemoGame.Shows("Login") && LogicManager.sceneId == 0);
        // A reconnection still under way gets time to bring the hero back, which the assertion
        // would catch. Only then does a new login prove that the way in is open.
        _game.Wait(5);
        Assert.Null(_game.Hero);
        _game.LogIn();
        _game.UntilInWorld();
    }

    [Fact]
    public void Esc_counts_also_while_the_server_lets_him_in_again()
    {
        _game.StartAt("8");
        _game.UntilInWorld();
        _game.CutLink();
        _game.Until("he is told", () => _game.Script("return Session.isReconnecting") is true);
        _game.Until("the server has let him in", () => _game.Hero is not null);
        // The event is raised from script, with no frames asked for after the server's answer, so
        // it falls between the hero's return there and the client's arrival in the world.
        _game.Script("Events.Emit('BackKey')");
        _game.Until("the login screen is back", () => DemoGame.Shows("Login") && LogicManager.sceneId == 0);
        _game.Wait(1);
        Assert.Null(_game.Hero);
    }

    /// <summary>
    /// The cut-scene is stopped anew each time the condition is asked, before the condition itself,
    /// because another may have begun since.
    /// </summary>
    private void PlayUntil(Func<bool> isSo, bool skipsCutScenes = false) => _robot.PlayUntil("the moment has come", () =>
    {
        if (skipsCutScenes)
            _game.Script("Export2Lua.StopPlot()");
        return isSo();
    }, seconds: 90);

    private void Fall()
    {
        _game.Hero!.Hp = 1;
        _game.Script("Goal.Pursue()");
        _game.Until("the toads have beaten him", () =>
        {
            // Healing on the way must not save him, so 40 goes back to 1. A plain assignment of 1
            // would revive him, while Min leaves 0 at 0.
            _game.Hero.Hp = Math.Min(_game.Hero.Hp, 1);
            return Self.IsDead();
        }, seconds: 90);
    }

    private void Fish()
    {
        _game.Script("OnFishObjClick()");
        _game.Until("the line is cast", () => Self.stateValue == (byte)FishingStep.Wait);
    }

    private void OpenRecordingView()
    {
        _game.Script("Booths.Photo.Open()");
        _game.Until("the studio is open", () => DemoGame.Shows("Studio"));
        _robot.Click("oBtnRecm");
    }

    /// <summary>
    /// SDL picks its audio driver when audio starts, so the hint has to come before the recording
    /// begins. The chat is opened first as well, and the method returns only once the microphone is
    /// on.
    /// </summary>
    private void RecordVoice()
    {
        // A microphone that is always there and hears nothing.
        SDL.SDL3.SDL_SetHint(SDL.SDL3.SDL_HINT_AUDIO_DRIVER, "dummy"u8);
        UlvoSDKCallback.InitCallback();
        _game.Script("Events.Emit('Wanted', 'Chat')");
        _game.Until("the chat with its button is open", () => DemoGame.Shows("ChatPanel"));
        _game.Script("require('game/Voice').Begin()");
        _game.Until("the microphone is on", () => _game.Client.Runtime.Microphone.IsRecording);
    }

    private void ChangeScene()
    {
        // The draw may name the scene he is already in.
        var to = _game.Server.Data.Stations[_dice.GetItems(["3", "5", "7", "8", "F2"], 1)[0]];
        _game.Transport(to.SceneId, to.Place);
    }

    private void Twice(Action first, Action second, int gap)
    {
        first();
        // A gap of 30 gives 0 to 29 frames; at 0 the second action follows the first directly.
        _game.Frames(_dice.Next(gap));
        second();
    }

    private void LogOutAndIn()
    {
        _game.LogOut();
        _game.LogIn();
    }
}
