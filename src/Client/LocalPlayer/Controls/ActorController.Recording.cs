using Engine;

namespace Corelay.LocalPlay;

// The view for recording the screen: no HUD but its own button, and a stick that circles the camera.
public partial class ActorController
{
    private const uint HudLayer = 1 << UiRoots.UiLayer;
    private const uint RecordingLayer = 1 << 17;

    private SceneObject recmButton = null!;
    private SceneObject resetRecmButton = null!;
    private SceneObject oScreenRecordJoyGo = null!;
    private bool _isOnRec;

    /// <summary>Shows the recording controls in place of the touch camera, or hides them again.</summary>
    public void ChangeRecmButton()
    {
        bool show = !recmButton.IsActive;
        recmButton.SetActive(show);
        resetRecmButton.SetActive(show);
        oScreenRecordJoyGo.SetActive(show);
        LogicManager.UiCamera?.LayerMask = show ? HudLayer | RecordingLayer : HudLayer;
        if (show && oScreenRecordJoyGo.GetComponent<ScreenRecordJoy>() == null)
            oScreenRecordJoyGo.AddComponent<ScreenRecordJoy>();
        _touchControl.Enabled = !show;
    }

    private void InitRecording(SceneObject head)
    {
        (recmButton, resetRecmButton) = (head.Part("oBtnRecm"), head.Part("oBtnResetRecm"));
        oScreenRecordJoyGo = head.Part("oScreenRecordJoyBorder");
        recmButton.OnClick(SwitchRecordingView);
        resetRecmButton.OnClick(() => MainCamera?.ResetInitParam());
    }

    /// <summary>The camera outlasts the panel, and with it would go the only button that brings the screens back.</summary>
    private void LeaveRecordingView()
    {
        if (_isOnRec)
            LogicManager.UiCamera?.LayerMask = HudLayer;
        _isOnRec = false;
    }

    private void SwitchRecordingView()
    {
        _isOnRec = !_isOnRec;
        recmButton.Part<Text>("Text").Value = _isOnRec ? "退出" : "录制";
        LogicManager.UiCamera?.LayerMask = _isOnRec ? RecordingLayer : HudLayer | RecordingLayer;
    }
}
