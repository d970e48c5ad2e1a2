using System.Text;

namespace Corelay.Formats;

/// <summary>A message with the name of its type.</summary>
public sealed record CallMessage(string Name, byte[] Data);

/// <summary>
/// The values of a call as plain objects, for programs without a script machine: numbers are double, texts string,
/// tables object arrays, messages <see cref="CallMessage"/>.
/// </summary>
public sealed class CallValues : ICallArguments, ICallResults
{
    private readonly Stack<object?> _values = new();

    private CallValues() { }

    /// <summary>Gives the payload of a call, or fails with the place in the signature that did not fit.</summary>
    public static byte[] Pack(ushort number, CallSignature signature, params object?[] arguments)
    {
        var buffer = new ByteBuffer();
        buffer.WriteUShort(number);
        var values = new CallValues();
        values._values.Push(arguments);
        int wrong = CallCodec.Write(buffer, signature, values);
        if (wrong != CallCodec.Done)
            throw new ArgumentException($"Argument at {wrong} of \"{signature.Text}\" does not fit");
        return buffer.Written.ToArray();
    }

    /// <summary>Reads the arguments behind a call's number; null when the bytes don't fit the signature.</summary>
    public static object?[]? Unpack(ByteBuffer buffer, CallSignature signature)
    {
        var values = new CallValues();
        if (CallCodec.Read(buffer, signature, values) != CallCodec.Done)
            return null;
        object?[] arguments = values._values.ToArray();
        Array.Reverse(arguments);
        return arguments;
    }

    void ICallArguments.Enter(int n)
    {
        object?[] table = (object?[])_values.Peek()!;
        _values.Push(n <= table.Length ? table[n - 1] : null);
    }

    void ICallArguments.Leave() => _values.Pop();

    double ICallArguments.Number() => _values.Peek() is IConvertible number and not string ? number.ToDouble(null) : 0;

    bool ICallArguments.TryBoolean(out bool value)
    {
        value = _values.Peek() is true;
        return _values.Peek() is bool;
    }

    bool ICallArguments.TryBytes(out ReadOnlySpan<byte> bytes)
    {
        bytes = _values.Peek() is string text ? Encoding.UTF8.GetBytes(text) : _values.Peek() as byte[];
        return _values.Peek() is string or byte[];
    }

    bool ICallArguments.TryMessage(out ReadOnlySpan<byte> name, out ReadOnlySpan<byte> data)
    {
        var message = _values.Peek() as CallMessage;
        name = message is null ? default : Encoding.UTF8.GetBytes(message.Name);
        data = message?.Data;
        return message is not null;
    }

    int ICallArguments.TableLength() => _values.Peek() is object?[] table ? table.Length : -1;

    void ICallResults.Number(double value) => _values.Push(value);

    void ICallResults.Boolean(bool value) => _values.Push(value);

    void ICallResults.Bytes(ReadOnlySpan<byte> bytes) => _values.Push(Encoding.UTF8.GetString(bytes));

    void ICallResults.Message(ReadOnlySpan<byte> name, ReadOnlySpan<byte> data) =>
        _values.Push(new CallMessage(Encoding.UTF8.GetString(name), data.ToArray()));

    void ICallResults.BeginTable(int count) => _values.Push(new object?[count]);

    void ICallResults.Store(int index)
    {
        object? value = _values.Pop();
        ((object?[])_values.Peek()!)[index - 1] = value;
    }
}
