/*
 * Sends photos to a local FileServer and shows them through PhotoComponent, with files kept in the
 * world's persistent folder. Upload puts a file in place and waits for the Lua callback, while
 * Show makes an image in Lua and returns it before its photo has come. Until then, and after a
 * failure, the image has the icon of the job. The tests tell the sources apart by the photo's
 * width, the server's count of requests and the files on disk. The server answers in real time, so
 * they wait with UntilInRealTime.
 */
using Client.Tests.Actors;
using Corelay.Demo.Server;
using Engine;

namespace Client.Tests.Portraits;

/// <summary>Photos travel to the demo's service and back. A photo is told from another by its width.</summary>
[Collection("Runtime")]
public sealed class PhotoTests : IDisposable
{
    private readonly TestWorld _world = new();
    private readonly FileServer _server;

    public PhotoTests()
    {
        _server = new FileServer(_world.Runtime.Folders.Temporary);
        (string key, string salt) = _server.Photos.Keys;
        // The settings are static, so they are set afresh for each test with the port and keys of
        // its own server.
        DeploymentSettings.Current = new() { PhotoServer = $"http://127.0.0.1:{_server.Port}", PhotoKey = key, PhotoDownloadSalt = salt };
        _world.Record("CharDescModule.UploadPicCallBack");
    }

    /// <summary>
    /// Show passes 2 as its last argument, which is the number in this icon's name.
    /// </summary>
    private Sprite JobIcon => Managers.Game.GetSprite("UI/Textures/Shared2", "charIcon2")!;

    public void Dispose()
    {
        // The server was given a folder of the world, so it closes before the world does.
        _server.Dispose();
        _world.Dispose();
    }

    [Fact]
    public void A_photo_goes_up_and_comes_down_once_for_all_who_still_wait()
    {
        // A picture may hold the word of refusal.
        Assert.Equal("true", Upload([.. Picture(7), .. "FAIL"u8]));
        // Four images ask for the same photo before it arrives. One is destroyed and one is given
        // to another player meanwhile, and neither may receive it.
        Image first = Show("Ab7", 1), closed = Show("Ab7", 1), reused = Show("Ab7", 1), last = Show("Ab7", 1);
        EngineObject.Destroy(closed.SceneObject);
        reused.GetComponent<PhotoComponent>()!.SetPlayerIcon("9", 0, 2);
        Assert.Same(JobIcon, first.Sprite);

        _world.UntilInRealTime(() => first.Sprite != JobIcon);
        Assert.Equal((7, 7, JobIcon, JobIcon), (Width(first), Width(last), closed.Sprite, reused.Sprite));
        // A later image has the photo at once. The two requests are the upload and one download
        // for all.
        Assert.Equal((7, 2), (Width(Show("Ab7", 1)), _server.Requests.Count));

        _server.Photos.Keep("Ab7", Picture(9));
        Assert.True(File.Exists(FileOf("Ab7_1")));
        // A new index asks for a new photo, and the file of the old index is deleted at once.
        Image newer = Show("Ab7", 2);
        Assert.False(File.Exists(FileOf("Ab7_1")));
        _world.UntilInRealTime(() => newer.Sprite != JobIcon);
        Assert.Equal(Picture(9), File.ReadAllBytes(FileOf("Ab7_2")));
    }

    [Fact]
    public void A_file_spares_the_download_unless_it_is_damaged()
    {
        File.WriteAllBytes(FileOf("5_1"), Picture(5));
        // The first 40 bytes alone make a damaged file.
        File.WriteAllBytes(FileOf("6_1"), Picture(6)[..40]);
        _server.Photos.Keep("6", Picture(6));
        Image sound = Show("5", 1), damaged = Show("6", 1);
        _world.UntilInRealTime(() => sound.Sprite != JobIcon && _world.Errors.Any());
        // No request has gone out: the good file was enough, and the damaged one just led to an
        // error. It is downloaded when it is next asked for.
        Assert.Equal((5, JobIcon, 0, 1), (Width(sound), damaged.Sprite, _server.Requests.Count, _world.TakeErrors().Count));

        Image again = Show("6", 1);
        _world.UntilInRealTime(() => again.Sprite != JobIcon);
        Assert.Equal(6, Width(again));
    }

    [Fact]
    public void A_large_photo_is_kept_small_and_decoded_beside_the_game()
    {
        byte[] large = new Texture(2048, 2048, readable: true).ToPng();
        _server.Photos.Keep("7", large);
        Image image = Show("7", 1);
        // Counts this thread alone. The pixels of 2048 by 2048 take 16 MiB at 4 bytes each, so
        // decoding them into managed memory here would go far beyond the 1 MiB allowed.
        long before = GC.GetAllocatedBytesForCurrentThread();
        _world.UntilInRealTime(() => image.Sprite != JobIcon);
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 1 << 20);
        Assert.Equal((512, 512), (Width(image), image.Sprite!.Texture.Height));
        // The file keeps the bytes as they were sent; just the texture is reduced to 512.
        Assert.Equal(large, File.ReadAllBytes(FileOf("7_1")));
    }

    /// <summary>
    /// The server has no photo for "none". A width of 2049 is one more than the large photo that is
    /// accepted elsewhere, and "heavy" is a valid picture with 4 MiB of zeros behind it. An id
    /// becomes part of a file name, so "../x" is refused.
    /// </summary>
    [Theory]
    [InlineData("none", "DownLoadPlayerPic FAIL2:FAIL: no photo")]
    [InlineData("noise", "DownLoadPlayerPic texture is null")]
    [InlineData("wide", "DownLoadPlayerPic texture is null")]
    [InlineData("heavy", "DownLoadPlayerPic FAIL:")]
    [InlineData("../x", "charId holds more")]
    [InlineData("", "charId is null")]
    public void What_is_no_good_photo_leaves_the_job_icon(string charId, string logged)
    {
        _server.Photos.Keep("noise", [1, 2, 3]);
        _server.Photos.Keep("wide", Picture(2049));
        _server.Photos.Keep("heavy", [.. Picture(4), .. new byte[4 << 20]]);
        Image image = Show(charId, 1);
        _world.UntilInRealTime(() => _world.Errors.Any());
        Assert.StartsWith(logged, Assert.Single(_world.TakeErrors()), StringComparison.Ordinal);
        Assert.Same(JobIcon, image.Sprite);
        // The pattern goes on after .png, so a file with a further ending would be found too.
        Assert.Empty(Directory.GetFiles(_world.Runtime.Folders.Persistent, "*.png*"));
    }

    [Fact]
    public void A_damaged_photo_is_refused_or_has_a_size_that_can_be_shown()
    {
        // The fixed seed makes a failing round come again.
        var dice = new Random(1);
        var picture = new Texture(24, 16, readable: true);
        picture.SetPixels([.. Enumerable.Range(0, 24 * 16).Select(i => new Color32((byte)i, (byte)(i * 7), (byte)(i / 2), 255))]);
        byte[][] photos = [picture.ToPng(), picture.ToJpeg()];
        HashSet<bool> wasShown = [];
        // Rounds take the PNG and the JPEG in turn. Decode must either return null or a texture
        // whose longer side is 1 to 512.
        Endurance.WithoutGrowth(few: 500, full: 200_000, round =>
        {
            Texture? photo = PhotoControl.Decode(Mutation.Of(photos[round % 2], dice));
            if (photo is not null)
                Assert.InRange(Math.Max(photo.Width, photo.Height), 1, 512);
            wasShown.Add(photo is not null);
        });
        // Both outcomes must have occurred, or the rounds would have tested just one of them.
        Assert.Equal(2, wasShown.Count);
    }

    [Theory]
    [InlineData("no file")]
    [InlineData("no picture")]
    [InlineData("wrong key")]
    [InlineData("busy")]
    [InlineData("no service")]
    public void An_upload_that_fails_says_so_once(string trouble)
    {
        DeploymentSettings settings = DeploymentSettings.Current;
        // "with" makes a copy, so the settings held above stay as they were; "no service" leaves
        // them at their defaults.
        DeploymentSettings.Current =
            trouble switch { "wrong key" => settings with { PhotoKey = "0" }, "no service" => new(), _ => settings };
        // One busy answer is enough to make the upload fail.
        _server.Faults.BusyTries = trouble == "busy" ? 1 : 0;
        Assert.Equal("false", Upload(trouble switch { "no file" => null, "no picture" => [1], _ => Picture(4) }));
        Assert.StartsWith("UploadPlayerPic FAIL", Assert.Single(_world.TakeErrors()), StringComparison.Ordinal);

        // Starting again without choosing a file must not report a second time.
        PhotoControl.Instance.StartUploadPlayerPic("Ab7");
        Assert.Empty(_world.Calls());
    }

    private static byte[] Picture(int width) => new Texture(width, 2, readable: true).ToPng();

    private static int Width(Image image) => image.Sprite!.Texture.Width;

    private string FileOf(string name) => Path.Combine(_world.Runtime.Folders.Persistent, $"{name}.png");

    /// <summary>
    /// The index becomes part of the file name, as in Ab7_1.
    /// </summary>
    private Image Show(string charId, int index) => (Image)_world.Lua($"""
        local node = Engine.SceneObject("Photo")
        local image = node:AddComponent(Engine.Image)
        node:AddComponent(PhotoComponent):SetPlayerIcon("{charId}", {index}, 2)
        return image
        """)!;

    /// <summary>
    /// Null leaves the chosen path without a file. The result is the second word of the one
    /// recorded call, "true" or "false".
    /// </summary>
    private string Upload(byte[]? file)
    {
        string path = PhotoControl.Instance.sSelectAvatrPath = Path.Combine(_world.Runtime.Folders.Temporary, "chosen");
        if (file is not null)
            File.WriteAllBytes(path, file);
        PhotoControl.Instance.StartUploadPlayerPic("Ab7");
        _world.UntilInRealTime(() => _world.Lua("return #calls > 0") is true);
        return Assert.Single(_world.Calls()).Split(' ')[1];
    }
}
