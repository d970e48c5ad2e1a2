/*
 * Holds an actor's health, shield and death flag, and hands each new value to the bars. Health
 * comes from InitHp and SetCurrentHp, or from a countdown that UpdateBattle steps; all three pass
 * through StoreHp, which feeds the local player's HUD, before the actor's own display is told. The
 * shield goes a similar way by itself. Death and revival come in as calls: health that reaches 0
 * doesn't set IsDie.
 */
using Corelay.Formats;

namespace Corelay.Battle;

// Health, shield, death and revival, and the bars that show them.
public sealed partial class BattleModule
{
    /// <summary>
    /// The default value has no seconds left, which means that no countdown runs.
    /// </summary>
    private HpDrain _drain;

    public bool IsDie { get; set; }

    public long CurrentHP { get; private set; }

    public long MaxHP { get; private set; }

    /// <summary>The shield.</summary>
    public long CurrentHuDun { get; private set; }

    public long MaxHuDun { get; private set; }

    private static LocalPlayer? Hero => ActorMgr.localPlayer;

    /// <summary>The health of such a monster is a countdown, whatever hits it.</summary>
    private bool HasTimedHp =>
        actor.actorType == ActorType.eMonster
        && DataManager.monsterDataProvider.GetMonsterInfo(actor.configId) is { bNotBattleDelHp: true };

    private bool IsInTargetFrame => actor.globalId == ActorMgr.SelectedTarget && actor.IsShowInTargetHead();

    public void InitHp(long hp, long maxHp)
    {
        StoreHp(hp, maxHp);
        actor.InitHpInfo(hp, maxHp);
    }

    public void SetCurrentHp(long hp, long maxHp)
    {
        // Otherwise reported health would overwrite the countdown's.
        if (!HasTimedHp)
            ShowHp(hp, maxHp);
    }

    public void SetCurrentHuDun(long shield, long maxShield)
    {
        (CurrentHuDun, MaxHuDun) = (shield, maxShield);
        if (Hero is { actorController: { } hud } hero)
        {
            if (actor == hero)
                hud.SetHuDun(shield, maxShield);
            else if (IsInTargetFrame)
                hud.SetTargetHuDun(shield, maxShield);
        }
        actor.UpdateHuDunInfo(shield, maxShield);
    }

    /// <summary>
    /// Rounds down, so 1 of 300 gives 0 for an actor that still lives. Without a maximum it gives 0
    /// instead of dividing by zero.
    /// </summary>
    public byte GetHpPercent() => MaxHP > 0 ? (byte)(CurrentHP * 100 / MaxHP) : (byte)0;

    /// <summary>Lets the bar fall once a second, unevenly, until it is empty after that many seconds.</summary>
    public void SetCurHpInfoWithTime(int seconds, int hpPerSecond, int spread, int maxHp) =>
        _drain = new HpDrain(seconds, hpPerSecond, spread, maxHp, LastStepTime: 0);

    public void OnDie(uint sponsorId, bool immediately)
    {
        IsDie = true;
        CancelCasts();
        actor.Die(sponsorId, immediately);
    }

    public void Reviviscent() => OnReviviscent();

    public void OnReviviscent()
    {
        // A revival of a living actor changes nothing, so it can't refill its health.
        if (!IsDie)
            return;
        IsDie = false;
        SetCurrentHp(MaxHP, MaxHP);
        actor.OnReviviscent();
    }

    private void ShowHp(long hp, long maxHp)
    {
        StoreHp(hp, maxHp);
        actor.UpdateHpInfo(hp, maxHp);
    }

    private void StoreHp(long hp, long maxHp)
    {
        (CurrentHP, MaxHP) = (hp, maxHp);
        // Without a local player or his controller, the values are still stored, just not shown on
        // the HUD.
        if (Hero is not { actorController: { } hud } hero)
            return;
        if (actor == hero)
            hud.SetHp(hp, maxHp);
        else if (IsInTargetFrame)
            hud.SetTargetHp(hp, maxHp);
        // Told about each actor, not only the player and his target.
        hud.SetArenaTopHeadHp(actor.globalId, hp, maxHp);
    }

    private void UpdateCurHpWithTime(float now)
    {
        if (_drain.SecondsLeft <= 0)
            return;
        if (IsDie)
        {
            // Death ends the countdown for good; a revival doesn't resume it.
            _drain = default;
        }
        else if (HasTimedHp && now - _drain.LastStepTime > 1)
        {
            _drain = _drain with { SecondsLeft = _drain.SecondsLeft - 1, LastStepTime = now };
            // With 10 seconds, 50 a second and a spread of 5, the first step leaves 9 seconds and
            // shows about 450, give or take 5. The spread can't push the value below 0, and the
            // last step shows exactly 0.
            long hp = ((long)_drain.SecondsLeft * _drain.HpPerSecond) + Util.Random(-_drain.Spread, _drain.Spread);
            ShowHp(_drain.SecondsLeft > 0 ? Math.Max(hp, 0) : 0, _drain.MaxHp);
        }
    }

    private readonly record struct HpDrain(int SecondsLeft, int HpPerSecond, int Spread, int MaxHp, float LastStepTime);
}
