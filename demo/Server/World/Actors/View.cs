/*
 * Remembers what one hero's client has heard, so that Update sends it little more than the
 * differences. Actors are compared with _known, and area, walls, sky and skills with the last
 * value in _told; team positions go out by the clock instead. Clear has to go with the client's
 * own forgetting, or whatever stayed the same would not be sent again.
 */
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>What one client has been told of its surroundings. After each step of the world it hears what has changed.</summary>
internal sealed class View(Hero hero)
{
    /// <summary>
    /// Bits of the mask in ForbiddenSkills. Unchanged and away from the fairground, a hero gets 4 |
    /// 8 = 12; as a toad he gets 28.
    /// </summary>
    private const uint HeroSkills = 1 << 1, WardenSkills = 1 << 2, ExtraSkills = 1 << 3, WardensOpening = 1 << 4;

    private readonly HashSet<Actor> _known = [];
    private readonly Dictionary<string, object> _told = [];
    private double _nextTeamNews;

    /// <summary>The groups of skills that he can't use now.</summary>
    public uint ForbiddenSkills => (hero.Form == Monster.Warden ? HeroSkills : WardenSkills) | (hero.IsAtFair ? 0 : ExtraSkills)
        | (hero.Has(Buff.Toad) ? WardensOpening : 0);

    public bool Knows(Actor actor) => _known.Contains(actor);

    /// <summary>A client drops all actors when it leaves a scene.</summary>
    public void Clear()
    {
        _known.Clear();
        _told.Clear();
    }

    public void Update()
    {
        if (hero.IsLoading)
            return;
        UpdateActors();
        UpdateSurroundings();
        UpdateSkills();
        if (hero.Has(Feature.Team) && hero.World.Now >= _nextTeamNews)
        {
            _nextTeamNews = hero.World.Now + 0.5;
            hero.Call(new ToClient.Team(hero.Sees(hero.Mei) ? [(hero.Mei.Id, hero.Mei.Position.X, hero.Mei.Position.Y)] : []));
        }
    }

    private void UpdateActors()
    {
        // A HashSet allows removal while it is being enumerated, so this needs no copy.
        foreach (Actor actor in _known)
        {
            if (!hero.Sees(actor) && _known.Remove(actor))
                hero.Send(new S2C.DestroyFollower(actor.Id));
        }
        // Add comes last in the condition: it records only actors that he sees, and is true just
        // once, so nobody is introduced twice.
        foreach (Actor actor in hero.World.Actors)
        {
            if (actor != hero && hero.Sees(actor) && _known.Add(actor))
                actor.IntroduceTo(hero);
        }
    }

    private void UpdateSurroundings()
    {
        int area = hero.Ground.AreaAt(hero.Position).Index;
        if (IsNews(nameof(ToClient.Area), area))
        {
            // Only this message tells a client the area of an actor. It would kill a fallen hero once more.
            if (!hero.IsDead)
                hero.DescribeHealth(hero);
            hero.Call(new ToClient.Area(hero.SceneId, area));
        }

        uint open = Walls.OpenAreas(hero);
        if (IsNews(nameof(ToClient.Walls), open))
        {
            hero.Call(new ToClient.Walls(open));
            hero.Call(new ToClient.Triggers([.. Walls.JumpTriggers(hero).Select(trigger => (trigger.nId, Walls.IsOn(hero, trigger)))]));
        }

        // The fairground's sky goes before that of the step. A new record each time is no news by
        // itself, since records compare by value.
        ToClient.Sky sky = hero.Fair.Sky ?? new ToClient.Sky(hero.Step.Weather, hero.Step.Brightness);
        if (IsNews(nameof(ToClient.Sky), sky))
            hero.Call(sky);
    }

    private void UpdateSkills()
    {
        if (IsNews(nameof(ForbiddenSkills), ForbiddenSkills))
            hero.Send(new S2CBattle.ForbidSkillMask(hero.Id, ForbiddenSkills));
        if (IsNews(nameof(ToClient.Skills), (hero.Level, hero.Character.Features.Count)))
        {
            IEnumerable<Skill> skills = hero.World.Data.Skills.Values.Where(skill => skill.Rule.Slot >= 0);
            hero.Call(new ToClient.Skills([.. skills.Select(skill => (skill.Rule.Slot, skill.Id, hero.Knows(skill)))]));
        }
    }

    /// <summary>
    /// Stores the value as it compares, so a caller that gets true must send it: the next call with
    /// an equal value returns false. A subject not yet told counts as news, because no value equals
    /// null.
    /// </summary>
    private bool IsNews(string subject, object value)
    {
        bool known = value.Equals(_told.GetValueOrDefault(subject));
        _told[subject] = value;
        return !known;
    }
}
