/*
 * Checks how files get from server or package into the cache, and that a client never takes a
 * half, old or damaged file for the right one. A test serves or packages files, publishes the
 * catalogue and starts a client on the rig; starting again without finishing a load plays a client
 * that was killed. LoadStartUpFiles then runs frames until the start-up set is there and demands
 * that it had no error. The server records its requests and can be told to fail in chosen ways.
 */
using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;
using Corelay.DLL;
using Corelay.Demo.Server;
using Corelay.Formats;
using Corelay.Game.ResourceLoader;
using Engine;

namespace Client.Tests.Resources;

[Collection("Runtime")]
public sealed class DownloadTests : IDisposable
{
    private readonly ResourceRig _rig = new();

    public void Dispose() => _rig.Dispose();

    [Fact]
    public void Start_up_files_arrive_before_the_scripts_and_stay_for_the_next_start()
    {
        _rig.Serve("script/Main.lua", "print(1)", atStart: true);
        // The packaged bytes equal the served ones, so the client can use them and need not ask
        // the server.
        _rig.Package("configs/global.csv", "packaged");
        _rig.Serve("configs/global.csv", "packaged", atStart: true);
        _rig.PublishCatalogue();
        Assert.True(_rig.Start());

        LoadStartUpFiles();

        Assert.Equal("print(1)", Brisa.GetPkgFileDataAsString("script/Main.lua", true));
        Assert.Equal("packaged", Brisa.GetPkgFileDataAsString("configs/global.csv", true));
        Assert.Null(Brisa.GetPkgFileDataAsString("script/Other.lua", true));
        Assert.DoesNotContain(_rig.Server.Requests, r => r.EndsWith(ResourceName.Of("configs/global.csv"), StringComparison.Ordinal));

        // From here only the second start is recorded. It asks for the digest and the catalogue
        // and finds all the files in place.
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

    [Fact]
    public void A_start_up_file_may_need_one_that_is_there_already()
    {
        _rig.Package("configs/list.csv", "packaged");
        _rig.Serve("configs/list.csv", "packaged", atStart: true);
        // The needed file lies in the package and is not fetched, so the load must not wait for
        // its transfer. No user may stay counted afterwards.
        _rig.Serve("configs/index", "new", atStart: true, needs: ["configs/list.csv"]);
        _rig.PublishCatalogue();
        _rig.Start();

        LoadStartUpFiles();

        Assert.Equal("new", Brisa.GetPkgFileDataAsString("configs/index", true));
        Assert.Empty(ResourceLoaderManager.CountUsers());
    }

    public enum Fault { Busy, CutOff, Damaged, Silent }

    [Theory]
    [InlineData(Fault.Busy)]
    [InlineData(Fault.CutOff)]
    [InlineData(Fault.Damaged)]
    [InlineData(Fault.Silent)]
    public void A_failed_transfer_is_tried_again_and_leaves_no_half_file(Fault fault)
    {
        _rig.Serve("script/Main.lua", "print(1)", atStart: true);
        _rig.PublishCatalogue();
        _rig.Start();
        // A silent server shows only by running out of patience, so that case gets 50 ms. The
        // setting is static and is put back below before the second try.
        ResourceServer.Patience = fault == Fault.Silent ? TimeSpan.FromMilliseconds(50) : Waiting.Limit;
        _rig.Server.Faults = new FileFaults
        {
            BusyTries = fault == Fault.Busy ? 3 : 0,
            CutOff = fault == Fault.CutOff,
            Damaged = fault == Fault.Damaged,
            Silent = fault == Fault.Silent,
        };

        var notify = new DownloadNotify();
        LoadMainDepsOperation load = ResourceLoaderManager.LoadAllDeps(notify);
        // Waits for the first failure to be logged, and only then looks whether something was left
        // under the final name.
        _rig.Until(() => _rig.Log.Any(line => line.StartsWith("Error: Download", StringComparison.Ordinal)));
        Assert.False(File.Exists(_rig.CacheFile("script/Main.lua")));
        // Ends the other faults but carries the busy count over, so that case still has to get
        // through its refusals.
        _rig.Server.Faults = new FileFaults { BusyTries = _rig.Server.Faults.BusyTries };
        ResourceServer.Patience = Waiting.Limit;
        _rig.Until(load.IsDone);

        Assert.False(load.HasError());
        Assert.Equal("print(1)", Brisa.GetPkgFileDataAsString("script/Main.lua", true));
        // print(1) has 8 bytes. Bytes from failed tries must not be counted, or more than the
        // total would have been received.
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
        // Enough busy answers to make the first load give up; the second load then succeeds.
        _rig.Server.Faults.BusyTries = 11;
        // The pauses between tries follow the clock of the game, so long frames let them pass
        // without real waiting.
        _rig.SecondsPerFrame = 1;

        LoadMainDepsOperation load = ResourceLoaderManager.LoadAllDeps(new DownloadNotify());
        _rig.Until(load.IsDone);
        Assert.True(load.HasError());
        Assert.Equal([ResourceName.Of("script/Main.lua")], failed);

        LoadStartUpFiles();
        Assert.Equal("print(1)", Brisa.GetPkgFileDataAsString("script/Main.lua", true));
    }

    [Theory]
    [InlineData(null, 0.25 + 0.5 + 1 + 2)]
    [InlineData(3, 4 * 3)]
    public void A_busy_server_gets_its_pause(int? retryAfter, double seconds)
    {
        _rig.Serve("script/Main.lua", "print(1)", atStart: true);
        _rig.PublishCatalogue();
        _rig.Start();
        _rig.Server.Faults = new FileFaults { BusyTries = 4, RetryAfter = retryAfter };
        double start = Runtime.Current.Clock.RealTime;
        LoadStartUpFiles();
        // Only a lower limit, since frames and transfers add time of their own.
        Assert.True(Runtime.Current.Clock.RealTime - start >= seconds);
    }

    [Fact]
    public void A_refused_certificate_is_logged_with_its_reason()
    {
        // Signed by itself and valid for a long time, so the client refuses it for its missing
        // trust and not for its age.
        using var key = ECDsa.Create();
        using X509Certificate2 certificate = new CertificateRequest("CN=nobody", key, HashAlgorithmName.SHA256)
            .CreateSelfSigned(DateTimeOffset.UnixEpoch, DateTimeOffset.UnixEpoch.AddYears(200));
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        // The handshakes are not awaited, so one that the client breaks off does not end the loop.
        // The token can only keep the task from starting; the loop ends when the listener is
        // disposed and accepting throws.
        _ = Task.Run(async () =>
        {
            while (true)
                _ = new SslStream((await listener.AcceptTcpClientAsync()).GetStream()).AuthenticateAsServerAsync(certificate);
        }, TestContext.Current.CancellationToken);

        Assert.False(_rig.Start($"https://{listener.LocalEndpoint}"));
        Assert.Contains(_rig.Log, line => line.Contains("certificate", StringComparison.Ordinal));
    }

    [Fact]
    public void A_file_that_a_patch_has_removed_is_no_longer_read_from_the_cache()
    {
        _rig.Serve("script/Old.lua", "print(1)", atStart: true);
        _rig.PublishCatalogue();
        _rig.Start();
        LoadStartUpFiles();
        // An empty catalogue takes the place of the first. The file may still lie in the cache,
        // but the catalogue decides what can be read.
        _rig.PublishCatalogue(VersionInfo.Write([], [], []));
        Assert.True(_rig.Start());
        Assert.Null(Brisa.GetPkgFileData("script/Old.lua", true));
    }

    [Fact]
    public void A_new_file_whose_record_was_never_written_does_not_pass_for_the_old_one()
    {
        Publish("print(1)");
        LoadStartUpFiles();

        // One frame starts the transfer; the client ends before the frame that would record it.
        Publish("print(2)");
        ResourceLoaderManager.LoadAllDeps(new DownloadNotify());
        _rig.Frames(1);
        // Waits without running frames: the new bytes reach the disk, but the client never gets to
        // record them.
        Waiting.Until(() => File.ReadAllText(_rig.CacheFile("script/Main.lua")) == "print(2)");

        // The catalogue and the old record now agree on print(1), while the file holds print(2)
        // with the same length. Trusting the record would run the wrong script.
        Publish("print(1)");
        LoadStartUpFiles();
        Assert.Equal("print(1)", Brisa.GetPkgFileDataAsString("script/Main.lua", true));

        void Publish(string script)
        {
            _rig.Serve("script/Main.lua", script, atStart: true);
            // Without digests, these cannot be what gives the wrong content away.
            _rig.PublishCatalogue(withDigests: false);
            _rig.Start();
        }
    }

    [Fact]
    public void A_packaged_file_stays_in_use_when_the_cache_could_not_take_its_copy()
    {
        _rig.Package("notes.txt", "packaged");
        _rig.Serve("notes.txt", "packaged");
        _rig.PublishCatalogue();
        _rig.Start();

        // A folder in the place of the file makes the copy into the cache fail.
        Directory.CreateDirectory(_rig.CacheFile("notes.txt"));
        Assert.Null(LoadText("notes.txt"));
        Directory.Delete(_rig.CacheFile("notes.txt"));
        // The failure must not count against the package: with the way free again, its copy is
        // used and the server is not asked.
        Assert.Equal("packaged", LoadText("notes.txt"));
        Assert.DoesNotContain(_rig.Server.Requests, r => r.EndsWith(ResourceName.Of("notes.txt"), StringComparison.Ordinal));
    }

    [Fact]
    public void A_placeholder_reserves_room_and_never_counts_as_its_file()
    {
        string name = ResourceName.Of("notes.txt");
        _rig.Serve("notes.txt", "served");
        _rig.PublishCatalogue(withDigests: false);
        _rig.Start();
        LoadText("notes.txt");
        Assert.True(ResourceLoaderManager.IsOnLocalDisk(name, 0) && ResourceLoaderManager.IsAssetBundleDownloaded(name));

        File.Delete(_rig.CacheFile("notes.txt"));
        ResourceLoaderManager.SetWatchFileList([name]);
        // Writes zeros in the length that the catalogue gives, here the 6 bytes of "served".
        ResourceLoaderManager.CreateAllWatchFiles();
        Assert.Equal(new byte[6], File.ReadAllBytes(_rig.CacheFile("notes.txt")));
        // A new client has only the disk to go by, and must see that the file there is no more
        // than reserved room.
        _rig.Start();
        Assert.False(ResourceLoaderManager.IsOnLocalDisk(name, 0));
        Assert.Equal("served", LoadText("notes.txt"));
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

        // Three kinds of damage: a wrong length, other content of the same 8 bytes, and no file at
        // all. The second cannot be found by its length.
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

        // Ends the client after 0 to 11 frames, to catch the download at different points.
        for (int frames = 0; frames < 12; frames++)
        {
            _rig.Start();
            ResourceLoaderManager.LoadAllDeps(new DownloadNotify());
            _rig.Frames(frames);
            // Stands for the unfinished file of an earlier client; the next start has to clear it
            // away.
            File.WriteAllText(Path.Combine(_rig.CacheFolder, "other.part"), "what a killed client leaves behind");
            _rig.Start();
            // Compared as a whole, so a mix of a and b or a shorter text fails.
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
        // The fault hits only the list of digests. A list that is there but cannot be had must
        // stop the start, unlike one that the server does not have.
        _rig.Server.Faults = new FileFaults { Path = DigestList.Extension, BusyTries = 1000 };
        _rig.SecondsPerFrame = 1;
        Assert.False(_rig.Start());

        _rig.Server.Faults = new FileFaults();
        // Asks again within the same client: a failed start leaves nothing behind that prevents a
        // second try.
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
        // The package holds the catalogue as well as the script, so the client can start without a
        // single request.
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
        // Keeps the cache catalogue locked, as another running client would. The client then moves
        // to a folder with "0" added to its name, and returns to the usual one once the lock is
        // gone.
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
        // Empty, far too short, cut at the end, then two with one changed byte. Byte 4 lies in the
        // number of files: 255 of them would need over 10,000 bytes, and there are 98. Byte 56 is
        // the last one of the first record.
        foreach (byte[] wild in (byte[][])[[], [1, 2, 3], catalogue[..^3], Changed(catalogue, 4, 0xff), Changed(catalogue, 16 + 40, 9)])
        {
            _rig.PublishCatalogue(wild);
            _rig.Log.Clear();
            Assert.False(_rig.Start());
            Assert.Single(_rig.Log, line => line.StartsWith("Error", StringComparison.Ordinal));
        }

        // Names are free text there. One that leads out of the folder must not be fetched.
        byte[] climbing = (byte[])catalogue.Clone();
        // Overwrites the name of the first file. The text has 33 characters and a name 32, which
        // is why the last letter is missing below.
        Encoding.ASCII.GetBytes("../../../../../../../tmp/climbing").AsSpan(0, 32).CopyTo(climbing.AsSpan(16));
        _rig.PublishCatalogue(climbing);
        Assert.True(_rig.Start());
        // The catalogue itself passes, so the name has to be refused when the file is asked for,
        // before it joins the preload set.
        Assert.False(ResourceLoaderManager.PreloadResourceMD5("../../../../../../../tmp/climbin", null, null));
        Assert.Equal(0, ResourceLoaderManager.PreloadSetCount());

        // Works on a copy, so that the changes do not add up.
        static byte[] Changed(byte[] bytes, int index, byte value)
        {
            byte[] changed = [.. bytes];
            changed[index] = value;
            return changed;
        }
    }

    private object? LoadText(string path)
    {
        LoadFileOperation load = ResourceLoaderManager.LoadFileAsync(path, ResourceType.Text)!;
        _rig.Until(load.IsDone);
        // Null when the load has failed, which the tests use to tell a refused file from a read
        // one.
        return load.GetObject;
    }

    private void LoadStartUpFiles()
    {
        LoadMainDepsOperation load = ResourceLoaderManager.LoadAllDeps(new DownloadNotify());
        _rig.Until(load.IsDone);
        // Shows the log on failure, as the operation tells only that something went wrong.
        Assert.False(load.HasError(), string.Join('\n', _rig.Log));
    }
}
