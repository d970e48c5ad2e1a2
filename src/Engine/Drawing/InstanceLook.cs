using System.Numerics;

namespace Engine;

/// <summary>The values of a material that travel with each instance, so that they don't keep instances out of one call.</summary>
internal readonly record struct InstanceLook(Vector4 Color, float HighLight, float Dissolve)
{
    private static readonly int s_color = ShaderProperty.Id("_Color");
    private static readonly int s_highLight = ShaderProperty.Id("_HighLight");
    private static readonly int s_dissolve = ShaderProperty.Id("_Dissolve");

    public static InstanceLook Plain => new(Vector4.One, 0, 0);

    public static bool Holds(int property) => property == s_color || property == s_highLight || property == s_dissolve;

    public static InstanceLook Of(Renderer renderer, Material material) =>
        renderer.Overrides is { } overrides ? material.Look.With(overrides) : material.Look;

    public InstanceLook With(ShaderValues values) => new(
        values.GetVector(s_color, Color),
        values.GetVector(s_highLight, new Vector4(HighLight)).X,
        values.GetVector(s_dissolve, new Vector4(Dissolve)).X);

    /// <summary>As <see cref="Instance.Values"/> holds them.</summary>
    public Vector4 Values(int firstBone) => new(HighLight, Dissolve, firstBone, 0);
}
