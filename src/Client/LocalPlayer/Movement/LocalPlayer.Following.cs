using System.Numerics;

namespace Corelay.LocalPlay;

// Walking behind a player, found by name, or behind any actor, found by id. Of those out of view the scripts tell the place.
public partial class LocalPlayer
{
    public const float FollowPlayerDist = 3;
    public const float QueryFollowPlayerTime = 1.5f;

    /// <summary>Seconds between two paths to a player who is slower.</summary>
    public const float FollowPlayerTime = 1;

    public const float fFollowActorTime = 0.01f;

    private const float FollowActorDistance = 1;
    private const float SpeedMatchDistance = 5;
    private const string SetSpeedFunction = "OnBeginFollowSetSpeed";

    public string? followPlayerName;
    public uint followActorGlobalId;

    private uint followPlayerType;
    private float followPlayerCd;
    private bool modifyFollowSpeed;
    private float lastQueryFollowPlayerTime;
    private float lastFollowPlayerTime;
    private float fLastFollowActorTime;

    // The place that the scripts reported; scene 0 for none.
    private uint followPlayerSceneId;
    private Vector2 followPlayerPos;

    public string? FollowPlayerName => followPlayerName;

    private bool IsReportedHere => followPlayerSceneId == LogicManager.sceneId;

    /// <summary>A path is walked to its end, unless the scripts report a place in this scene.</summary>
    private bool FinishesPathFirst => UnderPathing && !IsReportedHere;

    /// <param name="name">Null ends it.</param>
    public void SetFollowPlayer(string? name, uint type)
    {
        if (name != null)
        {
            StopAutoFight();
            SetFollowActor(0);
            ShowFollowEffect();
            followPlayerCd = Now;
        }
        else
        {
            if (followPlayerName != null)
                ForgetLeader();
            RemoveFollowUIEffect();
        }
        (followPlayerName, followPlayerType) = (name, type);
    }

    /// <param name="globalId">0 ends it.</param>
    public void SetFollowActor(uint globalId)
    {
        if (globalId != 0)
        {
            StopAutoFight();
            SetFollowPlayer(null, 0);
        }
        else if (followActorGlobalId != 0)
        {
            ForgetLeader();
        }
        followActorGlobalId = globalId;
    }

    /// <summary>Ends both kinds.</summary>
    public void StopFollowing()
    {
        SetFollowPlayer(null, 0);
        SetFollowActor(0);
    }

    /// <summary>Asks for the player's own speed again.</summary>
    public void onFollowStop()
    {
        if (!modifyFollowSpeed)
            return;
        modifyFollowSpeed = false;
        ScriptCall.Run(SetSpeedFunction);
    }

    public void SetFollowPlayPos(uint sceneId, float x, float z)
    {
        (followPlayerSceneId, followPlayerPos) = (sceneId, new Vector2(x, z));
        if (!IsVisible())
            SetPosition(x, z);
    }

    public void SetFollowPlayerCDTime(float seconds)
    {
        if (followPlayerName != null)
            followPlayerCd = Now + seconds;
    }

    /// <summary>One step of the dispatch. True when the player joins the leader's fight.</summary>
    public bool processFollowPlayer()
    {
        if (AreControlsDisabled || followPlayerName == null || Now < followPlayerCd || FinishesPathFirst)
            return false;
        if (IsReportedHere)
        {
            FollowReport(FollowPlayerDist);
            followPlayerSceneId = 0;
        }
        if (ActorMgr.GetPlayerByName(followPlayerName) is not { } leader)
        {
            if (IsQueryDue(FollowPlayerDist))
                queryFollowPlayer();
            return false;
        }
        if (FindDrop() is { } drop)
        {
            if (!IsUnderWay(drop, m_AutoPickUpDropId))
                FetchOnTheWay(drop);
            return false;
        }

        followPlayerSceneId = 0;
        if (PlanarDistanceTo(leader.GetPositon()) <= FollowPlayerDist)
            return JoinFightOf(leader);
        if (leader.speed < speed)
        {
            if (Now - lastFollowPlayerTime <= FollowPlayerTime)
                return false;
            lastFollowPlayerTime = Now;
        }
        GoAfter(leader, leader.GetPositon(), FollowPlayerDist);
        return false;
    }

    /// <summary>One step of the dispatch, also while the controls are disabled. It never ends the dispatch.</summary>
    public bool processFollowActor()
    {
        if (followActorGlobalId == 0)
            return false;
        processFollowMoveSpeed();
        if (Now - fLastFollowActorTime < fFollowActorTime)
            return false;
        fLastFollowActorTime = Now;
        if (FinishesPathFirst)
            return false;

        CustomActor? leader = ActorMgr.GetActor(followActorGlobalId);
        if (IsReportedHere)
        {
            if (leader == null)
                FollowReport(0);
            followPlayerSceneId = 0;
        }
        if (leader != null)
            StayBehind(leader);
        else if (IsQueryDue(0))
            queryFollowActor();
        return false;
    }

    /// <summary>Near the followed actor the player asks to be a little slower than it, so that he never bumps into it.</summary>
    public void processFollowMoveSpeed()
    {
        if (followActorGlobalId == 0 || ActorMgr.GetActor(followActorGlobalId) is not { } leader)
            return;
        if (PlanarDistanceTo(FollowPointOf(leader)) > SpeedMatchDistance)
        {
            onFollowStop();
        }
        else if (speed != leader.speed)
        {
            ScriptCall.Run(SetSpeedFunction, (short)((leader.speed * 100) - 10));
            modifyFollowSpeed = true;
        }
    }

    public void queryFollowPlayer() => ScriptCall.Run("QueryFollowPlayer", followPlayerName, followPlayerType);

    public void queryFollowActor() => ScriptCall.Run("QueryFollowActor", followActorGlobalId);

    private static Vector3 FollowPointOf(CustomActor leader) => leader.FollowTransform?.Position ?? leader.GetPositon();

    /// <summary>The place that was reported for him says nothing of the next leader.</summary>
    private void ForgetLeader()
    {
        followPlayerSceneId = 0;
        onFollowStop();
    }

    private void StayBehind(CustomActor leader)
    {
        if (FindDrop() is { } drop)
        {
            if (IsUnderWay(drop, m_AutoPickUpDropId))
                return;
            ScriptCall.Run(SetSpeedFunction);
            FetchOnTheWay(drop);
            return;
        }

        followPlayerSceneId = 0;
        Vector3 place = FollowPointOf(leader);
        if (!IsVisible())
            SetPosition(place.X, place.Z);
        else if (PlanarDistanceTo(place) > FollowActorDistance)
            GoAfter(leader, place, 0);
    }

    /// <param name="place">Where he would like to walk. If there is no way, it is to the leader himself.</param>
    private void GoAfter(CustomActor leader, Vector3 place, float tolerance)
    {
        Vector3 leaderPlace = leader.GetPositon();
        if (IsRooted || Now < leader.UnreachableUntil || FollowTo(place, tolerance)
            || (Planar(place) != Planar(leaderPlace) && FollowTo(leaderPlace, tolerance)))
            return;
        if (!IsBlocked(leaderPlace))
            leader.UnreachableUntil = Now + SecondsBetweenVainSearches;
    }

    /// <summary>Each report of the leader's target is taken over once.</summary>
    private bool JoinFightOf(Player leader)
    {
        if (UnderPathing)
            Halt();
        if (leader.GetRemoteTarget() is not { } target)
            return false;
        SetSkillTarget(target.globalId, (int)GetNextSkill(), false);
        leader.remoteTargetId = 0;
        return true;
    }

    /// <summary>For a leader out of view: walks to the reported place, or answers whether it is time to ask for one.</summary>
    private bool IsQueryDue(float tolerance)
    {
        bool isReported = followPlayerSceneId != 0;
        if (isReported)
            FollowReport(tolerance);
        else if (Now - lastQueryFollowPlayerTime <= QueryFollowPlayerTime)
            return false;
        lastQueryFollowPlayerTime = Now;
        return !isReported;
    }

    private void FetchOnTheWay(DropObj drop)
    {
        m_AutoPickUpDropId = drop.globalId;
        FollowTo(drop.GetPositon(), 0);
    }

    private void FollowReport(float tolerance) => FollowTo((int)followPlayerSceneId, followPlayerPos, tolerance);

    private bool FollowTo(Vector3 place, float tolerance) => FollowTo(LogicManager.sceneId, Planar(place), tolerance);

    private bool FollowTo(int sceneId, Vector2 place, float tolerance) =>
        PathTo(sceneId, place.X, place.Y, tolerance, cancelSkillTarget: true, equipMount: true, stopAutoFight: true) == PathStarted;
}
