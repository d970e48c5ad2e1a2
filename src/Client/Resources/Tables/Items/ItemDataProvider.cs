using System.Globalization;

namespace Corelay.Resources;

/// <summary>How things look that lie on the ground.</summary>
public sealed class ItemDataProvider : IBaseProvider
{
    private const uint Item = 1;

    private readonly KeyedTable<uint, DropShowWayInfo> _showWays =
        new("configs/itemclient/DropShowWay.csv", way => way.nId, DuplicateKey.FirstRowWins);

    private readonly KeyedTable<(uint Type, ushort Quality), ItemTypeModelInfo> _models =
        new("configs/itemclient/itemTypeModel.csv", model => (model.nType, model.nQuality));

    public void Load()
    {
        _showWays.Load();
        _models.Load();
    }

    public DropShowWayInfo? GetDropShowWayInfo(uint id) => _showWays.Find(id);

    /// <summary>The look of a dropped thing. Only the scripts know the items, so they are asked for type and quality.</summary>
    public ItemTypeModelInfo? GetItemModelInfo(uint configType, uint id)
    {
        uint type = 0, equipType = 0;
        ushort quality = 0;
        if (configType == Item)
        {
            type = AskScripts("GetItemType", id);
            quality = AskScripts("GetItemQuality", id);
            if (Util.PCallMethod("", "ItemIsEquip", id) is true)
                equipType = AskScripts("GetEquipNType", id);
        }
        return _models.Find((configType * 10000 + type * 100 + equipType, quality));
    }

    private static ushort AskScripts(string function, uint itemId) =>
        Util.PCallMethod("", function, itemId) is IConvertible number ? (ushort)number.ToInt64(CultureInfo.InvariantCulture) : (ushort)0;
}

/// <summary>The model and effects of a thing that drops.</summary>
public sealed class DropShowWayInfo
{
    public uint nId;
    public ushort nModelId;

    /// <summary>Thousandths.</summary>
    public int nScale;

    public float nHeight;
    public uint nAppearEffectId;
    public uint nNoramlEffectID;
    public uint nFlyEffectID;
    public string sPlaySound = "";
}

/// <summary>The model of all items of one type and quality.</summary>
public sealed class ItemTypeModelInfo
{
    /// <summary>Kind of thing × 10000 + item type × 100 + equipment type.</summary>
    public uint nType;

    public ushort nQuality;
    public ushort nModelId;

    /// <summary>Thousandths.</summary>
    public int nScale;

    public float nHeight;
    public int nEffectId;
}
