/*
 * Checks how configuration tables are found, parsed, cached and read ahead, and that the demo's
 * own tables are complete. TableFiles stands behind DataManager as the source of the files: a test
 * takes the demo's set or gives a few tables as text, then looks at the number of reads and the
 * logged errors. DataManager.Init is a coroutine, which the tests step through by hand with a
 * Screen that records what a loading screen would show. The table cache is static, so the class
 * belongs to the "Runtime" collection and each TableFiles is disposed at the end of its test.
 */
using System.Collections;
using System.Text.RegularExpressions;
using Corelay.Formats;

namespace Client.Tests.Resources.Tables;

[Collection("Runtime")]
public class DataManagerTests
{
    [Fact]
    public void The_demo_has_every_table_and_the_loading_screen_follows()
    {
        using TableFiles files = TableFiles.OfDemo();
        var screen = new Screen();
        // Stands in for the engine's coroutine runner. Each step has to yield null, which means no
        // more than waiting for the next frame.
        for (IEnumerator loading = DataManager.Init(screen); loading.MoveNext();)
            Assert.Null(loading.Current);

        Assert.Empty(files.Errors);
        // One text per loading step. The percentage is that of the steps already done: the first
        // shows 0, the last 43 of 44, which is 97.7 and rounds to 98.
        Assert.Equal(44, screen.Texts.Count);
        Assert.Equal("正在加载配置表(0%)", screen.Texts[0]);
        Assert.Equal("正在加载配置表(98%)", screen.Texts[^1]);
        // The screen starts at 0.1 and gives 0.3 as its PreProcessStep; loading adds another 0.2.
        // Starting above zero shows that Init adds to the progress instead of replacing it.
        Assert.Equal(0.1f + 0.3f + 0.2f, screen.Progress, 4);
        Assert.NotNull(DataManager.serverListXml?.SelectSingleNode("Servers/Group/Server"));

        SceneInfo village = DataManager.sceneDataProvider.GetSceneInfo(1)!;
        Assert.Equal("River Village", village.sName);
        // Each of the camps 0 to 7 has to be a friend to itself.
        for (uint camp = 0; camp < 8; camp++)
            Assert.Equal(CampInfo.Friend, DataManager.attrDataProvider.GetCampInfo(camp, camp));
    }

    [Theory]
    [InlineData(3, 48, 58, 81, 512)]
    [InlineData(8, 1, 2, 4, 6, 7, 9, 19, 20, 21, 22, 201, 202)]
    public void The_demo_has_every_text_that_the_host_shows(uint table, params int[] numbers)
    {
        using TableFiles files = TableFiles.OfDemo();
        var texts = new LangDataProvider();
        texts.Load();
        // The first number of each case is the table, the rest are texts in it. A missing table
        // fails here too, because the null result is indexed.
        Assert.All(numbers, number => Assert.False(string.IsNullOrEmpty(texts.GetLangFile(table)![(uint)number])));
        // A table number without a file gives null, not an exception.
        Assert.Null(texts.GetLangFile(5));
    }

    // The boot waits for each preload, so every one has to be in the package.
    [Fact]
    public void The_demo_preloads_only_what_it_packs()
    {
        using TableFiles files = TableFiles.OfDemo();
        foreach (PreLoadInfo step in DataManager.GetCSVLoader("configs/preload.csv", cache: false)!.Read<PreLoadInfo>())
        {
            // These steps name a folder in Arg1 that must hold an archive.json. LoadCommonEffect
            // shares the prefix but is left out of the check.
            if (step.Action.StartsWith("LoadCommon", StringComparison.Ordinal) && step.Action != "LoadCommonEffect")
                Assert.True(File.Exists(Path.Combine(Repository.DemoContent, step.Arg1, "archive.json")), $"{step.Arg1} isn't there");
        }
    }

    [Fact]
    public void A_cached_table_is_read_once_until_it_is_removed()
    {
        using var files = new TableFiles { ["a.csv"] = "id:i32\n1" };
        CSVDocument first = DataManager.GetCSVLoader("a.csv", cache: true)!;
        // The cache is consulted even with cache: false; the flag only decides whether a newly
        // read table is kept.
        Assert.Same(first, DataManager.GetCSVLoader("a.csv", cache: false));
        Assert.Equal(1, files.Reads);
        // Returns whether there was something to remove, so the second call gives false.
        Assert.True(DataManager.RemoveCsvCache("a.csv"));
        Assert.False(DataManager.RemoveCsvCache("a.csv"));
        Assert.NotSame(first, DataManager.GetCSVLoader("a.csv", cache: false));
    }

    [Theory]
    [InlineData("player/foot_print", "Type")]
    [InlineData("player/foot_print", "StartTime1")]
    [InlineData("attr/camp_define", "PvpA")]
    [InlineData("scene/sceneTrigger", "fPosX")]
    [InlineData("monster/monster", "F3")]
    [InlineData("monster/monster", "ModelId")]
    [InlineData("skill/timepoint", "PostureId")]
    public void A_column_of_the_wrong_type_is_named_with_its_file(string table, string column)
    {
        using TableFiles files = TableFiles.OfDemo();
        string file = $"configs/{table}.csv", text = File.ReadAllText(Path.Combine(Repository.DemoContent, file));
        // Changes only the type in the header, for example "Type:u8" to "Type:string". The word
        // boundary keeps longer names that end in the same letters from matching.
        files[file] = Regex.Replace(text, $"(?<=\\b{column}:)\\w+", "string");
        IEnumerator loading = DataManager.Init(new Screen());
        // Only the part before the first comma is compared, since the rest of the message depends
        // on the table. The error comes up while stepping, so the whole loop has to be inside the
        // lambda.
        Assert.Equal($"{file}: column {column} holds String",
            Assert.Throws<TableException>(() => { while (loading.MoveNext()) { } }).Message.Split(',')[0]);
    }

    [Fact]
    public void A_missing_or_damaged_table_is_logged()
    {
        using var files = new TableFiles { ["damaged.csv"] = "id:i32\nx" };
        Assert.Null(DataManager.GetCSVLoader("missing.csv", cache: true));
        Assert.Null(DataManager.GetCSVLoader("damaged.csv", cache: true));
        // Each failure logs two entries, first the general one and then the cause. Both calls
        // return null instead of throwing.
        Assert.Equal(
            [
                "GetCSVLoader missing.csv failure, parse error errorcdoe=0 ==nColCode=-1, nRowC=-1",
                "missing.csv is missing from the resource package.",
                "GetCSVLoader damaged.csv failure, parse error errorcdoe=2 ==nColCode=-1, nRowC=-1",
                "damaged.csv: line 2, column id: \"x\" is no i32",
            ],
            files.Errors);
    }

    [Fact]
    public void Tables_are_read_ahead_on_another_thread_more_than_once()
    {
        using var files = new TableFiles { ["a.csv"] = "id:i32\n1", ["b.csv"] = "id:i32\n2" };
        // The second round repeats "a.csv" and adds "b.csv", after a first round that had a
        // missing file. It shows that a finished load, even one with a failure, doesn't block the
        // next.
        foreach (string[] names in (string[][])[["a.csv", "missing.csv"], ["a.csv", "b.csv"]])
        {
            CsvLoaderManager.LoadCsv(names);
            Waiting.Until(() => !CsvLoaderManager.IsLoading);
        }
        // Taken before the lookup below. The count is the same after it, so "b.csv" came from the
        // cache and not from another read.
        int reads = files.Reads;
        Assert.Equal(2, DataManager.GetCSVLoader("b.csv", cache: false)!.GetColumn("id")!.GetInteger32(0));
        Assert.Equal((3, 3), (reads, files.Reads));

        CsvLoaderManager.Unload();
        // No load is running any more, and stopping must cope with that.
        CsvLoaderManager.StopLoadCsv();
        Assert.False(DataManager.RemoveCsvCache("a.csv"));
    }

    [Fact]
    public void A_table_that_throws_while_it_is_read_ahead_costs_only_itself()
    {
        using var files = new TableFiles();
        // The exception is thrown on the loading thread. It must not end the loop there, or
        // IsLoading might never turn false and "b.csv" would be lost.
        DataManager.ReadFile = name => name == "a.csv" ? throw new IOException("gone") : "id:i32\n2"u8.ToArray();
        CsvLoaderManager.LoadCsv(["a.csv", "b.csv"]);
        Waiting.Until(() => !CsvLoaderManager.IsLoading);
        // True means that "b.csv" reached the cache although the table before it threw.
        Assert.True(DataManager.RemoveCsvCache("b.csv"));
    }

    private sealed class Screen : ILoadingProgress
    {
        public List<string> Texts { get; } = [];

        public float Progress { get; private set; } = 0.1f;

        public float PreProcessStep => 0.3f;

        public float GetCurrentProgress() => Progress;

        public void SetProgress(float progress) => Progress = progress;

        /// <summary>
        /// Only the text is kept; the progress passed here is not, so Progress reflects SetProgress
        /// alone.
        /// </summary>
        public void SetProcessStepText(float progress, string text) => Texts.Add(text);
    }
}
