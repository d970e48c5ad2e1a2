namespace Engine;

/// <summary>
/// Shaders call the same texture by different names. Each name falls back to the others, so a material can change its shader.
/// </summary>
internal static class TextureSlots
{
    public static readonly int Main = ShaderProperty.Id("_MainTex");

    private static readonly int[][] s_main = Names("_MainTex", "sam_diffuse");
    private static readonly int[][] s_normalMaps = Names("_Bump", "_Normal", "sam_normal");
    private static readonly int[][] s_gloss = Names("_RefMap", "_SpecRefSmoothnessEmissive", "sam_control");

    private static readonly Dictionary<int, int[]> s_aliases =
        s_main.Concat(s_normalMaps).Concat(s_gloss).SelectMany(slot => slot.Select(name => KeyValuePair.Create(name, slot))).ToDictionary();

    private static readonly HashSet<int> s_normalMapNames = [.. s_normalMaps.SelectMany(slot => slot)];

    public static bool IsMain(int property) => s_main[0].Contains(property);

    public static bool IsNormalMap(int property) => s_normalMapNames.Contains(property);

    public static Texture? Find(ShaderValues values, int property)
    {
        Texture? texture = values.GetTexture(property);
        if (texture is not null || !s_aliases.TryGetValue(property, out int[]? aliases))
            return texture;
        for (int i = 0; i < aliases.Length && texture is null; i++)
            texture = values.GetTexture(aliases[i]);
        return texture;
    }

    /// <summary>The slot of the first texture set, and that of the second.</summary>
    private static int[][] Names(params string[] names) =>
        [[.. names.Select(ShaderProperty.Id)], [.. names.Select(name => ShaderProperty.Id(name + "2"))]];
}
