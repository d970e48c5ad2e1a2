/*
 * Ties links to characters and characters to heroes. Enter binds a link to a Character, which is
 * kept by name from then on; Play makes a Hero for it, SceneLoaded lets him arrive, and only then
 * do other calls reach Act or the handlers of scene messages. Leave goes the other way: it writes
 * scene and place back into the Character and removes the Hero. Both dictionaries are shared by
 * all these methods without a lock, which is why the world's tick has to be the only caller.
 */
using System.Text;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>Lets players in and out, remembers them by name, and hands what they send to the rules. Only inside the world's tick.</summary>
public sealed class Players(GameWorld world)
{
    /// <summary>
    /// Ten family names times ten names make 100 pairs; a higher number would index past s_families
    /// in Roster.
    /// </summary>
    private const int Villagers = 100;
    /// <summary>
    /// Ids count up from here by the number of known characters. No character is taken out again,
    /// so no id repeats, and they stay clear of Mei's 1 and the roster's 1 to 100.
    /// </summary>
    private const uint FirstCharacterId = 1001;

    private static readonly string[] s_families = ["Du", "Liu", "Shi", "Deng", "Wei", "Qiao", "Cha", "Zhou", "He", "Song"];
    private static readonly string[] s_names = ["Man", "Qing", "Chen", "Yue", "Sheng", "Wan", "Yun", "Shan", "Chun", "Xia"];

    private readonly Dictionary<string, Character> _characters = new(StringComparer.OrdinalIgnoreCase);
    /// <summary>
    /// A link stays here from Enter to Drop, also while its character has no hero.
    /// </summary>
    private readonly Dictionary<IPlayerLink, Character> _entered = [];

    /// <summary>Where a player with a new name begins: a name of story/stations.csv.</summary>
    public string FirstStation { get; set; } = "1";

    public Hero? Find(string name) => _characters.GetValueOrDefault(name)?.Hero;

    /// <summary>Gives the player what he would have at a station, and puts him there if he plays.</summary>
    public void StartAt(string name, string station)
    {
        Character character = CharacterOf(name);
        // Read before Leave, which sets Hero to null.
        IPlayerLink? link = character.Hero?.Link;
        Leave(character);
        // Comes after Leave, which would otherwise write the hero's old scene and place over those
        // of the station.
        character.StartAt(world.Data.Stations[station]);
        if (link is not null)
            Play(link, character);
    }

    public void Receive(IPlayerLink link, ToServer call)
    {
        Character? character = _entered.GetValueOrDefault(link);
        switch (call)
        {
            case ToServer.Enter enter: Enter(link, enter); break;
            case ToServer.Echo echo: link.Call(new ToClient.Echoed(echo.Time)); break;
            case ToServer.AskRoster ask: link.Call(Roster(ask.Count)); break;
            // Needs an entered link without a hero, so a second Play can't make a second hero.
            case ToServer.Play when character is { Hero: null }: Play(link, character); break;
            case ToServer.SceneLoaded when character?.Hero is { IsLoading: true } hero: world.Movement.Arrive(hero); break;
            // Whatever is left needs a hero who has finished loading; without one the call is
            // dropped and gets no answer.
            case var _ when character?.Hero is { IsLoading: false } hero: Act(hero, call); break;
            default: break;
        }
    }

    /// <summary>A whole message to the scene server, with its id.</summary>
    public void Receive(IPlayerLink link, ByteBuffer message)
    {
        if (_entered.GetValueOrDefault(link)?.Hero is not { IsLoading: false, IsDead: false } hero)
            return;
        // Casts get only what movement has not taken.
        if (!world.Movement.TryHandle(hero, message))
            world.Combat.Casts.TryHandle(hero, message);
    }

    /// <summary>The link has ended.</summary>
    public void Drop(IPlayerLink link)
    {
        // A link that has not entered, or was dropped before, changes nothing here; Enter relies
        // on that.
        if (_entered.Remove(link, out Character? character))
            Leave(character);
    }

    private void Act(Hero hero, ToServer call)
    {
        switch (call)
        {
            case ToServer.Chat chat: world.Chat.Say(hero, chat); break;
            case ToServer.Locate locate: world.Chat.Locate(hero, locate.ActorId); break;
            case ToServer.SetPhoto photo: hero.Character.PhotoVersion = Math.Min(photo.Version, int.MaxValue); break;
            case ToServer.AskCharacter ask: world.Chat.TellCharacter(hero, ask.ActorId); break;
            case ToServer.Finish finish: world.Story.Finish(hero, finish.StepId); break;
            case ToServer.Wear wear: hero.Wear(wear.ItemId, wear.On); break;
            case ToServer.Buy buy: hero.Buy(buy.ItemId); break;
            case ToServer.FollowSpeed speed: hero.FollowSpeed = WireUnits.FromHundredths(speed.Hundredths); break;
            case ToServer.Revive: world.Combat.Revive(hero); break;
            // The calls above also work for a dead hero, and Revive must, or he could never ask
            // for it. Those below need him alive.
            case var _ when hero.IsDead: break;
            case ToServer.EnterGate gate: world.Movement.EnterGate(hero, gate.GateId); break;
            case ToServer.Ride ride: hero.Ride(ride.Mounted); break;
            case ToServer.Talk talk: world.Chores.Talk(hero, talk.NpcId); break;
            case ToServer.Gather gather: world.Chores.Gather(hero, gather.ActorId); break;
            case ToServer.Fish: world.Chores.Fish(hero); break;
            case ToServer.Sit: world.Chores.Sit(hero); break;
            case ToServer.PickUp pick: world.Chores.PickUp(hero, pick.ActorId); break;
            case ToServer.VisitFair visit: world.Fairground.Visit(hero, visit.There); break;
            // From here on he must also be at the fair: a Duel sent from elsewhere ends in this
            // case.
            case var _ when !hero.IsAtFair: break;
            case ToServer.Duel: world.Fairground.BeginDuel(hero); break;
            case ToServer.GiveUp: world.Fairground.EndDuel(hero, won: false); break;
            case ToServer.NextTrick: world.Fairground.NextTrick(hero); break;
            case ToServer.SetSky sky: world.Fairground.SetSky(hero, sky); break;
            case ToServer.CallCrowd crowd: world.Fairground.CallCrowd(hero, crowd.Come); break;
            default: break;
        }
    }

    private void Enter(IPlayerLink link, ToServer.Enter enter)
    {
        // Comes before the checks, so a link that enters again gives up its former character even
        // if the new name is refused.
        Drop(link);
        string name = enter.Name.Trim();
        if (Refusal(enter, name) is { } refusal)
        {
            link.Call(new ToClient.Entered(false, refusal));
            return;
        }

        Character character = CharacterOf(name);
        if (_entered.FirstOrDefault(pair => pair.Value == character).Key is { } earlier)
        {
            // Dropping the earlier link first saves its hero's place for the new link's Play, and
            // a Drop that follows the closing finds nothing left to do.
            Drop(earlier);
            earlier.Call(new ToClient.Replaced());
            earlier.Close();
        }
        _entered[link] = character;
        link.Call(new ToClient.Entered(true, $"Welcome to the river village, {character.Name}!"));
    }

    /// <summary>
    /// Gives the reason to show the player, or null if he may enter. The name must be trimmed
    /// already, so that blanks alone count as empty.
    /// </summary>
    private string? Refusal(ToServer.Enter enter, string name)
    {
        if (enter.PackKey != world.Data.Calls.PackKey || enter.UnpackKey != world.Data.Calls.UnpackKey)
            return "This game and its server are of different versions.";
        if (name.Length == 0 || name.Any(char.IsControl))
            return "Please type a name.";
        // The limit is in bytes, not letters: "é" as one character takes two in UTF-8.
        if (Encoding.UTF8.GetByteCount(name) > FixedName.MaxBytes)
            return "That name is too long.";

        // A client finds whom it follows by name.
        bool taken = world.Data.Neighbours.Select(row => row.Name).Append(Mei.HerName).Contains(name, StringComparer.OrdinalIgnoreCase);
        return taken ? "Somebody in the village has that name." : null;
    }

    private Character CharacterOf(string name)
    {
        if (!_characters.TryGetValue(name, out Character? character))
        {
            // The first new name gets 1001, the third 1003.
            character = new Character(world.Data, name, FirstCharacterId + (uint)_characters.Count);
            character.StartAt(world.Data.Stations[FirstStation]);
            _characters.Add(name, character);
        }
        return character;
    }

    private void Play(IPlayerLink link, Character character)
    {
        Hero hero = character.Hero = world.Add(new Hero(world, link, character));
        hero.Call(new ToClient.Welcome(character.Id, (uint)world.Now));
        hero.Send(new S2C.SelfGlobalId(hero.Id));
        hero.IntroduceTo(hero);
        // The place is the one that StartAt or Leave wrote last.
        world.Movement.Load(hero, character.SceneId, character.Place);
    }

    private void Leave(Character character)
    {
        if (character.Hero is not { } hero)
            return;
        // A dead hero is moved to where he would revive before his place is saved, or he would
        // come back where he fell.
        if (hero.IsDead)
            hero.Position = world.Combat.RevivalPlace(hero);
        world.Movement.LeaveScene(hero);
        (character.SceneId, character.Place, character.Hero) = (hero.SceneId, hero.Position, null);
        // Spawns.Dismiss spares Mei, so she is removed here along with her hero.
        world.Remove(hero.Mei);
        world.Remove(hero);
    }

    /// <summary>
    /// Computes the same villagers on each call. For i = 37 the row is 38, "Deng Shan" and 1 + 259
    /// % 60 = 20; a count above 100 gives 100 rows.
    /// </summary>
    private static ToClient.Roster Roster(int count) =>
        new([.. Enumerable.Range(0, Math.Min(count, Villagers))
            .Select(i => (i + 1, $"{s_families[i / 10]} {s_names[i % 10]}", 1 + (i * 7 % 60)))]);
}
