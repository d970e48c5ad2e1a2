/*
 * Routes the server's battle messages to their handlers. OnBattleCmd reads the command byte, finds
 * the delegate in s_commands, and that delegate reads the rest of the buffer as its message type
 * and calls the handler. A byte without an entry finds null, and the message is dropped without a
 * word. The handlers get their actors through the lookups at the end, which answer null for an
 * actor that is absent, hidden or local, depending on the lookup.
 */
using Corelay.Formats;

namespace Corelay.Battle;

// What the server reports of every fight. A command for an actor that isn't here is dropped.
public sealed partial class BattleModule
{
    /// <summary>
    /// Each key comes from the message type itself, so an entry names only type and handler. Two
    /// types with the same command byte would make the constructor throw, and the class could not
    /// be used at all. A new command needs its entry here, or it is dropped.
    /// </summary>
    private static readonly Dictionary<S2CBattleCMD, Action<ByteBuffer>> s_commands = new(
    [
        Command<S2CBattle.LaunchPosture>(OnSyncLaunchPosture),
        Command<S2CBattle.AddBattleState>(OnSyncAddBattleState),
        Command<S2CBattle.RemoveBattleState>(OnSyncRemoveBattleState),
        Command<S2CBattle.Struck>(OnSyncStruck),
        Command<S2CBattle.SkillError>(OnSkillError),
        Command<S2CBattle.SyncHP>(OnSyncHP),
        Command<S2CBattle.SyncSkillEffect>(OnSyncSkillEffect),
        Command<S2CBattle.Die>(OnSyncDie),
        Command<S2CBattle.SyncBuffEvent>(OnSyncBuffEvent),
        Command<S2CBattle.Reviviscent>(OnReviviscent),
        Command<S2CBattle.SkillMove>(OnSkillMove),
        Command<S2CBattle.LaunchPostureTarget>(OnSyncLaunchPostureTarget),
        Command<S2CBattle.ForbidSkillMask>(OnForbidSkill),
        Command<S2CBattle.RemoteSkill>(OnRemoteSkill),
        Command<S2CBattle.RecoverHP>(OnRecoverHP),
        Command<S2CBattle.BreakSkill>(OnBreakSkill),
        Command<S2CBattle.ChangeCD>(OnChangeCD),
        Command<S2CBattle.XiShou>(OnXiShou),
        Command<S2CBattle.BreakOut>(OnBreakOut),
        Command<S2CBattle.SyncBuff>(OnSyncBuffsEvent),
        Command<S2CBattle.ShanDian>(OnShanDian),
        Command<S2CBattle.Say>(OnSay),
        Command<S2CBattle.PlayAction>(OnPlayAction),
        Command<S2CBattle.PlayEffect>(OnPlayEffect),
        Command<S2CBattle.PlaySound>(OnPlaySound),
        Command<S2CBattle.Notify>(OnNotify),
        Command<S2CBattle.SyncTarget>(OnSyncTarget),
        Command<S2CBattle.SelfFightSound>(OnSelfFightSound),
        Command<S2CBattle.Jump>(OnSyncJump),
        Command<S2CBattle.ChangeCampId>(OnSyncChangeCamp),
        Command<S2CBattle.BigJump>(OnSyncBigJump),
        Command<S2CBattle.WorldEffect>(OnWorldEffect),
        Command<S2CBattle.TraceEffect>(OnTraceEffect),
        Command<S2CBattle.TargetEffect>(OnTargetEffect),
        Command<S2CBattle.ChangeShow>(OnSyncChangeShow),
        Command<S2CBattle.ChangeShowWaitCD>(OnSyncChangeShowWaitCD),
        Command<S2CBattle.SpecialSkillCD>(OnUseSpecialSkill),
        Command<S2CBattle.FirePassiveSkill>(OnFirePassiveSkill),
        Command<S2CBattle.HuDunDiDang>(OnHuDunDiKang),
        Command<S2CBattle.SyncHuDun>(OnSyncHuDun),
        Command<S2CBattle.RecoverHuDun>(OnRecoverHuDun),
    ]);

    /// <summary>Takes the message from its command byte on.</summary>
    public static void OnBattleCmd(ByteBuffer buffer) => s_commands.GetValueOrDefault((S2CBattleCMD)buffer.ReadByte())?.Invoke(buffer);

    /// <summary>
    /// Joins the byte and the decoding. T.Id gives the key without an instance, and the delegate
    /// expects a buffer whose command byte has already been read: Read then starts at the first
    /// field. The compiler ties the handler to T, so it can't be registered for another message.
    /// </summary>
    private static KeyValuePair<S2CBattleCMD, Action<ByteBuffer>> Command<T>(Action<T> handler)
        where T : struct, IMessage<T> => new((S2CBattleCMD)T.Id.Command, body => handler(body.Read<T>()));

    /// <summary>
    /// Null for an id that ActorMgr doesn't know. Callers must expect it, as a command can name an
    /// actor that this client doesn't have.
    /// </summary>
    private static CustomActor? Find(uint actorId) => ActorMgr.GetActor(actorId);

    /// <summary>
    /// Null when the actor is absent, so callers can chain with "?.".
    /// </summary>
    private static BattleModule? ModuleOf(uint actorId) => Find(actorId)?.battleModule;

    /// <summary>
    /// Treats a hidden actor like an absent one. It suits effects that are only looked at; health,
    /// states and death go through Find or ModuleOf, as they must arrive for hidden actors too.
    /// </summary>
    private static CustomActor? FindVisible(uint actorId) => Find(actorId) is { } found && found.IsVisible() ? found : null;

    /// <summary>The local player has played his own casts and jumps before the server repeats them.</summary>
    private static CustomActor? FindRemote(uint actorId) => Find(actorId) is { } found && found != Hero ? found : null;
}
