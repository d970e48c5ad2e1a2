/*
 * Checks the bytes and the rules of the two catalogues: VersionInfo, which lists the files of a
 * version with their needs, and DiskInfo, which records the files in the cache with their stamps.
 * The DiskInfo tests work on one file in a temporary folder; Write opens it, adds records and
 * closes it, like one run of a client. DiskRecord.ReadAll then tells what really reached the disk.
 */
using System.Text;
using Corelay.Formats;
using Corelay.Game.ResourceLoader;

namespace Client.Tests.Resources;

[Collection("Runtime")]
public sealed class CatalogueTests : IDisposable
{
    private readonly TestRun _run = new();
    private readonly string _folder = Directory.CreateTempSubdirectory("catalogue").FullName;

    private string FilePath => Path.Combine(_folder, "DiskInfo");

    public void Dispose()
    {
        _run.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    [Fact]
    public void The_version_catalogue_has_its_two_start_up_sets_and_complete_needs()
    {
        ResourceInfo[] files = [.. "abcdefgh".Select(c => new ResourceInfo { Name = new string(c, 32), CRCValue = c, Size = 10 })];
        // The last file needs one from the first set and one from its own, so needs may cross the
        // sets.
        files[7].Deps = [files[0].Name, files[6].Name];
        byte[] bytes = VersionInfo.Write(files[..2], files[2..5], files[5..]);

        var version = new VersionInfo();
        version.Setup(bytes);

        Assert.Equal(files[..2].Select(f => f.Name), version.GetBytesDeps().Select(f => f.Name));
        Assert.Equal(files[2..5].Select(f => f.Name), version.GetLoadDeps().Select(f => f.Name));
        Assert.Equal(files[7].Deps, version.GetAllDependencies(files[7].Name));
        // A file without needs gives null, not an empty list.
        Assert.Null(version.GetAllDependencies(files[0].Name));
        Assert.Equal(((uint)'h', 0u), (version.GetResourceCRC(files[7].Name), version.GetResourceCRC("unknown")));
        // 16 bytes of head, 41 for each of 8 files and 8 for the two needs make 352.
        Assert.Equal(16 + (8 * 41) + 8, bytes.Length);
        Assert.Equal([0, 0, 0, 0, 8, 0, 0, 0, 5, 0, 0, 0, 2, 0, 0, 0, (byte)'a'], bytes[..17]);
    }

    [Fact]
    public void The_cache_catalogue_keeps_every_record_and_changes_stamps_in_place()
    {
        string a = Name('a'), b = Name('b');
        Write([(a, 1), (b, 2)]);
        // A second run over the same file: the stamp of a goes from 1 to 3 in its old place, and
        // no third record appears.
        Write([(a, 3)]);

        Assert.Equal([new DiskRecord(a, 3), new DiskRecord(b, 2)], DiskRecord.ReadAll(File.ReadAllBytes(FilePath)));
        var packaged = new DiskInfo();
        // Set up from bytes instead of a path, the catalogue can be read but not added to. HasFile
        // wants both the name and the stamp to match.
        packaged.Setup(File.ReadAllBytes(FilePath));
        Assert.Equal((true, false, 0u), (packaged.HasFile(a, 3), packaged.HasFile(a, 1), packaged.GetCRC("unknown")));
        Assert.False(packaged.AddFile(a, 4));
    }

    [Fact]
    public async Task A_closed_catalogue_lets_no_recorded_file_be_replaced()
    {
        var cache = new DiskInfo();
        cache.Setup(FilePath);
        cache.AddFile(Name('a'), 1);
        cache.Destory();
        await Assert.ThrowsAsync<InvalidOperationException>(() => cache.WithdrawAsync(Name('a')));
    }

    [Fact]
    public void Records_behind_a_damaged_one_never_come_back()
    {
        Write([(Name('a'), 1), (Name('b'), 2), (Name('c'), 3)]);
        byte[] file = File.ReadAllBytes(FilePath);
        // Records have a fixed size, so this is the first byte of the second one. The three bytes
        // added below stand for a record that was cut short.
        file[DiskRecord.FileInfoSize] ^= 1;
        File.WriteAllBytes(FilePath, [.. file, 1, 2, 3]);

        // Opening has to cut the file after a. Otherwise the sound record c would come back behind
        // the new d.
        Write([(Name('d'), 4)]);

        Assert.Equal("ad", string.Concat(DiskRecord.ReadAll(File.ReadAllBytes(FilePath)).Select(r => r.Name[0])));
    }

    [Fact]
    public void A_record_that_a_full_disk_refused_is_written_with_the_next()
    {
        var catalogue = new DiskInfo();
        Assert.True(catalogue.Setup(new FullDisk(FilePath)));
        foreach (char c in "abcd")
            Assert.True(catalogue.AddFile(Name(c), c));
        catalogue.Destory();

        Assert.Equal("abcd", string.Concat(DiskRecord.ReadAll(File.ReadAllBytes(FilePath)).Select(r => r.Name[0])));
    }

    [Fact]
    public void Names_are_hashed_from_utf8_and_only_hashes_may_become_paths()
    {
        Assert.Equal("900150983cd24fb0d6963f7d28e17f72", ResourceName.Of("abc"));
        Assert.Equal(Convert.ToHexStringLower(System.Security.Cryptography.MD5.HashData(Encoding.UTF8.GetBytes("图标"))),
            ResourceName.Of("图标"));
        Assert.True(ResourceName.IsSound(ResourceName.Of("abc")));
        // The last name has the right length of 32, so the characters have to be checked as well.
        Assert.All((string[])["", "../../../../../../../../../etc/pw", new('a', 31), new string('a', 31) + "\0"],
            name => Assert.False(ResourceName.IsSound(name)));
    }

    private void Write((string Name, uint Crc)[] records)
    {
        var catalogue = new DiskInfo();
        Assert.True(catalogue.Setup(FilePath));
        foreach ((string name, uint crc) in records)
            Assert.True(catalogue.AddFile(name, crc));
        catalogue.Destory();
    }

    private static string Name(char c) => new(c, 32);

    /// <summary>Refuses the second and third write.</summary>
    private sealed class FullDisk(string path) : FileStream(path, FileMode.Create)
    {
        private int _writes;

        public override void Write(ReadOnlySpan<byte> buffer)
        {
            // Refused writes count too, so the fourth one goes through.
            if (++_writes is 2 or 3)
                throw new IOException("No space left on device");
            base.Write(buffer);
        }
    }
}
