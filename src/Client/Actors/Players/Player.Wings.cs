using Engine;

namespace Corelay.Actors;

// Wings have clips of their own, which follow what the body does. A setting says whose wings show.
public partial class Player
{
    /// <summary>The stored setting; 0 while it was never chosen, which shows all.</summary>
    public const string WingsShowTypeKey = "WingsShowType";

    /// <summary>The setting by which his model was assembled. The local player's decides for everybody.</summary>
    public int WingsShowType;

    private readonly List<Animation> _wings = [];
    private bool _hasWingsSettingChanged;

    public enum WingShow
    {
        HideAll = 1,
        ShowAll = 2,
        ShowSelf = 3,
    }

    private static int StoredWingsShowType => Runtime.Current.Settings.GetInt(WingsShowTypeKey);

    /// <summary>A figure with the local player's character id counts as himself.</summary>
    private bool MayShowWings => ActorMgr.localPlayer is not { } player || (WingShow)player.WingsShowType switch
    {
        WingShow.HideAll => false,
        WingShow.ShowSelf => nCharId == player.nCharId,
        _ => true,
    };

    public override bool SetAction(
        ActionType type, string actionName, float time = 0, float cross = 0, bool loopAnimation = false, bool showLastFrame = false,
        float beginTimePos = 0)
    {
        bool hasStarted = base.SetAction(type, actionName, time, cross, loopAnimation, showLastFrame, beginTimePos);
        SetWingsAction(type, actionName);
        return hasStarted;
    }

    /// <summary>Wings that lack the clip run or stand. This is also when another player learns that the setting has changed.</summary>
    public void SetWingsAction(ActionType type, string actionName)
    {
        if (nCharId != 0 && ActorMgr.localPlayer is { } player && player != this && StoredWingsShowType != WingsShowType)
            (WingsShowType, _hasWingsSettingChanged) = (StoredWingsShowType, true);

        foreach (Animation wing in (changePlayer ?? this)._wings)
        {
            AnimationState? clip = wing[actionName];
            if (type == ActionType.Run)
                clip ??= (m_MountAnimation is null ? null : wing[RunName[(int)RunType.RideRun]]) ?? wing[RunName[(int)RunType.Run]];
            clip ??= wing[IdleName[(int)IdleType.Idle]];
            if (clip is not null && !wing.IsPlaying(clip.Name))
                wing.Play(clip.Name);
        }
    }

    public void SetWingsAnimationEnable(bool bEnable)
    {
        foreach (Animation wing in _wings)
            SetEnableAnimation(wing, bEnable);
    }

    /// <summary>Not inside the action that noticed it: that may itself be a step of putting a model on.</summary>
    private void FollowWingsSetting()
    {
        if (!_hasWingsSettingChanged)
            return;
        _hasWingsSettingChanged = false;
        updateShow();
    }

    private void FindWings()
    {
        _wings.Clear();
        for (int i = 0; i < showObj?.Length; i++)
        {
            if (dataInfo![i].Family == CommonModelType.Wing && showObj[i].GetComponent<Animation>() is { } wing)
                _wings.Add(wing);
        }
        SetWingsAnimationEnable(true);
        SetWingsAction(currentAction, currentActionName);
    }
}
