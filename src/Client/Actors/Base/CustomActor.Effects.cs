using System.Numerics;
using Engine;

namespace Corelay.Actors;

// The effects that play on an actor, and the objects that end with him.
public abstract partial class CustomActor
{
    /// <summary>The effects that go with his clips, by the clip's name.</summary>
    public Dictionary<string, SkillEffectData>? m_effects;

    // Null until needed: most actors never have any, and their step needn't read an empty list.
    private List<EffectInstance>? _actionEffects;
    private List<(float Time, SceneObject Object)>? _delayedDestroys;
    private EffectInstance? _loopEffect;

    /// <summary>The effect of the last action that wasn't a loop, while it plays.</summary>
    public EffectInstance? m_CurrentActionEffect { get; private set; }

    /// <summary>The id under which the effects of his clips stand in their table.</summary>
    public virtual uint GetSkillEffectsId() => configId;

    /// <summary>Strangers get the cheap version of their effects.</summary>
    public virtual QualityLevels GetEffectQualityLevel() => IsLocalPlayerGroup() ? QualityLevels.None : QualityLevels.Low;

    /// <param name="isUnmanaged">The caller gets the effect, and must destroy it.</param>
    /// <param name="bCheckUseCount">It isn't played when too many effects play already.</param>
    public EffectInstance? PlayEffect(
        uint effectId, bool isUnmanaged = false, Vector3 offset = default, Action<EffectInstance>? finish = null,
        bool bCheckUseCount = false) =>
        m_EffectMgr.PlayEffect(effectId, TF, isUnmanaged, offset, finish, checkUseCount: bCheckUseCount);

    /// <summary>The caller must destroy it.</summary>
    public EffectInstance? PlayEffectInBone(uint effectId, string? boneName, Action<EffectInstance>? finish = null) =>
        m_EffectMgr.PlayEffect(effectId, GetBone(boneName), unmanaged: true, loaded: finish);

    /// <summary>Destroys the object after so many seconds, or when he leaves.</summary>
    public void AddDelayDestroy(SceneObject obj, float delayTime) => (_delayedDestroys ??= []).Add((Now + delayTime, obj));

    private void PlayActionEffect(string clipName, float clipSpeed, bool loops)
    {
        if (m_effects?.GetValueOrDefault(clipName) is not { } row)
            return;
        EffectInstance? effect = m_EffectMgr.PlayEffect(row, TF, unmanaged: true, speed: clipSpeed, quality: GetEffectQualityLevel());
        if (loops)
            _loopEffect = effect;
        else if (effect is not null)
            (_actionEffects ??= []).Add(m_CurrentActionEffect = effect);
    }

    private void DropFinishedEffects()
    {
        if (_actionEffects is null)
            return;
        for (int i = _actionEffects.Count - 1; i >= 0; i--)
        {
            EffectInstance effect = _actionEffects[i];
            if (effect.IsPlaying())
                continue;
            _actionEffects.RemoveAt(i);
            effect.Destory();
            if (effect == m_CurrentActionEffect)
                m_CurrentActionEffect = null;
        }
    }

    private void DestroyLoopEffect()
    {
        _loopEffect?.Destory();
        _loopEffect = null;
    }

    private void DestroyEffects()
    {
        _actionEffects?.ForEach(static effect => effect.Destory());
        _actionEffects?.Clear();
        m_CurrentActionEffect = null;
        DestroyLoopEffect();
    }

    private void DestroyDueObjects(float time)
    {
        if (_delayedDestroys is null)
            return;
        for (int i = _delayedDestroys.Count - 1; i >= 0; i--)
        {
            if (time < _delayedDestroys[i].Time)
                continue;
            EngineObject.Destroy(_delayedDestroys[i].Object);
            _delayedDestroys.RemoveAt(i);
        }
    }
}
