/*
 * Maps the names that orders use to the methods that fulfil them: each takes the order's wishes
 * and gives back the bytes of a finished file. Nothing is made until a caller looks up a name and
 * calls what it finds.
 */
using System.Text.Json.Nodes;

namespace Corelay.Demo.Packer;

/// <summary>Everything that can be ordered in "make.json" and under "make" in "archive.json", by name.</summary>
internal static class Recipes
{
    /// <summary>
    /// Names must match letter for letter, capitals and spaces included. A name entered twice
    /// wouldn't fail: the later recipe would replace the earlier.
    /// </summary>
    public static IReadOnlyDictionary<string, Func<JsonObject, byte[]>> All { get; } = new Dictionary<string, Func<JsonObject, byte[]>>
    {
        ["badge"] = Pictures.Badge,
        ["box"] = Models.Box,
        ["sheet"] = Models.Sheet,
        ["tone"] = Sounds.Tone,
        ["riverside"] = Riverside.Part,
        ["lantern glows"] = Riverside.Glows,
        ["plant"] = Plants.Plant,
        ["trunk"] = Plants.Trunk,
        ["willow leaves"] = Plants.WillowLeaves,
        ["boat"] = Boats.Boat,
        ["villager"] = Villagers.Figure,
        ["villager clothes"] = Villagers.Clothes,
        ["digits"] = GameIcons.Digits,
        ["word"] = GameIcons.Word,
        ["icon"] = GameIcons.Icon,
        ["clouds"] = GameIcons.Clouds,
        ["fade"] = GameIcons.Fade,
        ["rain rings"] = GameIcons.RainRings,
        ["portrait"] = Villagers.Portrait,
        ["river sound"] = Sounds.River,
        ["crickets"] = Sounds.Crickets,
        ["knock"] = Sounds.Knock,
        ["moon"] = GameIcons.Moon,
        ["glow"] = Pictures.Glow,
        ["river picture"] = RiverPicture.Paint,
    };
}
