/*
 * Holds table rows as plain objects and turns their raw cells into what the world works with.
 * Words become enum members, coordinate pairs become vectors seen from above, with z in the
 * vector's Y, and Cells splits the packed ones. The conversions run anew at each read of a
 * property, so a malformed cell throws where it is read.
 */
using System.Globalization;
using System.Numerics;

namespace Corelay.Demo.Server;

// The rows of the tables, as far as the world reads them. Fields are named after their columns; demo/README.md explains those.

public enum StepTask
{
    None,
    Watch,
    Script,
    Reach,
    Talk,
    Wear,
    Chat,
    Gather,
    Fish,
    Ride,
    Travel,
    Kill,
    Escort,
    Sit,
    Ceremony,
}

public sealed class StepRow
{
    public int Id, Target, Count, SceneId, Gives, Takes, Drops, Level, Weather, Brightness, OpenAreas, RestartAt, Intro;
    public float X, Z;
    public string Task = "", Way = "", Unlocks = "";

    /// <summary>
    /// Parsing is case-sensitive and throws on an unknown word, so a StepTask member can only be
    /// renamed along with the table's cells.
    /// </summary>
    public StepTask Kind => Enum.Parse<StepTask>(Task);

    public Vector2 Place => new(X, Z);
}

/// <summary>A named place; for a station also the step at which it begins.</summary>
public sealed class PlaceRow
{
    public string Name = "";
    public int Step, SceneId;
    public float X, Z;

    public Vector2 Place => new(X, Z);
}

public enum RoleKind
{
    Npc,
    Collection,
    Monster,
    Cart,
    Drover,
    Procession,
    Totem,
    Bonfire,
    Roast,
}

/// <summary>Somebody or something that each hero has for himself during some steps.</summary>
public sealed class RoleRow
{
    public string Kind = "";
    public int ConfigId, FromStep, ToStep, SceneId;
    public float X, Z;

    public RoleKind Role => Enum.Parse<RoleKind>(Kind);
}

public sealed class NeighbourRow
{
    public string Name = "", Pastime = "", Way = "";
    public int Body, SceneId;
    public float Speed;
}

public sealed class TextRow
{
    public int Id;
    public string Text = "";
}

public enum Slot
{
    None,
    Body,
    Weapon,
    Back,
    Wings,
    Glow,
    HiddenWeapon,
    Treasure,
    Footprints,
    Title,
    Rank,
    Family,
}

public sealed class ItemRow
{
    public int Id, DropType, Show, Attack, Price;
    public string Name = "", Slot = "", ComesWith = "";
    public bool InWardrobe;

    /// <summary>
    /// In an expression, Slot means the string field, so the enum's None needs the Server prefix.
    /// An empty cell gives None here because Enum.Parse would throw on it.
    /// </summary>
    public Slot WornAs => Slot.Length == 0 ? Server.Slot.None : Enum.Parse<Slot>(Slot);
}

public sealed class LevelRow
{
    public int Level, Experience, Hp, Attack;
}

public sealed class MonsterRow
{
    public int Id, Level, F6, Hp, Attack, Experience, Drop, Brood;
    public float Speed, Sight, ReturnSeconds;
    public string Skills = "";

    public bool IsBoss => F6 != 0;
}

public sealed class SpawnRow
{
    public int nSceneId, nMonsterId;
    public float nPosX, nPosZ;
}

public sealed class NpcRow
{
    public int nId, nSceneId, ToStep;
    public float nPosX, nPosZ;
}

public sealed class GateRow
{
    /// <summary>
    /// A hero whose step id is below FromStep is turned back; an equal one passes.
    /// </summary>
    public int nId, nSceneId, nTargetSceneId, FromStep;
    public float nPosX, nPosZ, ArriveX, ArriveZ;

    public Vector2 Place => new(nPosX, nPosZ);

    public Vector2 Arrival => new(ArriveX, ArriveZ);
}

public sealed class CollectionRow
{
    public int nId, Item;
    public bool Dig;
}

public sealed class TriggerRow
{
    /// <summary>
    /// The first number of Data. Movement.StepOn accepts a buff only with exactly three numbers:
    /// "5;2;10" gives buff 2 for 10 seconds. Movement.Leap reads a ring's numbers up to index 9.
    /// </summary>
    public const int Jump = 4, Buff = 5;

    public int nId, nSceneId;
    public float fPosX, fPosZ, fWidth, fHeight;
    public string sData = "";

    /// <summary>The action, then its arguments.</summary>
    public float[] Data => [.. sData.Split(';').Select(Cells.Number)];

    public Vector2 Place => new(fPosX, fPosZ);

    /// <summary>
    /// Measures from the edge of the rectangle centred on Place, and gives 0 inside it. For a 4 by
    /// 2 trigger at (10, 10), the point (15, 10) is (5, 0) off; less the half size that is (3, -1),
    /// and raising the -1 to 0 leaves 3.
    /// </summary>
    public float DistanceTo(Vector2 point) =>
        Vector2.Max(Vector2.Abs(point - Place) - (new Vector2(fWidth, fHeight) / 2), Vector2.Zero).Length();
}

public sealed class AreaRow
{
    public int nId, nSceneId;
    public string sPoints = "";
}

public sealed class SceneRow
{
    public int nId;
    public string sSceneFileName = "";
}

public sealed class GlobalRow
{
    public string Name = "";
    public int IntegerValue;
}

/// <summary>Cells that hold more than one value.</summary>
internal static class Cells
{
    /// <summary>
    /// The invariant culture keeps "1.5" the same number where the system's decimal sign is a
    /// comma.
    /// </summary>
    public static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);

    public static string[] Words(string text) => text.Split(' ', StringSplitOptions.RemoveEmptyEntries);

    /// <summary>Reads "x;z|x;z".</summary>
    public static Vector2[] Points(string text) =>
    [
        .. text.Split('|', StringSplitOptions.RemoveEmptyEntries)
            .Select(point => point.Split(';'))
            .Select(point => new Vector2(Number(point[0]), Number(point[1]))),
    ];
}
