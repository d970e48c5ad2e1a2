/*
 * Changes what the hero owns, wears and has earned, and lets clients hear of it. Each change goes
 * into Character first; then TellBag and TellPowers send his own client the full present state,
 * while Dress passes his looks on through SetLook. The _told fields hold what TellPowers last
 * reported, so experience has to change before that call.
 */
using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

// His bag, his level and his skills, and how his client hears of them.
public sealed partial class Hero
{
    private const int AbilityCount = 88, AttackAbility = 1, MaxHpAbility = 9;
    private const ushort Whirl = 204;

    private int _toldLevel;
    private int _toldExperience;

    /// <summary>
    /// A rule level of 0 or less shuts the skill off for good; with empty Needs the level alone
    /// decides.
    /// </summary>
    internal bool Knows(Skill skill) =>
        skill.Rule.Level > 0 && Level >= skill.Rule.Level && (skill.Rule.Needs.Length == 0 || Has(skill.Rule.Needs));

    internal void Gain(int itemId, int count, Vector2 from)
    {
        Character.Add(itemId, count);
        Call(new ToClient.Gained(itemId, count, from.X, from.Y));
        TellBag();
    }

    internal void GainExperience(int amount)
    {
        Character.Experience += amount;
        TellPowers();
    }

    /// <summary>What he owns, anywhere; the wardrobe's things on the fairground.</summary>
    internal void Wear(int itemId, bool on)
    {
        if (World.Data.Items.GetValueOrDefault(itemId) is not { WornAs: not Slot.None } item)
            return;
        // Only the very item in the slot can be taken off, so a late request for an old sword
        // leaves the new one on.
        if (on && (Character.Bag.ContainsKey(itemId) || (item.InWardrobe && IsAtFair)))
            Character.Worn[item.WornAs] = item;
        else if (!on && Character.Worn.GetValueOrDefault(item.WornAs) == item)
            Character.Worn.Remove(item.WornAs);
        // Reached after a refusal too, so that his client hears what is really worn.
        Dress();
        TellBag();
        TellPowers();
    }

    // The demo believes every payment.
    internal void Buy(int itemId)
    {
        if (World.Data.Items.GetValueOrDefault(itemId) is not { Price: > 0 })
            return;
        // An item in his bag is gained with count 0: the bag stays as it is, and he still puts it
        // on.
        Gain(itemId, Character.Bag.ContainsKey(itemId) ? 0 : 1, Position);
        Wear(itemId, on: true);
    }

    /// <summary>After a step of the story, and in each new scene.</summary>
    internal void TellAll()
    {
        Dress();
        Update(PlayerValue.Mount, Mount);
        SetTeam(Has(Feature.Team) ? Id : 0);
        Call(new ToClient.Unlocked([.. Character.Features]));
        if (Has(Feature.Talent))
        {
            Show(Talent());
            Send(new S2C.SkillValueSync(Id, [(Whirl, [2000])]));
        }
        TellBag();
        TellPowers();
    }

    private protected override void Describe(Hero to)
    {
        base.Describe(to);
        if (Has(Feature.Talent))
            to.Send(Talent());
    }

    // While the first value is set, the time line of Firefly throws three.
    private S2C.ValueSync Talent() => new(Id, 1, [new(0, 1000)]);

    private void Dress()
    {
        foreach (Slot slot in Enum.GetValues<Slot>())
            SetLook(slot, Character.Worn.GetValueOrDefault(slot)?.Show ?? 0);
    }

    private void TellBag()
    {
        // Worn things needn't be in the bag, and are then listed with count 0: a bag of two of
        // item 3, with item 7 worn, gives (3, 2, false) and (7, 0, true).
        int[] worn = [.. Character.Worn.Values.Select(item => item.Id)];
        Call(new ToClient.Bag(
            [.. Character.Bag.Keys.Union(worn).Order().Select(id => (id, Character.Bag.GetValueOrDefault(id), worn.Contains(id)))]));
    }

    private void TellPowers()
    {
        // 0 means that nothing was told yet, so the first call neither refills his health nor
        // reports a gain.
        if (_toldLevel != 0 && _toldLevel != Level)
        {
            MaxHp = Character.Level.Hp;
            Hp = IsDead ? 0 : MaxHp;
            ShowOthers(new S2C.SetLevel(Id, (ushort)Level));
            ShowOthers(new S2CBattle.SyncHP(Id, 0, Hp, MaxHp));
        }
        // Must come before the told values are overwritten: 120 told and 150 now give 30.
        int gained = _toldLevel == 0 ? 0 : Character.Experience - _toldExperience;
        (_toldLevel, _toldExperience) = (Level, Character.Experience);

        long[] abilities = new long[AbilityCount];
        (abilities[AttackAbility], abilities[MaxHpAbility]) = (Attack, MaxHp);
        Send(new S2C.AbilitySync(Id, Hp, abilities));
        Call(new ToClient.Progress(Level, Character.Experience, gained, Power: (Attack * 50) + MaxHp));
    }
}
