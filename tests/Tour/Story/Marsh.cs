/*
 * Plays four stations from the first toads to the landing at the pool: a fight by click and keys,
 * a ride with an ambush, the shrine and the leap over the water. They run in the order of the
 * story, since each waits for steps that follow from the one before. FightToads is the shared loop
 * for walking and striking, built on Toad and DistanceTo, which look at the client's actors.
 * Kills, buffs and the bag are read from the server through Hero.
 */
using System.Numerics;
using Corelay.Demo.Server;
using Engine;
using static Corelay.Tour.Checks;
using ServerMonster = Corelay.Demo.Server.Monster;

namespace Corelay.Tour;

/// <summary>The story from the gate to the stones.</summary>
internal static class Marsh
{
    /// <summary>
    /// Oil and Coins are keys in the bag; Firefly and Rush are skill numbers.
    /// </summary>
    private const int Oil = 3, Coins = 6, Firefly = 203, Rush = 206;
    private const string AutoButton = "BattlePanel/oImgAutoBg";

    [Station("8", "First fight")]
    public static void FirstFight(Trip trip)
    {
        Tourist player = trip.Player;
        trip.ClickGoal();
        // As long as no toad is there, DistanceTo gives the largest float, so this simply goes on
        // waiting.
        player.Until("a toad is near", () => DistanceTo(Toad()) < 4);

        // The first one falls to a click, the others to the keys.
        trip.Click(Toad()!);
        player.Until("it is hurt", () =>
            Trip.Nearest<Corelay.ActorKinds.Monster>(toad => toad.battleModule.CurrentHP < toad.battleModule.MaxHP) is not null);
        trip.Keep();
        player.Until("it has fallen", () => trip.Hero(hero => hero.Character.Done) > 0);

        // The second level opens Firefly.
        FightToads(trip, "a new skill has opened", () => Trip.Self.skillModule.GetCastedSkill(Firefly) is { release: true }, Key.Digit1);

        // A tap is lost while he is in the middle of a blow, so he holds the key.
        player.Hold(Key.Digit3, true);
        // The skill's cooldown is the proof that the held key has led to a cast.
        player.Until("Firefly is cast", () => Trip.Self.skillModule.IsInSkillCD(Firefly));
        trip.UntilPlayed("firefly");
        player.ReleaseKeys();
        trip.Keep("firefly");

        // Mud catches those who step in, and the fight may have led him there already.
        trip.WalkTo(new Vector2(15, 21));
        trip.WalkTo(new Vector2(19, 21));
        // The server's buff is asked, so a mere slowing on the client's side wouldn't pass.
        player.Until("the mud slows him", () => trip.Hero(hero => hero.Has(Buff.Mud)));
        FightToads(trip, "six toads have fallen", () => trip.Step > 13, Key.Digit4, Key.Digit2, Key.Digit1);
        player.Until("he has picked up coins", () => trip.Hero(hero => hero.Character.Bag.ContainsKey(Coins)));
        player.Until("the HUD shows level 3", () => Tourist.Reads("BattlePanel/oHeadPanel/Level/Text") == "3");

        // By now he rushes the last stretch to a toad that is clicked. From the south he sees them all.
        trip.WalkTo(new Vector2(15, 13));
        player.Until("a toad sits some way off", () => Toad(beyond: 6.5f) is { } toad && Trip.IsClickable(toad));
        // Held in a variable, because Toad would name another one once this one is dead or nearer
        // than 6.5. The last wait of this station has to ask about the very toad that was clicked.
        CustomActor far = Toad(beyond: 6.5f)!;
        trip.Click(far);
        player.Until("he rushes at it", () => Trip.Self.skillModule.IsInSkillCD(Rush));
        player.Until("that one has fallen too", far.IsDead);
    }

    [Station("9", "The oil cart")]
    public static void TheOilCart(Trip trip)
    {
        Tourist player = trip.Player;
        trip.UntilStep(14);
        trip.ClickGoal();
        player.Until("the cart is on its way", () => Trip.Place.Y > 33);
        trip.Keep("cart");
        trip.UntilStep(15);
        player.Click(AutoButton);
        // Rain and fight should be seen together. The step is asked as well, so that a fight that
        // is already over by the time of the poll doesn't leave the wait hanging.
        player.Until("it rains on the fight", () =>
            SceneWeatherUtil.curWeatherId == 2 && (trip.Hero(hero => hero.Character.Done) > 1 || trip.Step > 15));
        trip.Keep();
        trip.UntilStep(16, seconds: 90);
        // Step 16 alone doesn't show that the oil came back, so the server's bag is looked into.
        Expect(trip.Hero(hero => hero.Character.Bag.ContainsKey(Oil)), "the robbers have kept the oil");
        trip.ClickGoal();
        player.Until("the ground is soaked", () => SceneLightingParam.WeatherIntensity is { X: > 0.5f, Y: > 0.5f });
        trip.Keep("wet ground");
        trip.UntilStep(17);
    }

    [Station("10", "The shrine")]
    public static void TheShrine(Trip trip)
    {
        Tourist player = trip.Player;
        trip.ClickGoal();
        trip.UntilNotice("general sleeps");
        trip.UntilStep(18);
        player.UntilCalm();
        trip.Keep("the cold lamp");
        trip.Click(Trip.Nearest<CollectionObj>()!);
        trip.UntilStep(19);
        // Each actor must have its model as well, since an actor without one would be missing from
        // the picture.
        player.Until("general, lantern and totem have come", () =>
            Trip.Nearest<Wujiang>()?.model is not null && Trip.Nearest<AdvanceBF>()?.model is not null
                && Trip.Nearest<Totem>()?.model is not null);
        player.Until("he has wings", () => Trip.Self.wingsId == 1);
        trip.UntilSeen("BattlePanel/oSkillPanel/oSkillMain/oImgSillSpecial");
        // The flashes would cover the newcomers in the picture that follows.
        player.Until("their flashes are over", () => !Trip.Shows("burst"));
        trip.Keep();
    }

    [Station("11", "The stones")]
    public static void TheStones(Trip trip)
    {
        Tourist player = trip.Player;
        trip.WalkTo(new Vector2(16, 67));
        player.Until("the ring has thrown him", () =>
        {
            // Steers on towards a point beyond the ring and asks after each push whether he is in
            // the air. The keys are released after that, so that they don't act on him when he
            // lands.
            trip.Steer(new Vector2(16, 70) - Trip.Place);
            return Trip.Self.IsJumping();
        });
        player.ReleaseKeys();
        player.Until("he is over the water", () => Trip.Place.Y > 81);
        trip.Keep();
        player.Until("he has landed at the pool", () => trip.Step >= 20);
        // The server's position of Mei is asked, as his own landing says nothing about hers.
        player.Until("Mei has leapt after him", () => trip.Hero(hero => hero.Mei.Position.Y) > 95);
    }

    /// <summary>Walks up to the nearest toad and taps the keys in turn, until something is so.</summary>
    private static void FightToads(Trip trip, string what, Func<bool> isSo, params Key[] keys)
    {
        // Starts at zero in each call, so the first blow uses the first key given. With Digit4,
        // Digit2 and Digit1 the blows go 4, 2, 1, 4 and so on.
        int turn = 0;
        trip.Player.Until(what, () =>
        {
            if (isSo())
                return true;
            // Without a toad the distance is the largest float, so he isn't near; the pattern in
            // the next line fails too, and he stands still until one turns up.
            bool isNear = DistanceTo(Toad()) <= 2.5f;
            trip.Steer(!isNear && Toad() is { } toad ? Trip.PlaceOf(toad) - Trip.Place : Vector2.Zero);
            if (isNear)
                trip.Player.Press(keys[turn++ % keys.Length]);
            return false;
        }, seconds: 120);
        // Until may end while he is still walking, so the keys are let go for the caller.
        trip.Player.ReleaseKeys();
    }

    /// <summary>
    /// Dead toads are left out, as their actors may still lie about. With beyond at 6.5, those
    /// nearer than that are passed over as well; 0 lets the living ones at any distance count.
    /// </summary>
    private static CustomActor? Toad(float beyond = 0) => Trip.Nearest<Corelay.ActorKinds.Monster>(monster =>
        monster.configId == ServerMonster.SmallToad && !monster.IsDead() && DistanceTo(monster) >= beyond);

    /// <summary>
    /// The largest float for a missing actor makes tests for nearness fail, so callers need no null
    /// check of their own.
    /// </summary>
    private static float DistanceTo(CustomActor? actor) =>
        actor is null ? float.MaxValue : Vector3.Distance(actor.GetPositon(), Trip.Self.GetPositon());
}
