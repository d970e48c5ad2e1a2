/*
 * Checks single pieces of the start in a plain TestRun, without a server or a whole boot: the
 * version file, the platform folders, frame drivers, picture names, shared instances, download
 * units and delayed removal. xUnit makes a new instance for each case, so each has a run of its
 * own. Some cases write to the static SystemDefine, which outlives the run, so Dispose puts values
 * back before it ends the run.
 */
using Engine;

namespace Client.Tests.Startup;

[Collection("Runtime")]
public sealed class EntryTests : IDisposable
{
    private readonly TestRun _world = new();
    /// <summary>
    /// Read when the instance is made, before the test can overwrite it, so that Dispose can
    /// restore it.
    /// </summary>
    private readonly long _version = SystemDefine.version;

    public void Dispose()
    {
        (SystemDefine.version, SystemDefine.bPingIOS, SystemDefine.bPingIOSPayState) = (_version, false, true);
        _world.Dispose();
    }

    [Theory]
    [InlineData("2.0.0.1|a|b|7|x", false, 33554433, 0, true)]
    [InlineData("2.0.0.1|a|b|7|x|0", true, 33554433, 7, false)]
    [InlineData("2.0.0.1|a|b|seven|x|1", true, 33554433, 0, true)]
    [InlineData("2.0.0.1|a|b", true, 33554433, 0, true)]
    [InlineData("two|a|b|7|x|0", false, 18154772, 0, false)]
    [InlineData("", false, 18154772, 0, true)]
    public void A_version_file_gives_what_it_has(string text, bool inReview, long version, int reviewServer, bool canPay)
    {
        (SystemDefine.version, SystemDefine.nPingIOSServerId, SystemDefine.bPingIOS) = (18154772, 0, inReview);
        // Splitting an empty text gives one empty field, so the last row passes an array of one
        // and not of none.
        Main.TakeVersion(text.Split('|'));
        Assert.Equal((version, reviewServer, canPay),
            (SystemDefine.version, SystemDefine.nPingIOSServerId, SystemDefine.bPingIOSPayState));
    }

    /// <summary>
    /// On Android the package lies inside the application file, so its path comes from Application.
    /// The other two take the read-only folder.
    /// </summary>
    [Theory]
    [InlineData(DevicePlatform.Android, "Android", "jar:file://", "/app!/assets")]
    [InlineData(DevicePlatform.Windows, "Windows", "file:///", "/data")]
    [InlineData(DevicePlatform.Linux, "Linux", "file://", "/data")]
    public void Every_platform_has_its_folder_and_finds_its_package(DevicePlatform platform, string folder, string protocol, string package)
    {
        Runtime runtime = Runtime.Current;
        (runtime.Device.Platform, runtime.Folders.Application, runtime.Folders.ReadOnlyData) = (platform, "/app", "/data");
        Assert.Equal((folder, protocol, package),
            (AppConst.GetPlatformName(), AppConst.GetStreamingProtocol(), AppConst.realStreamingPath));
    }

    [Fact]
    public void Frame_drivers_run_in_the_frame_and_after_it()
    {
        var order = new List<string>();
        // The late driver is added first on purpose. If the order of creation decided, "late"
        // would lead.
        new SceneObject("late").AddComponent<LateUpdateComponent>().OnUpdateHandle = () => order.Add("late");
        new SceneObject("frame").AddComponent<UpdateComponent>().OnUpdateHandle = () => order.Add("frame");
        _world.Frames(2);
        Assert.Equal(["frame", "late", "frame", "late"], order);
    }

    /// <summary>
    /// A whole name needs the comma after the sprite as well. Without it the archive is still
    /// given, but the sprite stays empty. A comma in the first place does not separate, so
    /// ",UI,leaf," has the archive ",UI".
    /// </summary>
    [Theory]
    [InlineData("UI/Icons,leaf,", true, "UI/Icons", "leaf")]
    [InlineData("UI/Icons,leaf", false, "UI/Icons", "")]
    [InlineData(",UI,leaf,", true, ",UI", "leaf")]
    [InlineData("", false, "", "")]
    public void Rich_texts_name_their_pictures_by_archive_and_sprite(string path, bool isWhole, string archive, string sprite)
    {
        Assert.Equal(isWhole, GameManager.GetAssetInfo(path, out string foundArchive, out string foundSprite));
        Assert.Equal((archive, sprite), (foundArchive, foundSprite));
    }

    [Fact]
    public void Shared_instances_come_back_until_the_limit()
    {
        GameManager game = new SceneObject("GameManager").AddComponent<GameManager>();
        SceneObject[] plates = [new("1"), new("2"), new("3")];
        // The limit is 2, so the third plate is destroyed instead of kept.
        foreach (SceneObject plate in plates)
            game.PutPrefabObject("UI", "plate", plate, 2);
        Assert.Equal([true, true, false], plates.Select(p => p.IsAlive()));
        // A kept plate may be destroyed from outside. It must be passed over, so only the second
        // plate comes back and then null.
        EngineObject.DestroyNow(plates[0]);
        Assert.Same(plates[1], game.GetPrefabObject("UI", "plate"));
        Assert.Null(game.GetPrefabObject("UI", "plate"));
    }

    /// <summary>
    /// A unit holds up to and including 1024 of itself: 1024 bytes are still B, and 1048576 bytes
    /// are 1024 KB. One byte more changes to the next.
    /// </summary>
    [Theory]
    [InlineData(0, 1, "B")]
    [InlineData(1024, 1, "B")]
    [InlineData(1025, 1024, "KB")]
    [InlineData(1048576, 1024, "KB")]
    [InlineData(1048577, 1048576, "M")]
    public void Downloads_are_shown_in_a_unit_that_suits_their_size(int bytes, float divisor, string unit) =>
        Assert.Equal((divisor, unit), GameManager.DownloadUnit(bytes));

    [Fact]
    public void An_object_ends_itself_after_its_delay()
    {
        var spark = new SceneObject("spark");
        spark.AddComponent<DelayDestroy>().delay = 0.5f;
        // Half a second must end after the fourth frame and by the eighth, so these counts depend
        // on the frame length of TestRun.
        _world.Frames(4);
        Assert.True(spark.IsAlive());
        _world.Frames(4);
        Assert.False(spark.IsAlive());
    }
}
