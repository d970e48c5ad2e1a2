using System.Numerics;
using Engine;
using Sarvil;

/// <summary>Effects of skills, scenes and screens.</summary>
public class EffectManager : Manager
{
    public void Init() { }

    /// <summary>Loads an effect ahead of its first use.</summary>
    public void PreLoad(uint effectId) { }

    /// <summary>There are no effects yet: whoever waits for one gets none at once.</summary>
    public EffectInstance? PlayEffect(CommonEffectData data, Transform? parent, bool unmanaged, Vector3 offset,
        Action<EffectInstance?> loaded, float speed, Vector3 direction, QualityLevels quality, bool ignoreQuality, Vector3 position)
    {
        loaded(null);
        return null;
    }
}

/// <summary>One playing effect.</summary>
[CustomLuaClass]
public class EffectInstance
{
    public void PreLoad(bool noClip) { }

    public void Destory() { }
}
