using System.Numerics;
using Corelay.Demo.Server;
using Corelay.Formats;
using Engine;
using static Corelay.Tour.Checks;

namespace Corelay.Tour;

/// <summary>
/// What a station works with: the player at the window, the world behind it, and the moves that every player makes. It acts by
/// keys and clicks alone, and looks into client and server only to know where to click and what has happened.
/// </summary>
internal sealed class Trip(Tourist player, DemoWorld world)
{
    /// <summary>Chinese, so that an input method has to work.</summary>
    public const string Name = "小河";

    private readonly List<string> _expectedErrors = [];
    private readonly NoticeLog _notices = new(player);
    private Impressions? _impressions;
    private int _logRead;
    private StationAttribute _station = null!;

    public Tourist Player => player;

    public DemoWorld World => world;

    /// <summary>The hero as the client has him.</summary>
    public static LocalPlayer Self => ActorMgr.localPlayer ?? throw new DisappointedException("the client has no hero");

    public static Vector2 Place => PlaceOf(Self);

    /// <summary>The server's step of story/steps.csv.</summary>
    public int Step => Hero(hero => hero.Step.Id);

    /// <summary>The HUD stands, and no fade lies over it.</summary>
    public static bool IsPlaying => Tourist.Sees("Hud") && !Tourist.Sees("Fade");

    /// <summary>How often the stand-in for the phone's platform was asked this.</summary>
    public static int PlatformCalls(string method) => ((DeviceStandIn)Runtime.Current.Bridge).Calls.Count(call => call.Method == method);

    public static Vector2 PlaceOf(CustomActor actor) => new(actor.GetPositon().X, actor.GetPositon().Z);

    /// <summary>Asks the server about the hero.</summary>
    public T Hero<T>(Func<Hero, T> ask) =>
        ask(world.Server.Players.Find(Name) ?? throw new DisappointedException("the server has no hero"));

    /// <summary>The copies of an effect of effect/effect.csv that play in the world.</summary>
    public static IEnumerable<Transform> Effects(string name)
    {
        Transform all = SceneObject.Find("Effects Parent")!.Transform;
        return Enumerable.Range(0, all.ChildCount).Select(all.GetChild)
            .Where(one => one.SceneObject.IsActive && one.Name.StartsWith(name, StringComparison.Ordinal));
    }

    public static bool Shows(string effect) => Effects(effect).Any();

    public void Play(StationAttribute station, Action<Trip> play, bool goesOn)
    {
        _station = station;
        _impressions ??= new Impressions(this);
        (_impressions.IsOn, _impressions.LongestWay) = (station.Part == "", 0);
        try
        {
            if (!goesOn && station.Name != "1")
                StartAt(station.Part == "X" ? "F1" : station.Name);
            else if (station.Part == "F" && !Hero(hero => hero.IsAtFair))
                UseMenu("Fair", () => Hero(hero => hero.IsAtFair && !hero.IsLoading) && IsPlaying);
            play(this);
        }
        catch (DisappointedException e)
        {
            throw new DisappointedException(e.Message + TakeErrors());
        }
        finally
        {
            player.ReleaseKeys();
        }
        if (_impressions.LongestWay > 5)
            Console.WriteLine($"     the longest way took {_impressions.LongestWay:0} s");
        string errors = TakeErrors();
        Expect(errors.Length == 0, "something went wrong on the way" + errors);
    }

    /// <summary>Errors with this text don't fail the station.</summary>
    public void ExpectError(string text) => _expectedErrors.Add(text);

    /// <summary>Keeps a picture under the station's name, and prints what such a frame costs.</summary>
    public Picture Keep(string moment = "")
    {
        string name = $"{_station.Name.PadLeft(2, '0')} {(moment.Length > 0 ? moment : _station.Title)}";
        Picture picture = player.Look(name);
        FirstStart.ExpectPicture(picture, name);
        (FrameCounters counters, double milliseconds) = player.MeasureFrame();
        Console.WriteLine($"     {name + ":",-34}{counters.Triangles,7} triangles {counters.Calls,4} calls {milliseconds,6:0.0} ms");
        return picture;
    }

    public void UntilStep(int step, double seconds = Tourist.Patience)
    {
        player.Until($"step {step} begins", () => Step >= step, seconds);
        string goal = DataManager.GetCSVLoader("configs/story/steps.csv", false)!.Read<GoalRow>().First(row => row.Id == step).Goal;
        player.Until($"the goal reads \"{goal}\"", () =>
            Step > step || Tourist.Reads("Hud/Goal/Text").StartsWith(goal, StringComparison.Ordinal));
    }

    public void UntilSeen(string node) => player.Until($"{node} is there", () => Tourist.Sees(node));

    /// <summary>One that has come and gone meanwhile counts too, once.</summary>
    public void UntilNotice(string text) => player.Until($"a notice says \"{text}\"", () => _notices.Take(text));

    /// <summary>Until a screen shows the figure that it has ordered.</summary>
    public void UntilPortrait(string screen)
    {
        player.Until($"{screen} shows a figure", () =>
            Tourist.Find(screen)!.GetComponentsInChildren<RawImage>().Any(image => image.Texture is RenderTexture));
        player.UntilCalm();
    }

    /// <summary>Until an effect has begun, and then until it is over.</summary>
    public void UntilPlayed(string effect)
    {
        player.Until($"the effect {effect} plays", () => Shows(effect));
        player.Until($"the effect {effect} is over", () => !Shows(effect));
    }

    /// <summary>Until the cut-scene that runs has fired so many events of a type.</summary>
    public void UntilFired(PlotEventType type, int count = 1) => player.Until($"the cut-scene has fired {type} {count} times", () =>
        Managers.Plot.Script?.GetEvents().Count(one => one.Type == type && one.IsFired()) >= count);

    public void ClickGoal()
    {
        player.Until("the HUD is there", () => IsPlaying);
        player.Click("Hud/Goal");
    }

    /// <summary>The nearest actor of the client that is shown and of which this holds, or null.</summary>
    public static T? Nearest<T>(Func<T, bool>? isWanted = null) where T : CustomActor
    {
        List<T> found = [];
        foreach (CustomActor actor in ActorMgr.Actors)
        {
            if (actor is T wanted && actor != Self && actor.gameObject.IsActive && isWanted?.Invoke(wanted) != false)
                found.Add(wanted);
        }
        return found.MinBy(actor => Vector3.DistanceSquared(actor.GetPositon(), Self.GetPositon()));
    }

    public static bool IsClickable(CustomActor actor) => FreeSpotOn(actor) is not null;

    /// <summary>Clicks a part of the actor that nothing hides; again if it has slipped from under the pointer meanwhile.</summary>
    public void Click(CustomActor actor) => player.Until($"{actor.gameObject.Name} is clicked", () =>
    {
        if (FreeSpotOn(actor) is not { } place)
            return false;
        player.PressMouse(place);
        bool isStillThere = IsAt(actor, place);
        player.ReleaseMouse();
        player.Linger(0.5);
        return isStillThere;
    });

    /// <summary>Walks up to an NPC of scene/sceneNpc.csv, clicks him and hears him out. A keeper then opens his booth.</summary>
    public void TalkTo(uint npcId)
    {
        player.Until($"NPC {npcId} is there", () => ActorMgr.GetNpc(npcId)?.model is not null);
        NPC npc = ActorMgr.GetNpc(npcId)!;
        WalkTo(new Vector2(npc.GetPositon().X, npc.GetPositon().Z - 1), within: 3);
        Click(npc);
        HearOut();
    }

    public void HearOut()
    {
        UntilSeen("Dialogue");
        player.Until("he has heard all", () =>
        {
            player.Linger(1.5);
            player.Press(Key.Enter);
            return !Tourist.Sees("Dialogue");
        });
    }

    /// <summary>With W, A, S and D, along the way that the server would take.</summary>
    public void WalkTo(Vector2 goal, float within = 0.6f)
    {
        var corners = new Queue<Vector2>(Hero(hero => world.Data.Grounds[hero.SceneId].Way(hero.Position, goal)));
        player.Until($"he has walked to {goal}", () =>
        {
            if (corners.TryPeek(out Vector2 corner) && Vector2.Distance(Place, corner) < 0.4f)
                corners.Dequeue();
            bool isThere = Vector2.Distance(Place, goal) <= within;
            Steer(isThere ? Vector2.Zero : (corners.TryPeek(out corner) ? corner : goal) - Place);
            return isThere;
        });
        player.Until("he stands", () => !Hero(hero => hero.IsWalking));
    }

    /// <summary>Holds the keys that lead this way on the ground; none for zero.</summary>
    public void Steer(Vector2 way)
    {
        const float Sideways = 0.38f;
        Vector3 view = Camera.Main!.Transform.Forward;
        Vector2 ahead = Vector2.Normalize(new Vector2(view.X, view.Z)), direction = way == Vector2.Zero ? way : Vector2.Normalize(way);
        (float forward, float right) = (Vector2.Dot(direction, ahead), Vector2.Dot(direction, new Vector2(ahead.Y, -ahead.X)));
        player.Hold(Key.W, forward > Sideways);
        player.Hold(Key.S, forward < -Sideways);
        player.Hold(Key.D, right > Sideways);
        player.Hold(Key.A, right < -Sideways);
    }

    public void UseMenu(string entry, Func<bool> isDone)
    {
        player.Until("the HUD is there", () => IsPlaying);
        player.Click("Hud/Menu");
        player.Click($"Menu/Window/{entry}");
        player.Until($"the menu's {entry} is done", isDone);
    }

    /// <summary>The server puts the hero at a station; from the login screen he enters there.</summary>
    public void StartAt(string station)
    {
        uint before = ActorMgr.localPlayerId;
        world.Server.Players.StartAt(Name, station);
        if (Tourist.Sees("Login"))
        {
            player.Hurry();
            TypeName();
            player.Press(Key.Enter);
        }
        UntilEnteredAnew(before);
    }

    /// <summary>Each entry, also a reconnect, gives the hero a new actor id.</summary>
    public void UntilEnteredAnew(uint idBefore) => player.Until("he is in the world", () =>
        ActorMgr.localPlayer is { model: not null } self && self.globalId != idBefore && (IsPlaying || Managers.Plot.IsPlaying()));

    public void TypeName()
    {
        UntilSeen("Login");
        if (Tourist.Reads("Login/Card/Name/Text").Length == 0)
            player.TypeChinese("xiaohe", Name);
    }

    private static Vector2? FreeSpotOn(CustomActor actor)
    {
        if (actor.gameObject.GetComponent<BoxCollider>() is not { } box)
            return null;
        foreach (Vector3 part in (Vector3[])[Vector3.Zero, new(0, 0.4f, 0), new(0.4f, 0, 0), new(-0.4f, 0, 0), new(0, -0.4f, 0)])
        {
            Vector2 place = Camera.Main!.WorldToScreen(actor.TF.TransformPoint(box.Center + (box.Size * part))).AsVector2();
            if (IsAt(actor, place))
                return place;
        }
        return null;
    }

    /// <summary>Whether a click there would reach the actor.</summary>
    private static bool IsAt(CustomActor actor, Vector2 place)
    {
        Camera camera = Camera.Main!;
        return new Rect(0, 0, Runtime.Current.ScreenWidth, Runtime.Current.ScreenHeight).Contains(place)
            && !LogicManager.IsScreenPositionOverUI(place)
            && Rays.Cast(camera.ScreenToRay(place), out RayHit hit, camera.Far, camera.LayerMask) && hit.Object == actor.gameObject;
    }

    /// <summary>What the client's log, the server and the player have complained of since the last call, each on a line.</summary>
    private string TakeErrors()
    {
        IEnumerable<string> errors = player.Log.Skip(_logRead).Where(entry => entry.Kind >= LogKind.Error).Select(entry => entry.Text)
            .Concat(world.TakeErrors()).Concat(_impressions!.TakeComplaints())
            .Where(text => !_expectedErrors.Exists(expected => text.Contains(expected, StringComparison.Ordinal)));
        string lines = string.Concat(errors.Select(text => $"\n     {text.Split('\n')[0]}").Distinct());
        _logRead = player.Log.Count;
        _expectedErrors.Clear();
        return lines;
    }

    private sealed class GoalRow
    {
        public int Id = -1;
        public string Goal = "";
    }
}
