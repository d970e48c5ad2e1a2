using System.Numerics;
using Engine;

namespace Corelay.Actors;

// What a player leaves on the ground: an effect that goes along under his feet, and the prints of a dress at each step.
public partial class Player
{
    private const uint RunningSteps = 1;

    /// <summary>The effect under his feet; 0 for none.</summary>
    public ushort footprintId;

    /// <summary>The row of the footsteps' table; 0 for none.</summary>
    public uint dressfootprintId;

    private readonly ModelSlot _footprint = new();

    /// <summary>When each foot next leaves a print; never for one that doesn't.</summary>
    private readonly float[] _nextStepTimes = new float[ActorFootPrint.MaxFootCount];

    private ActorFootPrint? _dressSteps;

    /// <summary>Seconds of his run's clip while he runs on foot, else 0.</summary>
    private float _stepCycle;

    public CommonEffectData? footprintEffectData { get; set; }

    public SceneObject? footprintModel => _footprint.Model;

    public void SetFootPrintId(ushort footprintId, bool updateShow)
    {
        if (footprintId == this.footprintId)
            return;
        this.footprintId = footprintId;
        footprintEffectData = DataManager.effectDataProvider.GetEffectInfo(footprintId);
        _footprint.Cancel();
        if (footprintId == 0)
            destroyFootPrintModel();
        else if (updateShow)
            UpdateFootPrintInfo();
    }

    public void UpdateFootPrintInfo() => _footprint.Load(ModelKey.Of(CommonModelType.Effect, footprintId), print =>
    {
        print.HangOn(TF);
        print.Transform.LocalRotation = Quaternion.Euler(90, 0, 0);
        print.SetLayerOfTree(0);
    });

    public void destroyFootPrintModel() => _footprint.Release();

    public void SetDressFootPrintId(uint dressfootprintId)
    {
        if (dressfootprintId == this.dressfootprintId)
            return;
        this.dressfootprintId = dressfootprintId;
        _dressSteps = dressfootprintId == 0 ? null : DataManager.actorShowDataProvider.GetFootPrintInfo(RunningSteps, dressfootprintId);
        PrepareDressFootPrint();
    }

    public override void SetAction(
        ActionType type, int param, float time = 0, float cross = 0, bool loopAnimation = false, bool showLastFrame = false)
    {
        base.SetAction(type, param, time, cross, loopAnimation, showLastFrame);
        PrepareDressFootPrint();
    }

    /// <summary>Sets the feet's times by the run that has just begun. A foot's start is a share of the clip; at 0 it never steps.</summary>
    public void PrepareDressFootPrint()
    {
        bool runsOnFoot = IsDoing(ActionType.Run, (int)RunType.Run) || IsDoing(ActionType.Run, (int)RunType.FightRun);
        _stepCycle = _dressSteps is not null && runsOnFoot && !IsChangeRoleStateIng() ? GetActionTime(currentActionName) : 0;
        for (int foot = 0; foot < _nextStepTimes.Length && _stepCycle > 0; foot++)
        {
            float share = foot < _dressSteps!.FootCount ? _dressSteps.StartTime[foot] : 0;
            _nextStepTimes[foot] = Util.IsZero(share) ? float.PositiveInfinity : Now + (share * _stepCycle);
        }
    }

    /// <summary>One foot steps in a frame at most.</summary>
    public void processDressFootPrint()
    {
        for (int foot = 0; foot < _nextStepTimes.Length && _stepCycle > 0; foot++)
        {
            float late = Now - _nextStepTimes[foot];
            if (late < 0)
                continue;
            _nextStepTimes[foot] += (MathF.Floor(late / _stepCycle) + 1) * _stepCycle;
            LeavePrint(_dressSteps!, foot);
            return;
        }
    }

    private void LeavePrint(ActorFootPrint steps, int foot)
    {
        if (steps.EffectId[foot] == 0)
            return;
        Vector3 place = GetPositon() + TF.TransformDirection(new Vector3(steps.StartOffsetX[foot], 0, steps.StartOffsetY[foot]));
        m_EffectMgr.PlayEffect(steps.EffectId[foot], offset: place, direction: GetDir());
    }

    private void ShowFootprint(bool show)
    {
        if (show || !IsChangeRoleStateIng())
            footprintModel?.SetActive(show);
    }
}
