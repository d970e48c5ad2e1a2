/*
 * Keeps the list of an actor's visible buffs, and one running effect for each effect id that they
 * need. Server events come in through OnBuffEvent, which adds, retimes or removes a buff and then
 * stops an effect that no listed buff uses any more. End times are only stored: nothing here
 * removes a buff when its time is over.
 */
using System.Numerics;
using Corelay.Formats;

namespace Corelay.Battle;

// The buffs that the server reports, and their effects.
public sealed partial class BattleModule
{
    private readonly List<FightBuff> _buffs = [];

    /// <summary>By effect id: buffs that look the same share one.</summary>
    private readonly Dictionary<uint, EffectInstance> _buffEffects = [];

    /// <summary>In the order of the icons. Callers only read it.</summary>
    public List<FightBuff> GetBuffList() => _buffs;

    public bool CheckExistBuff(uint buffId)
    {
        foreach (FightBuff buff in _buffs)
        {
            if (buff.Id == buffId)
                return true;
        }
        return false;
    }

    /// <param name="remainingMs">Below zero for a buff without an end.</param>
    public void OnBuffEvent(uint buffId, uint globalId, BuffEvent buffEvent, long remainingMs)
    {
        // Buffs that the table lacks or hides are never listed, so CheckExistBuff answers false
        // for them.
        if (DataManager.skillDataProvider.GetBuffData(buffId) is not { Show: true } row)
            return;
        // At game time 10, 2500 ms gives 12.5.
        float endTime = remainingMs < 0 ? FightBuff.NoEnd : GameTime.Now + (remainingMs / 1000f);
        if (buffEvent == BuffEvent.Add)
        {
            AddBuff(row, globalId, endTime);
            return;
        }

        // Looked up by globalId, as the list may hold several buffs with the same Id.
        FightBuff? buff = _buffs.Find(listed => listed.globalId == globalId);
        if (buff != null && buffEvent == BuffEvent.Change)
            buff.endTime = endTime;
        else if (buff != null && buffEvent == BuffEvent.Del)
            _buffs.Remove(buff);
        // Has to follow the removal. If two buffs share an effect, it plays on after the first
        // goes and stops with the second.
        if (!_buffs.Exists(listed => listed.effectId == row.Effect) && _buffEffects.Remove(row.Effect, out EffectInstance? effect))
            effect.Destory();
    }

    public void clearBuff()
    {
        ClearBuffEffect();
        _buffs.Clear();
    }

    public void ClearBuffEffect()
    {
        foreach (EffectInstance effect in _buffEffects.Values)
            effect.Destory();
        // The buffs stay listed. With this table empty, the next buff added with such an effect
        // starts it anew.
        _buffEffects.Clear();
    }

    public override void OnActorClick()
    {
        // By index: a script may remove the actor, and with it the buffs.
        for (int i = 0; i < _buffs.Count; i++)
        {
            if (_buffs[i].EffectFunc.Length > 0)
                ScriptCall.Run(_buffs[i].EffectFunc, _buffs[i].Id, actor.globalId);
        }
    }

    private void AddBuff(BuffData row, uint globalId, float endTime)
    {
        var buff = new FightBuff
        {
            Id = row.Id,
            globalId = globalId,
            endTime = endTime,
            effectId = row.Effect,
            EffectFunc = row.EffectFunc,
        };
        // The newest buff on top goes before older ones on top.
        _buffs.Insert(row.IsOnTop ? 0 : _buffs.Count, buff);
        if (row.Effect == 0 || _buffEffects.ContainsKey(row.Effect))
            return;
        // An effect that didn't start isn't noted, so the next buff with the same one tries again.
        if (actor.PlayEffect(row.Effect, true, Vector3.Zero, null, false) is { } effect)
            _buffEffects[row.Effect] = effect;
    }
}
