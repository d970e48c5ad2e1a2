/*
 * Plays the story from step 2 to step 13 as five stations, through the keys and clicks of a
 * Tourist at the real client. A typical stretch acts, waits with UntilStep until the server has
 * reached a step and the HUD shows its goal, then checks client or server state. The stations
 * share no fields: what one hands to the next is the hero's state in the game, so they build on
 * each other in order of their numbers. A station that doesn't go on from the one before has the
 * server put the hero at its start.
 */
using System.Numerics;
using Corelay.Demo.Server;
using Corelay.Formats;
using Engine;
using static Corelay.Tour.Checks;

namespace Corelay.Tour;

/// <summary>The story up to the gate.</summary>
internal static class Village
{
    private const uint Elder = 1, Fisher = 2;
    /// <summary>
    /// Keys of the bag that the server keeps for the hero, not of anything on the screen.
    /// </summary>
    private const int Peach = 2, Carp = 4;

    [Station("3", "First steps")]
    public static void FirstSteps(Trip trip)
    {
        Tourist player = trip.Player;
        trip.UntilStep(2);
        trip.UntilSeen("KeysCard");
        trip.WalkTo(new Vector2(45, 13));
        trip.Keep("keys");

        // The height before the jump is the measure. Being in the air is awaited first, because a
        // hero who hasn't left the ground yet would pass for one who has landed.
        float ground = Trip.Self.GetPositon().Y;
        player.Press(Key.J);
        player.Until("he is in the air", () => Trip.Self.GetPositon().Y > ground + 0.5f);
        player.Until("he has landed", () => !Trip.Self.IsJumping());
        TurnAndZoom(player);

        Vector2 before = Trip.Place;
        // The button stays down while the stick is pushed 60 pixels up, and is let go only after
        // he has moved 2 units. Place holds the world's X and Z, so its Y is the way north and not
        // the height.
        player.PressMouse(player.PlaceOf("BattlePanel/oJoyPanel"));
        player.MoveMouse(new Vector2(0, 60));
        player.Until("the stick has walked him north", () => Trip.Place.Y > before.Y + 2);
        player.ReleaseMouse();

        trip.WalkTo(new Vector2(45, 32.5f));
        trip.UntilSeen("Focus");
        player.UntilCalm();
        trip.Keep();
        trip.ClickGoal();
        trip.UntilStep(3);
    }

    [Station("4", "The elder")]
    public static void TheElder(Trip trip)
    {
        Tourist player = trip.Player;
        // The actor can exist before its model does, and the click needs a body to hit.
        player.Until("the elder is there", () => ActorMgr.GetNpc(Elder)?.model is not null && Trip.IsPlaying);
        player.UntilCalm();
        trip.Keep("the square");
        trip.Click(ActorMgr.GetNpc(Elder)!);
        trip.UntilSeen("Dialogue");
        trip.UntilPortrait("Dialogue");
        trip.Keep();
        trip.HearOut();
        trip.UntilStep(4);

        // Read before the sword is worn, as the later comparison needs the old value.
        int attack = trip.Hero(hero => hero.Attack);
        player.Click("Hud/Bag");
        trip.UntilSeen("Bag/Window/Wear");
        trip.UntilPortrait("Bag");
        player.Until("the screen is bright again", () => !Tourist.Sees("Focus"));
        trip.Keep("bag");
        player.Click("Bag/Window/Wear");
        trip.UntilStep(5);
        // The step is the server's, the weapon in his hand the client's, so each is awaited by
        // itself.
        player.Until("the sword is in his hand", () => Trip.Self.weapon == 1);
        Expect(trip.Hero(hero => hero.Attack) > attack, "the sword doesn't make him stronger");
        // The number is drawn as one image per digit, so the joined sprite names stand for its
        // value. Five looks in a row must equal the one before; a single changed digit starts the
        // count again.
        player.UntilSteady("the power number", () =>
            string.Concat(Tourist.Find("Bag/Window/Sheet/Power")!.GetComponentsInChildren<Image>().Select(digit => digit.Sprite?.Name)));
        trip.Keep("sword");
        player.Press(Key.Enter);
        player.Until("Enter has closed the bag", () => Tourist.Reads("Hud/Goal/Text").Length > 0);
        Expect(Trip.Self.weapon == 1, "Enter has taken the sword off again");
    }

    [Station("5", "Neighbours")]
    public static void Neighbours(Trip trip)
    {
        Tourist player = trip.Player;
        trip.ClickGoal();
        trip.UntilSeen("ChatPanel");

        // While he types, the keys don't walk him.
        player.Until("he stands", () => !trip.Hero(hero => hero.IsWalking));
        // Taken only once the server says he stands, or the rest of a walk would count as walked
        // by typing.
        Vector2 place = Trip.Place;
        player.Hold(Key.W, true);
        player.Type("Hello Mei <3");
        player.UntilSteady("the hero", () => Trip.Place);
        // W goes up before Enter, so that it can't walk him once the message is sent.
        player.Hold(Key.W, false);
        Expect(Trip.Place == place, "typing has walked him");
        player.Press(Key.Enter);
        trip.UntilStep(6);
        player.Until("Mei has answered", () => Meeting.ChatLine("ChatPanel", Meeting.VoiceOf(Mei.HerName)) is not null);

        Meeting.ClickLink(player, "url=item", "item:");
        player.Until("the chat describes the sword", () => Tourist.Find("ChatPanel")!.GetComponentsInChildren<LuaRichText>()
            .Any(line => line.text.Contains("Sharper", StringComparison.Ordinal)));
        trip.Click(Trip.Nearest<Player>(person => person.actorName == Mei.HerName)!);
        player.Until("the target frame shows Mei", () => Tourist.Reads("BattlePanel/oTargetHeadPane/oldGrp/oTextName") == Mei.HerName);
        trip.Keep();

        Meeting.Listen(player, Mei.HerName);
        Meeting.Speak(player);
        trip.Keep("voice");
        player.Press(Key.Escape);
        trip.WalkTo(place + new Vector2(-3, 0));
    }

    [Station("6", "Peaches and carp")]
    public static void PeachesAndCarp(Trip trip)
    {
        Tourist player = trip.Player;
        Expect(ActorMgr.GetNpc(Fisher) is null, "the fisher is there before his time");
        // Counts the peaches he has already: with picked at 1, the wait below ends when the bag
        // holds 2. This needs a bag without peaches at the start.
        for (int picked = 0; picked < 3; picked++)
        {
            if (picked == 0)
                trip.ClickGoal();
            else
                trip.Click(Trip.Nearest<CollectionObj>()!);
            player.Until("he gathers", () => trip.Hero(hero => hero.State) == PlayerState.eCollect);
            if (picked == 1)
            {
                player.Until("he has knelt down", () => Trip.Self.model!.GetComponent<Animation>()!.IsPlaying("CollectLoop"));
                trip.Keep("peaches");
            }
            player.Until("he has a peach", () => trip.Hero(hero => hero.Character.Bag.GetValueOrDefault(Peach)) > picked);
            // Waits for the effect's end too, so the next round can't take this one's effect for
            // its own.
            trip.UntilPlayed("reward");
        }
        trip.UntilStep(7);
        trip.ClickGoal();
        trip.UntilStep(8);
        trip.ClickGoal();
        trip.HearOut();
        trip.UntilStep(9);

        trip.ClickGoal();
        trip.UntilNotice("The float dips");
        trip.Keep();
        trip.Click(Trip.Nearest<FishObj>()!);
        trip.UntilStep(10);
        Expect(trip.Hero(hero => hero.Character.Bag.ContainsKey(Carp)), "he has no carp");
        player.Until("the duck follows", () => Trip.Nearest<Pet>()?.model is not null);
        // The server must have him idle again before the next station mounts him.
        player.Until("the rod is put away", () => trip.Hero(hero => hero.State) == PlayerState.None);
    }

    [Station("7", "The ride")]
    public static void TheRide(Trip trip)
    {
        Tourist player = trip.Player;
        player.Click("BattlePanel/oJoyPanel/oImgHorseBg");
        trip.UntilStep(11);
        player.Until("he sits on the buffalo", () => Trip.Self.mountShowed);

        player.Click("Hud/Map");
        Vector2 before = Trip.Place;
        player.UntilCalm();
        // The offset is in units of the canvas's reference width, scaled to pixels: in a window
        // twice that wide, (-30, 50) becomes (-60, 100), left and up from the middle of the map.
        player.Click(player.PlaceOf("Map/Window/View") + (new Vector2(-30, 50) * player.ScreenSize.X / Canvas.ReferenceWidth));
        trip.UntilStep(12);
        player.Until("he rides there", () => Vector2.Distance(Trip.Place, before) > 6);
        trip.Keep("map");

        player.Click("Map/Window/Follow");
        player.Until("the gate is near", () => Trip.Place is { X: > 76, Y: > 42 });
        trip.Keep();
        trip.UntilStep(13);
        // The new step alone doesn't show that the client has changed scenes, so its scene and a
        // HUD without a fade are awaited as well.
        player.Until("the marsh is there", () => LogicManager.sceneId == 2 && Trip.IsPlaying);
        Expect(Trip.Self.mountShowed && Trip.Self.FollowPlayerName is null, "he has lost his mount, or still follows Mei");
    }

    /// <summary>
    /// Turns the view and zooms in, then undoes both with equal and opposite moves, so the station
    /// goes on with about the view it had.
    /// </summary>
    private static void TurnAndZoom(Tourist player)
    {
        Vector2 middle = player.ScreenSize * new Vector2(0.6f, 0.6f);
        Vector3 view = Camera.Main!.Transform.Forward;
        player.Drag(middle, new Vector2(200, 0));
        // Between unit vectors, a dot product below 0.99 means a turn of more than about 8
        // degrees.
        Expect(Vector3.Dot(view, Camera.Main.Transform.Forward) < 0.99f, "a drag doesn't turn the view");
        player.Drag(middle + new Vector2(200, 0), new Vector2(-200, 0));

        float far = Distance();
        player.TurnWheel(middle, 2);
        player.Until("the wheel has zoomed", () => Distance() < far - 0.2f);
        // The camera must rest before the wheel turns back, or the two zooms would run into each
        // other.
        player.UntilCalm();
        player.TurnWheel(middle, -2);
        player.UntilCalm();

        static float Distance() => Vector3.Distance(Camera.Main!.Transform.Position, Trip.Self.GetPositon());
    }
}
