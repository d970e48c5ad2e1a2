/*
 * Pins the byte layout of network messages by comparing what ByteBuffer writes and reads with hex
 * typed by hand. Row turns a message and its hex into a Layout while the table s_layouts is built:
 * it writes the message, and it also reads the hex and writes the result again. The theory takes
 * its cases from Messages, which finds message types by reflection, so a new type fails until it
 * has a row in the table. The other tests cover what the table can't show: short and overlong
 * bodies, names beyond their room, allocation, and the conversion of positions and directions in
 * WireUnits.
 */
using System.Reflection;
using Corelay.Formats;

namespace Formats.Tests.Protocol;

/// <summary>
/// Client and demo server share the records, so they could be wrong together. These bytes were written by hand from what real
/// servers speak: never paste the code's output here. Arguments are named, so that two fields of one width can't change places.
/// </summary>
public class LayoutTests
{
    /// <summary>
    /// Four different bytes, so that a wrong byte order shows: the low byte 0D goes first on the
    /// wire, as Actor spells it out.
    /// </summary>
    private const uint A = 0x0A0B0C0D;
    /// <summary>
    /// The spaces around these pieces are for reading only. Bytes takes them out, so pieces can be
    /// joined with + at will.
    /// </summary>
    private const string Actor = " 0D0C0B0A ";
    /// <summary>
    /// A fixed name takes 33 bytes whatever its text: one for the length in bytes, then 32 of room,
    /// here 3 of text and 29 zeros. Without the padding the fields after it would move.
    /// </summary>
    private const string Mei = " 03 4D6569 0000000000 000000000000000000000000 000000000000000000000000 ";
    /// <summary>
    /// The same shape with 2 bytes of text and 30 zeros. Other messages send text differently:
    /// MonTitleName has "Al" as 02 416C, a length byte and no padding, and PlayAction as 0200 416C,
    /// with a length of two bytes. A new row has to spell out the shape its message uses.
    /// </summary>
    private const string Al = " 02 416C 000000000000 000000000000000000000000 000000000000000000000000 ";
    /// <summary>
    /// Eight-byte fields, low byte first. Hit points and shields have this width, so narrowing one
    /// to four bytes would shift what follows it.
    /// </summary>
    private const string L1 = " 0100000000000000 ", L2 = " 0200000000000000 ", L3 = " 0300000000000000 ";
    /// <summary>
    /// Four-byte fields, low byte first. Give fields of one width different numbers within a row: a
    /// reader that swaps X: 1 and Y: 2 then leads to 02000000 before 01000000 and the row fails,
    /// where equal values would hide it.
    /// </summary>
    private const string I1 = " 01000000 ", I2 = " 02000000 ", I3 = " 03000000 ", I4 = " 04000000 ", I5 = " 05000000 ", I6 = " 06000000 ";
    private const string I7 = " 07000000 ", I8 = " 08000000 ";

    /// <summary>
    /// A row's hex starts with the identifier. Groups 10, 11, 1B and 28, and the client's 03, have
    /// a second byte that picks the message. The client's 03 messages then give the body's length
    /// in two bytes: NormalAttack has 1 + 1 + 1 + 4 + 4 = 11, so 0B00. Lists differ: LineList
    /// counts in two bytes, SkillValueSync in one, and AbilitySync has no count, as its values run
    /// to the end. Negative numbers are two's complement, so -150 is 6AFFFFFF. Text is UTF-8 and
    /// its length counts bytes, so 灯 has length 3.
    /// </summary>
    private static readonly Layout[] s_layouts =
    [
        Row(new S2C.MoveBegin(A, StartX: 1, StartY: 2, EndX: 3, EndY: 4, Speed: 500), "00" + Actor + I1 + I2 + I3 + I4 + "F401 00"),
        Row(new S2C.MoveEnd(A, EndX: -150, EndY: 2, Facing: 90), "01" + Actor + "6AFFFFFF" + I2 + "5A00"),
        Row(new S2C.ChangePath(A, EndX: 1, EndY: -1), "02" + Actor + I1 + "FFFFFFFF"),
        Row(new S2C.StopMove(A, X: 1, Y: 2), "03" + Actor + I1 + I2),
        Row(new S2C.ChangeDirection(A, StartX: 1, StartY: 2, EndX: 3, EndY: 4), "04" + Actor + I1 + I2 + I3 + I4),
        Row(new S2C.SetPos(A, X: 1, Y: 2), "05" + Actor + I1 + I2),
        Row(new S2C.CreateStaticFollower(A, X: 1, Y: 2), "06" + Actor + I1 + I2),
        Row(new S2C.CreateMovingFollower(A, StartX: 1, StartY: 2, EndX: 3, EndY: 4, Speed: 5), "07" + Actor + I1 + I2 + I3 + I4 + "0500"),
        Row(new S2C.DestroyFollower(A), "08" + Actor),
        Row(new S2C.SetSpeed(A, 1), "09" + Actor + I1),
        Row(new S2C.GetControl(), "0A"),
        Row(new S2C.ReleaseControl(), "0B"),
        Row(new S2C.SetLevel(A, 1), "0C" + Actor + "0100"),
        Row(new S2C.ActorDesc(A, ActorType.eEscort, CampDefine.PvpB, Level: 1, Speed: 2, ConfigId: 3, DirX: -1, DirZ: 5, SkillSpeedUp: 100,
            OwnerId: 6),
            "0D" + Actor + "0C 04 0100 0200 0300 FF 05 64" + I6),
        Row(new S2C.ReadyForRun(), "0E"),
        Row(new S2C.DataEnd(A), "0F" + Actor),
        Row(new S2C.AbilitySync(A, Hp: 1, [2, 3]), "11 01" + Actor + L1 + L2 + L3),
        Row(new S2C.ShieldSync(A, 1), "11 02" + Actor + L1),
        Row(new S2C.SceneObjDesc(A, ConfigId: 1, SceneObjType.eFish, ConfigType: 2), "12" + Actor + I1 + "06 02"),
        Row(new S2C.PlayerExtDesc(
                A, Body: 1, Weapon: 2, Name: "Mei", State: 3, MountId: 4, TeamId: 5, MountState: 6, TouxianId: 7, Evil: 8, Back: 9,
                Celebrity: 10, StateValue: 11, FlybackId: 12, CharId: 13, TitleId: 14, WingsId: 15, JianQiId: 16, FootPrintId: 17,
                AnQiId: 18, DressFootPrintId: 19),
            "13" + Actor + "0100 0200" + Mei + I3 + "0400" + I5 + "0600" + I7 + I8
            + "0900 0A00 0B 0C00 0D00000000000000 0E000000 0F00 1000 1100 1200 13000000"),
        Row(new S2C.UpdatePlayerDesc(A, Value: 1, DescType: 2), "14" + Actor + I1 + "02"),
        Row(new S2C.BattleData(A, Hp: 1, MaxHp: 2, SceneAreaId: 9, BattleMode.eCamp, Shield: 3, MaxShield: -1),
            "15" + Actor + L1 + L2 + "0900 03" + L3 + "FFFFFFFFFFFFFFFF"),
        Row(new S2C.SelfGlobalId(A), "16" + Actor),
        Row(new S2C.SkillSpeedUp(A, 100), "17" + Actor + "64"),
        Row(new S2C.RemoteLineMove(A, StartX: 1, StartY: 2, EndX: 3, EndY: 4, Speed: 5), "18" + Actor + I1 + I2 + I3 + I4 + "0500"),
        Row(new S2C.FamilyName(A, "Mei"), "19" + Actor + Mei),
        Row(new S2C.UpdateActorDesc(A, Value: 1, DescType: 2), "1A" + Actor + I1 + "02"),
        Row(new S2C.ValueSync(A, Length: 9, [new(Index: 4, Thousandths: 1500)]), "1B 01" + Actor + "0900 0100 0400 DC050000"),
        Row(new S2C.SkillValueSync(A, [(7, [1, 2]), (8, [])]), "1B 03" + Actor + "02 0700 02" + I1 + I2 + "0800 00"),
        Row(new S2C.FirstDamageInfo(A, TargetType: 1, TargetId: 2), "1C" + Actor + I1 + I2),
        Row(new S2C.FamilyPosName(A, "Mei"), "1D" + Actor + Mei),
        Row(new S2C.ArenaActorDesc(A, Body: 1, Weapon: 2, "Mei", TouxianId: 3, Back: 4, FlybackId: 5, TitleId: 6, WingsId: 7, JianQiId: 8,
            FootPrintId: 9),
            "1E" + Actor + "0100 0200" + Mei + I3 + "0400 0500 0600 0700 0800 0900"),
        Row(new S2C.PlayerFamily(A, FamilyId: 1, Name: "Mei", Position: 2, PositionName: "Al"), "1F" + Actor + I1 + Mei + "02" + Al),
        Row(new S2C.CityPoint(SceneId: 1, X: 1f, Y: -2f), "20 0100 0000803F 000000C0"),
        Row(new S2C.UpdatePetDesc(A, Value: 1, DescType: 2), "21" + Actor + I1 + "02"),
        Row(new S2C.LockTarget(A), "22" + Actor),
        Row(new S2C.SceneNameObjDesc(A, ConfigId: 1, SceneObjType.eBonFire, ConfigType: 2, "Mei"), "23" + Actor + I1 + "04 02" + Mei),
        Row(new S2C.SceneObjNameChange(A, "Mei"), "24" + Actor + Mei),
        Row(new S2C.SetDirection(A, -90), "25" + Actor + "A6FF"),
        Row(new S2C.UpdateWuJiangDesc(A, Value: 1, DescType: 2), "26" + Actor + I1 + "02"),
        Row(new S2C.PetExtDesc(A, BodyId: 1, Quality: 2, SkillEffect: 3), "27" + Actor + I1 + I2 + "03"),
        Row(new S2C.AddLine(A, new(LineId: 1, ConfigId: 2, DestId: 3)), "28 01" + Actor + I1 + "0200" + I3),
        Row(new S2C.RemoveLine(A, 1), "28 02" + Actor + I1),
        Row(new S2C.LineList(A, [new(1, 2, 3), new(4, 5, 6)]), "28 03" + Actor + "0200" + I1 + "0200" + I3 + I4 + "0500" + I6),
        Row(new S2C.FirstShow(A), "29" + Actor),
        Row(new S2C.UpdateMonsterDesc(A, Value: 1, DescType: 2), "2A" + Actor + I1 + "02"),
        Row(new S2C.UpdateEscortDesc(A, Value: 1, DescType: 2), "2B" + Actor + I1 + "02"),
        Row(new S2C.UpdatePlayerState(A, State: 8, Value: 2), "2C" + Actor + I8 + "02"),
        Row(new S2C.MonName(A, "灯"), "2D" + Actor + "03 E781AF"),
        Row(new S2C.Scale(A, 1000), "2E" + Actor + "E803"),
        Row(new S2C.ChangeDirection2(A, 360), "2F" + Actor + "6801"),
        Row(new S2C.FirstShowEffect(A), "30" + Actor),
        Row(new S2C.MonRunActionName(A, "Al"), "31" + Actor + "02 416C"),
        Row(new S2C.MonIdleName(A, ""), "32" + Actor + "00"),
        Row(new S2C.DropDesc(A, TeamId: 4, ProtectTime: 5, CharId: 1, TeamCharId: 2, FlagCreate: 6, TeamPersonal: 7),
            "33" + Actor + I4 + I5 + L1 + L2 + "06 07"),
        Row(new S2C.MonTitleName(A, "Al"), "34" + Actor + "02 416C"),
        Row(new S2C.Group(A, 1), "35" + Actor + I1),
        Row(new S2C.SceneObjModuleId(A, 1), "36" + Actor + "0100"),
        Row(new S2C.Anger(A, -1), "37" + Actor + "FF"),
        Row(new S2C.MilitaryName(A, 1), "38" + Actor + "0100"),
        Row(new S2C.SceneShowObjDesc(A, ConfigId: 1, SceneObjType.eShowModel, ConfigType: 2, Unused: 3, SecondsLeft: 4),
            "39" + Actor + I1 + "07 02" + I3 + I4),
        Row(new S2C.UpdateArenaActorDesc(A, Value: 1, DescType: 2), "3A" + Actor + I1 + "02"),
        Row(new S2C.UpdateAdvanceBFDesc(A, Value: 1, DescType: 2), "3B" + Actor + I1 + "02"),

        Row(new S2CBattle.LaunchPosture(A, SkillId: 1, PostureIndex: -1, Level: 2, DirX: 3, DirZ: 4),
            "10 01" + Actor + "0100 FF 02" + I3 + I4),
        Row(new S2CBattle.AddBattleState(A, BattleState.eCanNotMove), "10 02" + Actor + "04"),
        Row(new S2CBattle.RemoveBattleState(A, BattleState.eRigidBody), "10 03" + Actor + "07"),
        Row(new S2CBattle.Struck(A, SponsorId: 4, Hp: 1, MaxHp: 2, Damage: 3, Critical: true, DamageStyle: 5, Stagger: false),
            "10 04" + Actor + I4 + L1 + L2 + L3 + "01 05 00"),
        Row(new S2CBattle.SkillError(1, S2CSkillError.eNotTarget), "10 05 0100 03"),
        Row(new S2CBattle.SyncHP(A, Unused: 4, Hp: 1, MaxHp: 2), "10 06" + Actor + I4 + L1 + L2),
        Row(new S2CBattle.SyncSkillEffect(A, SponsorId: 1, SkillEffect.Invincible), "10 07" + Actor + I1 + "03"),
        Row(new S2CBattle.Die(A, KillerId: 1), "10 08" + Actor + I1),
        Row(new S2CBattle.SyncBuffEvent(A, BuffId: 4, BuffGlobalId: 5, BuffEvent.Del, 1), "10 09" + Actor + I4 + I5 + "02" + L1),
        Row(new S2CBattle.Reviviscent(A), "10 0A" + Actor),
        Row(new S2CBattle.SkillMove(A, X: 1, Z: 2, Unused: 3, Milliseconds: 4, SkillId: 5, Level: 6, ActionId: 7),
            "10 0B" + Actor + I1 + I2 + I3 + I4 + I5 + "06" + I7),
        Row(new S2CBattle.LaunchPostureTarget(A, SkillId: 1, PostureIndex: 2, Level: 3, TargetId: 4), "10 0C" + Actor + "0100 02 03" + I4),
        Row(new S2CBattle.ForbidSkillMask(A, 1), "10 0D" + Actor + I1),
        Row(new S2CBattle.RemoteSkill(A, DirX: -100, DirZ: 1, SkillId: 2, Level: 3, TargetId: 4),
            "10 0E" + Actor + "9C 01" + I2 + "03" + I4),
        Row(new S2CBattle.RecoverHP(A, Hp: 1, MaxHp: 2, Healed: 3), "10 0F" + Actor + L1 + L2 + L3),
        Row(new S2CBattle.BreakSkill(A), "10 10" + Actor),
        Row(new S2CBattle.ChangeCD(1, -2), "10 11 0100 FEFFFFFF"),
        Row(new S2CBattle.XiShou(A, SponsorId: 2, 1), "10 12" + Actor + I2 + L1),
        Row(new S2CBattle.BreakOut(AttackerId: A, TargetId: 1, Hundredths: 2, Pixels: 3), "10 13" + Actor + I1 + I2 + I3),
        Row(new S2CBattle.SyncBuff(A, [new(BuffId: 4, BuffGlobalId: 5, 1)]), "10 14" + Actor + "0100" + I4 + I5 + L1),
        Row(new S2CBattle.ShanDian(A, 1, DestId: 2), "10 15" + Actor + "0100" + I2),
        Row(new S2CBattle.Say(A, 1, Milliseconds: 2, IntervalMilliseconds: 3, Count: 4), "10 16" + Actor + "0100" + I2 + I3 + "04"),
        Row(new S2CBattle.PlayAction(A, Action: "Mei", Speed: 1, Loop: true, HoldTime: 2, StartOffset: 3, Kind: 9, ResourcePath: "",
            BoneName: "Al"),
            "10 17" + Actor + "0300 4D6569" + I1 + "01" + I2 + I3 + "09 0000 0200 416C"),
        Row(new S2CBattle.PlayEffect(A, 1), "10 18" + Actor + "0100"),
        Row(new S2CBattle.PlaySound(A, 1), "10 19" + Actor + "0100"),
        Row(new S2CBattle.Notify(Unused: 1, TextId: 2), "10 1A" + I1 + I2),
        Row(new S2CBattle.SyncTarget(A, TargetId: 1), "10 1B" + Actor + I1),
        Row(new S2CBattle.SelfFightSound(A, 1), "10 1C" + Actor + "0100"),
        Row(new S2CBattle.Jump(A, StartX: 1, StartZ: 2, EndX: 3, EndZ: 4), "10 1D" + Actor + I1 + I2 + I3 + I4),
        Row(new S2CBattle.ChangeCampId(A, CampDefine.PlayerPeace), "10 1E" + Actor + "07"),
        Row(new S2CBattle.BigJump(A, StartX: 1, StartZ: 2, EndX: 3, EndHeight: 4, EndZ: 5, JumpUpIndex: 6, JumpReadyIndex: 7),
            "10 1F" + Actor + I1 + I2 + I3 + I4 + I5 + I6 + I7),
        Row(new S2CBattle.WorldEffect(SponsorId: A, TargetId: 1, EffectId: 2, OffsetX: 3, OffsetZ: 4, AtTarget: 5, Scale: 6, Alpha: 7,
            Duration: 8),
            "10 20" + Actor + I1 + I2 + I3 + I4 + I5 + I6 + I7 + I8),
        Row(new S2CBattle.TraceEffect(SponsorId: A, TargetId: 1, EffectId: 2, Speed: 3, OffsetX: 4, OffsetZ: 5, Scale: 6, Alpha: 7),
            "10 21" + Actor + I1 + I2 + I3 + I4 + I5 + I6 + I7),
        Row(new S2CBattle.TargetEffect(SponsorId: A, TargetId: 1, EffectId: 2), "10 22" + Actor + I1 + I2),
        Row(new S2CBattle.ChangeShow(A, FormId: 1, ShowTime: 2, WaitTime: 3, Weapon: 4, Wings: 5),
            "10 23" + Actor + I1 + I2 + I3 + I4 + I5),
        Row(new S2CBattle.ChangeShowWaitCD(A, 1), "10 24" + Actor + I1),
        Row(new S2CBattle.SpecialSkillCD(1), "10 25" + I1),
        Row(new S2CBattle.FirePassiveSkill(1), "10 26" + I1),
        Row(new S2CBattle.HuDunDiDang(A, SponsorId: 4, Shield: 1, MaxShield: 2, Absorbed: 3), "10 27" + Actor + I4 + L1 + L2 + L3),
        Row(new S2CBattle.SyncHuDun(A, Unused: 4, Shield: 1, MaxShield: 2), "10 28" + Actor + I4 + L1 + L2),
        Row(new S2CBattle.RecoverHuDun(A, Shield: 1, MaxShield: 2, Restored: 3), "10 29" + Actor + L1 + L2 + L3),

        Row(new C2S.MoveBegin(X: 1, Z: 2, EndX: 3, EndZ: 4, SceneMemId: 5), "00" + I1 + I2 + I3 + I4 + I5),
        Row(new C2S.MoveEnd(X: 1, Z: 2, SceneMemId: 3), "01" + I1 + I2 + I3),
        Row(new C2S.ChangePath(X: 1, Z: 2, EndX: 3, EndZ: 4, SceneMemId: 5), "02" + I1 + I2 + I3 + I4 + I5),
        Row(new C2S.ChangeDir(-1), "04 FFFF"),
        Row(new C2S.SetPos(A, X: 12, Z: -3), "05" + Actor + "0C000000 FDFFFFFF"),
        Row(new C2S.Move(A, X: 1, Z: 2), "06" + Actor + I1 + I2),
        Row(new C2SBattle.NormalAttack(DirX: 100, DirZ: 0, PostureIndex: 2, TargetId: 42, SceneMemId: 7),
            "03 01 0B00 64 00 02 2A000000" + I7),
        Row(new C2SBattle.SkillAttack(DirX: -99, DirZ: 1, SkillId: 2, PostureIndex: 3, TargetId: 4, SceneMemId: 5),
            "03 02 0D00 9D 01 0200 03" + I4 + I5),
        Row(new C2SBattle.Trigger(1), "03 03 0400" + I1),
        Row(new C2SBattle.Jump(StartX: 1, StartZ: 2, EndX: 3, EndZ: 4), "03 04 1000" + I1 + I2 + I3 + I4),
        Row(new C2SBattle.BigJump(StartX: 1, StartZ: 2, EndX: 3, EndHeight: 4, EndZ: 5, LastLeg: true, JumpUpIndex: 6, JumpReadyIndex: 7),
            "03 05 1D00" + I1 + I2 + I3 + I4 + I5 + "01" + I6 + I7),
        Row(new C2SBattle.ChangeShow(1), "03 06 0400" + I1),
        Row(new C2SBattle.SpecialSkill(1, SceneMemId: 2), "03 07 0600 0100" + I2),
    ];

    /// <summary>
    /// The cases come from the assembly and not from s_layouts, so a message without a row can't
    /// slip through. A type counts when it has a public static Id of type MessageId; one that
    /// implements Id explicitly would not be found and would go untested. Interfaces are left out,
    /// since they can declare such an Id without being a message.
    /// </summary>
    public static TheoryData<string> Messages =>
    [
        .. typeof(S2C).Assembly.GetTypes()
            .Where(type => type.GetProperty("Id", BindingFlags.Public | BindingFlags.Static)?.PropertyType == typeof(MessageId))
            .Where(type => !type.IsInterface)
            .Select(NameOf),
    ];

    [Theory]
    [MemberData(nameof(Messages))]
    public void A_message_is_written_and_read_as_these_bytes(string message)
    {
        // Fails on a missing row as well as on two rows for one message.
        Layout layout = Assert.Single(s_layouts, layout => layout.Name == message);
        // Tests the writer alone, from the named values of the record to the bytes.
        Assert.Equal(layout.Hex, layout.Written);
        // Tests the reader by way of the writer. It needs the check above: a reader and a writer
        // that are wrong in the same way would agree here. If the bytes aren't accepted,
        // ReadAndWritten is empty and this fails.
        Assert.Equal(layout.Hex, layout.ReadAndWritten);
    }

    /// <summary>
    /// Read takes a body without the identifier that TryRead expects in front, so the hex here
    /// starts with the actor.
    /// </summary>
    [Fact]
    public void A_short_body_reads_as_zeros_and_what_follows_a_whole_one_is_left()
    {
        // Just two of the four bytes of EndX are there. They become its low bytes, 01 02 giving
        // 0x0201, and the fields after it are 0.
        Assert.Equal(new S2C.MoveEnd(A, 0x0201, 0, 0), Bytes(Actor + "0102").Read<S2C.MoveEnd>());
        // Hp takes L3 and the list starts with L1. The single byte left over still makes an
        // element: 02, filled up with zeros, is 2.
        Assert.Equal([1, 2], Bytes(Actor + L3 + L1 + "02").Read<S2C.AbilitySync>().Abilities);
        // A count of FFFF with four bytes behind it gives no lines at all, neither a first line
        // padded with zeros nor a huge list.
        Assert.Empty(Bytes(Actor + "FFFF" + I1).Read<S2C.LineList>().Lines);

        // DataEnd is complete after the actor, so the 77 behind it must still be there for the
        // next read.
        ByteBuffer longer = Bytes(Actor + "77");
        longer.Read<S2C.DataEnd>();
        Assert.Equal(0x77, longer.ReadByte());
    }

    [Fact]
    public void A_name_keeps_to_its_room()
    {
        // 灯 takes 3 bytes in UTF-8. Eleven of them need 33, one more than the room, so the text is
        // cut to ten whole characters, 30 bytes, and not in the middle of the eleventh.
        Assert.Equal(new string('灯', 10), new FixedName(new string('灯', 11)).Text);
        // The length byte claims 255, but the text ends with the 32 bytes of room and reading goes
        // on right behind them, at 77. Following the length instead would pull the 77 into the
        // name.
        ByteBuffer body = Bytes(Actor + "FF" + string.Concat(Enumerable.Repeat("41", 32)) + "77");
        Assert.Equal(new string('A', 32), body.Read<S2C.FamilyName>().Name.Text);
        Assert.Equal(0x77, body.ReadByte());
    }

    [Fact]
    public void Reading_and_writing_leave_no_garbage()
    {
        var buffer = new ByteBuffer();
        var blow = new S2CBattle.Struck(A, 1, 2, 3, 4, true, 0, false);
        long before = 0;
        for (int i = 0; i < 100; i++)
        {
            // The count is taken as the second round starts, when the first has paid for whatever
            // is allocated only once. Rounds 1 to 99 must then add nothing.
            before = i == 1 ? GC.GetAllocatedBytesForCurrentThread() : before;
            buffer.Reset(null);
            buffer.Write(blow);
            buffer.TryRead(out blow);
        }
        // The counter belongs to this thread, so tests that run at the same time on other threads
        // don't disturb it. Equality allows not even one byte.
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());
    }

    /// <summary>
    /// A unit is 100 pixels. 2.345 gives 234 and not a rounded 235, and -1.5 gives -150, whose bits
    /// as an unsigned number are 0xFFFFFF6A. 0.29f and 4.35f lie slightly below their decimal
    /// values: a product in double precision would be cut to 28 and 434, while one in single
    /// precision is rounded to 29 and 435 before the cut.
    /// </summary>
    [Theory]
    [InlineData(-1.5f, 0xFFFFFF6A)]
    [InlineData(2.345f, 234)]
    [InlineData(0.29f, 29)]
    [InlineData(4.35f, 435)]
    public void Pixels_are_cut_toward_zero_in_single_precision(float units, uint pixels) => Assert.Equal(pixels, WireUnits.ToPixels(units));

    [Fact]
    public void No_facing_is_sent_as_the_zero_that_means_unchanged()
    {
        Assert.False(WireUnits.TryFacing(0, out _));
        // East has to come out of ToDegrees as something other than 0, or TryFacing would refuse
        // it like the call above. The bound of 0.999 leaves room for rounding of the angle.
        Assert.True(WireUnits.TryFacing(WireUnits.ToDegrees(1, 0), out var east) && east.X > 0.999f);
        Assert.True(WireUnits.TryFacing(WireUnits.ToDegrees(0, -1), out var south) && south.Z < -0.999f);
    }

    /// <summary>
    /// The declaring type belongs to the name because both directions use the same names:
    /// S2C.MoveBegin and C2S.MoveBegin are two messages with a row each. A message that isn't
    /// nested in another type has no declaring type and would throw here.
    /// </summary>
    private static string NameOf(Type message) => $"{message.DeclaringType!.Name}.{message.Name}";

    /// <summary>
    /// An odd number of digits or a character that is no hex digit throws. In a row this happens
    /// while the static table is built, so every message case fails with a
    /// TypeInitializationException, not just the mistyped one.
    /// </summary>
    private static ByteBuffer Bytes(string hex) =>
        new(Convert.FromHexString(hex.Replace(" ", "", StringComparison.Ordinal)), takeOver: true);

    /// <summary>
    /// Works out the texts to compare when the table is built; the theory only looks them up. T is
    /// inferred from the message and also gives the row its name, so a row can't be filed under the
    /// wrong message.
    /// </summary>
    private static Layout Row<T>(T message, string hex)
        where T : struct, IMessage<T>
    {
        ByteBuffer bytes = Bytes(hex);
        // The expected hex goes to bytes and back, which removes differences in spacing and letter
        // case before texts are compared.
        return new(NameOf(typeof(T)), Convert.ToHexString(bytes.Written), Write(message), bytes.TryRead(out T read) ? Write(read) : "");

        static string Write(T message)
        {
            // A new buffer for each call, so that Written holds this message alone.
            var buffer = new ByteBuffer();
            buffer.Write(message);
            return Convert.ToHexString(buffer.Written);
        }
    }

    /// <summary>
    /// Hex is the expected text, Written comes from the record, and ReadAndWritten comes from Hex
    /// by way of the reader.
    /// </summary>
    private sealed record Layout(string Name, string Hex, string Written, string ReadAndWritten);
}
