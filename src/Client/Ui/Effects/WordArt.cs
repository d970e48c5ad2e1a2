using System.Numerics;
using Engine;
using Sarvil;

/// <summary>The look of a title: spaced letters, a gradient, and a glow made of many offset copies.</summary>
[CustomLuaClass]
public class WordArt : Shadow
{
    private const int maxHalfSampleCount = 10;

    /// <summary>The ring of copies whose vertices take the effect colour. All other copies glow.</summary>
    [NotForScripts]
    public int outlineCount = 1;

    /// <summary>The colour of the glow.</summary>
    [NotForScripts]
    public Color guangyun = Color.White;

    public float textSpacing { get; set => field = Changed(value); } = 1;

    public Color32 GradientTopColor { get; set => field = Changed(value); } = Color.White;

    public Color32 GradientBottomColor { get; set => field = Changed(value); } = Color.Black;

    /// <summary>Copies to the left, and as many to the right.</summary>
    public int halfSampleCountX { get; set => field = Changed(Math.Clamp(value, 1, maxHalfSampleCount)); } = 1;

    public int halfSampleCountY { get; set => field = Changed(Math.Clamp(value, 1, maxHalfSampleCount)); } = 1;

    public void ModifyMesh(UiMeshBuilder mesh)
    {
        if (!IsActiveAndEnabled || mesh.VertexCount == 0)
            return;
        using var stream = new TriangleStream(mesh);
        if (GetComponent<Text>() is { } text)
            TextSpacing.Spread(stream.Vertices, text.Value, textSpacing);
        else
            Log.Error("Missing Text component");
        UIGradient.Paint(stream.Vertices, GradientTopColor, GradientBottomColor);
        AddGlow(stream.Vertices);
    }

    protected override void ChangeMesh(UiMeshBuilder mesh) => ModifyMesh(mesh);

    private void AddGlow(List<UiVertex> stream)
    {
        int count = stream.Count;
        stream.EnsureCapacity(count * ((2 * halfSampleCountX) + 1) * ((2 * halfSampleCountY) + 1));
        Vector2 step = EffectDistance / new Vector2(halfSampleCountX, halfSampleCountY);
        for (int x = -halfSampleCountX; x <= halfSampleCountX; x++)
        {
            for (int y = -halfSampleCountY; y <= halfSampleCountY; y++)
            {
                if (x == 0 && y == 0)
                    continue;
                Color color = Math.Abs(x) == outlineCount && Math.Abs(y) == outlineCount ? EffectColor : guangyun;
                AddShadow(stream, color, stream.Count - count, stream.Count, step.X * x, step.Y * y);
            }
        }
    }

    private T Changed<T>(T value)
    {
        Graphic?.SetMeshDirty();
        return value;
    }
}
