using System.Diagnostics;
using Corelay.Formats;

namespace Corelay.Bench;

/// <summary>The road of a packet from received bytes to its handler, and the cost of unscrambling beside a plain copy.</summary>
[Benchmark("packets", "received bytes to handlers; unscrambling beside copying the same bytes")]
internal static class Packets
{
    private const int PacketCount = 2000;
    private const int PayloadSize = 200;
    private const byte Message = 250;

    private static long s_handled;

    public static void Run()
    {
        MeasureTheRoad();

        byte[] source = new byte[PayloadSize];
        byte[] target = new byte[PayloadSize];
        var encryptor = new PacketEncryptor();
        var comparison = new Comparison("unscrambled", "copied");
        comparison.Add($"{PayloadSize} bytes", PacketCount, () => Repeat(() => encryptor.DecryptGatePacket(target, 0x5A)), () => Repeat(() => source.CopyTo(target, 0)));
        comparison.Finish();
    }

    private static void MeasureTheRoad()
    {
        using var runtime = new Engine.Runtime();
        var link = new GameConnection();
        GameConnection.Instance = link;
        var manager = new NetworkManager();
        link.RawPacketCallBack = NetworkManager.AddRawNetPacket;
        MessageDispatcher.CltLogicDispatcher.RegisterHandler(Message, buffer => s_handled += buffer.ReadByte());

        byte[] stream = Stream();
        double best = double.MaxValue;
        long garbage = 0;
        for (int round = 0; round < 3000; round++)
        {
            long allocated = GC.GetAllocatedBytesForCurrentThread();
            long start = Stopwatch.GetTimestamp();
            link._dispatchPackets(stream);
            manager.processs();
            link.FilePayloads();
            best = Math.Min(best, Stopwatch.GetElapsedTime(start).TotalSeconds);
            garbage = GC.GetAllocatedBytesForCurrentThread() - allocated;
        }

        if (s_handled == 0)
            throw new InvalidOperationException("No packet reached its handler");
        Console.WriteLine($"{PacketCount / best:N0} packets a second from received bytes to handler, {garbage / (double)PacketCount:0.##} bytes of garbage each");
    }

    private static byte[] Stream()
    {
        var encryptor = new PacketEncryptor();
        var frames = new ByteBuffer();
        for (int i = 0; i < PacketCount; i++)
        {
            byte[] payload = new byte[PayloadSize];
            payload[0] = Message;
            payload[1] = 1;
            GateFrames.WriteGatePacket(frames, Gate2CltProtocol.eRawPacket, (byte)i, payload, encryptor);
        }

        return frames.Written.ToArray();
    }

    private static void Repeat(Action one)
    {
        for (int i = 0; i < PacketCount; i++)
            one();
    }
}
