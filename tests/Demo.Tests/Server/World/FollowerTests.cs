/*
 * Checks where followers, Mei and monsters come to stand and when they fight. Each test brings a
 * Bot in at the station whose state it needs, moves it, lets world time run and then reads the
 * actors directly. The waits give everyone time to settle or to strike, so shortening one can make
 * a check look at actors that are still on their way.
 */
using System.Numerics;
using Corelay.Demo.Server;
using Corelay.Formats;
using Monster = Corelay.Demo.Server.Monster;

namespace Demo.Tests.Server.World;

public class FollowerTests : WorldTest
{
    // From these places, Mei's and the general's usual spots are where the elder stands.
    [Theory]
    [InlineData(38.8f, 45.2f)]
    [InlineData(44.4f, 45.1f)]
    public void Followers_come_to_rest_beside_the_hero_and_in_nobody(float x, float z)
    {
        Bot bot = Enter("14");
        // By way of z = 38 first, so that he comes to the elder along z in both cases and the
        // usual spots end up where he stands.
        bot.WalkTo(new Vector2(x, 38));
        bot.WalkTo(new Vector2(x, z));
        bot.Wait(5);

        Actor[] followers = [.. bot.Around.Where(actor => actor is Follower or Mei)];
        Actor[] all = [.. followers, bot.Hero, .. bot.Around.OfType<Figure>()];
        Assert.Equal(4, followers.Length);
        Assert.All(followers, follower =>
        {
            Assert.False(follower.IsWalking);
            Assert.InRange(follower.DistanceTo(bot.Hero), 1, 5);
            // Measured against the other followers, the hero and the figures alike, so nobody may
            // stand inside anyone.
            Assert.DoesNotContain(all, other => other != follower && other.DistanceTo(follower) < 1.2f);
        });
    }

    [Fact]
    public void Mei_waits_only_where_a_way_can_lead()
    {
        Bot bot = Enter("7");
        // Steps the story forward directly, without playing it, until he has reached a step of
        // travelling.
        while (bot.Hero.Step.Kind != StepTask.Travel)
            World.Story.Advance(bot.Hero);
        Mei mei = bot.Hero.Mei;
        var cutCorner = new Vector2(77.95f, 46.02f);
        Assert.False(mei.Ground.IsFree(cutCorner));
        // Puts her on ground that isn't free, which walking wouldn't do; she has to get off it and
        // come to rest within 3 seconds.
        mei.Place(cutCorner);
        bot.Wait(3);

        Assert.False(mei.IsWalking);
        Assert.True(mei.Ground.IsFree(mei.Position));
    }

    [Fact]
    public void Mei_fights_beside_her_hero_until_he_rides_off()
    {
        Bot bot = Enter("8");
        bot.Until(() => HerBlows() > 0, meanwhile: () => bot.Slash(Nearest(bot, Monster.SmallToad)));
        bot.Call(new ToServer.Ride(true));
        // Drops the blows from before the ride, so that the count of 0 covers only the time in the
        // saddle.
        bot.Forget();
        bot.Wait(4);
        // He still counts as fighting, so it is the ride that holds her back and not the end of
        // the fight.
        Assert.True(bot.Hero is { IsFighting: true, IsRiding: true });
        Assert.Equal(0, HerBlows());

        int HerBlows() => bot.Got<S2CBattle.LaunchPostureTarget>().Count(cast => cast.ActorId == bot.Hero.Mei.Id);
    }

    [Fact]
    public void Robbers_who_chase_the_hero_surround_him()
    {
        Bot bot = Enter("9");
        // Follows the cart until the story itself turns to the robbers, since the walk is aimed
        // anew at the cart each time.
        bot.Until(() => bot.Hero.Step.Kind == StepTask.Kill, 60, () => bot.WalkTo(bot.Around.OfType<Cart>().Single().Position));
        bot.Wait(1.5);
        bot.WalkTo(new Vector2(14, 31));
        bot.Wait(4);

        Monster[] near = [.. bot.Around.OfType<Monster>().Where(toad => toad.DistanceTo(bot.Hero) < 2.5f)];
        Assert.Equal(4, near.Length);
        // All four are within 2.5 of him, yet no two closer than 1 to each other, so they can't
        // have piled up on one side.
        Assert.All(near, toad => Assert.DoesNotContain(near, other => other != toad && other.DistanceTo(toad) < 1));
    }

    [Theory]
    [InlineData("8", true)]
    [InlineData("9", false)]
    public void Small_toads_bite_only_those_who_have_yet_to_beat_them(string station, bool isBitten)
    {
        Bot bot = Enter(station);
        bot.WalkTo(new Vector2(15, 24));
        bot.Wait(3);

        Assert.Equal(isBitten, bot.Hero.Hp < bot.Hero.MaxHp);
    }
}
