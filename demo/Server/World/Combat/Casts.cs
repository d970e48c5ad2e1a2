/*
 * Turns a request or a decision to cast into hits spread over time. Heroes' packets enter through
 * TryHandle and are checked against skill, cooldown and target; those whom the world plays enter
 * through TryCastAt. Both ways end in Start, which takes a snapshot of the cast, sets the cooldown
 * and puts each strike on the world's clock. Land then hits whoever stands in the shape, or sends
 * off a bullet that Fly moves step by step. An interruption after Start cancels the strikes that
 * haven't landed yet.
 */
using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>Checks the casts of heroes, starts those of everybody, and lands each hit at the moment that the time line names.</summary>
internal sealed class Casts(GameWorld world)
{
    public const int Slash = 201;

    /// <summary>Under this key a hero's cooldowns hold that of his change into the warden.</summary>
    public const int Transformation = -1;

    /// <summary>How much nearer than its reach those come whom the world plays.</summary>
    public const float WithinReach = 0.3f;

    /// <summary>
    /// Given to Start as the index, WholeSkill plays all postures one after the other; other values
    /// pick one of Skill.Postures.
    /// </summary>
    private const int WholeSkill = -1, GeneralsOrder = 220;
    private const float BulletStep = 0.04f;

    // A client's packets don't come evenly, and it sees others a little late. Doubt goes the player's way.
    private const float EarlySeconds = 0.25f, ReachMargin = 4, HitMargin = 0.6f;

    /// <summary>
    /// True means that the packet was one of these four, even if the cast was refused; false leaves
    /// the message to the caller.
    /// </summary>
    public bool TryHandle(Hero hero, ByteBuffer message)
    {
        if (message.TryRead(out C2SBattle.NormalAttack slash))
            Ask(hero, Slash, slash.PostureIndex, new Vector2(slash.DirX, slash.DirZ), slash.TargetId, slash.SceneMemId);
        else if (message.TryRead(out C2SBattle.SkillAttack skill))
            Ask(hero, skill.SkillId, skill.PostureIndex, new Vector2(skill.DirX, skill.DirZ), skill.TargetId, skill.SceneMemId);
        else if (message.TryRead(out C2SBattle.SpecialSkill special))
            OrderGeneral(hero, special.SkillId);
        else if (message.TryRead(out C2SBattle.ChangeShow change))
            Transform(hero, change.FormId);
        else
            return false;
        return true;
    }

    /// <summary>For those whom the world plays: stops when the target is in reach, and casts if the skill is ready.</summary>
    public bool TryCastAt(Fighter caster, Skill skill, Fighter target, int posture = 0)
    {
        if (!caster.CanAct || caster.DistanceTo(target) > skill.Reach - WithinReach)
            return false;
        caster.Stop();
        if (world.Now < caster.Cooldowns.GetValueOrDefault(skill.Id))
            return false;
        // Start checks nothing itself, so reach and cooldown have to be tested before this call.
        Start(caster, skill, skill.OneKey ? WholeSkill : posture, target.Position - caster.Position, target);
        return true;
    }

    private void Ask(Hero hero, int skillId, int posture, Vector2 direction, uint targetId, uint instance)
    {
        // A packet from a scene that the hero has left meanwhile is dropped without an error.
        if (instance != Movement.InstanceOf(hero.SceneId))
            return;
        Skill? skill = world.Data.Skills.GetValueOrDefault(skillId);
        // A target that is unknown, can't be hurt or is too far becomes null, which refuses only
        // postures that need one. With a reach of 3, targets up to 7 away count. For an unknown
        // skill the comparison with null is false, so the target is null as well.
        Fighter? target = world.Find(targetId) is Fighter found && Combat.CanHurt(hero, found)
            && hero.DistanceTo(found) <= skill?.Reach + ReachMargin ? found : null;
        S2CSkillError error = Check(hero, skill, posture, target);
        if (error != S2CSkillError.eOK)
        {
            hero.Send(new S2CBattle.SkillError((ushort)skillId, error));
            return;
        }

        // Only an accepted cast ends the hero's state and his ride.
        hero.SetState(PlayerState.None);
        hero.SetRiding(false);
        if (target is not null)
        {
            (hero.Foe, hero.FoughtAt) = (target, world.Now);
            hero.ShowOthers(new S2CBattle.SyncTarget(hero.Id, target.Id));
        }
        Start(hero, skill!, skill!.OneKey ? WholeSkill : posture, direction, target);
    }

    private S2CSkillError Check(Hero hero, Skill? skill, int posture, Fighter? target)
    {
        // The first test that fails names the error, so a skill he doesn't know is never reported
        // as a cooldown.
        if (skill is null || !hero.Knows(skill) || posture >= skill.Postures.Length || (skill.Groups & hero.View.ForbiddenSkills) != 0
            || hero.Has(Buff.Silence))
        {
            return S2CSkillError.eCanNotUseSkill;
        }

        // A skill that is ready at 100 can be asked for from 99.75 on.
        if (world.Now + EarlySeconds < hero.Cooldowns.GetValueOrDefault(skill.Id))
            return S2CSkillError.eCDNotReady;
        return skill.Postures[posture].NeedsTarget && target is null ? S2CSkillError.eNotTarget : S2CSkillError.eOK;
    }

    private void OrderGeneral(Hero hero, int skillId)
    {
        Follower? general = world.Actors.OfType<Follower>().FirstOrDefault(f => f.Master == hero && f.Type == ActorType.eWujiang);
        // These refusals are silent; only a missing target is answered with an error.
        if (skillId != GeneralsOrder || general is null || world.Now < general.Cooldowns.GetValueOrDefault(skillId))
            return;
        Skill skill = world.Data.Skills[skillId];
        // The hero's foe counts as distance 0 and so wins over nearer enemies, provided he is
        // within twice the reach. MinBy gives null when nobody is.
        Fighter? target = world.Combat.EnemiesOf(hero).Where(enemy => hero.DistanceTo(enemy) < 2 * skill.Reach)
            .MinBy(enemy => enemy == hero.Foe ? 0 : hero.DistanceTo(enemy));
        if (target is null)
        {
            hero.Send(new S2CBattle.SkillError((ushort)skillId, S2CSkillError.eNotTarget));
            return;
        }
        general.Stop();
        Start(general, skill, WholeSkill, target.Position - general.Position, target);
        hero.Send(new S2CBattle.SpecialSkillCD(WireUnits.ToThousandths(skill.Cooldown)));
    }

    // His client has changed him already, so a refusal has to change him back.
    private void Transform(Hero hero, uint form)
    {
        if (form != Monster.Warden || !hero.Has(Feature.Warden) || hero.Form != 0
            || world.Now + EarlySeconds < hero.Cooldowns.GetValueOrDefault(Transformation))
        {
            // If the hero already has the form that he asked for, his client shows the right one
            // and needs no correction.
            if (hero.Form != form)
                hero.Send(new S2CBattle.ChangeShow(hero.Id, (uint)hero.Form, 0, 0, 0, 0));
            return;
        }
        int seconds = world.Data.Globals["nChangeShowCD"];
        // The wait is added to the time in the form, since both count from now: with 30 and 60
        // seconds he could change again after 90.
        hero.Cooldowns[Transformation] = world.Now + seconds + world.Data.Globals["nChangeShowWaitCD"];
        hero.SetForm(Monster.Warden);
        world.After(seconds, () =>
        {
            // By then the hero may have left or taken another form, which must not be undone.
            if (hero is { IsGone: false, Form: Monster.Warden })
                hero.SetForm(0);
        });
    }

    private void Start(Fighter caster, Skill skill, int index, Vector2 direction, Fighter? target)
    {
        // Has to come first, because the packets and the snapshot below read Facing.
        caster.Face(direction);
        if (target is null)
        {
            (int x, int z) = (WireUnits.ToDirectionByte(caster.Facing.X), WireUnits.ToDirectionByte(caster.Facing.Y));
            caster.ShowOthers(new S2CBattle.LaunchPosture(caster.Id, (ushort)skill.Id, (sbyte)index, 1, x, z));
        }
        else
        {
            caster.ShowOthers(new S2CBattle.LaunchPostureTarget(caster.Id, (ushort)skill.Id, (sbyte)index, 1, target.Id));
        }

        // Taken before any dash moves the caster, so From is where the cast began. Without a
        // target, Aim is that same place.
        var cast = new Cast(
            caster, skill, target, caster.Position, caster.Facing, target?.Position ?? caster.Position, caster.Interruptions);
        // Begins is the start of the next posture, free the moment when the next cast may follow.
        // Postures of 1 and 0.8 seconds with FreeAfter 0.6 and 0.5 give begins 1.8 and free 1.5: a
        // hero is busy for 1.5 seconds, others for 1.8.
        float begins = 0, free = 0;
        foreach (Posture posture in index == WholeSkill ? skill.Postures : [skill.Postures[index]])
        {
            if (posture.Dash is { } dash)
                Dash(cast, dash, target);
            // The talent is looked up on the caster's master, so without a master such strikes are
            // left out.
            foreach (Strike strike in posture.Strikes.Where(strike => !strike.NeedsTalent || caster.Master?.Has(Feature.Talent) == true))
                world.After(begins + strike.Time, () => Land(cast, strike));
            (free, begins) = (begins + posture.FreeAfter, begins + posture.Seconds);
        }
        caster.BusyUntil = world.Now + (caster is Hero ? free : begins);

        // Counted from when it was due, so that casting early again and again gains nothing.
        double due = Math.Max(world.Now, caster.Cooldowns.GetValueOrDefault(skill.Id));
        // Ready at 100 and cast at 99.8 with a cooldown of 5, the skill is due again at 105, not
        // 104.8. A cooldown shorter than free is stretched to it.
        caster.Cooldowns[skill.Id] = due + Math.Max(skill.Cooldown, free);
        // The shield comes halfway through the cast. If that was interrupted before, the amount is
        // 0 and RaiseShield does nothing.
        if (skill.Rule.Shield > 0)
            world.After(begins / 2, () => Combat.RaiseShield(caster, cast.Goes ? skill.Rule.Shield : 0));
    }

    // A client dashes by itself and doesn't report it, so this goes the same way.
    private static void Dash(Cast cast, Dash dash, Fighter? target)
    {
        Fighter caster = cast.Caster;
        // With a dash of 6, a target 4 away and StopBefore 1, the caster goes 3. If he is already
        // close enough, the result is 0 or less and he stays.
        float distance = target is null ? dash.Distance : Math.Min(dash.Distance, caster.DistanceTo(target) - dash.StopBefore);
        if (distance <= 0)
            return;
        uint open = caster is Hero hero ? Walls.OpenAreas(hero) : 0;
        caster.Slide(caster.Ground.Clip(cast.From, cast.From + (cast.Forward * distance), open));
        // Measured after the slide, so a way cut short by a wall also takes less time.
        uint milliseconds = WireUnits.ToThousandths(caster.DistanceTo(cast.From) / dash.Speed);
        caster.ShowOthers(new S2CBattle.SkillMove(caster.Id, caster.X, caster.Z, 0, milliseconds, 0, 0, 0));
    }

    private void Land(Cast cast, Strike strike)
    {
        if (!cast.Goes)
            return;
        if (strike.Bullet is { } bullet)
        {
            Vector2 direction = Vector2.Transform(cast.Forward, Matrix3x2.CreateRotation(-float.DegreesToRadians(bullet.Degrees)));
            // Enemies outside the warning fan at this moment are spared for the whole flight.
            // Without a warning the comparison with false fails, and nobody is spared.
            IEnumerable<Fighter> safe = world.Combat.EnemiesOf(cast.Caster)
                .Where(enemy => strike.Warning?.Covers(cast.From, cast.Forward, enemy.Position, 0) == false);
            // The bullet leaves from where the caster stands now, while the fan above was laid
            // from where the cast began. Goes isn't asked again, so a bullet in the air outlives
            // an interruption.
            Fly(cast with { From = cast.Caster.Position, Forward = direction }, strike, bullet.Seconds, [.. safe]);
            return;
        }
        Vector2 centre = strike.Centre switch
        {
            StrikeCentre.Target => cast.Aim,
            StrikeCentre.Launch => cast.From,
            _ => cast.Caster.Position,
        };
        foreach (Fighter target in Targets(cast, strike, centre))
            world.Combat.Hit(cast.Caster, target, cast.Skill.Rule, strike, isAimedAt: target == cast.Target);
    }

    private void Fly(Cast flight, Strike strike, float secondsLeft, HashSet<Fighter> spared)
    {
        Fighter[] targets = Targets(flight, strike, flight.From);
        // Add is true only the first time, so one bullet hits a fighter once at most, though
        // several steps may cover him.
        foreach (Fighter target in targets.Where(spared.Add))
            world.Combat.Hit(flight.Caster, target, flight.Skill.Rule, strike, isAimedAt: false);
        if (secondsLeft <= 0 || (strike.Bullet!.Bursts && targets.Length > 0))
            return;

        // The world's steps are of any length, and the next one may come late.
        double left = world.Now;
        world.After(BulletStep, () =>
        {
            // Uses the time that really passed, but no more than is left. If 0.1 seconds went by
            // instead of 0.04, a bullet of speed 10 moves 1, not 0.4.
            float seconds = Math.Min((float)(world.Now - left), secondsLeft);
            Fly(flight with { From = flight.From + (flight.Forward * strike.Bullet.Speed * seconds) }, strike, secondsLeft - seconds,
                spared);
        });
    }

    /// <summary>
    /// Those nearest to the aim come first, so MaxTargets drops the farthest. Heroes get no margin:
    /// a shape hits them only where it really lies.
    /// </summary>
    private Fighter[] Targets(Cast cast, Strike strike, Vector2 centre) =>
    [
        .. world.Combat.EnemiesOf(cast.Caster)
            .Where(enemy => strike.Covers(centre, cast.Forward, enemy.Position, enemy is Hero ? 0 : HitMargin))
            .OrderBy(enemy => enemy.DistanceTo(cast.Aim))
            .Take(strike.MaxTargets),
    ];

    /// <summary>Place, direction and aim are those of the cast's first moment: a red area stays where it was drawn.</summary>
    private sealed record Cast(Fighter Caster, Skill Skill, Fighter? Target, Vector2 From, Vector2 Forward, Vector2 Aim, int Interruptions)
    {
        /// <summary>
        /// Start stored the caster's count of interruptions; any change since then ends the cast.
        /// </summary>
        public bool Goes => !Caster.IsGone && Caster.Interruptions == Interruptions;
    }
}
