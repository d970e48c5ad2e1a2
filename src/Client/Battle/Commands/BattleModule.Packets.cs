/*
 * Packs the local player's attacks, jumps, triggers and changes of form into commands and sends
 * them. Each method narrows or converts its arguments to the wire's types, and all end in
 * SendBattlePacket, which hands the command to the one GameConnection. Attacks also carry
 * LogicManager.sceneMemId as it is at the moment of sending.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;
using static Corelay.Formats.WireUnits;

namespace Corelay.Battle;

// What the local player tells the server. Directions are hundredths of a unit vector, and their "Y" is the world's z.
public sealed partial class BattleModule
{
    public static void SendNormalAttack(int dirX, int dirY, uint postureIndex, uint targetId)
    {
        // A zero direction is only logged; the attack is sent all the same.
        if (dirX == 0 && dirY == 0)
            Log.Error("SendNormalAttack dir is Zero!");
        // An sbyte holds -128 to 127, enough for hundredths: the direction (0.6, -0.8) goes out as
        // 60 and -80. Larger values would not survive the cast.
        SendBattlePacket(new C2SBattle.NormalAttack((sbyte)dirX, (sbyte)dirY, (byte)postureIndex, targetId, LogicManager.sceneMemId));
    }

    public static void SendSkillAttack(int dirX, int dirY, uint skillId, uint postureIndex, uint targetId)
    {
        if (dirX == 0 && dirY == 0)
            Log.Error($"SendSkillAttack: skill {skillId} is cast without a direction");
        // The skill's id must fit 16 bits and the posture index 8.
        SendBattlePacket(
            new C2SBattle.SkillAttack((sbyte)dirX, (sbyte)dirY, (ushort)skillId, (byte)postureIndex, targetId, LogicManager.sceneMemId));
    }

    /// <summary>
    /// Needs neither direction nor target.
    /// </summary>
    public static void SendSpecialSkillAttack(uint skillId) =>
        SendBattlePacket(new C2SBattle.SpecialSkill((ushort)skillId, LogicManager.sceneMemId));

    public static void SendSceneTrigger(int triggerId) => SendBattlePacket(new C2SBattle.Trigger(triggerId));

    public static void SendChangeShow(uint formId) => SendBattlePacket(new C2SBattle.ChangeShow(formId));

    /// <summary>
    /// Heights are not sent. A client that receives a jump finds them from x and z in OnGround.
    /// </summary>
    public static void SendJump(Vector3 start, Vector3 end) =>
        SendBattlePacket(new C2SBattle.Jump(ToPixels(start.X), ToPixels(start.Z), ToPixels(end.X), ToPixels(end.Z)));

    /// <summary>Once for each leg.</summary>
    public static void SendBigJump(Vector3 start, Vector3 end, bool isLastLeg, uint jumpUpIndex, uint jumpReadyIndex) =>
        SendBattlePacket(new C2SBattle.BigJump(
            ToPixels(start.X), ToPixels(start.Z), ToPixels(end.X), ToThousandths(end.Y), ToPixels(end.Z),
            isLastLeg, jumpUpIndex, jumpReadyIndex));

    /// <summary>
    /// The struct constraint and "in" let a command pass through without boxing or a copy at this
    /// call.
    /// </summary>
    public static void SendBattlePacket<T>(in T command)
        where T : struct, IMessage<T> => GameConnection.Instance.Send(command);
}
