using System.Numerics;
using Engine;

namespace Demo.Tests.LongPlay;

/// <summary>A robot plays while models, effects, icons, sounds and tiles come late, in any order, or not at all.</summary>
[Collection("Runtime")]
public sealed class LateFileTests(ITestOutputHelper output) : IDisposable
{
    private static readonly string[] s_stations = ["2", "4", "5", "6", "7", "8", "9", "10", "11", "12", "13", "14", "F1", "F2", "F3", "F6"];

    private readonly DemoGame _game = new();
    private readonly Random _dice = new(1);
    private readonly List<(string Path, Action Arrive)> _stuck = [];
    private Trouble _trouble;
    private int _late;
    private int _failed;
    private int _unanswered;

    private enum Trouble
    {
        Late,
        SomeFail,

        /// <summary>No answer for as long as the robot plays. Not for tiles: a scene waits for them until the loader gives up.</summary>
        SomeNeverCome,
    }

    private TestContent Content => _game.Client.Content;

    public void Dispose() => _game.Dispose();

    [Fact]
    public void Nothing_waits_for_ever_and_what_comes_late_is_shown_as_if_it_had_been_there()
    {
        var robot = new Robot(_game, _dice);
        Census? before = null;
        int runs = Endurance.Rounds(few: 6, full: 500);
        for (int run = 1; run <= runs; run++)
        {
            string station = _dice.GetItems(s_stations, 1)[0];
            _trouble = (Trouble)(run % 3);
            _game.Occasion = $"Run {run} from station {station}, {_trouble}";

            Delay();
            _game.StartAt(station);
            _game.UntilInWorld();
            robot.Play(_dice.Next(2, 15));
            if (_trouble != Trouble.Late)
                robot.WatchToTheEnd();
            Hurry();

            if (_trouble != Trouble.SomeFail)
                ExpectLooksOfPromptFiles();
            robot.ExpectToPlayOn();
            _game.Tolerates = _ => false;

            // The next run has to load everything again.
            _game.LogOut();
            Util.ClearMemory();
            if (run == runs / 2)
                before = Census.Take(_game);
        }
        var after = Census.Take(_game);
        output.WriteLine($"{_late} late loads, {_failed} failed, {_unanswered} unanswered\nhalf way: {before}\nend:      {after}");
        after.ExpectNoMoreThan(before!);
    }

    private static bool IsTile(string path) => path.StartsWith("Scene_Processed/", StringComparison.Ordinal);

    private static bool IsArt(string path) => IsTile(path) || path.Split('/')[0] is "Props" or "PropsUI" or "icons" or "sound" or "Sound";

    /// <summary>What lasts: each actor's meshes and endless effects, the icons on the screen, the tunes, the tiles around him.</summary>
    private Dictionary<string, string> Looks()
    {
        Dictionary<string, string> looks = [];
        Vector3 place = DemoGame.Self!.gameObject.Transform.Position;
        foreach (CustomActor actor in ActorMgr.Actors)
        {
            if (!actor.IsDead())
                looks[$"Actor {actor.globalId}"] = LookOf(actor);
        }
        // Mount and transformation end with the link.
        if (DemoGame.Self is { mountShowed: false, bChangeModel: false } hero && !hero.IsDead())
            looks["The hero"] = LookOf(hero);
        // So do the rain of an escort and all that he set going at the fair.
        if (!_game.Hero!.IsAtFair)
        {
            looks[$"The loudspeaker at {place.X:0}, {place.Z:0}"] = Listed(SceneObject.FindComponents<AudioSource>()
                .Where(source => source is { Loop: true, Positional: false, IsPlaying: true, Clip.Name: not "Rain" })
                .Select(source => source.Clip!.Name));
        }
        foreach (Image image in SceneObject.Find("Canvas/Screens")!.GetComponentsInChildren<Image>())
            looks[PathOf(image.Transform)] = $"{image.Sprite?.Texture.Name} {image.Sprite?.Name}";
        looks["The ground"] = $"ready: {Managers.Tiles.CheckNodesReady(place.X, place.Z)}";
        return looks;

        static string LookOf(CustomActor actor) => $"{actor.actorType} {actor.configId}: " + Listed(
            actor.gameObject.GetComponentsInChildren<Renderer>()
                .Where(part => part is MeshRenderer or SkinnedRenderer or ParticleSystem { Loop: true, IsAlive: true } && part.Enabled)
                .Select(part => $"{part.Transform.Parent?.Name}/{part.Name}"));

        static string PathOf(Transform node) => node.Parent is { } parent ? $"{PathOf(parent)}/{node.Name}" : node.Name;

        static string Listed(IEnumerable<string> names) => string.Join(' ', names.Order());
    }

    private void Delay()
    {
        Content.Holds = path => IsArt(path) && _dice.Next(3) > 0;
        Content.Fails = path => _trouble == Trouble.SomeFail && IsArt(path) && _dice.Next(6) == 0 && ++_failed > 0;

        // What is missing is logged, but neither host nor script may fail over it.
        _game.Tolerates = entry => _trouble != Trouble.Late
            && entry.Kind != LogKind.Exception && !entry.Text.Contains("traceback", StringComparison.Ordinal);
        _game.Client.Stepped += LetOneArrive;
    }

    private void LetOneArrive()
    {
        if (Content.Held.Count == 0 || _dice.Next(6) > 0)
            return;
        int which = _dice.Next(Content.Held.Count);
        if (_trouble == Trouble.SomeNeverCome && !IsTile(Content.Held[which].Path) && _dice.Next(3) == 0)
        {
            _stuck.Add(Content.Held[which]);
            Content.Held.RemoveAt(which);
            _unanswered++;
            return;
        }
        Content.Release(which);
        _late++;
    }

    private void Hurry()
    {
        _game.Client.Stepped -= LetOneArrive;
        Content.Fails = _ => false;
        Content.Held.AddRange(_stuck);
        _stuck.Clear();
        Content.ReleaseAll();
        _game.Frames(15);

        // A piece of the scene that has failed stays away until the scene is loaded again, and a cut-scene may miss it.
        if (_trouble != Trouble.SomeFail)
            _game.Tolerates = _ => false;
    }

    /// <summary>While the world stands still he enters it again, and now every file is at hand.</summary>
    private void ExpectLooksOfPromptFiles()
    {
        _game.ServerStandsStill = true;
        Dictionary<string, string> late = SettledLooks();
        _game.CutLink();
        _game.Frames(2);
        Dictionary<string, string> prompt = SettledLooks();
        _game.ServerStandsStill = false;
        foreach (string what in late.Keys.Intersect(prompt.Keys))
            _game.Expect(late[what] == prompt[what], $"{what} shows \"{late[what]}\" and not \"{prompt[what]}\"");
    }

    private Dictionary<string, string> SettledLooks()
    {
        _game.UntilInWorld();
        _game.Script("Export2Lua.StopPlot() Export2Lua.SetAutoFight(false, '') Export2Lua.StopPathing()");
        _game.Wait(3);
        return Looks();
    }
}
