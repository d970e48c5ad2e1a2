using Engine;

namespace Corelay.ActorKinds;

// The wedding's clips are no part of a body: they are loaded when the first of them is wanted.
public partial class PlayerWeddingObj
{
    private const string ClipFolder = "Props/Art/Character/Role/Animation";
    private const string WalkClip = "Walk";
    private const string BallThrowClip = "PaoXiuQiu";
    private const string Ball = "Props/Prefabs/Character/Monster/00111.prefab";
    private const string BallBone = "effect1";

    // In order of preference. The first is for a procession with bearers only.
    private static readonly string[] s_rideIdleClips = ["RideSitIdle", "RideWeddingIdle", "RideIdle", "Idle"];
    private static readonly string[] s_rideRunClips = ["RideSitWalk", "RideWeddingWalk", "RideWalk", "RideRun"];

    /// <summary>By archive. One that failed stands here without clips.</summary>
    private readonly Dictionary<string, (ActionType Family, AnimationClip[] Clips)> _loadedClips = [];
    private ResHelper? _clipAssets;
    private bool _isLoadingClips;

    public enum WeddingActionType
    {
        RideWeddingIdle,
        RideWeddingWalk,
        BaiTangIdle,
        BaiTang,
        RideSitIdle,
        RideSitWalk,
        Count,
    }

    /// <summary>The clip of each <see cref="WeddingActionType"/>.</summary>
    public static IReadOnlyList<string> WeddingActionRunName { get; } = Enum.GetNames<WeddingActionType>()[..^1];

    public override void onModelLoaded(SceneObject newModel, int modelId)
    {
        base.onModelLoaded(newModel, modelId);
        ReAddDynamicAnima();
        RefreshAction();
    }

    /// <summary>An action whose clip the body lacks.</summary>
    public override bool SetDynamicAction(
        ActionType type, string actionName, float time, float cross, bool loop, bool showLastFrame, float beginTimePos)
    {
        SetDynamicRunName(actionName);
        StartWeddingAction(type, actionName, time, cross, loop, showLastFrame);
        return true;
    }

    public override void SetAction(
        ActionType type, int param, float time = 0, float cross = 0, bool loop = false, bool showLastFrame = false)
    {
        if (m_MountAnimation == null)
            base.SetAction(type, param, time, cross, loop, showLastFrame);
        else if (type is ActionType.Idle or ActionType.Run)
            Ride(type, time, cross, loop, showLastFrame);
        else if (type is not (ActionType.Hurt or ActionType.HurtBack))
            StartWeddingAction(type, GetActionName(ActionType.eRideWedding, param), time, cross, loop, showLastFrame);

        // Bearers count as riders: they turn Idle and Run into their riding clips, and never flinch.
        foreach (PlayerWeddingFollow? bearer in _bearers)
            bearer?.SetAction(type, param, time, cross, loop, showLastFrame);
    }

    /// <summary>The ball throw first fetches its ball, which then starts the clip.</summary>
    public override bool SetAction(
        ActionType type, string actionName, float time = 0, float cross = 0, bool loop = false, bool showLastFrame = false,
        float beginTimePos = 0)
    {
        if (actionName != BallThrowClip || oActorPart != null)
            return base.SetAction(type, actionName, time, cross, loop, showLastFrame, beginTimePos);
        PlayActorPartAction(Ball, BallBone, $"{ClipFolder}/nv/jiehun", BallThrowClip, time, cross, loop, null);
        return true;
    }

    public override void CompleteCurAction()
    {
        if (oActorPart is not { bPlayed: true } ball)
            return;
        ball.OnDestroy();

        // The ball's clips may have taken the place of ours.
        foreach ((ActionType family, AnimationClip[] clips) in _loadedClips.Values.Where(loaded => loaded.Clips.Length > 0))
            AddDynamicAnima(family, clips);
    }

    /// <summary>Unlike other riders, the figure chooses the clip from its own and the mount follows.</summary>
    public override AnimationState? GetMountActionName(ActionType type, ref string actionName)
    {
        if (m_MountAnimation == null || type is not (ActionType.Idle or ActionType.Run))
            return null;
        foreach (string clip in (type == ActionType.Idle ? s_rideIdleClips : s_rideRunClips).AsSpan(_hasBearers ? 0 : 1))
        {
            if (m_ActorAnimation?[clip] is not { } state)
                continue;
            actionName = clip;
            return state;
        }

        return null;
    }

    /// <summary>
    /// Plays a clip on the mount without ever dismounting. Actions don't go through it: there, all but Idle and Run dismount.
    /// </summary>
    public new virtual void PlayMountRunAction(
        ActionType type, AnimationState? rideAnim, string actionName, float time, float cross, bool loop)
    {
        if (type != ActionType.Run)
            playMountAction(actionName, 0, cross, loop);
        else if (rideAnim != null)
            playMountAction(rideAnim.Name, time, cross, loop);
    }

    /// <summary>Plays a clip, after loading its archive if the body lacks it. Idle and Run make do with another clip meanwhile.</summary>
    public void StartWeddingAction(ActionType type, string actionName, float time, float cross, bool loop, bool showLastFrame)
    {
        if (m_ActorAnimation == null)
            return;
        bool isStance = type is ActionType.Idle or ActionType.Run;
        bool hasClip = HasAction(actionName);
        if (hasClip || isStance)
            SetAction(type, actionName, time, cross, loop, showLastFrame);
        if (hasClip || _isLoadingClips)
            return;

        bool isWalk = type == ActionType.Spec && actionName == WalkClip;
        string archive = $"{ClipFolder}/{(IsMale() ? "nan" : "nv")}/{(isWalk ? "juqing" : "jiehun")}";

        // A stance is asked for again and again, so it doesn't retry an archive that failed.
        if (_loadedClips.TryGetValue(archive, out var known) && (known.Clips.Length > 0 || isStance))
            return;
        LoadClips(archive, isWalk ? ActionType.Spec : ActionType.eRideWedding, () =>
        {
            if (isStance)
                RefreshAction();
            else
                SetAction(type, actionName, time, cross, loop, showLastFrame);
        });
    }

    /// <summary>Takes the loaded clips off the body and gives their archives back.</summary>
    public void ClearAnimation()
    {
        foreach ((ActionType family, _) in _loadedClips.Values)
            RemoveDynamicAnima(family);
        _loadedClips.Clear();
        ResHelper.Put(_clipAssets);
        (_clipAssets, _isLoadingClips) = (null, false);
    }

    private void Ride(ActionType stance, float time, float cross, bool loop, bool showLastFrame)
    {
        bool isIdle = stance == ActionType.Idle;
        string clip = (isIdle ? s_rideIdleClips : s_rideRunClips)[_hasBearers ? 0 : 1];
        if (isIdle)
            m_idleName = clip;
        else
            SetDynamicRunName(clip);
        StartWeddingAction(stance, clip, time, cross, loop, showLastFrame);
        if (currentAction == stance)
            currentActionParam = isIdle ? (int)IdleType.RideIdle : (int)RunType.RideRun;
    }

    private void LoadClips(string archive, ActionType family, Action onAdded)
    {
        _isLoadingClips = true;
        _clipAssets ??= ResHelper.Get();
        _clipAssets.LoadClips(archive, clips =>
        {
            _isLoadingClips = false;
            _loadedClips[archive] = (family, clips);
            if (clips.Length == 0)
                return false;
            AddDynamicAnima(family, clips);
            onAdded();
            return true;
        });
    }
}
