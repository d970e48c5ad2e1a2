/*
 * Runs the resource loader, which is static, against the file server, package and cache folder of
 * a ResourceRig. A test serves its files, publishes the catalogue and then starts the client, in
 * that order, because the catalogue lists only what was served before it was published. From then
 * on time passes only through the rig's Frames and Until, so a test decides how far transfers get
 * before it looks. Results are read from three places: the loader's counters, the files in the
 * cache, and the server's request list, which tells whether something was transferred twice or not
 * at all.
 */
using Corelay.Formats;
using Corelay.Game.ResourceLoader;
using Engine;

namespace Client.Tests.Resources;

/// <summary>
/// The loader keeps its state in static members, so these tests must not run beside others that use
/// it. xUnit runs the classes of one collection one after another.
/// </summary>
[Collection("Runtime")]
public sealed class PreloadTests : IDisposable
{
    private readonly ResourceRig _rig = new();

    public void Dispose() => _rig.Dispose();

    [Fact]
    public void A_preload_brings_the_file_with_its_needs_and_counts_once()
    {
        _rig.Serve("needed", "12345");
        _rig.Serve("wanted", "123", needs: ["needed"]);
        _rig.PublishCatalogue();
        _rig.Start();
        // The total is 3 bytes of "wanted" plus 5 of "needed", which is 8. The needed file is
        // counted although the list doesn't name it, the second "wanted" adds nothing, and neither
        // does a name that the catalogue lacks.
        ResourceLoaderManager.SetWatchFileList([ResourceName.Of("wanted"), ResourceName.Of("wanted"), "unknown"]);
        Assert.Equal((8, 0), (ResourceLoaderManager.GetWatchFileTotalSize(), ResourceLoaderManager.GetWatchFileDowloadedSize()));

        var notify = new DownloadNotify();
        Assert.True(ResourceLoaderManager.PreloadResource("wanted", notify));
        // One call puts two files into the set, and the notify already knows the full 3 + 5 bytes
        // before any frame has run.
        Assert.Equal((2, 8), (ResourceLoaderManager.PreloadSetCount(), notify.TotalBytes));
        _rig.Until(() => ResourceLoaderManager.PreloadSetCount() == 0);

        Assert.Equal((8, 8), (notify.BytesReceived, ResourceLoaderManager.GetWatchFileDowloadedSize()));
        Assert.True(ResourceLoaderManager.IsOnDisk(ResourceName.Of("wanted")));
        // The file is on disk by now, so there is nothing to preload and the call returns false.
        Assert.False(ResourceLoaderManager.PreloadResource("wanted"));
    }

    [Fact]
    public void A_preload_that_fails_for_good_ends_silently_and_does_not_use_up_the_places()
    {
        for (int i = 0; i < 5; i++)
            _rig.Serve($"file{i}", $"{i}");
        _rig.PublishCatalogue();
        _rig.Start();
        // Set after Start, so that the catalogue itself still loads without trouble.
        _rig.Server.Faults.BusyTries = 11;
        // A frame of a whole second takes the pauses between tries in few frames.
        _rig.SecondsPerFrame = 1;
        List<string> failed = [];
        ResourceLoaderManager.ErrorCallBack = failed.Add;

        for (int round = 0; round < 2; round++)
        {
            for (int i = 0; i < 5; i++)
                ResourceLoaderManager.PreloadResource($"file{i}");
            _rig.Until(() => ResourceLoaderManager.PreloadSetCount() == 0);
            // The files are absent after the first round and present after the second. The second
            // round can only succeed if the failed preloads have left the set and may be asked for
            // again.
            Assert.Equal(round == 1, ResourceLoaderManager.IsOnDisk(ResourceName.Of("file4")));
        }
        // Failed preloads don't reach the error callback, since nobody waits for them.
        Assert.Empty(failed);
    }

    [Fact]
    public void A_file_that_somebody_waits_for_overtakes_the_preloads()
    {
        // Only the last file, file7, belongs to the start files. It is also preloaded last, so
        // without precedence seven others would go before it.
        for (int i = 0; i < 8; i++)
            _rig.Serve($"file{i}", $"{i}", atStart: i == 7);
        _rig.PublishCatalogue();
        _rig.Start();
        for (int i = 0; i < 8; i++)
            ResourceLoaderManager.PreloadResource($"file{i}");

        // Starting the client has already made requests, which would spoil the exact comparisons
        // below.
        _rig.Server.Requests.Clear();
        LoadMainDepsOperation load = ResourceLoaderManager.LoadAllDeps(new DownloadNotify());
        // One frame starts what goes first. Preloads that later frames start could reach the server before it.
        _rig.Frames(1);
        // This waits without running frames, because the request reaches the server in real time
        // while a further frame could start other transfers.
        Waiting.Until(() => !_rig.Server.Requests.IsEmpty);
        Assert.Equal(["GET /_Linux/" + ResourceName.Of("file7")], _rig.Server.Requests);
        _rig.Until(load.IsDone);
        _rig.Until(() => ResourceLoaderManager.PreloadSetCount() == 0);
        // Eight files and eight requests: file7 was both preloaded and loaded, yet transferred
        // once.
        Assert.Equal(8, _rig.Server.Requests.Count);
    }

    [Fact]
    public void The_background_download_hands_out_few_files_at_a_time_and_only_over_the_right_network()
    {
        string[] names = [.. Enumerable.Range(0, 25).Select(i => $"icons/{i}.png")];
        foreach (string name in names)
            _rig.Serve(name, name);
        _rig.PublishCatalogue();
        _rig.Start();
        DataManager.globalDataProvider.DownloadInfos.Clear();
        // The last name is not in the catalogue. It must neither add to the total size nor keep
        // the download from ending.
        DataManager.globalDataProvider.DownloadInfos.AddRange([.. names.Select(ResourceName.Of), ResourceName.Of("unlisted")]);
        var manager = new SceneObject("GameManager").AddComponent<ResourceManager>();
        (manager.ToggleWifi, Runtime.Current.Device.NetworkReach) = (true, 1);
        Download.WatiForPlayerSure = true;

        manager.StartLoad = true;
        // The names are also the contents: ten of 11 bytes and fifteen of 12 give 290, with
        // nothing for the unlisted file.
        Assert.Equal(names.Sum(n => n.Length), manager.GetWatchFileTotalSize());
        _rig.Frames(100);
        // With ToggleWifi on and a network reach of 1, a hundred frames hand out nothing, although
        // StartLoad is set.
        Assert.Equal(0, ResourceLoaderManager.PreloadSetCount());

        manager.ToggleWifi = false;
        _rig.Frames(10);
        // The set holds exactly the limit and not all 25 files. WatiForPlayerSure is still true
        // here and is cleared only before the wait for the set to drain.
        Assert.Equal(ResourceManager.PreloadQueueMaxCount, ResourceLoaderManager.PreloadSetCount());

        Download.WatiForPlayerSure = false;
        // Both conditions are needed: StartLoad tells about the handing out, while files handed
        // out last may still be under way in the set.
        _rig.Until(() => !manager.StartLoad && ResourceLoaderManager.PreloadSetCount() == 0);
        Assert.All(names, name => Assert.True(ResourceLoaderManager.IsOnDisk(ResourceName.Of(name))));
        Assert.Equal(manager.GetWatchFileTotalSize(), manager.GetWatchFileDownloadedSize());
    }

    /// <summary>
    /// The first two cases differ only in the setting. Without it the log asks for HTTPS; with it
    /// the client gets as far as the host, whose name can't be resolved because .invalid is a
    /// reserved ending. The last two addresses have no scheme, and the log then names the settings
    /// file.
    /// </summary>
    [Theory]
    [InlineData("http://resources.invalid", false, "HTTPS")]
    [InlineData("http://resources.invalid", true, "resources.invalid")]
    [InlineData("", false, "error")]
    [InlineData("127.0.0.1:8000", false, "AssetBundleServerURL.txt")]
    [InlineData("localhost:8000", false, "AssetBundleServerURL.txt")]
    public void Other_machines_are_reached_over_https_only_unless_a_setting_allows_it(string server, bool allowPlainHttp, string reported)
    {
        // Start copies the settings into the static DeploymentSettings.Current, so they have to be
        // set before it.
        _rig.Settings = new DeploymentSettings { AllowPlainHttp = allowPlainHttp };
        Assert.False(_rig.Start(server));
        Assert.Contains(_rig.Log, line => line.Contains(reported, StringComparison.Ordinal));
    }

    [Fact]
    public void A_load_that_joins_a_running_preload_gets_its_bytes_and_no_second_transfer()
    {
        _rig.Serve("late", "12345", atStart: true);
        _rig.PublishCatalogue();
        _rig.Start();
        _rig.Server.Requests.Clear();
        ResourceLoaderManager.PreloadResource("late");
        // One frame gets the preload going, so that the load below joins it instead of starting
        // the file itself.
        _rig.Frames(1);

        var notify = new DownloadNotify();
        LoadMainDepsOperation load = ResourceLoaderManager.LoadAllDeps(notify);
        _rig.Until(load.IsDone);

        // The load's own notify receives all 5 bytes although the preload made the only request.
        Assert.Equal((false, 5, 1), (load.HasError(), notify.BytesReceived, _rig.Server.Requests.Count));
    }

    [Fact]
    public void The_background_download_pauses_and_tries_again_only_what_has_not_come()
    {
        string[] names = [ResourceName.Of("good"), ResourceName.Of("late"), ResourceName.Of("used")];
        _rig.Serve("good", "1");
        _rig.Serve("late", "2");
        _rig.Serve("used", "3");
        _rig.PublishCatalogue();
        // Deleted after publishing, "late" and "used" stay in the catalogue but can't be fetched,
        // so their first download fails.
        foreach (string name in names[1..])
            File.Delete(Path.Combine(_rig.ServerFolder, name));
        _rig.Start();
        DataManager.globalDataProvider.DownloadInfos.AddRange(names);
        var manager = new SceneObject("GameManager").AddComponent<ResourceManager>();
        (Runtime.Current.Device.NetworkReach, Download.instance.maxTryCount) = (2, 0);

        (ResourceManager.Running, manager.StartLoad) = (false, true);
        // While Running is false the download waits: StartLoad must still be true after these
        // frames.
        _rig.Frames(20);
        Assert.True(manager.StartLoad);
        ResourceManager.Running = true;
        _rig.Until(HasEnded);
        // The same contents as before, so the published catalogue still fits and needs no second
        // publishing.
        _rig.Serve("late", "2");
        _rig.Serve("used", "3");
        // Somebody needs this one meanwhile.
        _rig.Until(ResourceLoaderManager.LoadFileAsync("used", ResourceType.Text)!.IsDone);
        _rig.Server.Requests.Clear();
        manager.ReDownLoad();
        _rig.Until(HasEnded);

        // Only "late" is asked for again: "good" came in the first pass and "used" through the
        // single load above.
        Assert.Equal([$"GET /_Linux/{names[1]}"], _rig.Server.Requests);
        Assert.All(names, name => Assert.True(ResourceLoaderManager.IsOnDisk(name)));
        Assert.Equal((3, 3), (manager.GetWatchFileTotalSize(), manager.GetWatchFileDownloadedSize()));

        bool HasEnded() => !manager.StartLoad && ResourceLoaderManager.PreloadSetCount() == 0;
    }

    [Fact]
    public void A_folder_beside_the_package_can_stand_in_for_the_server()
    {
        _rig.Serve("near", "123");
        _rig.PublishCatalogue();
        _rig.Start();
        // Start has initialised the loader with the server's address. It has to be shut down
        // before it can be initialised with another source.
        ResourceLoaderManager.Destory();
        _rig.Server.Requests.Clear();

        // The path is appended to the read-only data folder, so "data/../server/_Linux/" leads to
        // the folder that the server serves.
        ResourceLoaderManager.SetSourceAssetBundleDirectory("/../server/_Linux/");
        _rig.Until(ResourceLoaderManager.Initialize().IsDone);
        ResourceLoaderManager.PreloadResource("near");
        _rig.Until(() => ResourceLoaderManager.PreloadSetCount() == 0);

        Assert.True(ResourceLoaderManager.IsOnDisk(ResourceName.Of("near")));
        // No request at all means that the catalogue came from the folder too, not just the file.
        Assert.Empty(_rig.Server.Requests);
    }
}
