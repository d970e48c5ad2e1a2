using System.Numerics;

namespace Corelay.LocalPlay;

// The arrow at the player's feet, and the sounds, dust and prints of his steps.
public partial class LocalPlayer
{
    // Kinds of rows in the table of footprints.
    private const uint RunPrints = 1;
    private const uint FightRunPrints = 2;
    private const uint MountPrints = 3;

    private readonly TargetTip _targetTip = new();
    private readonly StepTimer _steps = new();
    private ActorFootPrint? runFootPrintInfo;
    private ActorFootPrint? fightRunFootPrintInfo;
    private ActorFootPrint? mountFootPrintInfo;
    private ActorFootPrint? currentPrint;

    /// <summary>Points an arrow along the way to a place on the ground; (0, 0) takes it away.</summary>
    /// <param name="bKeep">It stays when the player gets there.</param>
    public void SetTargetTip(float x, float y, bool bKeep) => _targetTip.Set(this, new Vector2(x, y), bKeep);

    public void createTargetTipPath() => _targetTip.Plan(this);

    public void updateTargetTipPath() => _targetTip.Update(this);

    /// <summary>Times the feet by the clip of the run that has just begun.</summary>
    public void prepareStepSounds()
    {
        (currentPrint, float cycle) = currentAction == ActionType.Run && m_ActorAnimation != null ? FindGait() : (null, 0);
        _steps.Start(currentPrint, cycle, Now);
    }

    public void processFootPrint()
    {
        if (currentAction != ActionType.Run || currentPrint is not { } print || _steps.TakeDueFoot(Now) is not { } foot)
            return;
        if (DataManager.sceneDataProvider.GetObjectMaterialDesc(TerrainUtil.SampleGroundLayer(GetPositon())) is not { } ground)
            return;

        Vector3 offset = TF.TransformDirection(new Vector3(print.StartOffsetX[foot], 0, print.StartOffsetY[foot]));
        Vector3 place = GetPositon() + (offset with { Y = 0 });
        QualityLevels quality = m_QualityMgr.level;
        if (quality != QualityLevels.Low)
            PlayStepEffect((uint)ground.smokeEffectId, place);
        if (quality == QualityLevels.High && ground.footEffectId != 0)
            PlayStepEffect(print.EffectId[foot], place);
        if (!string.IsNullOrEmpty(ground.SoundStr))
            Managers.Sound.Play2DSound(SoundType.Fight, ground.SoundStr);
    }

    private (ActorFootPrint? Print, float Cycle) FindGait()
    {
        string clip = GetActionName(ActionType.Run, currentActionParam);
        return (RunType)currentActionParam switch
        {
            RunType.Run when clip == "Run" => (runFootPrintInfo, GetActionTime(clip)),
            RunType.FightRun => (fightRunFootPrintInfo, GetActionTime(clip)),
            RunType.RideRun when m_MountAnimation != null && (clip == "RideRun" || EquippedMount is { bForceSoundFoot: true }) =>
                (mountFootPrintInfo, GetMountActionTime(clip)),
            _ => (null, 0),
        };
    }

    private void PlayStepEffect(uint effectId, Vector3 place)
    {
        if (effectId != 0)
            Managers.Effect.PlayEffect(effectId, offset: place, direction: GetDir());
    }
}
