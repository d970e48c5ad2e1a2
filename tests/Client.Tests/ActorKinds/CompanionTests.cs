/*
 * Checks how pets, generals, escorts, advanced companions and robots show themselves after server
 * messages and direct calls. The constructor starts the stage with an extra general row, and xUnit
 * builds a new instance for each test case, so a case begins with its own start. A test spawns its
 * actors, passes messages to World.Receive, lets the world settle or advance where loading or time
 * matters, and then compares plate, model, bar colour, effects or recorded script calls.
 */
using Corelay.Formats;

namespace Client.Tests.ActorKinds;

/// <summary>
/// xUnit runs the tests of one collection one after another. They need that, because they work on
/// static state such as ActorMgr.bHidePet.
/// </summary>
[Collection("Runtime")]
public sealed class CompanionTests : Stage
{
    private const ushort General = 900;

    /// <summary>
    /// The general points to the monster Toad, which is why the generals' plates below read "Toad".
    /// </summary>
    public CompanionTests() => Start(content => content.AddRows("configs/wujiangclient/wujiang.csv", $"nId={General};nMonsterId={Toad}"));

    [Fact]
    public void A_pet_takes_the_name_of_its_owner_and_the_body_that_the_server_names()
    {
        Pet pet = Spawn<Pet>(ActorType.ePet, Toad, owner: 55);
        Assert.Equal(("[hp] | Toad Lv3", "00900"), (Plate(pet), pet.model?.Name));
        World.Hero.SetName("Lin");
        World.Receive(new S2C.UpdatePetDesc(pet.globalId, Hero, (byte)Pet.DescType.eOwnerGlobalId));
        // 0x10000 + 12 is 65548, whose low 16 bits are 12; the body expected below is 00012, so
        // the higher bits must not reach the model's name.
        World.Receive(new S2C.PetExtDesc(pet.globalId, 0x10000 + 12, 0, 0));
        // A value of 0 follows the body id, and the model must still be 00012 afterwards.
        World.Receive(new S2C.UpdatePetDesc(pet.globalId, 0, (byte)Pet.DescType.eShowBodyId));
        World.Settle();
        Assert.Equal(("[hp] | Lin's Toad", "00012"), (Plate(pet), pet.model?.Name));
    }

    /// <summary>
    /// The third case gives the general to the hero himself: hiding covers his own companion too.
    /// </summary>
    [Theory]
    [InlineData(ActorType.ePet, Toad, 55)]
    [InlineData(ActorType.eWujiang, General, 55)]
    [InlineData(ActorType.eWujiang, General, Hero)]
    public void A_hidden_companion_loads_its_model_only_when_it_is_shown(ActorType kind, ushort configId, uint owner)
    {
        // Set before the spawn; a companion that was visible at first could already have its
        // model, and the null below would prove nothing.
        ActorMgr.bHidePet = true;
        CustomActor companion = Spawn<CustomActor>(kind, configId, owner: owner);
        Assert.Equal((false, null), (companion.IsVisible(), companion.model));
        ActorMgr.bHidePet = false;
        World.Settle();
        Assert.Equal((true, "00900"), (companion.IsVisible(), companion.model?.Name));
    }

    [Fact]
    public void A_hidden_pet_that_changes_its_body_and_changes_back_is_shown_in_the_first()
    {
        Pet pet = Spawn<Pet>(ActorType.ePet, Toad, owner: Hero);
        pet.SetVisible(false);
        // The body goes from 900 to 12 and back while the pet is hidden. Ending with 00900 means
        // that the request for 12 left nothing behind that replaces the later one.
        pet.SetPetBodyId(12);
        pet.SetPetBodyId(900);
        pet.SetVisible(true);
        World.Settle();
        Assert.Equal("00900", pet.model?.Name);
    }

    [Fact]
    public void Every_general_wears_sign_and_quality_but_only_the_own_one_lends_his_skill()
    {
        Wujiang own = Spawn<Wujiang>(ActorType.eWujiang, General, owner: Hero);
        Wujiang foreign = Spawn<Wujiang>(ActorType.eWujiang, General, owner: 55);
        Describe(own, Wujiang.DescType.eWuJiangSkillId, 7);
        Describe(own, Wujiang.DescType.eWuJiangSkillLevel, 2);
        // Comes after the own general's skill on purpose: if it were lent to the hero as well,
        // SpecialSkillId would end as 8 instead of 7.
        Describe(foreign, Wujiang.DescType.eWuJiangSkillId, 8);
        Describe(foreign, Wujiang.DescType.eWuJiangQuality, 2);
        Describe(foreign, Wujiang.DescType.eWuJiangSign, 1);
        Assert.Equal((7u, 2u, (uint)General), (World.Hero.SpecialSkillId, World.Hero.SpecialSkillLevel, World.Hero.equipHeroId));
        // Sign and quality each put a word before the name; the own general was sent neither and
        // keeps the bare one.
        Assert.Equal(("[hp] | Toad", "[hp] | Brave Fine Toad"), (Plate(own), Plate(foreign)));

        void Describe(Wujiang general, Wujiang.DescType type, uint value) =>
            World.Receive(new S2C.UpdateWuJiangDesc(general.globalId, value, (byte)type));
    }

    [Theory]
    [InlineData(Hero, 1)]
    [InlineData(55, 0)]
    public void Only_its_owner_sees_the_aura_of_an_advanced_companion_but_all_see_it_vanish(uint owner, int auras)
    {
        AdvanceBF companion = Spawn<AdvanceBF>(ActorType.eAdvanceBF, Toad, owner: owner);
        // The message is sent twice, yet the owner expects a single 2261: a repeat must not start
        // a second aura.
        for (int i = 0; i < 2; i++)
            World.Receive(new S2C.UpdateAdvanceBFDesc(companion.globalId, 0, (byte)AdvanceBF.DescType.eShowEffect));
        World.Settle();
        Assert.Equal(Enumerable.Repeat(2261u, auras), Effects());
        Remove(companion.globalId);
        World.Settle();
        // This is the complete list for both owners, so the owner's 2261 must have ended together
        // with the companion.
        Assert.Equal([2263u], Effects());
    }

    [Fact]
    public void An_escort_wears_its_mark_only_while_it_is_robbed_however_late_the_icon_comes()
    {
        EcsortObject cart = Spawn<EcsortObject>(ActorType.eEscort, Toad, owner: Hero);
        World.Content.Holds = path => path == "icons/other/beRobbery.png";
        // While the icon is held back, even a robbed cart shows no mark. Once it is released, the
        // state 0 must keep the mark hidden although the icon has arrived, and the next 1 shows
        // it.
        Assert.False(IsMarkedAfter(1));
        Assert.False(IsMarkedAfter(256));
        World.Content.ReleaseAll();
        Assert.False(IsMarkedAfter(0));
        Assert.True(IsMarkedAfter(1));
        Assert.False(World.Hero.CanAttack(cart, false));

        bool IsMarkedAfter(uint robbed)
        {
            World.Receive(new S2C.UpdateEscortDesc(cart.globalId, robbed, (byte)EcsortObject.DescType.eEscortRob));
            World.Settle();
            return cart.headTitleComp!.View!.StatusImage.SceneObject.IsActive;
        }
    }

    /// <summary>
    /// Both actor kinds are spawned as ArenaRobot. The two fighting camps give red, the peaceful
    /// one and the monsters' camp green.
    /// </summary>
    [Theory]
    [InlineData(ActorType.eArenaRobot, CampDefine.PvpB, HpBarType.eRed)]
    [InlineData(ActorType.eArenaRobot, CampDefine.GvGA, HpBarType.eRed)]
    [InlineData(ActorType.eArenaRobot, CampDefine.PlayerPeace, HpBarType.eGreen)]
    [InlineData(ActorType.eActorOffLinePlayer, CampDefine.Monster, HpBarType.eGreen)]
    public void The_bar_of_a_robot_follows_its_camp(ActorType kind, CampDefine camp, HpBarType color)
    {
        ArenaRobot robot = Spawn<ArenaRobot>(kind, TestWorld.HeroJob);
        World.Receive(new S2CBattle.ChangeCampId(robot.globalId, camp));
        Assert.Equal(color, robot.headTitleComp!.hpBarType);
    }

    [Fact]
    public void A_robot_without_a_camp_is_somebody_to_talk_to()
    {
        ArenaRobot robot = Spawn<ArenaRobot>(ActorType.eArenaRobot, TestWorld.HeroJob);
        // Installed after the spawn, so that Calls holds what SetCampId sets off and nothing from
        // the spawn.
        World.Lua("spy('CheckCanTalk'); BigCrossModule = {CheckCanTalk = CheckCanTalk}");
        robot.SetCampId(CampDefine.None);
        Assert.Equal(($"CheckCanTalk({robot.globalId})", ""), (Calls(), Plate(robot)));
    }

    [Theory]
    [InlineData(ActorType.eEscort, Toad, false)]
    [InlineData(ActorType.eEscort, Toad, true)]
    [InlineData(ActorType.eWujiang, General, false)]
    [InlineData(ActorType.eWujiang, General, true)]
    public void What_belongs_to_a_new_team_mate_gets_a_yellow_bar(ActorType kind, ushort configId, bool heroJoinsHim)
    {
        uint mate = Spawn<Player>(ActorType.ePlayer, TestWorld.HeroJob).globalId;
        CustomActor his = Spawn<CustomActor>(kind, configId, owner: mate);
        foreach (uint player in heroJoinsHim ? [mate, Hero] : (uint[])[Hero, mate])
        {
            // Checked before both messages: while just one of the two players is in team 3, the
            // bar must not be yellow. The second message has to recolour the companion in either
            // order, although it names a player and not the companion.
            Assert.NotEqual(HpBarType.eYellow, his.headTitleComp!.hpBarType);
            World.Receive(new S2C.UpdatePlayerDesc(player, 3, (byte)Player.DescType.eTeam));
        }
        Assert.Equal(HpBarType.eYellow, his.headTitleComp!.hpBarType);
    }

    [Fact]
    public void The_bar_of_an_escort_always_tells_whether_the_hero_may_rob_it()
    {
        EcsortObject cart = Spawn<EcsortObject>(ActorType.eEscort, Toad);
        World.Hero.SetUserBattleMode(BattleMode.eFreePK, true);
        // Red means that the hero may rob the cart, green that he may not. The expected colour
        // changes with each message, so a missed update fails at once, and the returns to red make
        // sure that a later green has its own cause.
        Assert.Equal(HpBarType.eRed, ColorAfter(new S2C.UpdateEscortDesc(cart.globalId, 0, 1)));
        Assert.Equal(HpBarType.eGreen, ColorAfter(new S2C.UpdateEscortDesc(cart.globalId, 1, 1)));
        Assert.Equal(HpBarType.eRed, ColorAfter(new S2C.UpdateEscortDesc(cart.globalId, 0, 1)));
        Assert.Equal(HpBarType.eGreen, ColorAfter(new S2C.UpdateActorDesc(cart.globalId, Hero, 1)));
        Assert.Equal(HpBarType.eRed, ColorAfter(new S2C.UpdateActorDesc(cart.globalId, 0, 1)));
        Assert.Equal(HpBarType.eGreen, ColorAfter(new S2C.Group(cart.globalId, Hero)));

        HpBarType ColorAfter<T>(T message) where T : struct, IMessage<T>
        {
            // The colour is read without World.Settle, so handling the message must already have
            // recoloured the bar.
            World.Receive(message);
            return cart.headTitleComp!.hpBarType;
        }
    }

    [Fact]
    public void A_fallen_general_loses_his_plate_and_rises_with_it()
    {
        Wujiang general = Spawn<Wujiang>(ActorType.eWujiang, General, owner: Hero);
        // Set before the death, so that the plate after the revival shows whether the quality word
        // "Good" was kept.
        general.SetWuJiangQuality(1);
        World.Receive(new S2CBattle.Die(general.globalId, 0));
        World.Advance(1);
        Assert.Equal(("", "Die"), (Plate(general), general.CurActionName));

        general.battleModule.Reviviscent();
        World.Frames(2);
        Assert.Equal(("[hp] | Good Toad", "Idle"), (Plate(general), general.CurActionName));
    }
}
