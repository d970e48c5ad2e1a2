/*
 * Gives LocalPlayer and ActorController extension members that answer with constants or do
 * nothing; only skillModule reaches real state. An instance member that fits the call wins over an
 * extension of the same name, so these bodies run just where the class offers none. SkillButton's
 * methods are empty too.
 */
using Engine;

namespace Corelay.LocalPlay;

// Delete this file together with the stand-in LocalPlayer.
internal static class LocalPlayerPending
{
    extension(LocalPlayer player)
    {
        // A module of another type throws here, but a null passes the cast and fails at its first
        // use.
        public SkillModule skillModule => (SkillModule)player.GetModule(ActorModule.ModuleId.eSkill)!;
        public bool m_bIsOnAutoFight => false;
        // An assigned function is dropped, so reading gives null even right after.
        public Func<bool>? InputWaitAction2 { get => null; set { } }
        public uint GetSkillTargetId() => 0;
        public bool EnterFightState() => false;
        public void CancelTraceSkill() { }
        public void CancelSkillTarget() { }
        public void SetSpecialSkillCd(float seconds) { }
        public void OnFirePassiveSkill(uint skillId) { }
    }

    extension(ActorController hud)
    {
        public bool IsLockTarget => false;
        public void SetHp(long current, long max) { }
        public void SetHuDun(long current, long max) { }
        public void SetTargetHp(long current, long max) { }
        public void SetTargetHuDun(long current, long max) { }
        public void SetArenaTopHeadHp(uint globalId, long current, long max) { }
    }
}

public class SkillButton : IDisposable
{
    /// <summary>
    /// Null until a caller assigns them, as InitUI fills none.
    /// </summary>
    public SceneObject oLock = null!, GO = null!;
    public Text txtOpenLv = null!, txtTips = null!;
    public bool bHasOpen, bPreOpen;
    public uint SkillId;
    public void InitUI(SceneObject button, string index) { }
    public void ShowIcon(string? path) { }
    public void ClearCD() { }
    public void UpdateCD(SkillInfo? info, float fullSeconds) { }
    public void Dispose() { }
}
