namespace Corelay.Actors;

// What any actor can be asked or told, though only one kind makes something of it.
public abstract partial class CustomActor
{
    // The local player.

    /// <summary>His damage is shown in the colours of the player's own.</summary>
    public virtual bool UseLocalPlayerShow() => false;

    public virtual void SetControlEnabled(bool enable) { }

    public virtual void SetAttackControlEnabled(bool enable) { }

    /// <summary>The server takes over: whatever he began by himself ends.</summary>
    public virtual void CancelLocalStatus() { }

    /// <summary>Each frame of a skill during which he may walk.</summary>
    public virtual void readPostureMoveInput() { }

    public virtual void doFightAction() { }

    public virtual void OnSkillMoveEnd(uint skillId) { }

    /// <summary>Whether he picks up drops of that kind and quality.</summary>
    public virtual bool InPickUpType(byte configType, int nQuality) => false;

    public virtual void SetChangeShowWaitCD(float nWaitCD) { }

    // Players.

    public virtual bool IsJumping() => false;

    public virtual void SetChangeModelId(
        ushort nChangeMonId, ushort nChangeWeapon, ushort nChangeWings, float nShowCD, float nWaitCD, bool bUpdate)
    { }

    // Monsters: what fighting them costs, and who may.

    public virtual bool IsJudgeTiredValue() => false;

    public virtual int GetnBossFatigueValue() => 0;

    public virtual byte GetJudgeSpcTiredType() => 0;

    public virtual byte GetJudgeSpcTiredValue() => 0;

    public virtual ushort GetCanFightLevel() => 0;

    // Things to gather.

    public virtual void SetActorDisposeState(bool IsDispose) { }
}
