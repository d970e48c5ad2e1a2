namespace Corelay.LocalPlay;

// The player's part in a change of scene, in the order of its steps.
public partial class LocalPlayer
{
    private bool bFirstEnterWord = true;

    /// <summary>The scene's id is still the old one. A path into another scene is kept.</summary>
    public void OnSwitchScene(int oldSceneId, int newSceneId)
    {
        bool wasStopped = stop;
        stop = true;
        if (pathTargetSceneId == oldSceneId)
            StopPathing();
        ForgetLeg();
        EndJump();
        battleModule.CancelCasts();
        ForgetWaitingCasts();

        string? oldFile = DataManager.sceneDataProvider.GetSceneInfo(oldSceneId)?.sSceneFileName;
        if (oldFile == null || oldFile != DataManager.sceneDataProvider.GetSceneInfo(newSceneId)?.sSceneFileName)
        {
            StopMove(false);
            CancelSkillTarget();
            StopAutoFight();
            ClearFightOverTime();
        }

        StopMove(true);
        ClearFlyEffect();
        actorController.ReleaseInput();
        SetPlayerMoveLimit(0, 0);
        SetTargetTip(0, 0, false);

        // A switch may overtake another one, and then only one scene gets ready.
        if (wasStopped)
            return;
        SetControlEnabled(false);
        SetAttackControlEnabled(false);
    }

    /// <summary>The new ground is there, and the player stands on it.</summary>
    public void OnMateReady() => actorController.OnMateReady();

    /// <summary>The scene is ready, or the server has sent all it has to say about the player.</summary>
    public void OnReadyForRun()
    {
        if (bFirstEnterWord || !UnderPathing)
        {
            bFirstEnterWord = false;
            SetAutoDoActionWait(0);
        }
        if (nIdleTimeWait > 0)
            SetIdleLongTimeWait();

        // The server also says this outside a switch, maybe when a cut-scene has just taken the controls.
        if (stop || !Managers.Plot.IsPlaying())
            SetControlEnabled(true);
        SetAttackControlEnabled(true);
        actorController.OnReadyForRun();
        RefreshMiddleCameraDistance();

        // Planning may ask the scripts for the next scene, which stops the player again.
        stop = false;
        Replan();
    }

    public void OnRenderForRun() => actorController.OnRenderForRun();
}
