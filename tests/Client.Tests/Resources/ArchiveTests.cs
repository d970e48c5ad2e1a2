/*
 * Loads archives, icons, atlases and levels through ResourceManager, ResourceLoaderManager and
 * ResHelper, and checks both the answers and the count of users that keeps an archive open. A test
 * first serves its files through the rig, then calls Start, which publishes the catalogue and
 * starts a client; Restart starts another client on the same cache. Answers come by callback while
 * _rig.Until runs frames, so a wait is often the check itself. Zip builds the archives in memory,
 * from a list of assets and one entry for each.
 */
using System.IO.Compression;
using System.Text;
using Corelay.Formats;
using Corelay.Game.ResourceLoader;
using Engine;
using Sarvil;

namespace Client.Tests.Resources;

/// <summary>Archives through the resource manager and the counters of its users, with a real server and real archives.</summary>
[Collection("Runtime")]
public sealed class ArchiveTests : IDisposable
{
    private readonly ResourceRig _rig = new();
    /// <summary>
    /// Set by Restart, so it is null until a test has called Start, and belongs to the latest
    /// client only.
    /// </summary>
    private ResourceManager _manager = null!;

    public void Dispose() => _rig.Dispose();

    [Fact]
    public void Objects_come_in_order_with_null_for_what_the_archive_lacks()
    {
        Serve("texts", "one", "two");
        Start();

        // The answer has the length and order of the names asked for, so a caller can match them
        // by index; the missing "three" leaves a null in its place.
        EngineObject?[]? got = Load("texts", "two", "three", "one");

        Assert.Equal(["two", null, "one"], got!.Select(o => o?.Name));
        EngineObject?[]? all = null;
        // Null instead of a list of names asks for all the objects in the archive.
        _manager.LoadObjects<TextAsset>("texts", null, objects => all = objects);
        _rig.Until(() => all != null);
        Assert.Equal(2, all!.Length);
    }

    [Fact]
    public void An_archive_stays_as_long_as_somebody_uses_it_and_so_does_what_it_needs()
    {
        Serve("shared", "a");
        _rig.Serve("user", Zip("b"), needs: ["shared"]);
        Start();

        // Opening "user" also counts as a use of "shared", and the next line adds a second one.
        // Unloading "user" takes back only its own, so "shared" stays open with one user.
        Load("user", "b");
        Load("shared", "a");
        _manager.UnloadAssetBundle("user", true);
        Assert.Equal((false, true), (IsLoaded("user"), IsLoaded("shared")));

        // While SimulateAssetBundle is set, unloading changes nothing, so the last user is still
        // counted afterwards.
        _manager.SimulateAssetBundle = true;
        _manager.UnloadAssetBundle("shared", true);
        Assert.True(IsLoaded("shared"));
        _manager.SimulateAssetBundle = false;
        // Five is more than the one user left; the count ends at none and the archive closes.
        _manager.UnloadAssetBundleByRefCount("shared", true, 5);
        Assert.False(IsLoaded("shared"));
    }

    [Fact]
    public void An_archive_that_nobody_waits_for_any_more_is_closed_when_it_arrives()
    {
        Serve("texts", "one");
        Start();
        ResourceLoaderManager.PreloadResource("texts");
        // The preload has brought the file by the time the set is empty, so the load below is
        // withdrawn while the archive is being opened and not while it is fetched.
        _rig.Until(() => ResourceLoaderManager.PreloadSetCount() == 0);

        JustLoadOperation first = ResourceLoaderManager.LoadBundleAsync("texts")!;
        // Takes back the only use before a frame has run. The operation still has to finish, but
        // with null, and the load at the end shows that the archive can be opened again.
        ResourceLoaderManager.UnloadResource("texts", true, 1);
        _rig.Until(first.IsDone);
        Assert.Null(first.LoadedAssetBundle);
        ResourceLoaderManager.ReleaseLoadBundleAsyncOperation(first);

        Assert.Equal("one", Load("texts", "one")![0]!.Name);
    }

    [Fact]
    public void Damage_is_mended_while_a_load_waits_and_a_file_that_is_no_archive_answers_null()
    {
        Serve("texts", "one");
        _rig.Serve("wrong", "no archive at all");
        Start();
        Load("texts", "one");
        byte[] damaged = File.ReadAllBytes(_rig.CacheFile("texts"));
        // One flipped bit leaves the length as it was, so only a look at the content can find the
        // damage.
        damaged[damaged.Length / 2] ^= 1;
        Restart();
        // Written after the restart, so that the load has to find the damage and not the start of
        // the client.
        File.WriteAllBytes(_rig.CacheFile("texts"), damaged);

        Assert.Equal("one", Load("texts", "one")![0]!.Name);
        Assert.Null(Load("wrong", "one"));
        // The name is not marked as bad for good: once the catalogue lists a real archive under
        // it, a new client loads it.
        _rig.Serve("wrong", Zip("one"));
        _rig.PublishCatalogue();
        Restart();
        Assert.NotNull(Load("wrong", "one"));
    }

    [Fact]
    public void An_atlas_that_needs_a_damaged_archive_arrives_later_with_a_sound_one()
    {
        Serve("shared", "a");
        _rig.Serve("atlas", Zip(("texture", "b")), needs: ["shared"]);
        Start();
        Load("atlas", "b");
        byte[] damaged = File.ReadAllBytes(_rig.CacheFile("shared"));
        damaged[damaged.Length / 2] ^= 1;
        Restart();
        File.WriteAllBytes(_rig.CacheFile("shared"), damaged);

        List<EngineObject>? atlas = null;
        // This call answers before it returns when all it needs is sound on disk. Here "shared"
        // has to be fetched again first, so the callback comes some frames later.
        _manager.LoadAtlasPrefabSync("atlas", "b", objects => atlas = objects);
        _rig.Until(() => atlas != null);

        Assert.True(IsLoaded("shared"));
    }

    [Fact]
    public void An_atlas_that_is_still_loading_when_the_loading_screen_is_attached_arrives()
    {
        _rig.Serve("atlas", Zip(("texture", "b")));
        Start();
        List<EngineObject>? atlas = null;
        _manager.LoadAtlasPrefab("atlas", "b", objects => atlas = objects);
        // Attached between the request and its answer. The wait below passes only if the pending
        // callback survives that.
        _manager.StartNotify(new ViewLoader());
        _rig.Until(() => atlas != null);
    }

    [Theory]
    [InlineData("two", "two")]
    [InlineData("three", null)]
    public void The_loader_finds_one_asset_of_an_archive(string name, string? found)
    {
        Serve("texts", "one", "two");
        Start();
        LoadAssetOperation load = ResourceLoaderManager.LoadAssetAsync("texts", name, typeof(TextAsset))!;
        _rig.Until(load.IsDone);
        Assert.Equal(found, load.Asset?.Name);
    }

    [Fact]
    public void An_archive_that_lies_about_a_length_is_refused_before_memory_is_taken()
    {
        byte[] zip = Zip("one");
        // Byte 24 of a central directory header begins the uncompressed size of the entry. The
        // first header belongs to archive.json, which now claims 500 MiB though it holds a few
        // dozen bytes.
        BitConverter.GetBytes(500 << 20).CopyTo(zip, zip.AsSpan().IndexOf("PK\u0001\u0002"u8) + 24);
        _rig.Serve("liar", zip);
        Start();
        // Counts this thread alone, so work elsewhere cannot disturb the limit of 8 MiB, far below
        // the claimed size.
        long before = GC.GetAllocatedBytesForCurrentThread();
        Assert.Null(Runtime.Current.Assets.Open(Path.Combine(_rig.ServerFolder, ResourceName.Of("liar"))));
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 8 << 20);
    }

    [Fact]
    public void Textures_come_from_package_or_server_and_a_broken_one_answers_null()
    {
        Texture sheet = new(3, 2);
        byte[] png = sheet.ToPng();
        _rig.Package("icons/near.png", png);
        _rig.Serve("icons/near.png", png);
        _rig.Serve("icons/far.png", png);
        _rig.Package("icons/worn.png", png);
        _rig.Serve("icons/worn.png", png);
        // Spoils the packaged copy after it was registered, so the client has to turn to the
        // server for this one.
        File.WriteAllText(_rig.PackageFile("icons/worn.png"), "worn");
        _rig.Serve("icons/broken.png", "no image");
        Start();

        // The load is given up at once; the next request for the same icon must still be answered.
        _manager.LoadIcon("icons/near.png", (Texture? _) => { });
        _manager.UnloadAssetBundle("icons/near.png", true);
        Assert.Equal(3, Load("icons/near.png")!.Width);
        Assert.Equal(2, Load("icons/far.png")!.Height);
        Assert.Equal(2, Load("icons/worn.png")!.Height);
        Assert.Null(Load("icons/broken.png"));
        Assert.DoesNotContain(_rig.Server.Requests, r => r.EndsWith(ResourceName.Of("icons/near.png"), StringComparison.Ordinal));

        Texture? Load(string path)
        {
            // A separate flag is needed because null is a valid answer, as for the broken icon.
            bool isDone = false;
            Texture? icon = null;
            _manager.LoadIcon(path, (Texture? loaded) => (isDone, icon) = (true, loaded));
            _rig.Until(() => isDone);
            return icon;
        }
    }

    [Fact]
    public void Scripts_get_each_object_as_an_argument_and_an_atlas_as_a_table()
    {
        _rig.Serve("textures", Zip(("texture", "a"), ("texture", "b")));
        _rig.Serve("sound/x.txt", "x");
        Start();
        new SarvilSvr().init(null, null);
        SarvilState state = SarvilSvr.mainState!;
        // Makes the C# manager a Lua global, so the script below calls the same methods through
        // the binding.
        SarvilObject.pushVar(state.L, _manager);
        LuaDLL.lua_setglobal(state.L, "manager");
        // With a table of names the callback gets one argument for each name, nil included: 3
        // arguments, the first named a and the second nil, make "3anil". LoadObject passes one
        // list instead, which Lua indexes from 1. The icon path leads to plain text, so its
        // callback gets a single nil and the result is "1nil".
        state.doString("""
            got = {}
            manager:LoadTexture("textures", { "a", "none", "b" }, function(...)
              got.each = select("#", ...) .. select(1, ...).Name .. tostring((select(2, ...)))
            end)
            manager:LoadTexture("textures", "b", function(one) got.one = one.Name end)
            manager:LoadObject("textures", "b", function(list) got.list = list.Length .. list[1].Name end)
            manager:LoadAtlasPrefab("textures", "a", function(atlas) got.atlas = atlas.a.Name end)
            manager:LoadIcon("sound/x.txt", function(...) got.icon = select("#", ...) .. tostring((...)) end)
            """);
        (string, string)[] answers = [("each", "3anil"), ("one", "b"), ("list", "1b"), ("atlas", "a"), ("icon", "1nil")];
        // A field of got stays nil until its callback has run, so the loop waits for the fields
        // one after the other, whatever order the answers come in.
        foreach ((string way, string expected) in answers)
        {
            _rig.Until(() => state.doString($"return got.{way}") != null);
            Assert.Equal(expected, state.doString($"return got.{way}"));
        }

        // The archive is on this machine by now.
        Assert.Equal("b", state.doString("""
            local name
            manager:LoadAtlasPrefabSync("textures", "b", function(atlas) name = atlas.b.Name end)
            return name
            """));
    }

    [Fact]
    public void A_file_that_the_catalogue_lacks_ends_with_a_log_line_and_no_callback()
    {
        Start();
        _rig.Log.Clear();

        _manager.LoadPrefab("nowhere", "x", _ => Assert.Fail("called"));
        _manager.LoadIcon("icons/nowhere.png", (Texture? _) => Assert.Fail("called"));
        // Leaves a wrong callback some frames in which to show itself, as its absence cannot be
        // waited for.
        _rig.Frames(5);

        Assert.Equal(2, _rig.Log.Count(line => line.Contains("file not exist", StringComparison.Ordinal)));
    }

    [Fact]
    public void A_counter_gives_back_what_its_owner_refuses_or_leaves_behind()
    {
        Serve("texts", "one");
        Serve("late", "two");
        Start();
        ResHelper helper = ResHelper.Get();
        int answers = 0;
        foreach (bool keeps in (bool[])[true, true, false])
        {
            // The return value tells the helper whether the owner keeps the object. Two of the
            // three uses are kept, the third is given back at once.
            helper.AsyncLoadResource<TextAsset>("texts", "one", _ =>
            {
                answers++;
                return keeps;
            });
        }
        _rig.Until(() => answers == 3);

        // Two uses less one leaves one, so the archive is still open.
        helper.UnloadPrefab("texts", true);
        Assert.True(IsLoaded("texts"));
        // Still under way when the helper is put back. The archive must open and close again, even
        // though its owner can no longer take it.
        helper.AsyncLoadResource<TextAsset>("late", "two", _ => throw new InvalidOperationException("the owner has gone"));
        ResHelper.Put(helper);
        // Putting the same helper back twice must not upset the counts.
        ResHelper.Put(helper);
        Assert.False(IsLoaded("texts"));
        _rig.Until(() => IsLoaded("late"));
        _rig.Until(() => !IsLoaded("late"));

        ResHelper leaving = ResHelper.Get();
        leaving.AsyncLoadResource<TextAsset>("texts", "one", _ =>
        {
            // The owner leaves within its own callback and yet answers that it keeps the object.
            // The use has to be given back all the same.
            ResHelper.Put(leaving);
            return true;
        });
        _rig.Until(() => IsLoaded("texts"));
        _rig.Until(() => !IsLoaded("texts"));
    }

    [Fact]
    public void A_level_comes_out_of_its_archive_or_the_answer_is_no()
    {
        _rig.Serve("Scene/river.tevra", Zip(("level", "river")));
        // A sound archive, but what it holds is a text called river and no level called empty, so
        // the change of level fails after the archive has been opened.
        _rig.Serve("Scene/empty.tevra", Zip("river"));
        Start();
        AppFacade.Instance.AddManager<LogicManager>(ManagerName.Logic);
        AppFacade.Instance.AddManager<CustomSceneManager>(ManagerName.Scene).Enabled = false;

        Assert.True(Change("river"));
        Assert.Equal("river", Runtime.Current.Scenes.ActiveLevel.Name);
        Assert.True(IsLoaded("Scene/river.tevra"));
        Assert.False(Change("empty"));
        Assert.Contains("Error: empty is not a level of Scene/empty.tevra", _rig.Log);
        Assert.False(Change("nowhere"));

        bool Change(string level)
        {
            // Null means no answer yet, which keeps a failed change apart from one that is still
            // running.
            bool? succeeded = null;
            _manager.LoadOriginalScene(level, result => succeeded = result);
            _rig.Until(() => succeeded != null);
            return succeeded!.Value;
        }
    }

    [Fact]
    public void A_counter_tells_its_owner_which_names_failed_and_holds_nothing_of_them()
    {
        _rig.Serve("broken", "no archive");
        Start();
        ResHelper helper = ResHelper.Get();
        List<string> failed = [];

        // The failure callback gets the archive and all the names that were asked for with it, so
        // names[1] is "b".
        helper.AsyncLoadPrefabs("broken", ["a", "b"], _ => true, (archive, names) => failed.Add($"{archive} {names[1]}"));
        helper.AsyncLoadAnimas("broken", ["c"], _ => true, (archive, names) => failed.Add($"{archive} {names[0]}"));
        _rig.Until(() => failed.Count == 2);

        // Sorted because the two requests may fail in either order.
        Assert.Equal(["broken b", "broken c"], failed.Order());
        Assert.Empty(ResourceLoaderManager.CountUsers());
    }

    [Fact]
    public void An_edition_gets_its_own_variant_where_there_is_one_and_gives_that_one_back()
    {
        Serve("texts", "usual");
        Serve("zh-TW/texts", "own");
        Serve("plain", "usual");
        _rig.Serve("icons/flag.png", new Texture(1, 1).ToPng());
        _rig.Serve("icons/zh-TW/flag.png", new Texture(2, 1).ToPng());
        Start();
        // From here on the platform names the edition. For an archive the variant lies in a folder
        // put in front of the path, for an icon in one just before the file name.
        Platform.StandIn.Phone.Answer(DeviceStandIn.ActivityName, "getGameCustomParam", _ => PkgResKey.eTaiWan);

        Texture? flag = null;
        _manager.LoadIcon("icons/flag.png", (Texture? loaded) => flag = loaded);
        _rig.Until(() => flag is not null);
        // The own flag is 2 wide and the usual one 1, and only the archive of the edition holds
        // "own". "plain" has no variant and falls back to the usual one.
        Assert.Equal((2, "own", "usual"), (flag!.Width, Load("texts", "own")![0]?.Name, Load("plain", "usual")![0]?.Name));

        // Unloads by the usual names. The manager has to map them to the variants again, or a user
        // would remain counted.
        foreach (string name in (string[])["texts", "plain", "icons/flag.png"])
            _manager.UnloadAssetBundle(name, true);
        Assert.Empty(ResourceLoaderManager.CountUsers());
    }

    private void Serve(string archive, params string[] texts) => _rig.Serve(archive, Zip(texts));

    private void Start()
    {
        _rig.PublishCatalogue();
        Restart();
    }

    private void Restart()
    {
        // The rig starts the client against what was last published and leaves the cache as it is,
        // which is how tests carry damaged files into a new run.
        Assert.True(_rig.Start());
        new SceneObject("GameManager").KeepAcrossLevels();
        _manager = AppFacade.Instance.AddManager<ResourceManager>(ManagerName.Resource);
    }

    /// <summary>
    /// Runs frames until the callback has come. Null means that the archive could not be loaded, a
    /// null element that it lacks that name.
    /// </summary>
    private EngineObject?[]? Load(string archive, params string[] names)
    {
        bool isDone = false;
        EngineObject?[]? loaded = null;
        _manager.LoadObjects<TextAsset>(archive, names, objects => (isDone, loaded) = (true, objects));
        _rig.Until(() => isDone);
        return loaded;
    }

    /// <summary>
    /// Loaded archives are kept under the hash of their path, not under the path.
    /// </summary>
    private static bool IsLoaded(string path) => ResourceLoaderManager.GetLoadedResource(ResourceName.Of(path), out _) != null;

    private static byte[] Zip(params string[] texts) => Zip([.. texts.Select(text => ("text", text))]);

    private static byte[] Zip(params (string Kind, string Name)[] assets)
    {
        using var stream = new MemoryStream();
        // The inner using must end before ToArray, because the directory of the zip is written on
        // disposal. That also closes the stream, but a MemoryStream can still be copied
        // afterwards.
        using (var zip = new ZipArchive(stream, ZipArchiveMode.Create))
        {
            // For one texture b the list is {"name":"b","kind":"texture","file":"b"}. The names go
            // in unescaped, so they must not hold quotes or backslashes.
            string list = string.Join(',', assets.Select(a => $$"""{"name":"{{a.Name}}","kind":"{{a.Kind}}","file":"{{a.Name}}"}"""));
            Write("archive.json", Encoding.UTF8.GetBytes($$"""{"format":1,"assets":[{{list}}]}"""));
            foreach ((string kind, string name) in assets)
                Write(name, kind == "texture" ? new Texture(3, 2).ToPng() : "{}"u8);

            // Closes its entry before it returns, as a zip that is being created allows only one
            // open entry at a time.
            void Write(string name, ReadOnlySpan<byte> content)
            {
                using Stream entry = zip.CreateEntry(name, CompressionLevel.NoCompression).Open();
                entry.Write(content);
            }
        }
        return stream.ToArray();
    }
}
