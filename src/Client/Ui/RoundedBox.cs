/*
 * Builds the box from nested rings of vertices, from the outside in, and fills the middle with a
 * fan of triangles. AddOutline appends one ring, and ConnectOutlines fills the band between a ring
 * and the one appended after it, so the order of the calls matters. The colours blend across each
 * band: from transparent at the rim, and from the line to the filling.
 */
using System.Numerics;
using Engine;

namespace Corelay.Ui;

/// <summary>A box with round corners and a thin line around it, without a texture: it is sharp at every size.</summary>
public class RoundedBox : Graphic
{
    /// <summary>Width of the soft edge.</summary>
    private const float Soft = 0.7f;

    private float _radius = 10;
    private float _lineWidth;
    private Color _lineColor = Color.Clear;

    public float Radius { get => _radius; set => Change(ref _radius, value); }

    public float LineWidth { get => _lineWidth; set => Change(ref _lineWidth, value); }

    public Color LineColor { get => _lineColor; set => Change(ref _lineColor, value); }

    /// <summary>So many that no chord lies more than a sixth of a unit inside its arc.</summary>
    private int StepsPerCorner => Math.Clamp((int)MathF.Ceiling(MathF.Sqrt(Math.Max(0, _radius) * 1.85f)), 1, 8);

    /// <summary>
    /// Both ends of each arc count: a radius of 10 gives 5 steps, so 4 * 6 = 24 points.
    /// </summary>
    private int Points => 4 * (StepsPerCorner + 1);

    protected override void BuildMesh(UiMeshBuilder mesh)
    {
        Color32 line = _lineWidth > 0 ? _lineColor : Color;
        AddOutline(mesh, 0, line with { A = 0 });
        AddOutline(mesh, Soft, line);
        ConnectOutlines(mesh, 0);
        if (_lineWidth > 0)
        {
            AddOutline(mesh, _lineWidth, line);
            ConnectOutlines(mesh, Points);
            AddOutline(mesh, _lineWidth + Soft, Color);
            ConnectOutlines(mesh, 2 * Points);
        }
        int inner = mesh.VertexCount - Points;
        for (int i = 2; i < Points; i++)
            mesh.AddTriangle(inner, inner + i - 1, inner + i);
    }

    private void AddOutline(UiMeshBuilder mesh, float inset, Color32 color)
    {
        Rect box = Transform.Rect;
        float radius = Math.Clamp(_radius, 0, Math.Min(box.Width, box.Height) / 2);
        // The arc's centre stays put while its radius shrinks: at radius 10 and inset 0.7 it is
        // 9.3. Once the inset exceeds the radius, a corner's points coincide, but their number
        // stays, so rings still pair up.
        float corner = Math.Max(0, radius - inset);
        for (int i = 0; i < Points; i++)
        {
            int quarter = i / (StepsPerCorner + 1);
            float angle = (quarter + ((i % (StepsPerCorner + 1)) / (float)StepsPerCorner)) * MathF.PI / 2;
            float x = quarter is 0 or 3 ? box.Right - Math.Max(radius, inset) : box.X + Math.Max(radius, inset);
            float y = quarter is 0 or 1 ? box.Top - Math.Max(radius, inset) : box.Y + Math.Max(radius, inset);
            var place = new Vector3(x + (MathF.Cos(angle) * corner), y + (MathF.Sin(angle) * corner), 0);
            mesh.AddVertex(new UiVertex { Position = place, Color = color });
        }
    }

    private void ConnectOutlines(UiMeshBuilder mesh, int outer)
    {
        for (int i = 0; i < Points; i++)
        {
            // The last point joins the first, which closes the ring.
            int next = (i + 1) % Points;
            mesh.AddTriangle(outer + i, outer + next, outer + Points + i);
            mesh.AddTriangle(outer + next, outer + Points + next, outer + Points + i);
        }
    }
}
