/*
 * Plays a won and a forfeited duel in the ring, then practice on the straw man, through the same
 * clicks and keys that a player has. Both stations open a booth by its keeper, wait with Until for
 * what takes time, and use Expect for what must hold at that very moment. Their blows go through
 * Strike, which repeats one until its aim is reached. The steps build on each other: each finds
 * the panels, health and place that the one before has left.
 */
using System.Numerics;
using Corelay.Demo.Server;
using Corelay.Formats;
using Engine;
using static Corelay.Tour.Checks;

namespace Corelay.Tour;

/// <summary>The two booths at which one strikes.</summary>
internal static class Fighting
{
    /// <summary>
    /// Both texts have the form 100/100, health left before the slash, so any other text than that
    /// counts as a blow received.
    /// </summary>
    private const string OwnBar = "Duel/Bars/oGrpSrc/oGrpSrcHp/oTxtSrcHp", RobotsBar = "Duel/Bars/oGrpDst/oGrpDstHp/oTxtDstHp";
    private const string ExtraSkills = "BattlePanel/oSkillPanel/oSkillMain/oAdvanceSkillNode";
    private const string CardNote = "BoothCard/Card/Note";

    [Station("F1", "Ring")]
    public static void Ring(Trip trip)
    {
        // Distance from the centre to the wall along X. With the centre at 20 he counts as being
        // at the wall beyond 23.5, and once he has come to rest he must still be short of 24.
        const float HalfWidth = 4;
        Tourist player = trip.Player;
        Vector2 centre = trip.World.Data.Places["Ring"].Place;
        trip.UntilReads("Hud/Goal/Text", "Ring");
        player.UntilCalm();
        trip.Keep("the fairground");
        trip.ClickGoal();
        trip.HearOut();
        trip.UntilSeen("Duel");
        Expect(Trip.Nearest<CustomActor>(actor => actor.actorType == ActorType.eActorOffLinePlayer)?.model is not null, "nobody watches");

        // No key has been pressed since the duel began, so the robot's loss can't come from
        // Strike.
        player.Until("the lock makes him strike by himself", () => Tourist.Reads(RobotsBar) != "100/100");
        trip.Steer(Vector2.UnitX);
        player.Until("he is at the wall", () => Trip.Place.X > centre.X + HalfWidth - 0.5f);
        player.UntilSteady("the hero", () => Trip.Place.X);
        Expect(Trip.Place.X < centre.X + HalfWidth, "the wall doesn't hold him");
        trip.WalkTo(centre);
        player.Until("his bar shows the robot's blows", () => Tourist.Reads(OwnBar) != "100/100");
        // Only the part before the slash is parsed: 59/100 gives 59, the highest whole number that
        // ends the blows.
        Strike(player, "its bar is half empty", () => int.Parse(Tourist.Reads(RobotsBar).Split('/')[0], provider: null) < 60);
        Expect(!Tourist.Sees("BattlePanel/oTargetHeadPane"), "the target frame lies under the bars");
        trip.Keep();
        Strike(player, "the duel is over", () => !Tourist.Sees("Duel"));
        trip.UntilNotice("You have won");
        trip.UntilReads("Hud/Goal/Text", "Training");

        // The first duel was won; a second one is given up at once, so that the losing end is seen
        // too.
        trip.TalkTo(Booths.Ring);
        player.Click("Duel/GiveUp");
        trip.UntilNotice("The wooden fighter wins");
    }

    [Station("F2", "Straw man")]
    public static void StrawMan(Trip trip)
    {
        Tourist player = trip.Player;
        Expect(!Tourist.Sees($"{ExtraSkills}/oImgBFSkill"), "the extra skills show before their time");
        trip.TalkTo(Booths.StrawMan);
        CustomActor straw = Trip.Nearest<Corelay.ActorKinds.Monster>()!;
        // Ground places are X and Z of the world, so Z becomes the second part of the vector. He
        // stops two units to the side of the straw man, not on top of him.
        trip.WalkTo(new Vector2(straw.GetPositon().X - 2, straw.GetPositon().Z + 0.5f));
        Strike(player, "he has hit the straw man", () => straw.battleModule.CurrentHP < straw.battleModule.MaxHP);
        // The letters complete the name of the button's node: BF gives oImgBFSkill below
        // ExtraSkills.
        foreach ((string button, string name) in ((string, string)[])[("BF", "wave"), ("AQ", "needles"), ("JN", "stamp")])
        {
            player.Until("he is free", () => !Trip.Self.battleModule.IsAttacking());
            // A late blow of the previous skill would change the health after it is noted below,
            // and be taken for a hit of this one.
            player.Until("its last blow has landed", () => !Trip.Shows("hit"));
            long before = straw.battleModule.CurrentHP;
            // A blow can miss, so he goes on until one has hit.
            Strike(player, $"the {name} has hit", () => straw.battleModule.CurrentHP != before,
                () => player.Click($"{ExtraSkills}/oImg{button}Skill"));
            if (button == "JN")
                trip.Keep();
        }
        player.Until("he is free", () => !Trip.Self.battleModule.IsAttacking());

        Trick("Absorb", () => Trip.Self.battleModule.CheckExistBuff((uint)Buff.Absorb));
        // Passes while some of his health is missing; it doesn't wait for him to be full again.
        Trick("Heal", () => Trip.Self.battleModule.CurrentHP < Trip.Self.battleModule.MaxHP);
        Trick("Silence", () => Trip.Self.battleModule.CheckExistBuff((uint)Buff.Silence));
        Trick("Grow", () => Trip.Self.model!.Transform.Scale.Y > 1.5f);
        // Below 1.1 he is back near his plain size, so this also proves that the growth beyond 1.5
        // in the step before has ended.
        Trick("A passive skill", () => Trip.Self.model!.Transform.Scale.Y < 1.1f);
        Trick("Becoming a toad", () => Trip.Self.bChangeModel);
        player.Until("he is himself again", () => !Trip.Self.bChangeModel);

        // Changing back swaps the model, and the sitting check below reads it without a test for
        // null.
        player.Until("he stands free", () => !Trip.Self.IsChangeRoleStateIng() && Trip.Self.model is not null);
        player.Click("BoothCard/Card/Buttons/Plain");
        trip.UntilReads(CardNote, "You rest");
        player.Until("he sits", () => trip.Hero(hero => hero.State) == PlayerState.eSitdown);
        player.Until("he has sat down", () => Trip.Self.model!.GetComponent<Animation>()!.IsPlaying("SitLoop"));
        // Read once more now that he sits, to show that sitting down hasn't ended the rest. Only
        // the walk that follows may do that.
        trip.UntilReads(CardNote, "You rest");
        trip.Keep("rest");
        trip.WalkTo(Trip.Place + new Vector2(0, 2));
        trip.UntilReads(CardNote, "Hit him");
        player.Press(Key.Escape);
        Expect(!Tourist.Sees($"{ExtraSkills}/oImgBFSkill"), "the extra skills stay");

        // One button brings on the tricks in turn, so the calls above must keep the order in which
        // the card names them. The note is read before the effect, which ties the effect to the
        // right trick.
        void Trick(string name, Func<bool> shows)
        {
            player.Click("BoothCard/Card/Buttons/Gold");
            trip.UntilReads(CardNote, name);
            player.Until($"the trick \"{name}\" shows", shows);
            player.UntilCalm();
            if (name is "Absorb" or "Grow" or "Becoming a toad")
                trip.Keep(name.ToLowerInvariant());
            player.Linger(2);
        }
    }

    private static void Strike(Tourist player, string what, Func<bool> isSo) => Strike(player, what, isSo, () => player.Press(Key.Digit1));

    /// <summary>
    /// Tests the aim before each blow, so nothing is struck if it is reached already, and none
    /// follows once it is. It gives up after 90 seconds.
    /// </summary>
    private static void Strike(Tourist player, string what, Func<bool> isSo, Action blow) => player.Until(what, () =>
    {
        if (isSo())
            return true;
        blow();
        return false;
    }, seconds: 90);
}
