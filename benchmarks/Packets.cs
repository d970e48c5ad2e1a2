/*
 * Measures what it costs to bring 20,000 small scrambled packets from raw bytes to their handler,
 * in the client's own network code and in a road built from a Pipe and a Channel. Both get the
 * same stream, cut into reads of 8 KB without regard to where packets end, and both empty their
 * queue after each read. A first run of each side checks that all packets arrived; only then does
 * the timing start.
 */
using System.Buffers;
using System.IO.Pipelines;
using System.Threading.Channels;
using Corelay.Formats;

namespace Corelay.Bench;

/// <summary>
/// The whole road of a packet: cut from the stream, unscrambled, queued for another thread, taken and handed to its handler. Both sides
/// do the two threads' work in turn on one.
/// </summary>
[Benchmark("packets", "from received bytes to the handler, beside the same frames through System.IO.Pipelines and a Channel")]
internal static class Packets
{
    private const int PacketCount = 20_000, BytesPerRead = 8192, HeaderSize = 4;
    private const byte Message = 250;

    /// <summary>Moves and blows, and now and then a description.</summary>
    private static readonly int[] s_sizes = [24, 15, 40, 24, 16, 40, 15, 200];

    public static void Run()
    {
        using var runtime = new Engine.Runtime();
        runtime.Log.LowestKind = Engine.LogKind.Warning;
        var link = new GameConnection { RawPacketCallBack = NetworkManager.AddRawNetPacket };
        GameConnection.Instance = link;
        var manager = new NetworkManager();
        long ourSum = 0, theirSum = 0;
        // The byte after the message number is 1 in each packet, so the sum counts packets.
        MessageDispatcher.CltLogicDispatcher.RegisterHandler(Message, buffer => ourSum += buffer.ReadByte());
        var piped = new PipedRoad();
        piped.Handlers[Message] = payload => theirSum += payload[0];
        byte[][] reads = [.. Stream().Chunk(BytesPerRead)];

        Ours();
        Theirs();
        // Holds only after exactly one run of each side, as the timed runs go on adding to both
        // sums.
        if (ourSum != PacketCount || theirSum != PacketCount)
            throw new InvalidOperationException($"Of {PacketCount} packets, {ourSum} arrived here and {theirSum} there");
        var comparison = new Comparison("this client", "Pipelines and Channel");
        comparison.Add($"a packet of {s_sizes.Min()} to {s_sizes.Max()} bytes", PacketCount, Ours, Theirs);
        comparison.Finish();

        void Ours()
        {
            foreach (byte[] read in reads)
            {
                link._dispatchPackets(read);
                manager.processs();
                link.FilePayloads();
            }
        }

        void Theirs()
        {
            foreach (byte[] read in reads)
            {
                piped.Receive(read);
                piped.Dispatch();
            }
        }
    }

    private static byte[] Stream()
    {
        var encryptor = new PacketEncryptor();
        var frames = new ByteBuffer { Granularity = 1 << 20 };
        for (int i = 0; i < PacketCount; i++)
        {
            byte[] payload = new byte[s_sizes[i % s_sizes.Length]];
            (payload[0], payload[1]) = (Message, 1);
            GateFrames.WriteGatePacket(frames, Gate2CltProtocol.eRawPacket, (byte)i, payload, encryptor);
        }

        return frames.Written.ToArray();
    }

    /// <summary>With pooled payloads, our own unscrambling, and a channel for one reader and one writer.</summary>
    private sealed class PipedRoad
    {
        private readonly Pipe _pipe = new(new PipeOptions(minimumSegmentSize: 1 << 16, useSynchronizationContext: false));
        private readonly PacketEncryptor _decryptor = new();
        private readonly Channel<ArraySegment<byte>> _queue =
            Channel.CreateUnbounded<ArraySegment<byte>>(new UnboundedChannelOptions { SingleReader = true, SingleWriter = true });

        public Action<ReadOnlySpan<byte>>?[] Handlers { get; } = new Action<ReadOnlySpan<byte>>?[256];

        public void Receive(byte[] read)
        {
            // Completes at once because Receive empties the pipe after each read: at most one
            // unfinished packet stays behind, far below the level at which a Pipe holds its writer
            // back.
            ValueTask<FlushResult> written = _pipe.Writer.WriteAsync(read);
            if (!written.IsCompleted || !_pipe.Reader.TryRead(out ReadResult result))
                throw new InvalidOperationException("The pipe makes its writer wait");
            var reader = new SequenceReader<byte>(result.Buffer);
            // The upper 16 bits hold the payload's size and bits 8 to 15 the byte for the key:
            // 0x00180700 means 24 bytes and key byte 7. With fewer than four bytes left the reader
            // doesn't move.
            while (reader.TryReadLittleEndian(out int header))
            {
                int size = header >>> 16;
                if (reader.Remaining < size)
                {
                    // The payload isn't complete yet. Going back over the header lets the next
                    // read start with it again.
                    reader.Rewind(HeaderSize);
                    break;
                }

                // The pool may give a longer array, so the segment keeps the true size.
                var payload = new ArraySegment<byte>(ArrayPool<byte>.Shared.Rent(size), 0, size);
                reader.TryCopyTo(payload);
                // Copying doesn't move the reader.
                reader.Advance(size);
                _decryptor.DecryptGatePacket(payload, _decryptor.DecrpytGateKey((byte)(header >> 8), size));
                _queue.Writer.TryWrite(payload);
            }

            // Everything before the position is released. The rest counts as seen but stays in the
            // pipe, to be joined with the next read.
            _pipe.Reader.AdvanceTo(reader.Position, result.Buffer.End);
        }

        public void Dispatch()
        {
            while (_queue.Reader.TryRead(out ArraySegment<byte> payload))
            {
                // The first byte picks the handler, which gets the bytes after it. Without a
                // handler the packet is dropped.
                Handlers[payload[0]]?.Invoke(payload.AsSpan(1));
                // The array goes back to the pool right after the call, so a handler mustn't keep
                // it.
                ArrayPool<byte>.Shared.Return(payload.Array!);
            }
        }
    }
}
