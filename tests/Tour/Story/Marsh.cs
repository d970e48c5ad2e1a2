using System.Numerics;
using Corelay.Demo.Server;
using Engine;
using static Corelay.Tour.Checks;
using ServerMonster = Corelay.Demo.Server.Monster;

namespace Corelay.Tour;

/// <summary>The story from the gate to the stones.</summary>
internal static class Marsh
{
    private const int Oil = 3, Coins = 6;
    private const string AutoButton = "BattlePanel/oImgAutoBg";

    [Station("8", "First fight")]
    public static void FirstFight(Trip trip)
    {
        Tourist player = trip.Player;
        trip.ClickGoal();
        player.Until("a toad is near", () => DistanceToToad() < 4);

        // The first one falls to a click, the others to the keys.
        trip.Click(Toad()!);
        player.Until("it is hurt", () =>
            Trip.Nearest<Corelay.ActorKinds.Monster>(toad => toad.battleModule.CurrentHP < toad.battleModule.MaxHP) is not null);
        player.Wait(0.1);
        trip.Keep();
        player.Until("it has fallen", () => trip.Hero(hero => hero.Character.Done) > 0);

        trip.WalkTo(new Vector2(19, 21));
        player.Until("the mud slows him", () => trip.Hero(hero => hero.Has(Buff.Mud)));
        bool hasKeptSkill = false;
        Key[] keys = [Key.Digit4, Key.Digit3, Key.Digit2, Key.Digit1];
        int turn = 0;
        player.Until("six toads have fallen", () =>
        {
            if (DistanceToToad() > 2.5f)
            {
                trip.Steer(Toad() is { } toad ? Trip.PlaceOf(toad) - Trip.Place : Vector2.Zero);
                return trip.Step > 13;
            }
            trip.Steer(Vector2.Zero);
            player.Press(keys[turn++ % keys.Length]);
            if (!hasKeptSkill && Trip.Self.skillModule.IsInSkillCD(203))
            {
                hasKeptSkill = true;
                player.Wait(0.35);
                trip.Keep("firefly");
            }
            return trip.Step > 13;
        }, seconds: 120);
        player.ReleaseKeys();
        // The last toads may fall before he has had a free moment to cast it.
        Expect(hasKeptSkill || Trip.Self.skillModule.GetCastedSkill(203) is { release: true }, "no new skill has opened");
        player.Until("he has picked up coins", () => trip.Hero(hero => hero.Character.Bag.ContainsKey(Coins)));
        player.Until("the HUD shows level 3", () => Tourist.Reads("BattlePanel/oHeadPanel/Level/Text") == "3");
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
        player.Until("it rains on the fight", () => SceneWeatherUtil.curWeatherId == 2 && trip.Hero(hero => hero.Character.Done) > 1);
        trip.Keep();
        trip.UntilStep(16, seconds: 90);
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
        player.Wait(1);
        trip.Keep("the cold lamp");
        trip.Click(Trip.Nearest<CollectionObj>()!);
        trip.UntilStep(19);
        player.Until("general, lantern and totem have come", () =>
            Trip.Nearest<Wujiang>()?.model is not null && Trip.Nearest<AdvanceBF>()?.model is not null
                && Trip.Nearest<Totem>()?.model is not null);
        player.Until("he has wings", () => Trip.Self.wingsId == 1);
        trip.UntilSeen("BattlePanel/oSkillPanel/oSkillMain/oImgSillSpecial");
        player.Wait(1.5);
        trip.Keep();
    }

    [Station("11", "The stones")]
    public static void TheStones(Trip trip)
    {
        Tourist player = trip.Player;
        trip.WalkTo(new Vector2(16, 67));
        player.Until("the ring has thrown him", () =>
        {
            trip.Steer(new Vector2(16, 70) - Trip.Place);
            return Trip.Self.IsJumping();
        });
        player.ReleaseKeys();
        player.Until("he is over the water", () => Trip.Place.Y > 81);
        trip.Keep();
        player.Until("he has landed at the pool", () => trip.Step >= 20);
        player.Until("Mei has leapt after him", () => trip.Hero(hero => hero.Mei.Position.Y) > 95);
    }

    private static CustomActor? Toad() =>
        Trip.Nearest<Corelay.ActorKinds.Monster>(monster => monster.configId == ServerMonster.SmallToad && !monster.IsDead());

    private static float DistanceToToad() =>
        Toad() is { } toad ? Vector3.Distance(toad.GetPositon(), Trip.Self.GetPositon()) : float.MaxValue;
}
