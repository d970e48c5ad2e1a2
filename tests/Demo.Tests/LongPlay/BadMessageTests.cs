using Corelay.Formats;
using Engine;

namespace Demo.Tests.LongPlay;

/// <summary>
/// While a robot plays, the messages of an earlier game come again among the real ones: damaged, doubled, dropped and out of order.
/// </summary>
[Collection("Runtime")]
public sealed class BadMessageTests(ITestOutputHelper output) : IDisposable
{
    private const int MessagesPerLink = 10_000, LongestRun = 12;

    private static readonly string[] s_stations = ["5", "6", "7", "8", "9", "10", "11", "12", "13", "14", "F1", "F2"];

    private readonly DemoGame _game = new();
    private readonly Random _dice = new(1);
    private readonly List<byte[]> _recorded = [];

    /// <summary>Where each kind of message stands in the recording, so that the rare ones come as often as the moves.</summary>
    private int[][] _placesByKind = [];

    public void Dispose() => _game.Dispose();

    [Fact]
    public void No_message_throws_hangs_or_outlasts_its_link()
    {
        var robot = new Robot(_game, _dice);
        Record(robot);
        Census? before = null;
        int links = Endurance.Rounds(few: 2, full: 1_000_000 / MessagesPerLink);
        for (int link = 1; link <= links; link++)
        {
            _game.Occasion = $"Link {link}";
            _game.StartAt(_dice.GetItems(s_stations, 1)[0]);
            _game.UntilInWorld();

            // The client may complain of a message, and a script may fail on what it is told.
            _game.Tolerates = entry => entry.Kind != LogKind.Exception;
            Flood(robot, Endurance.Rounds(few: 2000, full: MessagesPerLink));
            _game.CutLink();
            _game.Until("the link is made again", () => DemoGame.Self is null);
            _game.UntilInWorld();
            _game.Tolerates = _ => false;

            robot.ExpectToPlayOn();
            var now = Census.Take(_game);
            output.WriteLine($"link {link}: {now}");
            // The first links fill the pools.
            if (link <= links / 2)
                before = now;
            else
                now.ExpectNoMoreThan(before!);
        }
        output.WriteLine($"{_recorded.Count} recorded messages of {_placesByKind.Length} kinds, {_game.ToleratedErrors} complaints");
    }

    private static bool IsBattleCommand(byte[] message) => message[0] == (byte)Logic2CltProtocol.eBattleCmd;

    private void Record(Robot robot)
    {
        _game.Overhear = _recorded.Add;
        foreach (string station in Endurance.IsFull ? s_stations : ["12", "F2"])
        {
            _game.StartAt(station);
            _game.UntilInWorld();
            robot.Play(Endurance.Rounds(few: 20, full: 90));
        }
        _game.Overhear = null;
        // "./test tour" leaves all that its player was sent, with a few rare kinds more. Before the first tour the robot's own must do.
        string fromTour = Path.Combine(Repository.Root, "run", "tour", "messages.txt");
        if (Endurance.IsFull && File.Exists(fromTour))
            _recorded.AddRange(File.ReadLines(fromTour).Select(Convert.FromHexString));
        _placesByKind =
        [
            .. Enumerable.Range(0, _recorded.Count)
                .GroupBy(i => (_recorded[i][0], IsBattleCommand(_recorded[i]) ? _recorded[i][1] : 0), (_, places) => places.ToArray()),
        ];
    }

    private void Flood(Robot robot, int count)
    {
        _game.Client.Stepped += SendSome;
        while (count > 0)
            robot.Act();
        _game.Client.Stepped -= SendSome;

        void SendSome()
        {
            for (int runs = _dice.Next(8); runs > 0 && count > 0; runs--)
                count -= SendRun();
        }
    }

    /// <summary>A stretch of the recording, now about an actor who is there, or about those of that time.</summary>
    private int SendRun()
    {
        int start = _dice.GetItems(_dice.GetItems(_placesByKind, 1)[0], 1)[0];
        byte[][] run = [.. _recorded.Skip(start).Take(_dice.Next(1, LongestRun))];
        if (_dice.Next(4) == 0)
            _dice.Shuffle(run);
        uint? actorId = _dice.Next(3) == 0 ? null : SomeActor();
        int sent = 0;
        foreach (byte[] original in run)
        {
            // Some are dropped and some doubled.
            for (int copies = _dice.GetItems([0, 1, 1, 1, 1, 2], 1)[0]; copies > 0; copies--, sent++)
                _game.Inject(Changed(original, actorId));
        }
        return sent;
    }

    private byte[] Changed(byte[] original, uint? actorId)
    {
        byte[] message = [.. original];
        int kindAt = IsBattleCommand(message) ? 1 : 0;
        if (_dice.Next(8) == 0)
        {
            // Also the kinds that the demo's server never sends.
            message = [.. message, .. _dice.GetItems<byte>([0, 0, 0, 1, 2, 100], 120)];
            message[kindAt] = (byte)_dice.Next(70);
        }
        if (actorId is { } id && message.Length >= kindAt + 1 + sizeof(uint))
            BitConverter.TryWriteBytes(message.AsSpan(kindAt + 1), id);
        if (_dice.Next(2) == 0)
            message = Mutation.Of(message, _dice);

        // A new id for the hero clears the scene. Too often, and there would be nobody to confuse.
        return message[0] == (byte)Logic2CltProtocol.eSyncSelfGlobalId && _dice.Next(50) > 0 ? Changed(_recorded[^1], actorId) : message;
    }

    private uint SomeActor()
    {
        List<uint> ids = [ActorMgr.localPlayerId];
        foreach (CustomActor actor in ActorMgr.Actors)
            ids.Add(actor.globalId);
        return ids[_dice.Next(4) == 0 ? 0 : _dice.Next(ids.Count)];
    }
}
