using System.Numerics;
using Corelay.Formats;
using Corelay.Game.Skill;
using Engine;

namespace Corelay.Battle;

/// <summary>
/// Turns a due time point into what the player sees and hears. The sponsor is the caster; a chain without a target has the sponsor
/// as its target too. Each action names its keyword and its values in the table's order.
/// </summary>
public static partial class FightHandle
{
    private const string CameraClipArchive = "Props/Art/Fx/Character/Skill/Animation";

    public static int TakeSkillTimePointEffect(SkillContext context, CustomActor sponsor, CustomActor target)
    {
        SkillTimePoint row = RowOf(context);
        SkillShareContext cast = context.ShareContext!;
        switch ((SkillActionType)row.actionType)
        {
            case SkillActionType.TargetEffect: PlayOn(target, row.value1.UInt); break;
            case SkillActionType.SelfEffect: PlaySelfEffect(row, sponsor); break;
            case SkillActionType.WorldEffect: PlayWorldEffect(row, cast, sponsor); break;
            case SkillActionType.StartTrace: TraceToTarget(row, sponsor, target); break;
            case SkillActionType.TraceEffect: TraceToPoint(row, sponsor); break;
            case SkillActionType.AudioSelf: PlayPlacedSound(row, cast, sponsor); break;
            case SkillActionType.AudioTarget: PlaySkillSound(sponsor, row.value1.Int, target.TF, Vector3.Zero); break;
            case SkillActionType.ShockCamera: ShakeCamera(row, sponsor); break;
            case SkillActionType.ShowCamara: PlayCameraClip(row, sponsor); break;
            case SkillActionType.OutOfControl: LockTarget(row, target); break;
            case SkillActionType.ModelGhost: LeaveAfterImages(row, sponsor); break;
            case SkillActionType.CastProgress: ShowCastBar(row, sponsor); break;
            case SkillActionType.Bullet: FireBullet(row, context, sponsor); break;
            case SkillActionType.SelfRotate: TurnSponsor(row, sponsor, target); break;
            case SkillActionType.WarnRect: return TakeWarnRect(context, sponsor, target);
            case SkillActionType.WarnCircle: return TakeWarnCircle(context, sponsor, target);
            case SkillActionType.WarnFan: return TakeWarnFan(context, sponsor, target);
            case SkillActionType.MoveSelf: return Dash(row, cast, sponsor);
        }
        return 0;
    }

    /// <summary>Only talents are known here. Conditions on life are the server's business, and false on the client.</summary>
    public static bool TakeSkillTimePointCondition(SkillContext context, CustomActor sponsor, CustomActor target) =>
        (SkillConditionType)RowOf(context).actionType == SkillConditionType.CheckTianFu && CheckSkillTianFu(context, sponsor, target);

    /// <summary>"TF": index. An actor has the talent when the server has synced a value under its index.</summary>
    public static bool CheckSkillTianFu(SkillContext context, CustomActor sponsor, CustomActor target) =>
        !float.IsNaN(sponsor.valueModule.GetValue(RowOf(context).value1.Int));

    /// <summary>These checks ask for the outcome of a hit, which only the server knows.</summary>
    public static bool TakeSkillTimePointGroupCheck(
        SkillContext context, BaseSkillTimePoint block, CustomActor sponsor, CustomActor target) => false;

    private static SkillTimePoint RowOf(SkillContext context) => (SkillTimePoint)context.EIP!;

    private static bool IsLocalPlayer(CustomActor actor) => actor == ActorMgr.localPlayer;

    private static AttachCamera? CameraOf(CustomActor sponsor) =>
        IsLocalPlayer(sponsor) ? LogicManager.cameraRoot?.GetComponent<AttachCamera>() : null;

    private static Shader FindShader(string name) =>
        Managers.Shader.FindShader(name) ?? throw new InvalidOperationException($"There is no shader {name}");

    /// <summary>"SC": seconds, amplitude.</summary>
    private static void ShakeCamera(SkillTimePoint row, CustomActor sponsor) =>
        CameraOf(sponsor)?.Shock(Vector3.Zero, row.value2.Float, row.value1.Float);

    /// <summary>"CM": number of the clip.</summary>
    private static void PlayCameraClip(SkillTimePoint row, CustomActor sponsor) =>
        CameraOf(sponsor)?.PlayCameraAnimation(CameraClipArchive, $"sc{row.value1.UInt:00000}");

    /// <summary>"OT": milliseconds without moving, milliseconds without skills, breaks the posture, staggers.</summary>
    private static void LockTarget(SkillTimePoint row, CustomActor target)
    {
        target.battleModule.SetTimeLimitState(BattleState.eCanNotMove, row.value1.Seconds);
        target.battleModule.SetTimeLimitState(BattleState.eCanNotUseSkill, row.value2.Seconds);
        if (IsLocalPlayer(target))
            return;
        if (row.value3.IsSet)
            target.battleModule.BreakPosture();
        if (row.value4.IsSet)
            target.SetAction(CustomActor.ActionType.Hurt, 0, 0, 0, false, false);
    }

    /// <summary>"MG": seconds, seconds between two images.</summary>
    private static void LeaveAfterImages(SkillTimePoint row, CustomActor sponsor)
    {
        if (sponsor.model is not { IsActiveInHierarchy: true } model)
            return;
        (SceneObject? body, string shader) = model.FindChild("combined") is { } combined
            ? (combined, ShaderManager.ShaderCharacterCombineTransparent)
            : (model.FindChild("body"), ShaderManager.ShaderCharacterTransparent);
        if (body?.GetComponent<SkinnedRenderer>() is not { SharedMaterial: { } material } renderer)
            return;
        SkillModelGhost ghost = model.AddComponent<SkillModelGhost>();
        ghost.mesh.Add(renderer);
        ghost.material = new Material(material) { Shader = FindShader(shader) };
        (ghost.duration, ghost.delta) = (row.value1.Float, row.value2.Float);
    }

    /// <summary>"CP": unused, milliseconds.</summary>
    private static void ShowCastBar(SkillTimePoint row, CustomActor sponsor) => sponsor.ShowCastProgress(row.value2.Int / 1000f, 1);

    /// <summary>"BT": type, milliseconds, degrees, speed, acceleration, height, effect, effect of the explosion.</summary>
    private static void FireBullet(SkillTimePoint row, SkillContext context, CustomActor sponsor) =>
        sponsor.battleModule.AddBullet(
            (BulletType)row.value1.UInt, context, sponsor.GetPositon() + (Vector3.UnitY * row.value6.Float),
            row.value4.Float, row.value5.Float, row.value3.Int, row.value7.UInt, row.value8.UInt, row.value2.Seconds);

    /// <summary>No keyword: degrees, unused, towards the target instead.</summary>
    private static void TurnSponsor(SkillTimePoint row, CustomActor sponsor, CustomActor target) =>
        sponsor.SetDirection(
            row.value3 is { b: true } ? target.GetPositon() - sponsor.GetPositon() : FightUtil.Turned(sponsor.GetDir(), row.value1.Float),
            true);

    /// <summary>"SM": distance, speed, distance to keep from the target. The server moves everybody but the local player.</summary>
    private static int Dash(SkillTimePoint row, SkillShareContext cast, CustomActor sponsor)
    {
        if (!IsLocalPlayer(sponsor))
            return 0;
        Vector3 start = sponsor.GetPositon() with { Y = 0 }, dir = sponsor.GetDir() with { Y = 0 };
        float distance = row.value1.Float, speed = row.value2.Float, gap = row.value3.Float;
        if (cast.TargetId != 0 && ActorMgr.GetActor(cast.TargetId) is { } target)
        {
            dir = (target.GetPositon() with { Y = 0 }) - start;
            if (dir.Length() <= gap)
                return 1;
            distance = Math.Min(distance, dir.Length() - gap);
        }

        Vector3 end = start + (dir.normalized * distance);
        FightUtil.FixLineMovePoint(start, ref end);
        sponsor.battleModule.SkillMoveTo(end, speed > 0 ? Vector3.Distance(start, end) / speed : 0, 0, 0, 0);
        return 1;
    }
}

/// <summary>Reads the values of a row. One that the keyword doesn't have is 0.</summary>
internal static class RowValues
{
    extension(CombineValue? value)
    {
        public float Float => value?.n.f ?? 0;

        public int Int => value?.n.i ?? 0;

        public uint UInt => value?.n.u ?? 0;

        public bool IsSet => value.UInt != 0;

        /// <summary>The table has milliseconds.</summary>
        public float Seconds => value.UInt * 0.001f;
    }
}
