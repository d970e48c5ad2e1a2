/*
 * Applies the server's messages about looks, family, level and state to actors of the Player
 * class. That class also serves arena robots and offline players, so the lookup decides who is
 * reached: PlayerShaped takes them all, while RealPlayer takes only those whose actorType is
 * ePlayer. The full descriptions set many values at once, and the smaller messages later change
 * single ones. An actor who isn't found is left out without an error.
 */
using Corelay.Formats;

// The looks, names and states of players, and of the figures in their shape.
public partial class LogicManager
{
    /// <summary>
    /// The one DescType of UpdateArenaActorDesc that is acted on; others are ignored.
    /// </summary>
    private const byte HeadImageOfRobot = 1;

    /// <summary>
    /// Tests the class alone, so robots and offline figures pass.
    /// </summary>
    private static Player? PlayerShaped(uint id) => ActorMgr.GetActor(id) as Player;

    /// <summary>
    /// For state and anger, which figures in a player's shape don't take.
    /// </summary>
    private static Player? RealPlayer(uint id) => PlayerShaped(id) is { actorType: ActorType.ePlayer } player ? player : null;

    private static void syncPlayerExtDesc(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.PlayerExtDesc>();
        if (PlayerShaped(m.ActorId) is not { } player)
            return;
        player.SetName(m.Name.Text);
        // Body, weapon, back, wings and JianQiId go in together; JianQiId is set once more below
        // by its own setter, so a change to one call must suit the other.
        player.SetBodyAndWeapon(m.Body, m.Weapon, m.Back, m.WingsId, m.JianQiId, true);
        player.SetPlayerState((PlayerState)m.State, m.StateValue);
        player.SetEquipMountId(m.MountId, false);
        player.SetTeamId(m.TeamId);
        player.UpdateMountState(m.MountState, false);
        player.SetTouxianId(m.TouxianId);
        player.SetEvil(m.Evil);
        player.SetCeleBrity(m.Celebrity);
        player.nCharId = m.CharId;
        player.SetFlybackId(m.FlybackId, true);
        player.SetTitleId(m.TitleId);
        player.SetJianQiId(m.JianQiId, true);
        player.SetFootPrintId(m.FootPrintId, true);
        player.SetAnQiId(m.AnQiId, true);
        player.SetDressFootPrintId(m.DressFootPrintId);
    }

    private static void syncArenaActorDesc(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.ArenaActorDesc>();
        // A real player is refused here, though he has the same class, so this shorter description
        // can't overwrite his looks.
        if (PlayerShaped(m.ActorId) is not { actorType: ActorType.eArenaRobot or ActorType.eActorOffLinePlayer } figure)
            return;
        figure.SetName(m.Name.Text);
        // The 0 stands in the place of JianQiId, whose real value follows a few lines down. The
        // order matters: placed later, this call would pass 0 after the real id.
        figure.SetBodyAndWeapon(m.Body, m.Weapon, m.Back, m.WingsId, 0, true);
        figure.SetTouxianId(m.TouxianId);
        figure.SetFlyBackId(m.FlybackId);
        figure.SetTitleId(m.TitleId);
        figure.SetWingsId(m.WingsId, true);
        figure.SetJianQiId(m.JianQiId, true);
        figure.SetFootPrintId(m.FootPrintId, true);
    }

    private static void syncPlayerFamily(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.PlayerFamily>();
        if (PlayerShaped(m.ActorId) is not { } player)
            return;
        // Id, position and both names arrive together here, while the two handlers below replace
        // just one name each.
        player.SetFamilyId(m.FamilyId);
        player.SetFamilyPos(m.Position);
        player.SetFamilyName(m.Name.Text);
        player.SetFamilyPosName(m.PositionName.Text);
    }

    private static void syncFamilyName(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.FamilyName>();
        PlayerShaped(m.ActorId)?.SetFamilyName(m.Name.Text);
    }

    private static void syncFamilyPosName(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.FamilyPosName>();
        PlayerShaped(m.ActorId)?.SetFamilyPosName(m.Name.Text);
    }

    private static void syncSetLevel(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.SetLevel>();
        // Only the Player class is reached; a monster's level isn't changed by this message.
        PlayerShaped(m.ActorId)?.SetLevel(m.Level);
    }

    private static void syncUpdatePlayerDesc(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.UpdatePlayerDesc>();
        // The number is cast without a check, and UpdatePlayerDesc decides what the value means.
        PlayerShaped(m.ActorId)?.UpdatePlayerDesc((Player.DescType)m.DescType, m.Value);
    }

    private static void syncUpdatePlayerState(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.UpdatePlayerState>();
        // Unlike the handler above, this one leaves robots and offline figures alone.
        RealPlayer(m.ActorId)?.UpdatePlayerState((PlayerState)m.State, m.Value);
    }

    private static void syncAnger(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.Anger>();
        RealPlayer(m.ActorId)?.SetAnger(m.Value);
    }

    private static void syncMilitaryName(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.MilitaryName>();
        PlayerShaped(m.ActorId)?.SetMilitaryNameId(m.RankId);
    }

    private static void syncUpdateArenaRobotDesc(ByteBuffer buffer)
    {
        var m = buffer.Read<S2C.UpdateArenaActorDesc>();
        // The kind is tested first, so the actor is looked up only for a head image. Offline
        // players are left out, although they share the arena description.
        if (m.DescType == HeadImageOfRobot && PlayerShaped(m.ActorId) is { actorType: ActorType.eArenaRobot } robot)
            robot.ChangeHeadImage(m.Value);
    }
}
