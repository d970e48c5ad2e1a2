using Corelay.Formats;

// The player's own character: who he is, his HUD and his looks. Without a local player these do nothing and answer 0, false or
// the empty text; those that say "needs him" raise an error.
public partial class Export2Lua
{
    private static LocalPlayer? Hero => ActorMgr.localPlayer;

    private static LocalPlayer RequiredHero => Hero ?? throw new InvalidOperationException("There is no local player.");

    /// <summary>Sets the player's level.</summary>
    public static void SetNewLevel(uint level) => Hero?.SetNewLevel(level);

    /// <summary>Plays the level-up effect on the player.</summary>
    public static void PlayLevelUpEffect() => Hero?.PlayLevelUpEffect();

    /// <summary>Does nothing; see SetVipLevel.</summary>
    public static void SetVip() { }

    /// <summary>Writes the player's name on the HUD. Needs him.</summary>
    public static void SetName(string? name) => RequiredHero.actorController.SetName(name ?? "");

    /// <summary>Names the account and the character that are played; error reports carry the character and the server.</summary>
    public static void SetAccountCharId(string? account, string? charId)
    {
        (ActorMgr.sAccountId, ActorMgr.sCharID) = (account ?? "", charId ?? "");
        string userId = $"{charId}_{SystemDefine.serverId}";
        CrashReports.Instance.UserId = userId;
        CrashReports.Instance.SceneData[nameof(SetAccountCharId)] = userId;
    }

    /// <summary>Names the server that is played on. Call it before SetAccountCharId.</summary>
    public static void SetServerIdId(int serverId) => SystemDefine.serverId = serverId;

    /// <summary>Shows the fight power that the script function GetFightPower answers.</summary>
    public static void UpdatePower() => Hero?.actorController.UpdatePower();

    /// <summary>Shows the player's VIP level on the HUD.</summary>
    public static void SetVipLevel(int level) => Hero?.actorController.SetVipLvl(level);

    /// <summary>Lets selections show in the target frame, or not.</summary>
    public static void SetShowTargetHead(bool show) => Hero?.actorController.SetShowTargetHead(show);

    /// <summary>Shows the controls of the recording view, or hides them again.</summary>
    public static void ChangeRecmButton() => Hero?.actorController.ChangeRecmButton();

    /// <summary>Whether the skill panel is shown.</summary>
    public static bool GetControllerOnBattle() => Hero?.actorController.IsOnBattle() ?? false;

    /// <summary>Shows or hides the skill panel; a change calls the script function ChangeBattleMode.</summary>
    public static void SetControllerOnBattle(bool on) => Hero?.actorController.SetOnBattle(on, false);

    /// <summary>True: attacks keep their target. False: each looks for one ahead.</summary>
    public static void SetLockTarget(bool isLocked) => Hero?.actorController.IsLockTarget = isLocked;

    /// <summary>Lets a number of experience points rise over the player.</summary>
    public static void ShowPlayerExp(long amount) => Hero?.ShowExp(amount);

    /// <summary>
    /// Points an arrow along the way to a place; (0, 0) removes it. Unless it is kept, it ends when he gets there.
    /// Automatic fighting walks there when it has nothing else to do.
    /// </summary>
    public static void SetTargetTip(float x, float y, bool keep) => Hero?.SetTargetTip(x, y, keep);

    /// <summary>With a full bag he picks up only what needs no room.</summary>
    public static void SetBagFull(bool full) => Hero?.SetBagFull(full);

    /// <summary>The id that the server gave the player; 0 for none.</summary>
    public static uint GetLocalPlayerGlobalId() => ActorMgr.localPlayerId;

    /// <summary>The player's camp.</summary>
    public static uint GetSelfCamp() => (uint)(Hero?.campId ?? 0);

    /// <summary>The player's rank among the celebrities.</summary>
    public static uint GetSelfCelebrity() => Hero?.playerCeleBrity ?? 0;

    /// <summary>Whether the player has fallen.</summary>
    public static bool IsLocalPlayerDead() => Hero?.IsDead() ?? false;

    /// <summary>Whether he has fought within the last seconds.</summary>
    public static bool IsInFightState() => Hero?.IsInFightState ?? false;

    /// <summary>Whether he has a buff of that row of the table.</summary>
    public static bool HasBuffById(uint buffId) => Hero?.battleModule.GetBuffList().Any(buff => buff.Id == buffId) ?? false;

    /// <summary>Lets the fallen player stand up.</summary>
    public static void ReviviscentPlayer() => Hero?.battleModule.Reviviscent();

    /// <summary>Only forgets the player's id. <see cref="SettingManager.OnClickChangeRole"/> removes him and his HUD.</summary>
    public static void ClearLocalPlayer()
    {
        if (ActorMgr.localPlayerId == 0)
            return;
        ActorMgr.RemoveActor(ActorMgr.localPlayerId, true);
        ActorMgr.localPlayerId = 0;
    }

    /// <summary>Takes the player out of his team.</summary>
    public static void ResetTeam() => Hero?.SetTeamId(0);

    /// <summary>Sets whom he may attack. Without the initiative, CBattleModule.SetUserBattleMode hears of it.</summary>
    public static void SetUserBattleMode(BattleMode mode, bool initiative) => Hero?.SetUserBattleMode(mode, initiative);

    /// <summary>Puts him on a mount at once, by the id of its model; 0 dismounts.</summary>
    public static void SetMountId(int mountId) => Hero?.SetMountId((ushort)mountId);

    /// <summary>Names the mount that he takes when he mounts, by its row of mountFacade.csv.</summary>
    public static void SetEquipMountId(int mountId) => Hero?.SetEquipMountId(mountId, false);

    /// <summary>Mounts, or dismounts. Needs him.</summary>
    public static void OnMountOperater() => RequiredHero.OnMountOperater();

    /// <summary>Sets his wings and how they show; the way they show is stored. Needs him.</summary>
    public static void SetWingsShowType(int showType, uint wingsId) => RequiredHero.SetLocalPlayerWingsShowType(showType, wingsId);

    /// <summary>Hides his wings, or shows them again.</summary>
    public static void ChangeWingShowState() => Hero?.ChangeWingsShowState();

    /// <summary>Hides the glow of his sword, or shows it again.</summary>
    public static void ChangeJianQiShowState() => Hero?.ChangejianqiShowState();

    /// <summary>Hides his flying treasure, or shows it again.</summary>
    public static void ChangeFaBaoShowState() => Hero?.ChangeFaBaoShowState();

    /// <summary>Hides his hidden weapon, or shows it again.</summary>
    public static void ChangeAnQiShowState() => Hero?.ChangeAnQiShowState();
}
