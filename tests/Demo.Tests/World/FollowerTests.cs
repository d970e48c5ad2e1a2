/*
 * Walks a hero to places where his followers' usual spots are taken, and checks that all four come
 * to rest near him without standing in one another, in him or in a figure.
 */
using System.Numerics;
using Corelay.Demo.Server;

namespace Demo.Tests.World;

public class FollowerTests : WorldTest
{
    // From these places, Mei's and the general's usual spots are where the elder stands.
    [Theory]
    [InlineData(38.8f, 45.2f)]
    [InlineData(44.4f, 45.1f)]
    public void Followers_come_to_rest_beside_the_hero_and_in_nobody(float x, float z)
    {
        Bot bot = Enter("14");
        // Goes to Z 38 first, so the last stretch runs straight along Z.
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
            Assert.DoesNotContain(all, other => other != follower && other.DistanceTo(follower) < 1.2f);
        });
    }
}
