using System.Buffers.Binary;
using System.Text;
using Corelay.Formats;

namespace Corelay.Game.ResourceLoader;

/// <summary>One file of the version catalogue.</summary>
public sealed class ResourceInfo
{
    /// <summary>See <see cref="ResourceName"/>.</summary>
    public required string Name { get; init; }

    /// <summary>Stamp of the file's present content. Nothing is computed from it; equal stamps mean equal content.</summary>
    public uint CRCValue { get; init; }

    public uint Size { get; init; }

    /// <summary>Names of all files that this one needs, directly or through others. Null when it needs none.</summary>
    public string[]? Deps { get; set; }

    public int DepsCount => Deps?.Length ?? 0;
}

/// <summary>
/// The version catalogue: every file of a resource version, and the two sets that must be there before the scripts start.
/// </summary>
/// <remarks>
/// Little-endian. Header of four 32-bit words: unused, number of records, end of the first-load set, number of
/// bytes-load records. Then the records of 41 bytes: name (32), stamp (4), size (4), number of needed files (1). Then,
/// record by record, the indices of the needed files, 32 bits each.
/// </remarks>
public sealed class VersionInfo
{
    private const int HeaderSize = 16;
    private const int RecordSize = ResourceName.Length + 9;

    private Dictionary<string, ResourceInfo> _infos = [];
    private List<ResourceInfo> _bytesLoad = [];
    private List<ResourceInfo> _firstLoad = [];

    public bool IsLoaded { get; private set; }

    public ResourceInfo? GetResourceInfo(string name) => _infos.GetValueOrDefault(name);

    /// <summary>0 for a file that isn't listed.</summary>
    public uint GetResourceCRC(string name) => GetResourceInfo(name)?.CRCValue ?? 0;

    /// <summary>The complete set: what the needed files need is in it too.</summary>
    public string[]? GetAllDependencies(string name) => GetResourceInfo(name)?.Deps;

    /// <summary>The first-load set: start-up files that may need archives.</summary>
    public IReadOnlyList<ResourceInfo> GetLoadDeps() => _firstLoad;

    /// <summary>The bytes-load set: start-up files that need no archives.</summary>
    public IReadOnlyList<ResourceInfo> GetBytesDeps() => _bytesLoad;

    public IReadOnlyCollection<ResourceInfo> Infos => _infos.Values;

    /// <summary>The same by name, in a map that belongs to the caller.</summary>
    public Dictionary<string, ResourceInfo> CopyInfos() => new(_infos);

    /// <summary>Reads a catalogue. One that doesn't hold together throws, and this object stays as it was.</summary>
    public void Setup(ReadOnlySpan<byte> bytes)
    {
        if (bytes.Length < HeaderSize)
            throw new InvalidDataException($"Version catalogue of {bytes.Length} bytes");
        uint count = BinaryPrimitives.ReadUInt32LittleEndian(bytes[4..]);
        uint firstLoadEnd = BinaryPrimitives.ReadUInt32LittleEndian(bytes[8..]);
        uint bytesLoadCount = BinaryPrimitives.ReadUInt32LittleEndian(bytes[12..]);
        if (count > (bytes.Length - HeaderSize) / RecordSize)
            throw new InvalidDataException($"Version catalogue of {bytes.Length} bytes promises {count} records");

        var records = new List<(ResourceInfo Info, int DepsCount)>((int)count);
        var infos = new Dictionary<string, ResourceInfo>((int)count);
        var bytesLoad = new List<ResourceInfo>();
        var firstLoad = new List<ResourceInfo>();
        for (int i = 0; i < count; i++)
        {
            ReadOnlySpan<byte> record = bytes.Slice(HeaderSize + (i * RecordSize), RecordSize);
            var info = new ResourceInfo
            {
                Name = Encoding.UTF8.GetString(record[..ResourceName.Length]),
                CRCValue = BinaryPrimitives.ReadUInt32LittleEndian(record[32..]),
                Size = BinaryPrimitives.ReadUInt32LittleEndian(record[36..]),
            };
            if (!infos.TryAdd(info.Name, info))
                throw new InvalidDataException($"Version catalogue lists {info.Name} twice");
            records.Add((info, record[40]));
            if (i < bytesLoadCount)
                bytesLoad.Add(info);
            else if (i < firstLoadEnd)
                firstLoad.Add(info);
        }
        ReadDependencies(records, bytes[(HeaderSize + ((int)count * RecordSize))..]);

        (_infos, _bytesLoad, _firstLoad) = (infos, bytesLoad, firstLoad);
        IsLoaded = true;
    }

    private static void ReadDependencies(List<(ResourceInfo Info, int DepsCount)> records, ReadOnlySpan<byte> indices)
    {
        if (records.Sum(r => (long)r.DepsCount) > indices.Length / 4)
            throw new InvalidDataException("Version catalogue ends within its dependencies");
        foreach ((ResourceInfo info, int depsCount) in records)
        {
            if (depsCount == 0)
                continue;
            info.Deps = new string[depsCount];
            for (int i = 0; i < depsCount; i++)
            {
                uint index = BinaryPrimitives.ReadUInt32LittleEndian(indices);
                indices = indices[4..];
                if (index >= records.Count)
                    throw new InvalidDataException($"Out of range: {info.Name} needs file {index} of {records.Count}");
                info.Deps[i] = records[(int)index].Info.Name;
            }
        }
    }

    /// <summary>The catalogue file of these sets, in this order. Needed files are given by name and must be among them.</summary>
    public static byte[] Write(
        IReadOnlyCollection<ResourceInfo> bytesLoad, IReadOnlyCollection<ResourceInfo> firstLoad, IReadOnlyCollection<ResourceInfo> others)
    {
        ResourceInfo[] records = [.. bytesLoad, .. firstLoad, .. others];
        var indexOf = records.Index().ToDictionary(r => r.Item.Name, r => r.Index);
        using var stream = new MemoryStream();
        using var writer = new BinaryWriter(stream);
        writer.Write(0);
        writer.Write(records.Length);
        writer.Write(bytesLoad.Count + firstLoad.Count);
        writer.Write(bytesLoad.Count);
        foreach (ResourceInfo info in records)
        {
            writer.Write(Encoding.ASCII.GetBytes(info.Name));
            writer.Write(info.CRCValue);
            writer.Write(info.Size);
            writer.Write(checked((byte)info.DepsCount));
        }
        foreach (string needed in records.SelectMany(r => r.Deps ?? []))
            writer.Write(indexOf[needed]);
        writer.Flush();
        return stream.ToArray();
    }
}
