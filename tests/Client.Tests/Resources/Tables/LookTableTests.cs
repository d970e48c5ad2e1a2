/*
 * Checks the tables that decide how things look: outfits, footprints, effects and the assets of an
 * edition. Tests replace single tables in the demo's set and then load a provider, so the other
 * tables which that provider reads are still there. A replacement must come before the load,
 * because a provider keeps what it read.
 */
namespace Client.Tests.Resources.Tables;

[Collection("Runtime")]
public class LookTableTests
{
    [Fact]
    public void Outfits_are_found_by_model_family_and_show()
    {
        using TableFiles files = TableFiles.OfDemo();
        // Parts 1 and 2 fit model 5, show 3 and Body. Part 3 differs in its show and part 4 in its
        // type, so neither may turn up.
        files["configs/player/actor_show.csv"] =
            "ModelId:u16,ShowId:u16,PartId:u16,Type:string\n5,3,1,Body\n5,3,2,Body\n5,4,3,Body\n5,3,4,Weapon";
        ActorShowDataProvider shows = LoadShows();
        Assert.Equal([1, 2], shows.GetActorShowData(5, (int)CommonModelType.Body, 3)!.Select(part => (int)part.PartId));
        // An unknown model gives null rather than an empty list.
        Assert.Null(shows.GetActorShowData(6, (int)CommonModelType.Body, 3));

        // .NET's enum parsing accepts digits as well as names, so a number in the Type column has
        // to be refused explicitly.
        files["configs/player/actor_show.csv"] = "ModelId:u16,Type:string\n5,12";
        Assert.Contains("unknown type \"12\"", Assert.Throws<TableException>(LoadShows).Message);
    }

    [Fact]
    public void Footsteps_are_heard_a_moment_early()
    {
        using TableFiles files = TableFiles.OfDemo();
        const string Columns = "Type:u8,Id:u32,Count:u8,StartTime1:float,StartOffsetX1:float,StartOffsetY1:float,FootPrintEffect1:u32\n";
        // The rows differ only in their type, 1 and 4.
        files["configs/player/foot_print.csv"] = Columns + "1,1,1,0.5,0,0,0\n4,1,1,0.5,0,0,0";
        ActorShowDataProvider shows = LoadShows();
        // The table says 0.5 and the provider gives 0.44, so the sound starts 0.06 earlier.
        Assert.Equal(0.44f, shows.GetFootPrintInfo(1, 1)!.StartTime[0], 5);
        // The row of type 4 is skipped without an error.
        Assert.Null(shows.GetFootPrintInfo(4, 1));

        // The row claims five steps while the table has columns for one.
        files["configs/player/foot_print.csv"] = Columns + "1,1,5,0.5,0,0,0";
        Assert.Throws<TableException>(LoadShows);
        // Two rows with the same type and id are an error; the later one doesn't win.
        files["configs/player/foot_print.csv"] = Columns + "1,1,1,0,0,0,0\n1,1,1,0,0,0,0";
        Assert.Throws<TableException>(LoadShows);
    }

    /// <summary>
    /// The folder has to match whole and from the start: neither a leading slash nor "PropsUI2"
    /// counts.
    /// </summary>
    [Theory]
    [InlineData("PropsUI/flash.prefab", true)]
    [InlineData("/PropsUI/flash.prefab", false)]
    [InlineData("PropsUI2/flash.prefab", false)]
    public void Effects_over_the_screens_lie_in_their_own_folder(string archive, bool isUi)
    {
        using TableFiles files = TableFiles.OfDemo();
        files["configs/effect/effect.csv"] = $"Id:u16,AssetBundleName:string,AssetName:string\n1,{archive},flash";
        var effects = new EffectDataProvider();
        effects.Load();
        // The table has no column for AssetName_M here, so it is derived from the asset name by
        // adding "_m".
        Assert.Equal((isUi, "flash_m"), (effects.GetEffectInfo(1)!.uiEffect, effects.GetEffectInfo(1)!.AssetName_M));
        // An unknown skill gives an empty result, not null.
        Assert.Empty(effects.GetSkillEffects(777));
    }

    /// <summary>
    /// In the first case "{0}" becomes "tw", the edition's asset replaces the usual one, and the
    /// pattern is cleared to null. Without own assets, or without an edition, the usual names and
    /// the pattern stay as they were.
    /// </summary>
    [Theory]
    [InlineData("tw", true, "Props/tw/Character", "hero_tw", null)]
    [InlineData("tw", false, "Props/Character", "hero", "Props/{0}/Character")]
    [InlineData("", true, "Props/Character", "hero", "Props/{0}/Character")]
    public void An_edition_replaces_the_assets_that_it_has(string edition, bool hasOwn, string archive, string asset, string? pattern)
    {
        string usualArchive = "Props/Character", usualAsset = "hero";
        string? ownArchive = "Props/{0}/Character", ownAsset = "hero_tw";
        EditionResource.Apply(edition, hasOwn, ref usualArchive, ref usualAsset, ref ownArchive, ref ownAsset);
        Assert.Equal((archive, asset, pattern), (usualArchive, usualAsset, ownArchive));
    }

    /// <summary>
    /// Makes a new provider on each call, so it sees the tables as they are at that moment. It
    /// reads outfits and footprints together, and an error in either comes out as an exception.
    /// </summary>
    private static ActorShowDataProvider LoadShows()
    {
        var shows = new ActorShowDataProvider();
        shows.Load();
        return shows;
    }
}
