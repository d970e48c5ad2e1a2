/*
 * Checks what the world believes of a client and what it tells the others: logins, names, chat,
 * reported places, broken leaps and random input. One bot usually sends, and the answer is read
 * from it or from a second bot; entering again under the same name plays a reconnect. Places go
 * over the wire in pixels, a hundred to the unit, so 6000 is 60. A report sent without a Wait
 * before it claims a move that took no time.
 */
using System.Numerics;
using Corelay.Demo.Server;
using Corelay.Formats;

namespace Demo.Tests.Server.World;

public class PlayersTests : WorldTest
{
    [Fact]
    public void Others_learn_the_version_of_his_photo_also_after_he_has_come_anew()
    {
        Bot bob = Enter("F4", "Bob");
        Enter("F4").Call(new ToServer.SetPhoto(7));
        Bot ann = Enter("F4");
        bob.Call(new ToServer.AskCharacter(ann.Hero.Id));
        bob.Call(new ToServer.AskCharacter(ann.Hero.Mei.Id));
        // Single also shows that the question about Mei got no answer. The 7 was set by Ann's
        // first login and has to outlive it.
        Assert.Equal(new ToClient.Character(ann.Hero.Id, ann.Hero.CharacterId, 7), bob.Told<ToClient.Character>().Single());
    }

    [Fact]
    public void Two_players_see_each_other_come_walk_ride_and_go_but_not_each_others_Mei()
    {
        Bot ann = Enter("7"), bob = Enter("7", "Bob");
        uint id = ann.Hero.Id;
        // The Mei in this list is Bob's own; the next check makes sure that Ann's was never
        // described to him.
        Assert.Equal(["Ann", "Bob", "Mei"],
            bob.Got<S2C.PlayerExtDesc>().Select(player => player.Name.Text).Intersect(["Ann", "Bob", "Mei"]).Order());
        Assert.DoesNotContain(bob.Got<S2C.ActorDesc>(), actor => actor.ActorId == ann.Hero.Mei.Id);

        ann.Call(new ToServer.Ride(true));
        ann.Wait(0.1);
        ann.WalkTo(new Vector2(60, 34));
        ann.Call(new ToServer.Chat("Hi", "voice-1", 2));
        // A voice that reads like a path has the whole line refused, which Single shows below.
        ann.Call(new ToServer.Chat("Hi", "../secret", 2));
        World.Players.Drop(ann);
        bob.Wait(0.1);

        Assert.Contains(new S2C.UpdatePlayerDesc(id, 1, (byte)PlayerValue.MountState), bob.Got<S2C.UpdatePlayerDesc>());
        Assert.Contains(bob.Got<S2C.MoveBegin>(), move => move is { EndX: 6000, EndY: 3400, Speed: 800 } && move.ActorId == id);
        Assert.Contains(new S2C.MoveEnd(id, 6000, 3400, 0), bob.Got<S2C.MoveEnd>());
        Assert.Equal(new ToClient.Said(id, "Ann", "Hi", "voice-1", 2), bob.Told<ToClient.Said>().Single());
        Assert.Contains(new S2C.DestroyFollower(id), bob.Got<S2C.DestroyFollower>());
        Assert.DoesNotContain(World.Actors, actor => actor is Follower follower && follower.Master != bob.Hero);
    }

    [Fact]
    public void A_second_login_of_a_name_ends_the_first()
    {
        // The default name is Ann, so this also shows that names are the same whatever their case.
        Bot first = Enter("4"), second = Enter(name: "ann");
        Assert.True(first.IsClosed && first.Told<ToClient.Replaced>().Any());
        // The first link is dropped only after it was replaced, and that must not take the second
        // one's hero away.
        World.Players.Drop(first);
        Assert.Equal(second.Hero, Assert.Single(World.Heroes));
    }

    [Theory]
    [InlineData(" ")]
    [InlineData("mei")]
    [InlineData("a\nb")]
    [InlineData("灯灯灯灯灯灯灯灯灯灯灯")]
    public void A_name_that_would_not_do_is_refused(string name)
    {
        Assert.False(Enter(name: name).Told<ToClient.Entered>().Single().Allowed);
        Assert.Empty(World.Heroes);
    }

    [Theory]
    [InlineData("4", 45, 20)] // too far for the time
    [InlineData("3", 45, 6.5)] // in the river
    [InlineData("10", 16, 68)] // behind the wall
    public void A_place_that_he_can_not_have_reached_puts_him_back(string station, float x, float z)
    {
        Bot ann = Enter(station);
        // Brings him close to the wall first, so that the claimed place is only 4 units off and
        // the wall is the reason to refuse it.
        if (station == "10")
            ann.WalkTo(new Vector2(16, 64));
        Vector2 before = ann.Hero.Position;
        // Clears what the login and the walk sent, so that the one SetPos below can only be the
        // answer to the false report.
        ann.Forget();
        ann.Send(new C2S.MoveEnd(Bot.Pixels(x), Bot.Pixels(z), ann.Instance));
        Assert.Equal(0, ann.Hero.DistanceTo(before), 0.02);
        Assert.Equal(ann.Hero.Id, ann.Got<S2C.SetPos>().Single().ActorId);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Leaps_that_are_broken_off_leave_nobody_on_a_stone(bool reconnects)
    {
        Bot ann = Enter("11");
        // The third leap is never sent, so he is left on a stone in mid-chain. Both ways out,
        // coming anew and waiting, have to end on the same firm ground.
        ann.Leap(4, legs: 2);
        if (reconnects)
            ann = Enter();
        else
            ann.Wait(6);
        Assert.Equal(new Vector2(15, 98), ann.Hero.Position);
    }

    [Fact]
    public void Who_was_last_believed_just_inside_a_bank_comes_back_on_free_ground()
    {
        var inBank = new Vector2(26.58f, 16.63f);
        Bot bot = Enter("9");
        // Walks only to the nearest free spot; the report below then claims the place inside the
        // bank and is believed, as the next check confirms.
        bot.WalkTo(inBank);
        bot.Wait(1);
        bot.Send(new C2S.MoveEnd(Bot.Pixels(inBank.X), Bot.Pixels(inBank.Y), bot.Instance));
        Assert.False(bot.Hero.Ground.IsFree(bot.Hero.Position));

        // Enters without a station, so that the world has to choose the place from what it last
        // believed.
        Hero back = Enter().Hero;
        Assert.True(back.Ground.IsFree(back.Position));
        Assert.InRange(back.DistanceTo(inBank), 0, 1);
    }

    [Fact]
    public void Reports_that_come_late_and_all_at_once_are_believed()
    {
        Bot ann = Enter("7");
        ann.Forget();
        ann.Send(new C2S.MoveBegin(6600, 3300, 6100, 3300, ann.Instance));
        ann.Wait(6);
        // Sends paths from 6100, 5600, 5100, 4600 and 4100, the last leading to 3600. With the
        // first stretch that makes 30 units, reported in one moment but covered by the 6 seconds
        // that have passed.
        for (uint x = 6100; x > 4000; x -= 500)
            ann.Send(new C2S.ChangePath(x, 3300, x - 500, 3300, ann.Instance));
        ann.Send(new C2S.MoveEnd(3600, 3300, ann.Instance));
        Assert.DoesNotContain(ann.Got<S2C.SetPos>(), place => place.ActorId == ann.Hero.Id);
        Assert.Equal(new Vector2(36, 33), ann.Hero.Position);
    }

    [Fact]
    public void A_cut_scene_walks_an_NPC_on_its_own_screen_only()
    {
        Bot ann = Enter("F7"), bob = Enter("F7", "Bob");
        Figure npc = ann.Around.OfType<Figure>().First();
        ann.Send(new C2S.Move(npc.Id, 28, 10));
        // Bob's hero is no NPC, so this one must be ignored; Single counts only the first.
        ann.Send(new C2S.Move(bob.Hero.Id, 28, 10));
        Assert.Equal((npc.Id, 2800u, 1000u), ann.Got<S2C.RemoteLineMove>().Select(move => (move.ActorId, move.EndX, move.EndY)).Single());
        Assert.Empty(bob.Got<S2C.RemoteLineMove>());
    }

    // Each call of the table is sent with random arguments, as its signature carries them, between messages of random bytes.
    [Theory]
    [InlineData("1")]
    [InlineData("12")]
    [InlineData("F1")]
    public void Nothing_that_a_client_sends_makes_the_world_fail(string station)
    {
        Bot ann = Enter(station);
        var dice = new Random(3);
        string table = Path.Combine(Repository.DemoContent, "configs", "calls.csv");
        string[][] calls = [.. File.ReadLines(table).Select(line => line.Split(',')).Where(row => row[0] == "send")];
        for (int i = 0; i < 5000; i++)
        {
            // Three bytes in four are 0, and half of the rest are below 4. Counts and lengths read
            // from them stay small, so many signatures can be unpacked instead of running past the
            // 40 bytes.
            byte[] bytes = [.. Enumerable.Range(0, 40).Select(_ => (byte)(dice.Next(4) == 0 ? dice.Next(dice.Next(2) == 0 ? 4 : 256) : 0))];
            string[] call = calls[i % calls.Length];
            // Bytes that don't fit the signature give null and are passed over. Enter is left out
            // because it would start another login.
            if (CallValues.Unpack(new ByteBuffer(bytes, takeOver: true), new CallSignature(call[3])) is { } arguments
                && CallRecords.Read(call[2], arguments) is var read and not ToServer.Enter)
            {
                ann.Call(read);
            }
            (bytes[0], bytes[1]) = ((byte)dice.Next(8), (byte)dice.Next(9));
            // The first two bytes are now 0 to 7 and 0 to 8, and the cut leaves 0 to 39 bytes, so
            // messages can break off in the middle or be empty.
            World.Players.Receive(ann, new ByteBuffer(bytes[..dice.Next(bytes.Length)], takeOver: true));
            ann.Wait(0.02);
        }
        // An exception in the loop would have failed the test already; this adds that no input has
        // put him where he can't stand.
        Assert.True(Data.Grounds[ann.Hero.SceneId].IsNearlyFree(ann.Hero.Position, 0));
    }
}
