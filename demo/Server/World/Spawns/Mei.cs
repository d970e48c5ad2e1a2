/*
 * Moves a hero's companion, who is driven by her hero's state on each Tick. Until he has the Team
 * feature she stays at her place; then she walks ahead to the gate on a travel step and otherwise
 * leaves her steps to a Heel, as a Follower does. LeapAfter takes over for the length of a jump by
 * setting _landsAt, which keeps Tick from moving her meanwhile.
 */
using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>Each hero's own companion. She waits to be greeted, leads him through the gate, and follows. Her blows do no damage.</summary>
public sealed class Mei : Person
{
    public const string HerName = "Mei";

    /// <summary>Her photo is kept under this number.</summary>
    public const uint HerCharacterId = 1;

    private const int HerBody = 4;
    private const float WaitsBeyond = 14, PassesGateWithin = 8;

    private readonly Hero _hero;
    private readonly Heel _heel;
    private double _landsAt;
    /// <summary>
    /// Stays true once set, so she says "this way" only at the first gate.
    /// </summary>
    private bool _leads;

    internal Mei(Hero hero)
        : base(hero.World, hero.World.Data.Places[HerName].SceneId, hero.World.Data.Places[HerName].Place, HerName)
    {
        Viewer = _hero = hero;
        _heel = new Heel(this, hero, new Vector2(2.7f, 0.3f), World.Data.Skills[Casts.Slash]);
        Hp = MaxHp = 400;
        SetSpeed(RunSpeed);
        SetLook(Slot.Body, HerBody);
        SetLook(Slot.Weapon, 1);
        // A hero who already has her on his team finds her at his side and not at her waiting
        // place. Spot needs _heel, so this comes after it is made.
        if (hero.Has(Feature.Team))
            (SceneId, Position) = (hero.SceneId, _heel.Spot);
    }

    public override uint CharacterId => HerCharacterId;

    public override uint PhotoVersion => 1;

    /// <summary>
    /// Monster.OnHurt reads this, so a monster she strikes counts her hero as its attacker.
    /// </summary>
    internal override Hero Master => _hero;

    internal void Greet()
    {
        Tell(0.8, TextId.MeiGreets);
        Tell(2.2, TextId.MeiQuotes);
        Tell(3.6, TextId.MeiHums, Chat.MeisVoice);
    }

    /// <summary>Takes the same leg as the hero, a moment after him.</summary>
    internal void LeapAfter(S2CBattle.BigJump leg, float seconds)
    {
        // One part is her delay, two are for the leg: with 0.5 seconds she leaps at 0.5 and Tick
        // leaves her alone until 1.5.
        _landsAt = World.Now + (3 * seconds);
        World.After(seconds, () =>
        {
            // Checked when she is due to leap, since she may have been removed or left far behind
            // by then.
            if (IsGone || DistanceTo(_hero) > 40)
                return;
            SetRiding(false);
            Slide(new Vector2(WireUnits.FromPixels(leg.EndX), WireUnits.FromPixels(leg.EndZ)));
            Show(leg with { ActorId = Id });
        });
    }

    internal override void Tick(float seconds)
    {
        base.Tick(seconds);
        SetTeam(_hero.TeamId);
        if (!_hero.Has(Feature.Team) || _hero.IsLoading || World.Now < _landsAt)
            return;
        SetRiding(_hero.IsRiding);
        if (_hero.Step.Kind == StepTask.Travel && !_hero.IsAtFair)
            Lead(_hero.Step.Target);
        else
            Follow();
    }

    private void Follow()
    {
        if (SceneId != _hero.SceneId)
        {
            SceneId = _hero.SceneId;
            Place(_heel.Spot);
        }
        _heel.Tick();
    }

    private void Lead(int sceneId)
    {
        // She has gone through and stands there until the hero's step changes.
        if (SceneId == sceneId)
            return;
        if (World.Data.Gates.FirstOrDefault(gate => gate.nSceneId == SceneId && gate.nTargetSceneId == sceneId) is not { } gate)
        {
            Follow();
            return;
        }
        if (!_leads)
            Show(new S2CBattle.Say(Id, (ushort)TextId.ThisWay, 3000, 0, 1));
        _leads = true;

        SetSpeed(_hero.Speed);
        if (DistanceTo(gate.Place) < 0.5f)
        {
            if (DistanceTo(_hero) > PassesGateWithin)
                return;
            // Flashes while she still belongs to the scene she is leaving.
            Spawns.Flash(this);
            SceneId = sceneId;
            Slide(gate.Arrival);
        }
        else if (DistanceTo(_hero) > WaitsBeyond && _hero.DistanceTo(gate.Place) > DistanceTo(gate.Place) && Ground.IsFree(Position))
        {
            // Her way cuts corners, and no client finds a path into a blocked cell.
            Stop();
        }
        else if (!IsWalking)
        {
            // Only when she stands, so that a walk under way isn't begun anew on each tick.
            WalkTo(gate.Place);
        }
    }

    private void Tell(double after, TextId text, string voiceId = "") => World.After(after, () =>
    {
        if (!IsGone)
            _hero.Call(new ToClient.Said(Id, Name, World.Data.Texts[text], voiceId, voiceId.Length == 0 ? 0 : 3));
    });
}
