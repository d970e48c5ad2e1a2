/*
 * Dresses the hero, photographs him and buys him a robe, and checks that each change arrives where
 * it should: on the figure in the wardrobe's room, on the hero outside, on the panels and in the
 * server's world. Trip.Self is the client's hero, while trip.Hero asks the server's, so a station
 * can compare both sides. Rows are picked through ClickRow, which scrolls the list one way only;
 * pieces must therefore be named from the top of the list downwards.
 */
using System.Numerics;
using Corelay.Demo.Server;
using Engine;
using static Corelay.Tour.Checks;

namespace Corelay.Tour;

/// <summary>The booths that change how the hero looks.</summary>
internal static class Looks
{
    /// <summary>
    /// The same robe has two numbers: 8 is its key in the bag, 6 the body that the hero shows when
    /// he wears it.
    /// </summary>
    private const int RedRobe = 8, RedRobesBody = 6;

    [Station("F3", "Wardrobe")]
    public static void Wardrobe(Trip trip)
    {
        Tourist player = trip.Player;
        trip.TalkTo(Booths.Wardrobe);
        player.Until("his figure waves", IsWaving);
        Transform camera = Tourist.Find("UISceneRoot/WardrobeCamera")!.Transform, stand = Tourist.Find("UISceneRoot/Stand")!.Transform;
        // The target is noted once as a value, while the camera's transform is read afresh in each
        // check. If the camera stood there from the start, the next check would fail, for there
        // would be no glide to see.
        Vector3 near = Tourist.Find("UISceneRoot/NearView")!.Transform.Position;
        Expect(camera.Position != near, "the camera doesn't glide");
        player.Until("the camera has come near", () => Vector3.Distance(camera.Position, near) < 0.001f);

        foreach (string piece in (string[])["Blue Robe", "Golden Sword", "Back Lantern"])
        {
            // Dressing puts a new actor object on the stand. The wait below wants one that exists
            // and differs from this, so the moment between the two, with no figure, doesn't pass.
            SceneObject? before = Figure();
            Wear(trip, piece);
            player.Until($"the figure wears the {piece}", () => Figure() is { } figure && figure != before);
        }
        // The wave must be over before the poke, or the old one would pass for the answer to it.
        player.Until("the figure stands still", () => !IsWaving());
        // A point one unit above the stand, turned from world to screen, so that the click meets
        // the figure wherever the camera has come to rest.
        Vector3 chest = camera.GetComponent<Camera>()!.WorldToScreen(stand.Position + Vector3.UnitY);
        player.Click(new Vector2(chest.X, chest.Y));
        player.Until("the poke makes it wave", IsWaving);
        player.UntilSteady("the room's camera", () => camera.Position);
        trip.Keep();

        player.Drag(player.ScreenSize * new Vector2(0.15f, 0.5f), new Vector2(130, 0));
        // The forward vector has length 1, so a Z below 0.5 means that the stand faces more than
        // 60 degrees away from the Z axis.
        Expect(stand.Forward.Z < 0.5f, "a drag doesn't turn the figure");
        Expect(Vector3.Distance(camera.Position, near) > 0.1f, "a drag doesn't swing the camera");
        trip.Keep("turned");

        Transform view = LogicManager.cameraRoot!.FindChild("CameraMiddle")!.Transform;
        // Kept until the room is gone, then compared exactly: the wheel turned inside the room
        // must not move the world's camera at all.
        Vector3 distance = view.LocalPosition;
        player.TurnWheel(player.ScreenSize * new Vector2(0.15f, 0.5f), 2);
        player.Click(Booths.Gold);
        trip.UntilReads(Booths.Note, "in the open");
        player.Until("the room is gone", () => Tourist.Find("UISceneRoot") is null);
        Expect(view.LocalPosition == distance, "the wheel has zoomed the world behind the room");
        // Put on after the room has closed, so they show on the hero himself. The beginning of a
        // row's name is enough to find it, as with "Rank of".
        string[] ornaments = ["Sword Glow", "Hidden Weapon", "Flying Treasure", "Shining Footprints", "Rank of", "Lantern Family"];
        foreach (string piece in ornaments)
            Wear(trip, piece);
        trip.WalkTo(trip.World.Data.Places["Ring"].Place + Vector2.UnitX);
        trip.Keep("outside");
        Expect(Tourist.Find("Canvas/BackLayer")!.GetComponentsInChildren<Text>().Any(text => text.Value == "Lantern Bearer"),
            "his title is gone");
        // These are the robe, sword and lantern that the figure put on in the first loop.
        Expect(Trip.Self is { body: 2, weapon: 2, back: 1 }, "the hero doesn't wear what his figure wore");
        player.Press(Key.Escape);

        // Looked up anew at each call, because dressing replaces the object.
        static SceneObject? Figure() => Tourist.Find("UISceneRoot/Stand/ui scene model/actor");

        static bool IsWaving() => Figure()?.GetComponent<Animation>()!.IsPlaying("Wave") == true;
    }

    [Station("F4", "Photo")]
    public static void Photo(Trip trip)
    {
        const string Head = "BattlePanel/oHeadPanel";
        Tourist player = trip.Player;
        // He mounts first, so that the studio has something to end; otherwise the dismount check
        // would prove nothing.
        player.Click("BattlePanel/oJoyPanel/oImgHorseBg");
        player.Until("he sits on the buffalo", () => Trip.Self.mountShowed);
        trip.TalkTo(Booths.Photo);
        trip.UntilSeen("Studio");
        Expect(!Trip.Self.mountShowed, "he hasn't dismounted for the picture");
        player.UntilCalm();
        trip.Keep("controls");
        uint layers = LogicManager.UiCamera!.LayerMask;
        player.Click($"{Head}/oBtnRecm");
        Expect(LogicManager.UiCamera.LayerMask != layers, "the eye doesn't hide the HUD");

        Vector3 view = Camera.Main!.Transform.Forward;
        player.PressMouse(player.PlaceOf($"{Head}/oScreenRecordJoyBorder"));
        player.MoveMouse(new Vector2(30, 0));
        player.MoveMouse(new Vector2(30, 0));
        // A dot product of 0.95 is an angle of about 18 degrees. The button stays down during the
        // wait and is let go only when the view has turned that far.
        player.Until("the stick has turned the view", () => Vector3.Dot(view, Camera.Main.Transform.Forward) < 0.95f);
        player.ReleaseMouse();
        trip.Keep();

        player.Click("Studio/Card/Gold");
        trip.UntilSeen("Studio/Print");
        // The print's width serves for both sides below, so the sheet's photo must be square: a
        // print 300 wide asks for 300 by 300.
        int size = Shown("Studio/Print/Picture")!.Width;
        trip.Keep("print");
        player.Click("Studio/Card/Gold");
        player.Until("his sheet shows the photo", () =>
            Shown("Bag/Window/Sheet/Photo") is { } photo && (photo.Width, photo.Height) == (size, size));
        Expect(trip.Hero(hero => hero.PhotoVersion) != 0, "the world hasn't heard of his photo");
        trip.UntilPortrait("Bag");
        trip.Keep("sheet");
        player.Press(Key.Escape);

        const string Portrait = "BattlePanel/oTargetHeadPane/oldGrp/oImgHead";
        trip.Click(Trip.Nearest<Player>(person => person.actorName == Mei.HerName)!);
        // The size alone tells her photo from another picture in the frame.
        player.Until("the target frame shows Mei's photo", () => Tourist.Sees(Portrait) && Shown(Portrait) is { Width: 256, Height: 256 });
        trip.Keep("Mei");
        player.Click("BattlePanel/oTargetHeadPane/oldGrp/oBtnClose");

        // Gives null if the node, its image or the sprite is missing, so a wait goes on instead of
        // throwing.
        static Texture? Shown(string node) => Tourist.Find(node)?.GetComponent<Image>()?.Sprite?.Texture;
    }

    [Station("F5", "Shop")]
    public static void Shop(Trip trip)
    {
        trip.TalkTo(Booths.Shop);
        // Another piece is chosen first, to show that the button follows the choice and that the
        // robe chosen last is the one bought.
        trip.ClickRow("Golden Sword");
        trip.UntilReads($"{Booths.Gold}/Text", "Golden Sword");
        trip.ClickRow("Red Robe");
        trip.UntilReads($"{Booths.Gold}/Text", "Red Robe");
        trip.Player.Click(Booths.Gold);
        trip.UntilReads(Booths.Note, "is yours. Nothing is charged");
        trip.Player.Until("the robe is on", () => Trip.Self.body == RedRobesBody);
        // The pattern matches a list of exactly one, so a missing, doubled or earlier payment
        // fails. The arguments are joined before the search, so it doesn't matter which one holds
        // the name.
        Expect(Booths.DeviceCalls.Where(call => call.Method == "pay").ToArray() is [var payment]
            && string.Concat(payment.Arguments).Contains("Red Robe", StringComparison.Ordinal), "the platform wasn't asked once to pay");
        Expect(trip.Hero(hero => hero.Character.Bag.ContainsKey(RedRobe)), "the robe isn't in his bag");
        trip.Player.UntilCalm();
        trip.Keep();
        trip.Player.Click(Booths.Gold);
    }

    /// <summary>
    /// Returns only when the row itself says "worn". A caller that needs the figure or hero to have
    /// changed must wait for that separately.
    /// </summary>
    private static void Wear(Trip trip, string piece)
    {
        trip.ClickRow(piece);
        trip.UntilRowSays(piece, "worn");
    }
}
