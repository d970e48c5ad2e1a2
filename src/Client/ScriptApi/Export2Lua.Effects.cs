using System.Numerics;
using Engine;
using Sarvil;

// Particle effects in the UI and in the world. The function gets the handle when the effect has loaded.
public partial class Export2Lua
{
    /// <summary>Plays an effect at a node of the UI; masks clip it if the function calls SetUIParent. Nil for an unknown id.</summary>
    public static UIEffectInstance? PlayEffect(uint effectId, Transform? parent, LuaFunction? loaded = null, bool noClip = false) =>
        Managers.UIEffect.PlayEffect(effectId, parent, Vector3.Zero, handle => CallOnce(loaded, handle), noClip);

    /// <summary>Plays an effect in the world, facing a yaw. Only an unmanaged one gives a handle, which the script must Destory.</summary>
    public static EffectInstance? PlayEffectCommon(
        uint effectId, bool unmanaged, Transform? parent, Vector3 offset, float angle, LuaFunction? loaded = null)
    {
        Vector3 direction = Vector3.Transform(Vector3.UnitZ, Quaternion.Euler(0, angle, 0));
        return Managers.Effect.PlayEffect(effectId, parent, unmanaged, offset, effect => CallOnce(loaded, effect), direction: direction);
    }

    /// <summary>The same where a player stands now; it doesn't follow him. Nil when the id is no player's.</summary>
    public static EffectInstance? PlayPlayerEffect(
        uint globalId, uint effectId, bool unmanaged, Vector3 offset, float angle, LuaFunction? loaded = null) =>
        ActorMgr.GetActor(globalId) is Player { TF: { } player }
            ? PlayEffectCommon(effectId, unmanaged, null, player.Position + offset, angle, loaded)
            : null;

    /// <summary>Shows and hides the parts of a model that are marked for a clip.</summary>
    public static void ProcessEffectVisible(SceneObject root, string clipName) => EffectAnimaControl.Apply(root, clipName);

    /// <summary>Unloads the effects that don't play now, without the usual wait.</summary>
    public static void CheckReleasedEffect() => Managers.Effect.UpdateEffectInfo(onlyCheck: true);

    /// <summary>The material that greys a UI image out. All share it.</summary>
    public static Material? GetGrayMaterial() => Managers.Shader.GetMaterialUIGray();
}
