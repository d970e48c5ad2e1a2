using System.Numerics;
using Engine;
using static Corelay.LocalPlay.Control;

namespace Corelay.LocalPlay;

/// <summary>
/// The local player's controls and his battle panel. Stick, buttons and keyboard write into one table which keys are held, and
/// LocalPlayer.Dispatch acts on it. This file holds the table, and makes and removes the panel.
/// </summary>
public partial class ActorController : BaseComponent, IDisposable
{
    private const string PanelArchive = "UI/Builds/Common";
    private const string PanelTemplate = "BattlePanel";
    private const float FollowPauseSeconds = 2;

    /// <summary>The scripts' transfer panel is open; any action closes it.</summary>
    public bool bTransfer;

    private readonly KeyStates controlState = new();
    private readonly List<Control> _listControl = [];
    private LocalPlayer _player = null!;
    private PanelRoots _panels = null!;

    // The panel and its parts, which the scripts show and arrange. Null while there is no local player.
    public static SceneObject? battlePanel => Panels?.Root;

    public static SceneObject? joyPanel => Panels?.Joy;

    public static SceneObject? skillPanel => Panels?.Skills;

    public static SceneObject? headPanel => Panels?.Head;

    public static SceneObject? rightTopPanel => Panels?.RightTop;

    /// <summary>Below 0 the player obeys no input.</summary>
    public int EnableControlRefer { get; set; }

    /// <summary>Below 0 no attack key counts.</summary>
    public int EnableAttackControlRefer { get; set; }

    /// <summary>Attacks keep their target, instead of looking for one ahead.</summary>
    public bool IsLockTarget { get; set; }

    /// <summary>Where stick or keys point, as seen on the screen: x to the right, z up.</summary>
    public Vector3 JoyDesMovePos { get; set; }

    private static PanelRoots? Panels { get => Runtime.Current.Get<Shown>().Panels; set => Runtime.Current.Get<Shown>().Panels = value; }

    public SceneObject? GetBattlePanel() => battlePanel;

    public SceneObject? GetJoyPanel() => joyPanel;

    public SceneObject? GetSkillPanel() => skillPanel;

    public SceneObject? GetHeadPanel() => headPanel;

    public SceneObject? GetRightTopPanel() => rightTopPanel;

    /// <summary>Builds the battle panel. It starts hidden: the scripts show it.</summary>
    public override void Init(CustomActor actor)
    {
        base.Init(actor);
        _player = (LocalPlayer)actor;

        SceneObject panel = Managers.Game.GetPrefabObject(PanelArchive, PanelTemplate)
            ?? throw new InvalidOperationException($"The template {PanelTemplate} of {PanelArchive} isn't loaded.");
        panel.Transform.SetParent(LogicManager.Canvas?.Transform, keepWorldPlacement: false);
        panel.Transform.MatchRect();
        panel.SetActive(false);
        Panels = _panels = new PanelRoots(
            panel, panel.Part("oJoyPanel"), panel.Part("oSkillPanel"), panel.Part("oHeadPanel"), panel.Part("oRightTopPanel"));

        InitJoystick(_panels.Joy);
        InitCamera();
        InitSkills(_panels.Skills.Part("oSkillMain"));
        InitKeyboard();
        InitRecording(_panels.Head);
        InitDisplays();
        InitButtons(panel);
        Managers.Events.AddEventListener(EventName.OnSceneReady, OnSceneReady);
        SetOnBattle(true, true);
    }

    public void UpdateController(float time)
    {
        for (int i = 0; i < _listControl.Count; i++)
            _listControl[i].UpdateControl();
        UpdateCooldowns(time);
        actorBuff.UpdateBuffs();
        updateMapPos(time);
        updateZoom(time);
        if (!joyControl.IsHeld)
            clearDownState();
    }

    public void Destroy()
    {
        Managers.Events.RemoveEventListener(EventName.OnSceneReady, OnSceneReady);
        DisposeDisplays();
        DisposeSkills();
        LeaveRecordingView();

        // A player whose set-up failed has no panel.
        if (_panels == null)
            return;

        // The scripts may have moved the parts elsewhere.
        foreach (SceneObject part in (ReadOnlySpan<SceneObject>)[_panels.Root, _panels.Joy, _panels.Skills, _panels.Head, _panels.RightTop])
            Destroy(part);
        if (Panels == _panels)
            Panels = null;
    }

    void IDisposable.Dispose() => Destroy();

    public void OnSceneReady(object? sender, EventArgs? args)
    {
        SetMapNameById(((SceneEventArgs)args!).newSceneId);
        ClearControlState();
    }

    public T AddControl<T>() where T : Control, new()
    {
        T control = _player.AddComponent<T>();
        _listControl.Add(control);
        control.Init();
        return control;
    }

    public void SetKeyDown(EControl slot) => controlState.Press(slot, GameTime.Now);

    public void SetKeyUp(EControl slot) => controlState.Release(slot);

    public bool IsKeyDown(EControl slot) => controlState.IsDown(slot);

    public void ClearControlState() => controlState.Clear();

    public EControl GetLastInputAttackKey() => EnableAttackControlRefer < 0 ? EControl.eNone : controlState.LastAttackKey();

    /// <summary>Lets go of every key, the stick and the view: the controls are about to miss the lifting of the fingers.</summary>
    public void ReleaseInput()
    {
        clearDownState();
        StopJoyStick();
        ClearControlState();
        cameraStart = false;
    }

    /// <summary>A skill's key or button goes down or up.</summary>
    public void SkillFire(EControl slot, bool down)
    {
        if (!down)
        {
            SetKeyUp(slot);
            return;
        }
        SetKeyDown(slot);
        CheckTranfer(false);
    }

    public void SetTransferState(bool show) => bTransfer = show;

    /// <summary>Closes the transfer panel, if it is open.</summary>
    public void CheckTranfer(bool stopPathing)
    {
        if (!bTransfer)
            return;
        ScriptCall.Run("CloseTransfer");
        if (!stopPathing)
            return;
        _player.StopPathing();
        _player.SetFollowPlayerCDTime(FollowPauseSeconds);
    }

    private void InitKeyboard()
    {
        KeyboardControl keyboard = AddControl<KeyboardControl>();
        keyboard.OnKeyboardMove = JoyStickMove;
        keyboard.OnKeyboardStop = JoyStickStop;
        keyboard.OnSkillFire = SkillFire;
    }

    private void InitButtons(SceneObject panel)
    {
        panel.Part("oSkillPanel/oSkillMain/oImgTabBg").OnClick(() => ActorMgr.SwitchTarget(false, Managers.Settings.target_select));
        panel.Part("oSkillPanel/oSkillMain/oImgSitBg").OnClick(_player.Sitdown);
        panel.Part("oJoyPanel/oImgHorseBg").OnClick(_player.OnMountOperater);
        panel.Part("oImgAutoBg").OnClick(_player.SwitchAutoFight);
    }

    private sealed record PanelRoots(SceneObject Root, SceneObject Joy, SceneObject Skills, SceneObject Head, SceneObject RightTop);

    private sealed class Shown
    {
        public PanelRoots? Panels { get; set; }
    }
}
