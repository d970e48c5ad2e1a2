/*
 * Holds the table of people that can be built, by name, with the colours, headwear and extras that
 * set them apart. People.Person looks a name up in All and hands the Look to the methods that draw
 * the body, which read it and never change it. A new entry in All can be asked for at once, with
 * no other code to touch, as long as it uses headwear that People knows how to draw.
 */
using System.Numerics;
using static Corelay.Demo.Recipes.Palette;

namespace Corelay.Demo.Recipes;

/// <summary>
/// A new member also needs a case in People.HeadwearOf; without one, nothing is drawn for it.
/// </summary>
internal enum Headwear
{
    Topknot,
    Ponytail,
    Buns,
    StrawHat,
    Cap,
    /// <summary>
    /// The one headwear for which People draws no hair.
    /// </summary>
    Veil,
    Helmet,
}

/// <summary>What tells one person from another. The camera looks down on them, so heads and shoulders differ most.</summary>
internal sealed record Look(Vector3 Robe, Vector3 Trim, Vector3 Sash, Headwear Headwear = Headwear.Topknot)
{
    /// <summary>
    /// Static initializers run from top to bottom, so these must stay above All, which reads them.
    /// </summary>
    private static readonly Vector3 s_blue = Mix(River, Mist, 0.2f) * 1.3f, s_green = Mix(Moss, Paper, 0.12f) * 1.3f, s_red = Red * 1.12f;

    public static IReadOnlyDictionary<string, Look> All { get; } = new Dictionary<string, Look>
    {
        ["hero"] = new(Paper, River, s_red, Headwear.Ponytail) { Scarf = s_red },
        ["blue"] = new(s_blue, Paper, Night * 1.5f, Headwear.Ponytail) { Scarf = Mist },
        ["green"] = new(s_green, Paper, Earth, Headwear.Ponytail) { Scarf = Straw },
        ["red robe"] = new(s_red, Gold, Gold, Headwear.Ponytail) { Scarf = Paper },
        ["mei"] = new(Lantern, Paper, s_red, Headwear.Buns) { IsLong = true },
        ["bride"] = new(s_red, Gold, Gold, Headwear.Veil) { IsLong = true },
        ["elder"] = new(River * 1.15f, Paper, Paper) { IsLong = true, Hair = Mist * 1.08f, HasBeard = true, HasStaff = true },
        ["fisher"] = new(Moss * 1.15f, Straw, Earth, Headwear.StrawHat),
        ["bearer"] = new(s_red * 0.9f, Gold, Gold, Headwear.StrawHat),
        ["keeper"] = new(Mix(Earth, Lantern, 0.35f), Paper, River, Headwear.Cap) { IsLong = true },
        ["boxer"] = new(Night * 2.2f, s_red, s_red) { Size = 1.1f },
        ["coach"] = new(Mix(River, Night, 0.2f), Paper, Gold) { HasBeard = true, HasStaff = true },
        ["tailor"] = new(Mix(Red, Paper, 0.5f), Paper, River, Headwear.Buns) { IsLong = true },
        ["granny"] = new(Mix(River, Paper, 0.55f), Paper, Moss, Headwear.Buns) { IsLong = true, Hair = Mist * 1.08f, Size = 0.92f },
        ["actor"] = new(s_red * 0.85f, Gold, Night * 1.5f, Headwear.Cap) { IsLong = true, HasBeard = true },
        ["clerk"] = new(s_green, Paper, Night * 1.5f, Headwear.Cap) { IsLong = true },
        ["scholar"] = new(Paper, River, River) { IsLong = true },
        ["general"] = new(Gold, s_red, s_red, Headwear.Helmet) { Hair = Mist, HasBeard = true, Flags = s_blue, Size = 1.15f },
        ["warden"] = new(Gold, Paper, s_red, Headwear.Helmet) { Scarf = s_red, Flags = s_red, Size = 1.25f },
        ["robot"] = new(Wood * 1.5f, DarkWood, Mist, Headwear.Cap) { Complexion = Straw, Hair = Wood, Trousers = Wood },
    };

    /// <summary>
    /// Also colours the beard, the topknot, the ponytail and the buns.
    /// </summary>
    public Vector3 Hair { get; init; } = Mix(Night, Earth, 0.45f) * 0.85f;

    public Vector3 Complexion { get; init; } = Faces.Complexion;

    public Vector3 Trousers { get; init; } = Mix(Night, River, 0.45f);

    /// <summary>
    /// Null draws no scarf; a ponytail's band then takes the colour of the sash.
    /// </summary>
    public Vector3? Scarf { get; init; }

    /// <summary>On the back, as generals wear them on the stage.</summary>
    public Vector3? Flags { get; init; }

    /// <summary>The robe reaches the ankles, not the knees.</summary>
    public bool IsLong { get; init; }

    public bool HasBeard { get; init; }

    /// <summary>
    /// Besides drawing the staff, this makes Person fix the right arm in each clip.
    /// </summary>
    public bool HasStaff { get; init; }

    /// <summary>
    /// Scales the root bone and the shadow, and lengthens the walking clips. Any value but 1 also
    /// rules out the player's shader.
    /// </summary>
    public float Size { get; init; } = 1;
}
