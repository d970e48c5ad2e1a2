/*
 * Handles a hero's chat lines and his questions about where an actor is or how a character looks.
 * A request that fails its test is dropped without an answer, so a client can't count on a reply.
 */
namespace Corelay.Demo.Server;

/// <summary>What players say to each other and ask about each other.</summary>
internal sealed class Chat(GameWorld world)
{
    /// <summary>The file server keeps Mei's tune under this id.</summary>
    public const string MeisVoice = "mei-tune";

    private const int MaxLength = 200;
    private const int MaxVoiceIdLength = 64;

    public void Say(Hero hero, ToServer.Chat chat)
    {
        string text = string.Concat(chat.Text.Where(c => !char.IsControl(c))).Trim();
        // All holds for an empty id, so a line without a voice passes.
        bool isVoiceId = chat.VoiceId.Length <= MaxVoiceIdLength && chat.VoiceId.All(c => char.IsAsciiLetterOrDigit(c) || c is '-' or '_');
        if (text.Length + chat.VoiceId.Length == 0 || text.Length > MaxLength || !isVoiceId)
            return;
        foreach (Hero listener in world.Heroes)
            listener.Call(new ToClient.Said(hero.Id, hero.Name, text, chat.VoiceId, chat.VoiceSeconds));
        if (world.Story.Report(hero, StepTask.Chat))
            hero.Mei.Greet();
    }

    public void Locate(Hero hero, uint actorId)
    {
        // An actor with a Viewer is located for that hero alone. Without one, the null falls back
        // to the asking hero and the test passes.
        if ((actorId == 0 ? hero.Mei : world.Find(actorId)) is { } actor && (actor.Viewer ?? hero) == hero)
            hero.Call(new ToClient.Located(actor.SceneId, actor.Position.X, actor.Position.Y));
    }

    public void TellCharacter(Hero hero, uint actorId)
    {
        if (world.Find(actorId) is Person person && (person == hero || hero.Sees(person)))
            hero.Call(new ToClient.Character(actorId, person.CharacterId, person.PhotoVersion));
    }
}
