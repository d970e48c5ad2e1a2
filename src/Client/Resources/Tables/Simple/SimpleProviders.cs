namespace Corelay.Resources;

// Providers of one table each: load it, find a row by its id.

public sealed class WujiangDataProvider() : KeyedTableProvider<WujiangInfo>("configs/wujiangclient/wujiang.csv", general => general.nId)
{
    public WujiangInfo? GetWujiangInfo(uint wujiangId) => Find(wujiangId);
}

public sealed class PetDataProvider() : KeyedTableProvider<PetInfo>("configs/advance/PetAdvance.csv", pet => pet.nId)
{
    public PetInfo? GetPetInfo(uint petId) => Find(petId);
}

public sealed class MountDataProvider()
    : KeyedTableProvider<MountFacadeInfo>("configs/mount/mountFacade.csv", mount => (uint)mount.nId, DuplicateKey.FirstRowWins)
{
    public MountFacadeInfo? GetMountFacadeInfoById(int nId) => Find((uint)nId);
}

public sealed class LineDataProvider() : KeyedTableProvider<LineData>("configs/line/line.csv", line => line.Id, DuplicateKey.Forbidden)
{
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
