/*
 * Each request from the scripts is an immutable record nested in one abstract base, so a receiver
 * can tell them apart by type and read the arguments as properties. The records hold data and
 * check nothing: whoever handles one has to test its values, as Chat.Say does with text and voice
 * id.
 */
namespace Corelay.Demo.Server;

/// <summary>What the scripts call: a record for each "send" row of configs/calls.csv, which says what it is for.</summary>
public abstract record ToServer
{
    public sealed record Enter(uint PackKey, uint UnpackKey, string Name) : ToServer;

    public sealed record Echo(double Time) : ToServer;

    public sealed record AskRoster(int Count) : ToServer;

    public sealed record Play : ToServer;

    public sealed record SceneLoaded : ToServer;

    public sealed record EnterGate(int GateId) : ToServer;

    public sealed record Finish(int StepId) : ToServer;

    public sealed record Talk(int NpcId) : ToServer;

    public sealed record Gather(uint ActorId) : ToServer;

    public sealed record Fish : ToServer;

    public sealed record Sit : ToServer;

    public sealed record Ride(bool Mounted) : ToServer;

    public sealed record PickUp(uint ActorId) : ToServer;

    public sealed record Wear(int ItemId, bool On) : ToServer;

    public sealed record Buy(int ItemId) : ToServer;

    /// <summary>
    /// A typed line needs Text alone. Chat.Say takes an empty Text too, as long as VoiceId isn't
    /// empty.
    /// </summary>
    public sealed record Chat(string Text, string VoiceId = "", int VoiceSeconds = 0) : ToServer;

    /// <summary>
    /// Chat.Locate reads the ActorId 0 as the hero's own Mei.
    /// </summary>
    public sealed record Locate(uint ActorId) : ToServer;

    public sealed record FollowSpeed(int Hundredths) : ToServer;

    public sealed record AskCharacter(uint ActorId) : ToServer;

    public sealed record SetPhoto(uint Version) : ToServer;

    public sealed record Revive : ToServer;

    public sealed record VisitFair(bool There) : ToServer;

    public sealed record Duel : ToServer;

    public sealed record GiveUp : ToServer;

    public sealed record NextTrick : ToServer;

    public sealed record SetSky(int WeatherId, bool Night) : ToServer;

    public sealed record CallCrowd(bool Come) : ToServer;
}
