using System.Buffers.Binary;
using System.IO.Pipes;
using System.Text;
using System.Threading.Channels;

namespace Corelay.Platform;

public interface INamedPipeClientCallBack
{
    void OnReceiveMsg(int cmd, byte[] data);

    void OnConnectionBroken(object sender);
}

/// <summary>
/// The pipe to the game hall. It is read in the background; commands are handed over on the main thread. Any failure is final.
/// </summary>
/// <remarks>
/// A frame: the body's length, that length XOR the check constant, a zero, then the enciphered body.
/// A body: the command, the data's length, the data, a zero. All are 32-bit little-endian numbers.
/// </remarks>
public sealed class NamedPipeClient(INamedPipeClientCallBack callback, HallSettings hall) : IDisposable
{
    private const string NamePrefix = "DOVRA";
    private const int FrameHeader = 12;
    private const int BodyHeader = 8;
    private const int MinBody = 16;
    private const int MaxBody = 65536;
    private const int MaxWaitingFrames = 64;

    private readonly byte[] _key = Encoding.ASCII.GetBytes(hall.PipeKey);
    private readonly uint _check = hall.CheckConstant ?? 0;
    private NamedPipeClientStream? _pipe;
    private ChannelReader<byte[]>? _received;
    private CancellationTokenSource? _closing;

    /// <summary>Why the link has failed; null while it hasn't.</summary>
    public string? Failure { get; private set; }

    /// <summary>How long a frame may take once it has begun, in either direction.</summary>
    internal TimeSpan FrameTimeout { get; set; } = TimeSpan.FromSeconds(5);

    /// <summary>Waits so many milliseconds for the hall's pipe to appear, and greets the hall.</summary>
    public bool Connect(string pipeName, uint timeout)
    {
        try
        {
            _pipe = Open(pipeName, timeout);
            Send("HELLO DOVRA"u8.ToArray());
        }
        catch (Exception e)
        {
            Fail(e);
            return false;
        }
        var frames = Channel.CreateBounded<byte[]>(MaxWaitingFrames);
        (_received, _closing) = (frames.Reader, new CancellationTokenSource());
        _ = ReadFrames(_pipe, frames.Writer, _closing.Token);
        return true;
    }

    /// <summary>Hands over one command at most. Call it once in a frame.</summary>
    public void UpdateMsg()
    {
        if (_received is null)
            return;
        try
        {
            if (_received.TryRead(out byte[]? body))
                Deliver(Crypter.Decrypt(body, _key));
            else if (_received.Completion.Exception?.InnerException is { } failure)
                Fail(failure);
        }
        catch (Exception e)
        {
            Fail(e);
        }
    }

    public void SendMsg(int cmd, byte[]? data)
    {
        data ??= [];
        byte[] body = new byte[BodyHeader + data.Length + sizeof(int)];
        BinaryPrimitives.WriteInt32LittleEndian(body, cmd);
        BinaryPrimitives.WriteInt32LittleEndian(body.AsSpan(4), data.Length);
        data.CopyTo(body, BodyHeader);
        try
        {
            if (_pipe is not null)
                Send(body);
        }
        catch (Exception e)
        {
            Fail(e);
        }
    }

    /// <summary>Closes an open link and tells the callback.</summary>
    public void Disconnect()
    {
        if (_pipe is null)
            return;
        Dispose();
        callback.OnConnectionBroken(this);
    }

    /// <summary>Closes it without a word.</summary>
    public void Dispose()
    {
        _closing?.Cancel();
        _closing?.Dispose();
        _pipe?.Dispose();
        (_pipe, _received, _closing) = (null, null, null);
    }

    private static NamedPipeClientStream Open(string pipeName, uint timeout)
    {
        const string CannotConnect = "管道连接失败";
        if (pipeName.AsSpan().ContainsAny('/', '\\'))
            throw new IOException(CannotConnect);
        var pipe = new NamedPipeClientStream(".", NamePrefix + pipeName, PipeDirection.InOut, PipeOptions.Asynchronous);
        try
        {
            pipe.Connect(TimeSpan.FromMilliseconds(timeout));
            return pipe;
        }
        catch (Exception e)
        {
            pipe.Dispose();
            throw new IOException(CannotConnect, e);
        }
    }

    private void Fail(Exception failure)
    {
        Failure = failure.Message;
        Disconnect();
    }

    private void Send(byte[] plain)
    {
        byte[] frame = [.. new byte[FrameHeader], .. Crypter.Encrypt(plain, _key)];
        uint length = (uint)(frame.Length - FrameHeader);
        BinaryPrimitives.WriteUInt32LittleEndian(frame, length);
        BinaryPrimitives.WriteUInt32LittleEndian(frame.AsSpan(4), length ^ _check);
        if (!_pipe!.WriteAsync(frame).AsTask().Wait(FrameTimeout))
            throw new TimeoutException("发送数据超时");
    }

    private void Deliver(byte[] body)
    {
        int length = body.Length < BodyHeader ? -1 : BinaryPrimitives.ReadInt32LittleEndian(body.AsSpan(4));
        if (length < 0 || length > body.Length - BodyHeader)
            throw new InvalidDataException("解密后的数据格式错误！");
        callback.OnReceiveMsg(BinaryPrimitives.ReadInt32LittleEndian(body), body[BodyHeader..(BodyHeader + length)]);
    }

    /// <summary>Its failure reaches the main thread behind the frames that came before it.</summary>
    private async Task ReadFrames(Stream pipe, ChannelWriter<byte[]> frames, CancellationToken closing)
    {
        try
        {
            byte[] header = new byte[FrameHeader];
            while (await pipe.ReadAsync(header.AsMemory(0, 1), closing) > 0)
                await frames.WriteAsync(await ReadRestOfFrame(pipe, header, closing), closing);
            frames.Complete(new IOException("管道由大厅侧断开"));
        }
        catch (Exception e)
        {
            frames.Complete(e switch
            {
                OperationCanceledException => new TimeoutException("接收数据超时"),
                EndOfStreamException => new IOException("接收数据长度有误"),
                _ => e,
            });
        }
    }

    private async Task<byte[]> ReadRestOfFrame(Stream pipe, byte[] header, CancellationToken closing)
    {
        using var limit = CancellationTokenSource.CreateLinkedTokenSource(closing);
        limit.CancelAfter(FrameTimeout);
        await pipe.ReadExactlyAsync(header.AsMemory(1), limit.Token);
        uint length = BinaryPrimitives.ReadUInt32LittleEndian(header), check = BinaryPrimitives.ReadUInt32LittleEndian(header.AsSpan(4));
        if (length is < MinBody or > MaxBody || (check != 0 && check != (length ^ _check)))
            throw new InvalidDataException("接收到的加密数据错误！");
        byte[] body = new byte[length];
        await pipe.ReadExactlyAsync(body, limit.Token);
        return body;
    }
}
