using System.Numerics;
using Engine;

namespace Corelay.Battle;

// The red areas that show where a heavy skill will land. All three rows begin with: seconds, anchor, sideways, forward.
public static partial class FightHandle
{
    public const float RangeBorderWidth = 0.05f;

    private const float WarningLift = 0.05f;
    private const int AnchorOnTarget = 1;

    /// <summary>"WR": then turn, length, width.</summary>
    public static int TakeWarnRect(SkillContext context, CustomActor sponsor, CustomActor? target)
    {
        SkillTimePoint row = RowOf(context);
        MeshRenderer area = CreateMeshRect(new Vector4(0, 0, row.value7.Float / 2, row.value6.Float / 2));
        return PlaceWarning(area, row.value5.Float, context, sponsor, target);
    }

    /// <summary>"WC": then radius.</summary>
    public static int TakeWarnCircle(SkillContext context, CustomActor sponsor, CustomActor? target) =>
        PlaceWarning(CreateMeshCircle(new Vector4(0, 0, RowOf(context).value5.Float, 0)), turn: null, context, sponsor, target);

    /// <summary>"WF": then turn, radius, opening.</summary>
    public static int TakeWarnFan(SkillContext context, CustomActor sponsor, CustomActor? target)
    {
        SkillTimePoint row = RowOf(context);
        MeshRenderer area = CreateMeshFan(new Vector4(0, 0, row.value6.Float, row.value7.Float));
        return PlaceWarning(area, row.value5.Float, context, sponsor, target);
    }

    /// <summary>The range is the origin on the ground, half the width and half the length.</summary>
    public static MeshRenderer CreateMeshRect(Vector4 range) => CreateMesh(WarningMesh.Rectangle(range.AsVector2(), range.Z, range.W));

    /// <summary>The range is the centre on the ground and the radius.</summary>
    public static MeshRenderer CreateMeshCircle(Vector4 range) => CreateMesh(WarningMesh.Disc(range.AsVector2(), range.Z));

    /// <summary>The range is the tip on the ground, the radius and the opening in degrees.</summary>
    public static MeshRenderer CreateMeshFan(Vector4 range) => CreateMesh(WarningMesh.Fan(range.AsVector2(), range.Z, range.W));

    /// <summary>The mesh ends with the area.</summary>
    public static MeshRenderer CreateMesh(Mesh mesh)
    {
        var red = new Material(FindShader(ShaderManager.ShaderUnlitTransparent)) { Color = new Color(1, 0, 0, 0.5f) };
        return GeneratedMesh.Show("skill_warn", TerrainUtil.GroundLayer, mesh, red);
    }

    private static int PlaceWarning(MeshRenderer area, float? turn, SkillContext context, CustomActor sponsor, CustomActor? target)
    {
        SkillTimePoint row = RowOf(context);
        (Vector3 anchor, Vector3 dir) = target != null && row.value2.Int == AnchorOnTarget
            ? (target.GetPositon(), target.GetDir())
            : (context.ShareContext!.StartPos, context.ShareContext.StartDir);
        var offset = new Vector3(row.value3.Float, WarningLift, row.value4.Float);
        area.Transform.Position = anchor + Vector3.Transform(offset, Quaternion.LookRotation(dir));
        if (turn is { } degrees)
            area.Transform.Forward = FightUtil.Turned(dir, degrees);
        sponsor.battleModule.AddWarningArea(area.SceneObject, row.value1.Float);
        return 0;
    }
}
