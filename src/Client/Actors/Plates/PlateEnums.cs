namespace Corelay.Actors;

/// <summary>The colour of an HP bar. Its sprite is "hpBar" with the number.</summary>
public enum HpBarType
{
    eGreen = 1,
    eRed = 2,
    ePurple = 3,
    eYellow = 4,
}

/// <summary>What a name plate shows.</summary>
[Flags]
public enum HeadTitleShowType : uint
{
    None = 0,

    /// <summary>With it come the union name, the celebrity name and the title effect.</summary>
    eName = 1,
    eHp = 2,

    /// <summary>The shield bar.</summary>
    eHuDun = 4,
    eNameHpMask = eName | eHp,
    eNameHpHuDunMask = eName | eHp | eHuDun,

    // These draw nothing. They keep the plate in its place for what an actor hangs on it.
    eCustom1 = 1 << 8,
    eCustom2 = 1 << 9,
    eCustom3 = 1 << 10,
    eCustom4 = 1 << 11,
    eCustom5 = 1 << 12,
    eCustom6 = 1 << 13,
    eCustom7 = 1 << 14,
    eCustom8 = 1 << 15,
}
