using System.Numerics;
using Engine;

namespace Corelay.LocalPlay;

/// <summary>WASD and the arrows act as the stick, 1 to 7 and J as skill buttons. It rests while the player types.</summary>
public class KeyboardControl : Control
{
    private static readonly (EControl Slot, Key Key)[] s_keyMap =
    [
        (EControl.eSkillNormal, Key.Digit1),
        (EControl.eSkill1, Key.Digit2),
        (EControl.eSkill2, Key.Digit3),
        (EControl.eSkill3, Key.Digit4),
        (EControl.eSkill4, Key.Digit5),
        (EControl.eSkill5, Key.Digit6),
        (EControl.eSkill6, Key.Digit7),
        (EControl.eSkillJump, Key.J),
    ];

    public Action<Vector3>? OnKeyboardMove;
    public Action? OnKeyboardStop;
    public Action<EControl, bool>? OnSkillFire;

    private readonly bool[] _reportedHeld = new bool[s_keyMap.Length];
    private bool isStop = true;

    public override void UpdateControl() => UpdateKeyMove();

    /// <summary>Whether the keys belong to a text field.</summary>
    public bool CheckIsInput() => Runtime.Current.Events.Selected?.GetComponent<InputField>() != null;

    public void UpdateKeyMove()
    {
        // For the game, every key goes up when the typing begins.
        bool isPlaying = !CheckIsInput();
        Vector3 direction = isPlaying ? new Vector3(Input.GetAxis("Horizontal"), Input.GetAxis("Vertical"), 0).normalized : Vector3.Zero;
        if (direction != Vector3.Zero)
            OnKeyboardMove?.Invoke(direction);
        else if (!isStop)
            OnKeyboardStop?.Invoke();
        isStop = direction == Vector3.Zero;

        for (int i = 0; i < s_keyMap.Length; i++)
        {
            bool isHeld = isPlaying && Input.IsHeld(s_keyMap[i].Key);
            if (isHeld == _reportedHeld[i])
                continue;
            _reportedHeld[i] = isHeld;
            OnSkillFire?.Invoke(s_keyMap[i].Slot, isHeld);
        }
    }
}
