using System.Numerics;
using Engine;

namespace Corelay.LocalPlay;

/// <summary>Fills a polygon as a fan around its centre. That is exact where every corner can be seen from the centre.</summary>
public sealed class ImageRadar : Graphic
{
    private const int MaxChildCorners = 6;

    private IReadOnlyList<Vector3> _corners = [];
    private Vector3 _centre;

    /// <summary>In the graphic's own units. With fewer than two corners the last polygon stays.</summary>
    public void SetShowData(IReadOnlyList<Vector3> corners, Vector3 centre)
    {
        if (corners.Count < 2)
            return;
        (_corners, _centre) = (corners, centre);
        SetMeshDirty();
    }

    /// <summary>Takes the children "0" to "5" as the corners.</summary>
    public void TestAct() => SetShowData(
        [.. Enumerable.Range(0, MaxChildCorners).Select(i => Transform.Find($"{i}")).OfType<Transform>()
            .Select(child => child.LocalPosition)],
        Vector3.Zero);

    protected override void BuildMesh(UiMeshBuilder mesh)
    {
        foreach (Vector3 point in _corners.Prepend(_centre))
            mesh.AddVertex(new UiVertex { Position = point, Color = Color, TextureCoordinate = Vector2.UnitY });
        for (int corner = 1; corner <= _corners.Count; corner++)
            mesh.AddTriangle(0, corner, (corner % _corners.Count) + 1);
    }
}
