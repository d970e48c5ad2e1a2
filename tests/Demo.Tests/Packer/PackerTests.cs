/*
 * Checks the content packer from outside: each test writes a small content folder with Put, runs
 * Pack and reads what lies in the output. Served finds an output file by its hashed name, Output
 * finds the others. Tests that pack more than once do so on the same two folders, since they are
 * about what one run leaves for the next. Some give faulty content and compare the error's text,
 * with file and line. The sound test stands apart and calls a recipe directly.
 */
using System.IO.Compression;
using System.Text;
using System.Text.Json.Nodes;
using Corelay.Demo.Packer;
using Corelay.Demo.Recipes;
using Corelay.Formats;
using Corelay.Game.ResourceLoader;

namespace Demo.Tests.Packer;

public sealed class PackerTests : IDisposable
{
    /// <summary>
    /// The test framework makes a new object for each test, so no test sees another's files.
    /// </summary>
    private readonly string _folder = Directory.CreateTempSubdirectory("packer").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void Folders_become_archives_files_and_catalogues()
    {
        Put("script/Main.lua", "print(1)");
        Put("icons/late/a.png", "a");
        Put("icons/late/b.png", "b");
        Put("icons/soon.png", "c");
        Put("configs/DownloadInfo.csv", "MD5:string\nicons/late/*\n");
        Put("sound/make.json", """[{ "recipe": "tone", "file": "bell.wav", "seconds": 0.01 }]""");
        Put("UI/archive.json", """{ "needs": ["UI/Shared"], "assets": [{ "name": "head", "kind": "sprite", "of": "bars" }] }""");
        Put("UI/bars.png", "bars");
        Put("UI/Login.json", "{}");
        Put("UI/Shared/archive.json", """{ "needs": ["Fonts"] }""");
        Put("Fonts/archive.json", "{}");
        Put("data/version.txt", "1.0");

        ContentPacker packer = Pack();

        var version = new VersionInfo();
        version.Setup(File.ReadAllBytes(Output("server/_Linux/VersionInfo")));
        // The folder name configs/ResourcesDownLoad is listed although no such file was put here,
        // which is why Path below adds it by hand.
        Assert.Equal(["configs/DownloadInfo.csv", "configs/ResourcesDownLoad", "script/Main.lua"], version.GetBytesDeps().Select(Path));
        // UI names only UI/Shared; Fonts comes in because UI/Shared needs it, so dependencies are
        // followed to the end.
        Assert.Equal(["Fonts", "UI/Shared"],
            version.GetAllDependencies(ResourceName.Of("UI"))!.Select(n => Path(new() { Name = n })).Order());
        Assert.Equal(
            $"MD5:string\n{ResourceName.Of("icons/late/a.png")}\n{ResourceName.Of("icons/late/b.png")}\n",
                File.ReadAllText(Served("configs/DownloadInfo.csv")));
        Assert.Equal("RIFF"u8, File.ReadAllBytes(Served("sound/bell.wav")).AsSpan(0, 4));

        using ZipArchive archive = ZipFile.OpenRead(Served("UI"));
        // UI/Shared has its own archive.json and is therefore no part of this one. The list comes
        // first, and capitals sort before small letters.
        Assert.Equal(["archive.json", "Login.json", "bars.png"], archive.Entries.Select(e => e.Name));
        using var list = new StreamReader(archive.Entries[0].Open());
        // The declared sprite stands first. Files that archive.json doesn't mention are added
        // after it, with a kind that follows from their extension.
        Assert.Equal(
            """{"format":1,"name":"UI","needs":["UI/Shared"],"assets":[{"name":"head","kind":"sprite","of":"bars"},"""
            + """{"name":"Login","kind":"template","file":"Login.json"},{"name":"bars","kind":"texture","file":"bars.png"}]}""",
            list.ReadToEnd());

        // What the client is to fetch later isn't in the package; all else is, with the version that the server has.
        var packaged = DiskRecord.ReadAll(File.ReadAllBytes(Output("data/Pkg/DiskInfo"))).ToDictionary(r => r.Name, r => r.CRCValue);
        Assert.Equal(packer.FileCount - 2, packaged.Count);
        Assert.All(packaged, record => Assert.Equal(version.GetResourceCRC(record.Key), record.Value));
        Assert.Equal("1.0", File.ReadAllText(Output("data/version.txt")));

        // A hash can't be turned back, so the content's files and folders are hashed until one
        // matches. Folders are included because an archive bears its folder's name. This function
        // hides the class Path, hence the full name inside it.
        string Path(ResourceInfo info) => Directory.GetFileSystemEntries(Content(""), "*", SearchOption.AllDirectories)
            .Select(f => System.IO.Path.GetRelativePath(Content(""), f)).Append("configs/ResourcesDownLoad")
            .First(p => ResourceName.Of(p) == info.Name);
    }

    [Fact]
    public void Only_what_changed_is_made_anew_and_what_is_gone_goes()
    {
        Put("script/Main.lua", "print(1)");
        Put("script/Old.lua", "print(2)");
        string first = Pack().Version;
        // Two more runs, one for each half of the pair: neither makes anything anew nor gives
        // another version.
        Assert.Equal((0, first), (Pack().ChangedCount, Pack().Version));

        Put("script/Main.lua", "print(10)");
        File.Delete(Content("script/Old.lua"));
        ContentPacker packer = Pack();

        // Main.lua alone counts as changed; a file that has gone isn't counted.
        Assert.Equal(1, packer.ChangedCount);
        Assert.NotEqual(first, packer.Version);
        Assert.Equal("print(10)", File.ReadAllText(Served("script/Main.lua")));
        Assert.False(File.Exists(Served("script/Old.lua")));
    }

    [Fact]
    public void What_a_running_game_still_names_stays_for_a_day()
    {
        Put("icons/old.png", "old");
        string first = Pack().Version, name = ResourceName.Of("icons/old.png");
        // Gathered while the icon is still there: the list of the first version, the packaged
        // copy, and the one hashed copy that Single insists on.
        string[] named =
        [
            Output($"server/_Linux/_Hash/VersionInfo_{first}"), Output($"data/Pkg/{name}.bkg"),
            Directory.GetFiles(Output("server/_Linux/_Hash"), name + "_*").Single(),
        ];
        File.Delete(Content("icons/old.png"));

        // The runs build on each other in one output folder, so their order must stay. Hours 23
        // and 25 lie on either side of the limit of a day.
        foreach ((int hours, bool stays) in new[] { (0, true), (23, true), (25, false) })
        {
            new ContentPacker(Content(""), Output(""), "Linux") { Clock = new Later(hours) }.Pack();
            Assert.All(named, file => Assert.Equal(stays, File.Exists(file)));
        }
    }

    [Fact]
    public void The_list_of_early_downloads_may_have_quotes_and_comes_with_the_first_file_that_the_client_fetches()
    {
        const string List = "configs/ResourcesDownLoad/PreMiniDownload.csv";
        Put("icons/early.png", "a");
        Put(List, "\"Path:string\"\r\n\"icons/e*\"\r\n");
        Pack();

        var version = new VersionInfo();
        version.Setup(File.ReadAllBytes(Output("server/_Linux/VersionInfo")));
        Assert.Equal(ResourceName.Of("icons/early.png"), File.ReadAllLines(Served(List))[1]);
        Assert.Equal([ResourceName.Of(List)], version.GetAllDependencies(ResourceName.Of("configs/ResourcesDownLoad"))!);
    }

    [Fact]
    public void An_effect_gets_a_template_for_each_quality_with_fewer_particles_in_the_lower_ones()
    {
        Put("Props/effects.json", """
            {
              "presets": {"small": {"texture": "glow", "Size": 1, "burst": 99}},
              "effects": {"hit": [{"like": "small", "burst": 20}, {"like": "small", "burst": 1, "Loop": true, "quality": 1}]}
            }
            """);
        Pack();

        using ZipArchive archive = ZipFile.OpenRead(Served("Props/hit.prefab"));
        // The full burst of 20 becomes 15 in the middle quality and 8 in the low one, while a
        // burst of 1 stays 1. The second layer has quality 1 and is left out of the low template,
        // and with it goes the loop. The layer's own 20 wins over the preset's 99.
        Assert.Equal(["8 false", "15+1 true", "20+1 true"], ((string[])["hit_l", "hit_m", "hit_h"]).Select(name =>
        {
            JsonNode root = JsonNode.Parse(archive.GetEntry(name + ".json")!.Open())!;
            IEnumerable<JsonNode?> bursts = root["children"]!.AsArray().Select(layer => layer!["components"]![0]!["Bursts"]![0]![1]);
            return $"{string.Join('+', bursts)} {root["components"]![0]!["Loop"]}";
        }));
    }

    [Theory]
    [InlineData("UI/archive.json", """{ "needs": ["Nowhere"] }""", "UI needs Nowhere")]
    [InlineData("UI/archive.json", "{\n needs }", "archive.json:2: ")]
    [InlineData("script/Main.lua", "local a = 1\n\nif a then end end", "Main.lua:3: '<eof>' expected")]
    [InlineData("configs/Login.json", "{\n\"a\": 1,\n}", "Login.json:3: ")]
    [InlineData("configs/jump.csv", "Far:metres\n1\n", "jump.csv")]
    [InlineData("sound/make.json", """[{ "recipe": "opera", "file": "x.wav" }]""", "opera")]
    [InlineData("Scene/Farm.plan.json", """{ "tiles": [1, 1], "props": [{ "prop": "silo", "at": [1, 1] }] }""",
        "props[0]: there is no prop")]
    [InlineData("Scene/Farm.plan.json", """{ "tiles": [1, 1], "entries": [[5, 5]] }""", "nobody can stand at the entry 5, 5")]
    [InlineData("Props/effects.json", "{\"effects\": {\n\"hit\": [{\"texture\": \"cloud\"}]}}", "effects.json:2: \"cloud\" is no texture")]
    [InlineData("Props/effects.json", "{\"effects\": {\n\"hit\": [{\"like\": \"big\"}]}}", "effects.json:2: \"big\" is no preset")]
    public void A_mistake_is_named(string file, string content, string named)
    {
        Put(file, content);
        Assert.Contains(named, Assert.Throws<ContentException>(Pack).Message, StringComparison.Ordinal);
    }

    [Fact]
    public void A_plot_is_checked_against_its_table_and_for_what_it_names()
    {
        const string Plot = "1\r\nevent count:1\ntype:AudioPlay\ntime:0\nparam count:1\n";
        Put("Links.txt", "plot AudioPlay sound/{name}.ogg\n");
        Put("configs/plot/plotEventTyprInfo.csv", "nId:i32,sParamNames:string,sParamTypes:string\n13,name,s\n");
        Put("configs/plot/plot_1.txt", Plot + "title:gong\n");
        Assert.Contains("plot_1.txt:6: \"name\" is due", Assert.Throws<ContentException>(Pack).Message, StringComparison.Ordinal);
        Put("configs/plot/plot_1.txt", Plot + "name:gong\n");
        Assert.Contains("plot_1.txt:3: sound/gong.ogg isn't there", Assert.Throws<ContentException>(Pack).Message,
            StringComparison.Ordinal);
    }

    [Fact]
    public void Names_that_lead_nowhere_stop_it_with_file_and_line()
    {
        Put("Links.txt",
            "# A note\npets Pets/{Model:00000}.prefab:{Clip}\npets Kind=loud sound/{Model}.wav\npets configs/pets.csv:{Friends}\n");
        Put("configs/pets.csv", """
            Id:i32,Model:i32,Clip:string,Kind:string,Friends:string
            1,7,Run,"very
            quiet",2
            2,7,Fly,,0
            3,8,Run,loud,1 9
            """);
        Put("Pets/make.json", """[{"archive": "00007.prefab", "file": "00007.glb", "recipe": "duck"}]""");
        // Light.png is made by a recipe and never put here, yet it counts as present: only "Dark"
        // is reported for the material below.
        Put("UI/archive.json", """{"make": [{"recipe": "glow", "file": "Light.png"}]}""");
        Put("UI/Lit.material.json", """{"_MainTex": "Light", "_Color": "#FFFFFF", "_Mask": "Dark"}""");
        Put("UI/Panel.json", """
            {"copy": "Pets/00007.prefab:00007",
             "components": [{"SharedMaterials": ["Lit", "Unlit"]}, {"Sprite": "Icons:bag"}]}
            """);

        // All errors come in one message, one per line. The content folder's path is cut off each,
        // with 1 more for the separator after it.
        Assert.Equal(
            [
                "configs/pets.csv:4: Pets/00007.prefab has no \"Fly\"", "configs/pets.csv:5: Pets/00008.prefab isn't there",
                "configs/pets.csv:5: sound/8.wav isn't there", "configs/pets.csv:5: configs/pets.csv has no \"9\"",
                "UI/Lit.material.json:1: UI has no \"Dark\"", "UI/Panel.json:2: UI has no \"Unlit\"", "UI/Panel.json:2: Icons isn't there",
            ],
            Assert.Throws<ContentException>(Pack).Message.Split('\n').Select(link => link[(Content("").Length + 1)..].Replace('\\', '/')));

        Put("Links.txt", "cats icons/{Icon}.png\n");
        Assert.Equal($"{Content("Links.txt")}:1: configs/cats.csv isn't there", Assert.Throws<ContentException>(Pack).Message);
    }

    [Fact]
    public void Images_on_a_sheet_and_in_a_grid_become_sprites_where_they_lie()
    {
        Put("Icons/archive.json", """
            {
              "sheet": "Icons", "grids": [{"of": "Icons", "cell": [4, 5], "columns": ["a", "b"], "rows": 2}],
              "make": [{"recipe": "badge", "file": "big.png", "size": 32}, {"recipe": "badge", "file": "small.png", "size": 16}]
            }
            """);
        Pack();

        using ZipArchive archive = ZipFile.OpenRead(Served("Icons"));
        Assert.Equal(["archive.json", "Icons.png"], archive.Entries.Select(e => e.Name));
        JsonArray assets = JsonNode.Parse(archive.Entries[0].Open())!["assets"]!.AsArray();
        // Both images end at 32: the small one starts at 16 and is 16 high. Its left edge at 34
        // leaves 2 pixels after the big one.
        Assert.Equal("[0,0,32,32]", Rect("big"));
        Assert.Equal("[34,16,16,16]", Rect("small"));
        // Grid sprites are named by row, then column. Column b begins one cell of 4 to the right.
        Assert.Equal("[4,0,4,5]", Rect("1_b"));

        string Rect(string name) => assets.Single(a => (string?)a!["name"] == name)!["rect"]!.ToJsonString();
    }

    [Fact]
    public void Orders_that_name_an_archive_fill_it_and_a_changed_one_remakes_no_other()
    {
        const string List = """
            [{"archive": "a.prefab", "file": "a.glb", "recipe": "box"}, {"archive": "a.prefab", "file": "b.png", "recipe": "glow"},
             {"archive": "c.prefab", "file": "c.png", "recipe": "glow", "size": 8}]
            """;
        Put("Props/make.json", List);
        Pack();
        // The only 8 in the list is the size of c.png, so the order for c.prefab alone changes.
        Put("Props/make.json", List.Replace("8", "16", StringComparison.Ordinal));

        Assert.Equal(1, Pack().ChangedCount);
        using ZipArchive archive = ZipFile.OpenRead(Served("Props/a.prefab"));
        Assert.Equal(["archive.json", "a.glb", "b.png"], archive.Entries.Select(e => e.Name));
    }

    [Theory]
    [InlineData("bell.ogg")]
    [InlineData("bell.wav")]
    public void A_sound_keeps_its_length_and_tone_in_each_format(string file)
    {
        // Half a second at 44,100 samples a second gives the 22,050 that are expected below.
        byte[] sound = RecipeBook.All["tone"](new() { ["file"] = file, ["seconds"] = 0.5f, ["hertz"] = 1000f });
        // Twice as long as the sound, so that samples too many would be read and show in the
        // count.
        float[] samples = new float[44_100];
        int count = 22_050;
        if (file.EndsWith(".ogg", StringComparison.Ordinal))
        {
            using var reader = new NVorbis.VorbisReader(new MemoryStream(sound));
            count = reader.ReadSamples(samples, 0, samples.Length);
        }
        else
        {
            // A header of 44 bytes, then two bytes for each sample of the single channel.
            Assert.Equal(44 + (count * 2), sound.Length);
            for (int i = 0; i < count; i++)
                samples[i] = BitConverter.ToInt16(sound, 44 + (i * 2)) / 32768f;
        }
        Assert.Equal(22_050, count);
        // Neither the attack is lost nor silence added, which would be a gap in a loop.
        Assert.InRange(samples[..100].Max(), 0.53f, 0.6f);
        // The last 900 samples are about 20 waves of the tone: faint by now, but neither silent
        // nor cut off loud.
        Assert.InRange(samples[(count - 900)..count].Max(), 0.008f, 0.013f);
        // Counts the waves by their rising zero crossings. 4,410 samples are a tenth of a second,
        // in which 1000 hertz makes 100 waves; two more or fewer are let pass.
        Assert.Equal(100, Enumerable.Range(1, 4409).Count(i => samples[i - 1] < 0 && samples[i] >= 0), 2.0);
    }

    /// <summary>
    /// A new packer for each call, so no object carries over from one run to the next.
    /// </summary>
    private ContentPacker Pack()
    {
        var packer = new ContentPacker(Content(""), Output(""), "Linux");
        packer.Pack();
        return packer;
    }

    /// <summary>
    /// Writes the text as UTF-8 without a byte order mark and with its line ends as they are, and
    /// replaces a file that is there.
    /// </summary>
    private void Put(string path, string content)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Content(path))!);
        File.WriteAllBytes(Content(path), Encoding.UTF8.GetBytes(content));
    }

    private string Content(string path) => Path.Combine(_folder, "content", path);

    private string Output(string path) => Path.Combine(_folder, "output", path);

    private string Served(string path) => Output("server/_Linux/" + ResourceName.Of(path));

    /// <summary>
    /// A clock that stands still, some hours after the start of 1970. Only the distance between two
    /// such clocks matters.
    /// </summary>
    private sealed class Later(int hours) : TimeProvider
    {
        public override DateTimeOffset GetUtcNow() => DateTimeOffset.UnixEpoch.AddHours(hours);
    }
}
