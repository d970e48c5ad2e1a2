/*
 * Lets a bot join the hero's station on the same server and begin a duel. Once the client shows
 * the bot in the duelling camp, neither of the two may be able to attack the other.
 */
using Corelay.Demo.Server;
using Corelay.Formats;
using Demo.Tests.Server.World;

namespace Demo.Tests.Feel;

/// <summary>Two players in one place.</summary>
public sealed class CompanyTests() : FeelTest(1 / 20f)
{
    [Fact]
    public void A_duel_makes_no_enemies_outside_the_ring()
    {
        Enter("F1");
        var bob = new Bot(Game.Server, "Bob", "F1");
        bob.Call(new ToServer.Duel());
        Game.Until("Bob duels", () => ActorMgr.GetActor(bob.Hero.Id)?.campId == CampDefine.PvpA);
        CustomActor duellist = ActorMgr.GetActor(bob.Hero.Id)!;
        Assert.Equal((false, false), (Self.CanAttack(duellist, true), duellist.CanAttack(Self, true)));
    }
}
