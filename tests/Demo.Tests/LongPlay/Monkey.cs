/*
 * Plays the client through its input queue, for tests that want disorder followed by proof of
 * progress. Romp draws weighted whims for a span of game time; ExpectToGetOn then calls DoAsTold
 * again and again, which looks at the screen and the server's hero and picks one sensible action.
 * Queued input takes effect as the game steps its frames, so the helpers alternate between the
 * two. Romp has to release the keys and restore the window at its end, or the leftovers would
 * disturb the orderly part. The cut link and the fall bypass the input and act on the game itself.
 */
using System.Numerics;
using Corelay.Demo.Server;
using Engine;

namespace Demo.Tests.LongPlay;

/// <summary>Has only a mouse, a keyboard and a bad line. It uses them at random, or else does just what the goal tells it.</summary>
internal sealed class Monkey(DemoGame game, Random dice)
{
    private static readonly Key[] s_keys = Enum.GetValues<Key>();
    /// <summary>
    /// W stands here twice, so two draws in five go forward.
    /// </summary>
    private static readonly Key[] s_walkKeys = [Key.W, Key.W, Key.A, Key.S, Key.D];
    /// <summary>
    /// Fight takes the first five entries by position, so the digits must stay in front.
    /// </summary>
    private static readonly Key[] s_fightKeys = [Key.Digit1, Key.Digit2, Key.Digit3, Key.Digit4, Key.Digit5, Key.J, Key.Tab];
    /// <summary>
    /// The first size is the one Romp restores at its end.
    /// </summary>
    private static readonly (int Width, int Height)[] s_windows = [(1334, 750), (1000, 740), (1600, 700), (320, 200), (700, 1200)];

    /// <summary>
    /// Among them are markup, placeholders, a character outside the basic plane, a number too large
    /// for 64 bits and a line of 300 letters.
    /// </summary>
    private static readonly string[] s_texts =
    [
        "Hello", " ", "你好", "😀", "<b>", "<emote=500>", "%s%1", "{0}", "{emote:1}", "{item:1}", "{item:99999999999999999999}", "\\n\"'",
        "[url=x]", "a>b</a>", new string('W', 300),
    ];

    private readonly List<UiHit> _hits = [];
    /// <summary>
    /// Game time before which the goal is not clicked again, except when a fish bites. It starts at
    /// 0, so the first click is free.
    /// </summary>
    private double _nextClickOnGoal;

    /// <summary>What it did last, for the message of a failure.</summary>
    public Queue<string> Trail { get; } = [];

    private Runtime Runtime => game.Client.Runtime;

    private InputQueue Queue => Runtime.Input.Queue;

    private Vector2 Anywhere => new(dice.Next(Runtime.ScreenWidth), dice.Next(Runtime.ScreenHeight));

    /// <summary>
    /// The weights add up to 236: a single control comes up in 50 of 236 draws, a cut link in 1.
    /// "hold" presses a key and leaves it down until "let go", or until another press of that key
    /// ends.
    /// </summary>
    private (int Weight, string Name, Action Do)[] Whims =>
    [
        (50, "control", () => ClickSomeControl(times: 1)),
        (15, "control twice", () => ClickSomeControl(times: 2)),
        (20, "actor", ClickSomeActor),
        (8, "click", () => Click(Anywhere)),
        (8, "drag", () => Drag(dice.Next(2) == 0 ? Anywhere : SomeControl() ?? Anywhere)),
        (4, "wheel", () => Queue.MouseWheel(dice.Next(-10, 11))),
        (15, "walk", () => Press(OneOf(s_walkKeys), frames: dice.Next(30))),
        (25, "fight", () => Press(OneOf(s_fightKeys), frames: dice.Next(3))),
        (6, "hold", () => Queue.KeyChange(OneOf(s_keys), true)),
        (8, "let go", LetGo),
        (12, "Esc", () => Press(Key.Escape, frames: dice.Next(2))),
        (25, "Enter", () => Press(Key.Enter, frames: dice.Next(2))),
        (8, "type", Type),
        (2, "resize", () => Resize(OneOf(s_windows))),
        (3, "lose focus", Queue.FocusLost),
        (12, "wait", () => game.Frames(dice.Next(50))),
        (12, "follow the goal", () => Enumerable.Range(0, dice.Next(12)).ToList().ForEach(_ => DoAsTold())),
        (1, "cut", game.CutLink),
        (2, "fall", Fall),
    ];

    public void Romp(double seconds)
    {
        // Each whim is repeated as often as its weight says, so an even draw from the array is a
        // weighted one.
        var whims = Whims.SelectMany(whim => Enumerable.Repeat(whim, whim.Weight)).ToArray();
        for (double end = game.Seconds + seconds; game.Seconds < end;)
        {
            var whim = OneOf(whims);
            Note(whim.Name);
            whim.Do();
            // Two of the six choices are 0, so a third of the time the next whim follows with no
            // frame between.
            game.Frames(OneOf([0, 0, 1, 1, 2, 5]));
            // A whim may have led out of the game, and the rest of the romp would otherwise be
            // spent at the login screen.
            if (DemoGame.Shows("Login"))
                game.LogIn();
        }
        LetGo();
        Resize(s_windows[0]);
    }

    /// <summary>Leaves the fairground if it is there, and gets on with the story by so many steps, or to its end.</summary>
    public void ExpectToGetOn(int steps)
    {
        // Its last click may have been on the way out.
        game.Wait(2);
        if (DemoGame.Shows("Login"))
            game.LogIn();
        game.UntilInWorld();
        for (; steps > 0; steps--)
        {
            int step = game.Hero!.Step.Id;
            // The condition itself acts, so each time it is asked the monkey makes one move. Step
            // 7 counts as done when the id is above 7, or when no task is left, which also
            // satisfies any further steps asked for.
            game.Until($"the goal has led him on from step {step}", () =>
            {
                DoAsTold();
                return game.IsInWorld && game.Hero is { IsAtFair: false } hero && (hero.Step.Id > step || hero.Step.Kind == StepTask.None);
            }, seconds: 300);
        }
    }

    /// <summary>
    /// With 0 frames the key goes down and up before the client steps at all.
    /// </summary>
    public void Press(Key key, int frames = 1)
    {
        Queue.KeyChange(key, true);
        game.Frames(frames);
        Queue.KeyChange(key, false);
    }

    /// <summary>
    /// Gives null both for a missing node and for one that is there but hidden.
    /// </summary>
    private static SceneObject? Shown(string path) =>
        SceneObject.Find("Canvas/Screens")?.FindChild(path) is { IsActiveInHierarchy: true } node ? node : null;

    private static Vector2 OnScreen(Camera camera, Vector3 point) => camera.WorldToScreen(point).AsVector2();

    private static Vector2 PlaceOf(Transform node, Vector2 point)
    {
        Camera camera = node.SceneObject.GetComponentInParent<Canvas>()?.Root.WorldCamera ?? LogicManager.UiCamera!;
        return OnScreen(camera, node.TransformPoint(new Vector3(point, 0)));
    }

    private T OneOf<T>(T[] choices) => choices[dice.Next(choices.Length)];

    private void Note(string what)
    {
        Trail.Enqueue($"{game.Seconds:0.00} {what}");
        if (Trail.Count > 40)
            Trail.Dequeue();
    }

    /// <summary>
    /// Login comes first, then a running cut-scene, and only then the world; while a scene loads it
    /// just waits. The closing wait moves the game on even when nothing was done. At the fair the
    /// story's task is replaced by None, so its branches stay out of play.
    /// </summary>
    private void DoAsTold()
    {
        if (DemoGame.Shows("Login"))
            game.LogIn();
        else if (Managers.Plot.IsPlaying())
            Press(Key.Escape);
        else if (game is { IsInWorld: true, Hero: { } hero })
            DoAsTold(hero, hero.IsAtFair ? StepTask.None : hero.Step.Kind);
        game.Wait(0.4f);
    }

    private void DoAsTold(Hero hero, StepTask task)
    {
        // The first branch that fits wins, so windows that block the view come before the goal.
        // Click in a condition does the clicking and is false if the control is hidden, which
        // passes control on. Near the target of a Kill step 11 of 12 turns fight; the twelfth
        // falls through to the goal, in case he stands where fighting leads nowhere.
        if (DemoGame.Shows("Revival") || DemoGame.Shows("Ending"))
            Press(Key.Enter);
        else if (hero.IsAtFair && (Click("Menu/Window/Fair") || Click("Duel/GiveUp")))
            game.Wait(1);
        else if (hero.IsAtFair)
            Press(Key.Escape);
        else if (DemoGame.Shows("Dialogue") || (task == StepTask.Wear && DemoGame.Shows("Bag")))
            Press(Key.Enter);
        else if (task == StepTask.Chat && Click("ChatPanel/Card/Field"))
            Say("Hello");
        else if (task == StepTask.Script && Click("Map/Window/View"))
            game.Wait(1);
        else if (Shown("Hud/Goal") is null || DemoGame.Shows("ChatPanel"))
            Press(Key.Escape);
        else if (task == StepTask.Kill && hero.SceneId == hero.Step.SceneId && hero.DistanceTo(hero.Step.Place) < 9 && dice.Next(12) > 0)
            Fight();
        else if (hero.Fishing == FishingStep.Dip || (game.Seconds >= _nextClickOnGoal && !IsLed(hero)))
            ClickGoal();
    }

    /// <summary>Auto walks too, but only to what it fights and to where the arrow points.</summary>
    private static bool IsLed(Hero hero) => hero.IsWalking && !DemoGame.Self!.IsOnAutoFight();

    private void ClickGoal()
    {
        _nextClickOnGoal = game.Seconds + 3;
        // The click happens while the note is put together, so the trail also tells whether the
        // goal was there to be clicked.
        Note($"goal: {Click("Hud/Goal")} at {game.Hero?.Position}");
    }

    private void Fight()
    {
        Vector2 place = game.Hero!.Position;
        // A boss counts as 20 further away: one at distance 2 weighs 22 and comes after a common
        // monster at 15.
        var foe = game.Server.Actors.OfType<Corelay.Demo.Server.Monster>().Where(foe => !foe.IsDead && game.Hero.Sees(foe))
            .MinBy(foe => foe.DistanceTo(place) + (foe.Row.IsBoss ? 20 : 0));
        // The server may know a foe that the client has no actor for; then, as in about two turns
        // of three anyway, a digit key is pressed.
        if (dice.Next(3) == 0 && foe is not null && ActorMgr.GetActor(foe.Id) is { } actor)
            Click(actor);
        else
            Press(OneOf(s_fightKeys[..5]));
    }

    private void Say(string line)
    {
        // The text goes wherever the focus is, so the caller clicks the field first. The frame
        // lets it be taken in before Enter sends it.
        Queue.Text(line);
        game.Frames(1);
        Press(Key.Enter);
    }

    private void Type()
    {
        if (!DemoGame.Shows("Login"))
            Queue.Text(OneOf(s_texts));
    }

    private void LetGo()
    {
        // No record is kept of what "hold" pressed, so all keys are released, down or not.
        foreach (Key key in s_keys)
            Queue.KeyChange(key, false);
    }

    private void Resize((int Width, int Height) size) => Runtime.SetScreenSize(size.Width, size.Height);

    private void Fall()
    {
        // Nothing happens unless he is exposed and some fighter could really hurt him, so the fall
        // is one that play could have brought about.
        if (game.Hero is { IsExposed: true } hero
            && game.Server.Actors.OfType<Fighter>().FirstOrDefault(foe => Combat.CanHurt(foe, hero) && foe.Attack > 0) is { } killer)
        {
            hero.Hp = 0;
            hero.Fall(killer);
        }
    }

    /// <summary>A point on one of the things that a click would reach now, be it ever so small.</summary>
    private Vector2? SomeControl()
    {
        // Each graphic gets one random point within its rectangle: at a width of 100 it lies from
        // 50 left of the centre to just under 50 right. It counts only if the hit test names that
        // graphic first, which rules out covered ones. LogOut is taken one time in four, as it
        // interrupts the romp.
        Graphic[] all = [.. SceneObject.FindComponents<Graphic>().Where(graphic => graphic.TakesHits)];
        dice.Shuffle(all);
        foreach (Graphic graphic in all)
        {
            Rect rect = graphic.Transform.Rect;
            var aside = new Vector2(rect.Width * (dice.NextSingle() - 0.5f), rect.Height * (dice.NextSingle() - 0.5f));
            Vector2 place = PlaceOf(graphic.Transform, rect.Center + aside);
            Runtime.Events.HitTest(place, _hits);
            if (_hits.Count > 0 && _hits[0].Graphic == graphic && (graphic.Name != "LogOut" || dice.Next(4) == 0))
            {
                Note($"  {graphic.Transform.Parent?.Name}/{graphic.Name}");
                return place;
            }
        }
        return null;
    }

    private void ClickSomeControl(int times)
    {
        // The place is chosen once, so the second click lands on the same point even if the first
        // has put something else there.
        for (Vector2? place = SomeControl(); place is not null && times > 0; times--)
            Click(place.Value);
    }

    private void ClickSomeActor()
    {
        List<CustomActor> actors = [];
        foreach (CustomActor actor in ActorMgr.Actors)
            actors.Add(actor);
        // Only the eight nearest are candidates, since those further off are less likely to be in
        // view.
        if (actors.Count > 0 && DemoGame.Self?.GetPlanePositon() is { } place)
            Click(OneOf([.. actors.OrderBy(actor => Vector2.Distance(actor.GetPlanePositon(), place)).Take(8)]));
    }

    private void Click(CustomActor actor)
    {
        Note($"  {actor.actorType} {actor.configId}");
        // Aims half a unit above the actor's position, not at its feet. The click goes to a point
        // on the screen, so a control lying over it may catch it.
        if (Camera.Main is { } camera)
            Click(OnScreen(camera, actor.gameObject.Transform.Position + new Vector3(0, 0.5f, 0)));
    }

    /// <summary>
    /// True means that the click was made, not that it had an effect.
    /// </summary>
    private bool Click(string path)
    {
        if (Shown(path) is not { Transform: var node })
            return false;
        Click(PlaceOf(node, node.Rect.Center));
        return true;
    }

    private void Click(Vector2 place)
    {
        Queue.MouseMove(place);
        // Down and up fall in different frames, so a click costs two frames.
        Queue.MouseButton(true);
        game.Frames(1);
        Queue.MouseButton(false);
        game.Frames(1);
    }

    /// <summary>Now and then a key comes in the middle of it.</summary>
    private void Drag(Vector2 from)
    {
        Queue.MouseMove(from);
        Queue.MouseButton(true);
        var step = new Vector2(dice.Next(-30, 31), dice.Next(-30, 31));
        for (int frame = 0, frames = dice.Next(1, 20); frame < frames; frame++)
        {
            game.Frames(1);
            // The first move stays at the start: a step of (10, 0) gives offsets 0, 10, 20. The
            // button is released where the last move ended.
            Queue.MouseMove(from + (frame * step));
            if (dice.Next(20) == 0)
                Press(OneOf([Key.Escape, Key.Enter, .. s_fightKeys]));
        }
        Queue.MouseButton(false);
    }
}
