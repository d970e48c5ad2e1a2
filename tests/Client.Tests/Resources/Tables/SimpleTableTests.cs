/*
 * Checks smaller tables that differ mainly in how they treat keys: which row wins when a key is
 * repeated, how a key is put together and what a missing one returns. Each test writes its own
 * rows, loads one or more providers and asks for single rows. The last test needs no files and
 * fills a DictionaryContainer directly.
 */
namespace Client.Tests.Resources.Tables;

[Collection("Runtime")]
public class SimpleTableTests
{
    [Fact]
    public void Each_table_has_its_rule_for_a_repeated_key()
    {
        using var files = new TableFiles
        {
            ["configs/mount/mountFacade.csv"] = "nId:i32,nModel:i32\n1,10\n1,20",
            ["configs/title/titleConfig.csv"] = "nId:u32,nEffectId:u32\n1,10\n1,20",
            ["configs/line/line.csv"] = "Id:u16\n1\n1",
        };
        // The same pair of rows with values 10 and 20 has three outcomes: mounts keep the first,
        // titles the last, and lines refuse to load. Code that reads these tables may depend on
        // its table's rule, so they can't simply be made alike.
        var mounts = new MountDataProvider();
        mounts.Load();
        Assert.Equal(10, mounts.GetMountFacadeInfoById(1)!.nModel);

        var titles = new TitleDataProvider();
        titles.Load();
        Assert.Equal(20u, titles.GetTitleInfo(1)!.nEffectId);

        Assert.Throws<TableException>(new LineDataProvider().Load);
    }

    [Fact]
    public void Tables_outside_the_start_are_read_when_asked_for()
    {
        using var files = new TableFiles
        {
            ["configs/advance/KunlunMirrorInfo.csv"] = "nLevel:u16,PosY:float\n1,1.5\n2,2.5",
            ["configs/wujiangclient/wj_star.csv"] = "Id:u32,Star:u32,nDescEffectId:u32\n1,1,10\n1,2,20",
        };
        var backs = new FlyBackDataProvider();
        backs.Load();
        // The key carries the level in its low half: 0x10002 finds the row with level 2.
        Assert.Equal((2, 2.5), (backs.GetFlyBackDataCount(), backs.GetFlyBackData(0x10002)!.PosY));

        var generals = new WujiangDataProvider();
        generals.LoadStars();
        // Id and star form the key together, so two rows with id 1 stay apart. Asking for (2, 1)
        // shows that the order of the two numbers matters.
        Assert.Equal(20u, generals.FindWujiangStarData(1, 2)!.nDescEffectId);
        Assert.Null(generals.FindWujiangStarData(2, 1));
    }

    [Fact]
    public void Quality_levels_count_from_one_and_the_first_global_key_counts()
    {
        using TableFiles files = TableFiles.OfDemo();
        files["configs/global.csv"] = "Name:string,IntegerValue:i32\nnMountCd,3\nnMountCd,4";
        files["configs/qualityInfo.csv"] = "nShowPlayers:i32\n5\n6";
        var globals = new GlobalDataProvider();
        globals.Load();
        Assert.Equal(3, globals.GetGlobalInfo("nMountCd")!.IntegerValue);
        // Names are compared with their case, so the lower-case spelling finds nothing.
        Assert.Null(globals.GetGlobalInfo("nmountcd"));
        // The table has no id column, so a row's position gives its level: 5 is level 1 and 6
        // level 2, with null on both sides of that range.
        Assert.Equal([null, 5, 6, null], Enumerable.Range(0, 4).Select(level => globals.GetQualityInfo(level)?.nShowPlayers));
        // The file has no columns for these two values, so they show the defaults of the row's
        // type.
        Assert.Equal((1280, 30), (globals.GetQualityInfo(1)!.resolutionX, globals.GetQualityInfo(1)!.normalFps));
    }

    [Fact]
    public void Other_things_than_items_have_one_look_for_each_kind()
    {
        using var files = new TableFiles
        {
            ["configs/itemclient/DropShowWay.csv"] = "nId:u32,nModelId:u16\n1,10\n1,20",
            ["configs/itemclient/itemTypeModel.csv"] = "nType:u32,nQuality:u16,nModelId:u16\n20000,0,7\n20000,0,8",
        };
        var items = new ItemDataProvider();
        items.Load();
        Assert.Equal(10, items.GetDropShowWayInfo(1)!.nModelId);
        // Asking for kind 2 finds the row with type 20000, although no row mentions 777. Here the
        // later row wins, while the drop table above keeps its first.
        Assert.Equal(8, items.GetItemModelInfo(2, 777)!.nModelId);
        Assert.Null(items.GetItemModelInfo(3, 777));
    }

    [Fact]
    public void Rows_found_by_number_leave_gaps()
    {
        var rows = new DictionaryContainer<string>();
        Assert.Equal(0u, rows.Count);
        rows.Set(7, "a");
        rows.Set(3, "b");
        // Count is the highest number plus one, here 7 + 1 = 8, and not the two rows that were
        // set. A loop up to Count therefore meets nulls in the gaps.
        Assert.Equal((8u, "b", null), (rows.Count, rows.Get(3), rows.Get(4)));
    }
}
