using Corelay.Formats;

namespace Corelay.Actors;

/// <summary>The local player's abilities as the server last sent them. The host reads two of them; the rest are for the scripts.</summary>
public sealed class AttrModule : ActorModule
{
    private const int MaxHpIndex = 9;
    private const int ShieldIndex = 87;

    private IReadOnlyList<long> _abilities = [];
    private long _hp;

    /// <summary>Reads a message about the abilities or the shield of any actor.</summary>
    public static void OnAttrCmd(ByteBuffer buffer)
    {
        switch ((AbilityCommand)buffer.ReadByte())
        {
            case AbilityCommand.Abilities:
                OnSyncAbility(buffer.Read<S2C.AbilitySync>());
                break;
            case AbilityCommand.Shield:
                OnSyncHuDun(buffer.Read<S2C.ShieldSync>());
                break;
        }
    }

    public override ModuleId GetModuleId() => ModuleId.eAttr;

    public void SetHp(long hp) => _hp = hp;

    public long GetHp() => _hp;

    public void SetAttrList(IReadOnlyList<long> abilities) => _abilities = abilities;

    public int GetAbilCount() => _abilities.Count;

    /// <summary>0 for an ability that the server didn't send.</summary>
    public long GetAbilByIndex(int index) => index >= 0 && index < _abilities.Count ? _abilities[index] : 0;

    /// <summary>The sum of all abilities.</summary>
    public ulong GetPower() => _abilities.Aggregate(0UL, (sum, ability) => unchecked(sum + (ulong)ability));

    private static void OnSyncAbility(in S2C.AbilitySync sync)
    {
        if (ActorMgr.GetActor(sync.ActorId) is not { battleModule: { } battle } actor)
            return;
        if (actor is not LocalPlayer { attrModule: { } abilities })
        {
            battle.SetCurrentHp(sync.Hp, battle.MaxHP);
            return;
        }

        abilities.SetHp(sync.Hp);
        abilities.SetAttrList(sync.Abilities);
        battle.SetCurrentHp(sync.Hp, abilities.GetAbilByIndex(MaxHpIndex));
        if (battle.MaxHuDun == 0)
            battle.SetCurrentHuDun(abilities.GetAbilByIndex(ShieldIndex), abilities.GetAbilByIndex(ShieldIndex));
        ScriptCall.Run("OnPlayerSyncAbility");
    }

    private static void OnSyncHuDun(in S2C.ShieldSync sync)
    {
        if (ActorMgr.GetActor(sync.ActorId)?.battleModule is { } battle)
            battle.SetCurrentHuDun(sync.Shield, battle.MaxHuDun);
    }
}
