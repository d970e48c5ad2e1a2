using System.Numerics;
using Engine;
using Sarvil;

namespace Corelay.Scene;

/// <summary>Effects of skills and scenes. It shows none yet.</summary>
public class EffectManager : Manager
{
    public void Init() { }

    /// <summary>Loads an effect ahead of its first use.</summary>
    public void PreLoad(uint effectId) { }

    /// <summary>Whoever waits for an effect gets none, at once.</summary>
    public EffectInstance? PlayEffect(CommonEffectData data, Transform? parent, bool unmanaged, Vector3 offset,
        Action<EffectInstance?> loaded, float speed, Vector3 direction, QualityLevels quality, bool ignoreQuality, Vector3 position)
    {
        loaded(null);
        return null;
    }
}
