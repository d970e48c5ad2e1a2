/*
 * Defines the calls that the world makes to a client, handed over through IPlayerLink.Call.
 * CallRecords.Write takes the record's name and the order of its parameters as the call itself, so
 * renaming or reordering here changes what the scripts receive.
 */
namespace Corelay.Demo.Server;

/// <summary>What the world calls in the scripts: a record for each "receive" row of configs/calls.csv.</summary>
public abstract record ToClient
{
    public sealed record Entered(bool Allowed, string Text) : ToClient;

    public sealed record Echoed(double Time) : ToClient;

    public sealed record Roster((int Number, string Name, int Level)[] Villagers) : ToClient;

    public sealed record Replaced : ToClient;

    public sealed record Welcome(uint CharacterId, uint Seconds) : ToClient;

    public sealed record LoadScene(int SceneId, uint InstanceId, float X, float Z) : ToClient;

    public sealed record Step(int Id, int Done, bool Advanced, uint WalkWith) : ToClient;

    /// <summary>
    /// JustGained counts from the last report, and is 0 in the first one.
    /// </summary>
    public sealed record Progress(int Level, int Experience, int JustGained, int Power) : ToClient;

    public sealed record Skills((int Slot, int SkillId, bool Open)[] Slots) : ToClient;

    public sealed record Unlocked(string[] Features) : ToClient;

    /// <summary>
    /// Holds the whole bag each time, so an item that is missing from it is gone. Count is 0 for a
    /// thing worn but not owned.
    /// </summary>
    public sealed record Bag((int ItemId, int Count, bool Worn)[] Items) : ToClient;

    /// <summary>
    /// Z carries the Y of the world's flat Vector2.
    /// </summary>
    public sealed record Gained(int ItemId, int Count, float X, float Z) : ToClient;

    public sealed record Area(int SceneId, int Index) : ToClient;

    public sealed record Walls(uint OpenAreas) : ToClient;

    public sealed record Triggers((int Id, bool On)[] States) : ToClient;

    public sealed record Sky(int WeatherId, int Brightness) : ToClient;

    public sealed record Said(uint ActorId, string Name, string Text, string VoiceId, int VoiceSeconds) : ToClient;

    /// <summary>
    /// Empty while the hero doesn't see his companion.
    /// </summary>
    public sealed record Team((uint ActorId, float X, float Z)[] Members) : ToClient;

    public sealed record Located(int SceneId, float X, float Z) : ToClient;

    public sealed record Character(uint ActorId, uint CharacterId, uint PhotoVersion) : ToClient;

    public sealed record Bite : ToClient;

    public sealed record Fell : ToClient;

    public sealed record DuelBegan(uint RobotId, float HalfWidth) : ToClient;

    public sealed record DuelEnded(bool Won) : ToClient;

    public sealed record Trick(int Number, string Name) : ToClient;
}
