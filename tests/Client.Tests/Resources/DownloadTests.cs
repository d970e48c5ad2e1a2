using System.Text;
using Corelay.DLL;
using Corelay.Demo.Server;
using Corelay.Formats;
using Corelay.Game.ResourceLoader;

namespace Client.Tests.Resources;

[Collection("Runtime")]
public sealed class DownloadTests : IDisposable
{
    private readonly ResourceRig _rig = new();

    public void Dispose()
    {
        ResourceServer.Patience = TimeSpan.FromSeconds(60);
        _rig.Dispose();
    }

    [Fact]
    public void Start_up_files_arrive_before_the_scripts_and_stay_for_the_next_start()
    {
        _rig.Serve("script/Main.lua", "print(1)", atStart: true);
        _rig.Package("configs/global.csv", "packaged");
        _rig.Serve("configs/global.csv", "packaged", atStart: true);
        _rig.PublishCatalogue();
        Assert.True(_rig.Start());

        LoadStartUpFiles();

        Assert.Equal("print(1)", Brisa.GetPkgFileDataAsString("script/Main.lua", true));
        Assert.Equal("packaged", Brisa.GetPkgFileDataAsString("configs/global.csv", true));
        Assert.Null(Brisa.GetPkgFileDataAsString("script/Other.lua", true));
        Assert.DoesNotContain(_rig.Server.Requests, r => r.EndsWith(ResourceName.Of("configs/global.csv"), StringComparison.Ordinal));

        _rig.Server.Requests.Clear();
        _rig.Start();
        LoadStartUpFiles();
        Assert.Equal(["GET /_Linux/VersionInfo.sha256", "GET /_Linux/VersionInfo"], _rig.Server.Requests);

        _rig.Serve("script/Main.lua", "print(2)", atStart: true);
        _rig.PublishCatalogue();
        _rig.Start();
        LoadStartUpFiles();
        Assert.Equal("print(2)", Brisa.GetPkgFileDataAsString("script/Main.lua", true));
    }

    public enum BadDay { Busy, CutOff, Damaged, Silent }

    [Theory]
    [InlineData(BadDay.Busy)]
    [InlineData(BadDay.CutOff)]
    [InlineData(BadDay.Damaged)]
    [InlineData(BadDay.Silent)]
    public void A_failed_transfer_is_tried_again_and_leaves_no_half_file(BadDay day)
    {
        _rig.Serve("script/Main.lua", "print(1)", atStart: true);
        _rig.PublishCatalogue();
        _rig.Start();
        ResourceServer.Patience = TimeSpan.FromMilliseconds(day == BadDay.Silent ? 50 : 5000);
        _rig.Server.Faults = new FileFaults
        {
            BusyTries = day == BadDay.Busy ? 3 : 0,
            CutOff = day == BadDay.CutOff,
            Damaged = day == BadDay.Damaged,
            Silent = day == BadDay.Silent,
        };

        var notify = new DownloadNotify();
        LoadMainDepsOperation load = ResourceLoaderManager.LoadAllDeps(notify);
        _rig.Until(() => _rig.Log.Any(line => line.StartsWith("Error: Download", StringComparison.Ordinal)));
        Assert.False(File.Exists(_rig.CacheFile("script/Main.lua")));
        _rig.Server.Faults = new FileFaults { BusyTries = _rig.Server.Faults.BusyTries };
        _rig.Until(load.IsDone);

        Assert.False(load.HasError());
        Assert.Equal("print(1)", Brisa.GetPkgFileDataAsString("script/Main.lua", true));
        Assert.Equal((8, 8), (notify.BytesReceived, notify.TotalBytes));
    }

    [Fact]
    public void A_file_that_never_comes_is_reported_once_and_can_be_asked_for_again()
    {
        _rig.Serve("script/Main.lua", "print(1)", atStart: true);
        _rig.PublishCatalogue();
        _rig.Start();
        List<string> failed = [];
        ResourceLoaderManager.ErrorCallBack = failed.Add;
        _rig.Server.Faults.BusyTries = 11;

        LoadMainDepsOperation load = ResourceLoaderManager.LoadAllDeps(new DownloadNotify());
        _rig.Until(load.IsDone);
        Assert.True(load.HasError());
        Assert.Equal([ResourceName.Of("script/Main.lua")], failed);

        LoadStartUpFiles();
        Assert.Equal("print(1)", Brisa.GetPkgFileDataAsString("script/Main.lua", true));
    }

    [Fact]
    public void Damage_in_the_cache_is_noticed_and_mended_at_the_next_start()
    {
        _rig.Serve("script/Short.lua", "print(1)", atStart: true);
        _rig.Serve("script/Changed.lua", "print(2)", atStart: true);
        _rig.Serve("script/Gone.lua", "print(3)", atStart: true);
        _rig.PublishCatalogue();
        _rig.Start();
        LoadStartUpFiles();

        File.WriteAllText(_rig.CacheFile("script/Short.lua"), "pri");
        File.WriteAllText(_rig.CacheFile("script/Changed.lua"), "print(7)");
        File.Delete(_rig.CacheFile("script/Gone.lua"));
        _rig.Start();
        LoadStartUpFiles();

        Assert.Equal(
            ["print(1)", "print(2)", "print(3)"],
            ((string[])["Short", "Changed", "Gone"]).Select(name => Brisa.GetPkgFileDataAsString($"script/{name}.lua", true)));
    }

    [Fact]
    public void A_client_that_ends_within_a_download_leaves_the_old_file_or_the_new_one()
    {
        string old = new('a', 400_000), next = new('b', 400_000);
        _rig.Serve("script/Main.lua", old, atStart: true);
        _rig.PublishCatalogue();
        _rig.Start();
        LoadStartUpFiles();
        _rig.Serve("script/Main.lua", next, atStart: true);
        _rig.PublishCatalogue();

        for (int frames = 0; frames < 12; frames++)
        {
            _rig.Start();
            ResourceLoaderManager.LoadAllDeps(new DownloadNotify());
            _rig.Frames(frames);
            File.WriteAllText(Path.Combine(_rig.CacheFolder, "other.part"), "what a killed client leaves behind");
            _rig.Start();
            Assert.Contains(Brisa.GetPkgFileDataAsString("script/Main.lua", true), (string[])[old, next]);
            Assert.Empty(Directory.GetFiles(_rig.CacheFolder, "*.part"));
        }
        LoadStartUpFiles();
        Assert.Equal(next, Brisa.GetPkgFileDataAsString("script/Main.lua", true));
    }

    [Fact]
    public void A_server_without_digests_is_an_older_one_but_a_failing_list_is_a_failure()
    {
        _rig.Serve("script/Main.lua", "print(1)", atStart: true);
        _rig.PublishCatalogue(withDigests: false);
        Assert.True(_rig.Start());
        LoadStartUpFiles();
        Assert.Equal("print(1)", Brisa.GetPkgFileDataAsString("script/Main.lua", true));

        _rig.PublishCatalogue();
        _rig.Server.Faults = new FileFaults { Path = DigestList.Extension, BusyTries = 1000 };
        Assert.False(_rig.Start());

        _rig.Server.Faults = new FileFaults();
        LoadVersionInfoOperation again = ResourceLoaderManager.LoadVersionInfo();
        _rig.Until(again.IsDone);
        Assert.True(ResourceLoaderManager.IsVersionLoaded());
    }

    [Fact]
    public void Without_a_server_the_package_alone_starts_the_game()
    {
        _rig.Package("script/Main.lua", "print(1)");
        _rig.Serve("script/Main.lua", "print(1)", atStart: true);
        _rig.PublishCatalogue();
        _rig.PackageCatalogue();
        _rig.TakesPackagedCatalogue = true;
        Assert.True(_rig.Start());
        LoadStartUpFiles();
        Assert.Equal("print(1)", Brisa.GetPkgFileDataAsString("script/Main.lua", true));
        Assert.Empty(_rig.Server.Requests);
    }

    [Fact]
    public void Two_clients_side_by_side_have_a_cache_each()
    {
        _rig.PublishCatalogue();
        Directory.CreateDirectory(_rig.CacheFolder);
        using (new FileStream(Path.Combine(_rig.CacheFolder, "DiskInfo"), FileMode.Create, FileAccess.ReadWrite, FileShare.None))
        {
            Assert.True(_rig.Start());
            Assert.Equal(_rig.CacheFolder + "0", ResourceLoaderManager.GetRealCacheDataPath());
        }
        _rig.Start();
        Assert.Equal(_rig.CacheFolder, ResourceLoaderManager.GetRealCacheDataPath());
    }

    [Fact]
    public void Wild_catalogues_are_refused_with_one_line()
    {
        _rig.Serve("a", "a");
        _rig.Serve("b", "b", needs: ["a"]);
        byte[] catalogue = VersionInfo.Write([], [], [new() { Name = ResourceName.Of("a") }, new() { Name = ResourceName.Of("b") }]);
        foreach (byte[] wild in (byte[][])[[], [1, 2, 3], catalogue[..^3], Changed(catalogue, 4, 0xff), Changed(catalogue, 16 + 40, 9)])
        {
            _rig.PublishCatalogue(wild);
            _rig.Log.Clear();
            Assert.False(_rig.Start());
            Assert.Single(_rig.Log, line => line.StartsWith("Error", StringComparison.Ordinal));
        }

        // Names are free text there. One that leads out of the folder must not be fetched.
        byte[] climbing = (byte[])catalogue.Clone();
        Encoding.ASCII.GetBytes("../../../../../../../tmp/climbing").AsSpan(0, 32).CopyTo(climbing.AsSpan(16));
        _rig.PublishCatalogue(climbing);
        Assert.True(_rig.Start());
        Assert.False(ResourceLoaderManager.PreloadResourceMD5("../../../../../../../tmp/climbin", null, null));
        Assert.Equal(0, ResourceLoaderManager.PreloadSetCount());

        static byte[] Changed(byte[] bytes, int index, byte value)
        {
            byte[] changed = [.. bytes];
            changed[index] = value;
            return changed;
        }
    }

    private void LoadStartUpFiles()
    {
        LoadMainDepsOperation load = ResourceLoaderManager.LoadAllDeps(new DownloadNotify());
        _rig.Until(load.IsDone);
        Assert.False(load.HasError(), string.Join('\n', _rig.Log));
    }
}
