/*
 * Gives typed lookups over single configuration tables, while KeyedTableProvider supplies the
 * loading and the search. Each class passes its file, its key and, where it differs from the
 * default, its rule for duplicate keys to the base constructor. The getters convert the caller's
 * id to the key's type where the two differ, then call Find. Only the generals have a second
 * table, which needs its own call to LoadStars.
 */
namespace Corelay.Resources;

// Providers of one table each: load it, find a row by its id.

public sealed class WujiangDataProvider() : KeyedTableProvider<WujiangInfo>("configs/wujiangclient/wujiang.csv", general => general.nId)
{
    /// <summary>
    /// One row for each general and star count, so neither number alone finds a row.
    /// </summary>
    private readonly KeyedTable<(uint Id, uint Star), WujiangStar> _stars = new("configs/wujiangclient/wj_star.csv", s => (s.Id, s.Star));

    public WujiangInfo? GetWujiangInfo(uint wujiangId) => Find(wujiangId);

    /// <summary>The start doesn't load this table, and a game may lack it.</summary>
    public void LoadStars() => _stars.Load(failure: "load wj_star.csv exception");

    /// <summary>Finds nothing before <see cref="LoadStars"/>.</summary>
    public WujiangStar? FindWujiangStarData(uint Id, uint Star) => _stars.Find((Id, Star));
}

/// <summary>The start doesn't load this table, and a game may lack it.</summary>
public sealed class FlyBackDataProvider()
    : KeyedTableProvider<FlyBackData>("configs/advance/KunlunMirrorInfo.csv", level => level.nLevel, DuplicateKey.Forbidden)
{
    /// <summary>
    /// The key is a ushort, so a level must fit into 16 bits to find its own row.
    /// </summary>
    public FlyBackData? GetFlyBackData(uint nLevel) => Find((ushort)nLevel);

    public int GetFlyBackDataCount() => Count;
}

public sealed class PetDataProvider() : KeyedTableProvider<PetInfo>("configs/advance/PetAdvance.csv", pet => pet.nId)
{
    public PetInfo? GetPetInfo(uint petId) => Find(petId);
}

/// <summary>
/// Rows that repeat an id are tolerated here: the first one stays.
/// </summary>
public sealed class MountDataProvider()
    : KeyedTableProvider<MountFacadeInfo>("configs/mount/mountFacade.csv", mount => (uint)mount.nId, DuplicateKey.FirstRowWins)
{
    /// <summary>
    /// Key and argument go through the same cast from int to uint, so equal ids still meet; both
    /// casts must change together.
    /// </summary>
    public MountFacadeInfo? GetMountFacadeInfoById(int nId) => Find((uint)nId);
}

public sealed class LineDataProvider() : KeyedTableProvider<LineData>("configs/line/line.csv", line => line.Id, DuplicateKey.Forbidden)
{
    /// <summary>
    /// Line ids are ushort in the table, hence the cast; an id must fit into 16 bits.
    /// </summary>
    public LineData? GetLineData(uint id) => Find((ushort)id);
}

public sealed class TitleDataProvider() : KeyedTableProvider<TitleData>("configs/title/titleConfig.csv", title => title.nId)
{
    public TitleData? GetTitleInfo(uint nId) => Find(nId);
}

public sealed class MilitaryDataProvider()
    : KeyedTableProvider<MilitaryDataDefine>("configs/militaryrank/militaryRank.csv", rank => rank.nId)
{
    public MilitaryDataDefine? GetMilitaryInfo(uint nId) => Find(nId);
}

/// <summary>
/// The table's id is an int but the key is a uint, so the key selector and GetConfigInfo both cast.
/// </summary>
public sealed class FamilyRoastDataProvider()
    : KeyedTableProvider<FamilyRoastInfo>("configs/familyroastclient/FamilyRoast.csv", roast => (uint)roast.nId)
{
    public FamilyRoastInfo? GetConfigInfo(int configId) => Find((uint)configId);
}

public sealed class BonFireDataProvider() : KeyedTableProvider<BonfireInfo>("configs/bonfire/bonFire.csv", fire => (uint)fire.nId)
{
    public BonfireInfo? GetConfigInfo(int configId) => Find((uint)configId);
}

public sealed class CollectionDataProvider()
    : KeyedTableProvider<CollectionInfo>("configs/collection/collection.csv", thing => (uint)thing.nId)
{
    public CollectionInfo? GetConfigInfo(int configId) => Find((uint)configId);
}
