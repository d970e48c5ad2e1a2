namespace Corelay.Formats;

/// <summary>Values that go into a call. It stands on one value at a time; at first on the list of all arguments.</summary>
public interface ICallArguments
{
    /// <summary>Steps onto argument or element n, counted from 1.</summary>
    void Enter(int n);

    void Leave();

    /// <summary>0 for what isn't a number.</summary>
    double Number();

    bool TryBoolean(out bool value);

    bool TryBytes(out ReadOnlySpan<byte> bytes);

    /// <summary>A message with its type name, already encoded.</summary>
    bool TryMessage(out ReadOnlySpan<byte> name, out ReadOnlySpan<byte> data);

    /// <summary>-1 for what isn't a table.</summary>
    int TableLength();
}

/// <summary>Takes the values of a received call, each in its turn.</summary>
public interface ICallResults
{
    void Number(double value);

    void Boolean(bool value);

    void Bytes(ReadOnlySpan<byte> bytes);

    void Message(ReadOnlySpan<byte> name, ReadOnlySpan<byte> data);

    void BeginTable(int count);

    /// <summary>Puts the newest value into the table before it.</summary>
    void Store(int index);
}

/// <summary>Writes and reads the arguments of script calls. Strings travel as they are, without conversion.</summary>
public static class CallCodec
{
    public const int Done = -1;

    /// <summary>Gives <see cref="Done"/>, or the place in the signature where an argument did not fit.</summary>
    public static int Write(ByteBuffer buffer, CallSignature signature, ICallArguments arguments)
    {
        for (int i = 0; i < signature.Fields.Length; i++)
        {
            if (!WriteElement(buffer, signature.Fields[i], arguments, i + 1))
                return signature.Fields[i].Position;
        }

        return Done;
    }

    /// <summary>Gives <see cref="Done"/>, or the place in the signature where the bytes ended or made no sense.</summary>
    public static int Read(ByteBuffer buffer, CallSignature signature, ICallResults results)
    {
        foreach (CallField field in signature.Fields)
        {
            if (!ReadValue(buffer, field, results))
                return field.Position;
        }

        return Done;
    }

    private static bool WriteElement(ByteBuffer buffer, CallField field, ICallArguments arguments, int n)
    {
        arguments.Enter(n);
        bool written = WriteValue(buffer, field, arguments);
        arguments.Leave();
        return written;
    }

    private static bool WriteValue(ByteBuffer buffer, CallField field, ICallArguments value)
    {
        if (NumberCoding(field.Kind) is { } coding)
        {
            LuaRpcUtilis.writeHandlers[(int)coding](buffer, value.Number());
            return true;
        }

        switch (field.Kind)
        {
            case 'b':
                if (!value.TryBoolean(out bool flag))
                    return false;
                buffer.WriteByte(flag ? (byte)1 : (byte)0);
                return true;
            case 's' or 'S':
                return value.TryBytes(out ReadOnlySpan<byte> bytes) && WriteLength(buffer, bytes.Length, field.Kind == 'S')
                    && Append(buffer, bytes);
            case 'P' or 'p':
                return value.TryMessage(out ReadOnlySpan<byte> name, out ReadOnlySpan<byte> data) && WriteMessage(buffer, name, data);
            case 't' or 'T':
                return WriteTable(buffer, field, value);
            default:
                return false;
        }
    }

    private static bool WriteTable(ByteBuffer buffer, CallField table, ICallArguments value)
    {
        int count = value.TableLength();
        if (count < 0 || !WriteLength(buffer, count, table.Kind == 'T'))
            return false;
        for (int i = 1; i <= count; i++)
        {
            if (table.Fields.Length == 1)
            {
                if (!WriteElement(buffer, table.Fields[0], value, i))
                    return false;
                continue;
            }

            value.Enter(i);
            bool written = value.TableLength() >= 0;
            for (int k = 0; written && k < table.Fields.Length; k++)
                written = WriteElement(buffer, table.Fields[k], value, k + 1);
            value.Leave();
            if (!written)
                return false;
        }

        return true;
    }

    private static bool WriteMessage(ByteBuffer buffer, ReadOnlySpan<byte> name, ReadOnlySpan<byte> data) =>
        WriteLength(buffer, name.Length, wide: false) && WriteLength(buffer, data.Length, wide: true) && Append(buffer, name)
            && Append(buffer, data);

    // A length that its field can't hold would shift everything behind it.
    private static bool WriteLength(ByteBuffer buffer, int length, bool wide)
    {
        if (length > (wide ? ushort.MaxValue : byte.MaxValue))
            return false;
        if (wide)
            buffer.WriteUShort((ushort)length);
        else
            buffer.WriteByte((byte)length);
        return true;
    }

    private static bool Append(ByteBuffer buffer, ReadOnlySpan<byte> bytes)
    {
        buffer.WriteSpan(bytes);
        return true;
    }

    private static bool ReadValue(ByteBuffer buffer, CallField field, ICallResults results)
    {
        if (NumberCoding(field.Kind) is { } coding)
        {
            if (buffer.UnReadCount < LuaRpcUtilis.sizeHandles[(int)coding]())
                return false;
            results.Number(LuaRpcUtilis.readHandlers[(int)coding](buffer));
            return true;
        }

        switch (field.Kind)
        {
            case 'b':
                if (buffer.UnReadCount < 1)
                    return false;
                results.Boolean(buffer.ReadByte() != 0);
                return true;
            case 's' or 'S':
                if (!ReadLength(buffer, field.Kind == 'S', out int length) || buffer.UnReadCount < length)
                    return false;
                results.Bytes(buffer.ReadSpan(length));
                return true;
            case 'P' or 'p':
                if (!ReadLength(buffer, wide: false, out int name) || !ReadLength(buffer, wide: true, out int data)
                    || buffer.UnReadCount < name + data)
                    return false;
                results.Message(buffer.ReadSpan(name), buffer.ReadSpan(data));
                return true;
            case 't' or 'T':
                return ReadTable(buffer, field, results);
            default:
                return false;
        }
    }

    private static bool ReadTable(ByteBuffer buffer, CallField table, ICallResults results)
    {
        // Every element takes a byte at least, so a count beyond the rest is wrong from the start.
        if (!ReadLength(buffer, table.Kind == 'T', out int count) || buffer.UnReadCount < count)
            return false;
        results.BeginTable(count);
        for (int i = 1; i <= count; i++)
        {
            if (table.Fields.Length > 1)
                results.BeginTable(table.Fields.Length);
            for (int k = 0; k < table.Fields.Length; k++)
            {
                if (!ReadValue(buffer, table.Fields[k], results))
                    return false;
                if (table.Fields.Length > 1)
                    results.Store(k + 1);
            }

            results.Store(i);
        }

        return true;
    }

    private static bool ReadLength(ByteBuffer buffer, bool wide, out int length)
    {
        length = 0;
        if (buffer.UnReadCount < (wide ? 2 : 1))
            return false;
        length = wide ? buffer.ReadUShort() : buffer.ReadByte();
        return true;
    }

    private static ELuaPackType? NumberCoding(char kind) => kind switch
    {
        'C' => ELuaPackType.eByte,
        'c' => ELuaPackType.eSByte,
        'H' => ELuaPackType.eUShort,
        'h' => ELuaPackType.eShort,
        'I' => ELuaPackType.eUInt,
        'i' => ELuaPackType.eInt,
        'd' => ELuaPackType.eDouble,
        _ => null,
    };
}
