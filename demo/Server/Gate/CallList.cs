using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>The calls that the demo's scripts and its gate share, read from the same table that the scripts read.</summary>
public sealed class CallList
{
    private readonly Dictionary<int, Call> _fromClient = [];
    private readonly Dictionary<string, Call> _toClient = [];

    public CallList(ReadOnlySpan<byte> table)
    {
        var document = new CSVDocument();
        if (!document.LoadFromBytes(table))
            throw new InvalidDataException($"The list of calls can't be read: {document.Problem}");
        foreach (Row row in document.Read<Row>())
        {
            var call = new Call(row.Id, row.Name, new CallSignature(row.Signature));
            if (row.Direction == "send")
            {
                _fromClient.Add(call.Number, call);
                PackKey = KeyWith(PackKey, row);
            }
            else
            {
                // The client numbers what it receives by place, from 1.
                _toClient.Add(call.Name, call with { Number = (ushort)(_toClient.Count + 1) });
                UnpackKey = KeyWith(UnpackKey, row);
            }
        }
    }

    /// <summary>The checksum that a client with the same list has for what it sends.</summary>
    public uint PackKey { get; }

    public uint UnpackKey { get; }

    /// <summary>Name and arguments of a client's call; null when the bytes make no sense.</summary>
    public (string Name, object?[] Arguments)? Read(ByteBuffer payload)
    {
        if (!_fromClient.TryGetValue(payload.ReadUShort(), out Call? call))
            return null;
        return CallValues.Unpack(payload, call.Signature) is { } arguments ? (call.Name, arguments) : null;
    }

    public byte[] Write(string name, params object?[] arguments) =>
        CallValues.Pack(_toClient[name].Number, _toClient[name].Signature, arguments);

    private static uint KeyWith(uint key, Row row) => CRC32.hash(CRC32.hash(key, row.Name), row.Signature);

    private sealed record Call(ushort Number, string Name, CallSignature Signature);

    private sealed class Row
    {
        public string Direction = "";
        public ushort Id = 0;
        public string Name = "";
        public string Signature = "";
    }
}
