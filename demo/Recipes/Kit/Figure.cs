using System.Numerics;

namespace Corelay.Demo.Recipes;

/// <summary>
/// A model that an actor shows, with the nodes that the client looks for: the mesh "body", the soft spot "shadow", and the sockets
/// "followPos" and "effect1". What shines by itself is the mesh "glow".
/// </summary>
internal sealed class Figure(params Bone[] bones)
{
    /// <summary>A player's body: the client turns this shader into the one that shows him behind walls.</summary>
    public const string PlayerShader = "KPX/Charactors/Char-BRDF";

    public Shape Shape { get; } = new();

    public string Shader { get; init; } = "Kaldrun/Character";

    /// <summary>Half the width and length of the shadow. What is worn or carried has none.</summary>
    public Vector2 Shadow { get; init; }

    /// <summary>The first is the default clip.</summary>
    public IReadOnlyList<Clip> Clips { get; init; } = [];

    /// <summary>What every clip sets; by default all that any of them moves.</summary>
    public IReadOnlyList<(string Bone, Channel Channel)>? Channels { get; init; }

    public static Bone[] WithSockets(IEnumerable<Bone> bones) =>
        [.. bones, new("effect1", -1, default), new("followPos", -1, new(0, 0, -1.5f))];

    public byte[] ToGlb()
    {
        Bone[] all = WithSockets(bones);
        var model = new ModelWriter(all);
        ILookup<bool, Patch> patches = Shape.Patches.ToLookup(patch => patch.Emissive);
        if (patches.Contains(false))
        {
            (Geometry body, byte[] texture) = TextureAtlas.Pack([.. patches[false]]);
            model.AddMesh("body", body, Shader, texture, skinned: bones.Length > 0);
        }
        foreach (IGrouping<bool, Patch> group in patches[true].GroupBy(patch => patch.Vertices.Any(vertex => vertex.Color.W < 1)))
        {
            Geometry glow = Shape.Merge(group, (_, vertex) => vertex);
            model.AddMesh(group.Key ? "halo" : "glow", glow, group.Key ? "Engine/ParticleAdd" : "Engine/UnlitColor",
                skinned: bones.Length > 0);
        }
        if (Shadow != default)
            model.AddMesh("shadow", SoftSpot(), "Kaldrun/UnlitTransparent");

        IReadOnlyList<(string, Channel)> channels = Channels ?? Clip.ChannelsOf(Clips);
        foreach (Clip clip in Clips)
            model.AddClip(clip.Name, clip.Sample(all, channels));
        return model.ToGlb();
    }

    private Geometry SoftSpot()
    {
        var spot = new Shape { Color = Palette.Night * 0.45f, Alpha = (_, v) => v * 0.9f };
        spot.Disc(new Vector3(0, 0.035f, 0), Shadow, 10);
        return spot.Bake();
    }
}
