using Corelay.Formats;

// An actor's health as he comes into view, the locked target, and the marks of the first hit.
public partial class LogicManager
{
    /// <summary>One for an actor at most. Those of actors that are gone leave when they are met.</summary>
    private readonly List<DropTargetInfo> listDropTargetInfo = [];

    /// <summary>Whether this player, or his team, struck any actor first that is still there.</summary>
    public bool CheckActorFirstDamageInfo(Player actor)
    {
        for (int i = listDropTargetInfo.Count - 1; i >= 0; i--)
        {
            (uint victim, DropTargetInfo.Type type, uint owner) = listDropTargetInfo[i];
            if (ActorMgr.GetActor(victim) is null)
                listDropTargetInfo.RemoveAt(i);
            else if ((type, owner) == (DropTargetInfo.Type.eTeam, actor.playerTeamId))
                return true;
            else if ((type, owner) == (DropTargetInfo.Type.ePlayer, actor.globalId))
                return true;
        }
        return false;
    }

    private static void syncBattleData(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.BattleData>();
        if (ActorMgr.GetActor(m.ActorId) is not { } actor)
            return;
        actor.battleModule.InitHp(m.Hp, Math.Max(1, m.MaxHp > 0 ? m.MaxHp : m.Hp));
        if (m.Hp == 0)
            actor.battleModule.OnDie(0, true);
        actor.SetSceneAreaId(m.SceneAreaId);
        actor.SetUserBattleMode(m.BattleMode, false);
        actor.battleModule.SetCurrentHuDun(m.Shield, m.MaxShield);
    }

    private static void syncLockTarget(ByteBuffer buffer) => ActorMgr.localPlayer?.SetLockTargetId(buffer.Read<S2C.LockTarget>().TargetId);

    private void syncFirstDamageInfo(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.FirstDamageInfo>();
        if (m.TargetId == 0)
            RemoveFirstDamageInfo(m.ActorId);
        else
            AddFirstDamageInfo(m.ActorId, m.TargetType, m.TargetId);
    }

    private void AddFirstDamageInfo(uint globalId, uint type, uint id)
    {
        RemoveFirstDamageInfo(globalId);
        listDropTargetInfo.Add(new DropTargetInfo(globalId, (DropTargetInfo.Type)type, id));
    }

    private void RemoveFirstDamageInfo(uint globalId) => listDropTargetInfo.RemoveAll(mark => mark.globalId == globalId);
}
