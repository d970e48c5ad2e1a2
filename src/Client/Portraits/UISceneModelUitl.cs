/*
 * Creates a scene object with a UISceneModel on it and returns that object as the scripts' handle.
 * Later calls take the handle, look the component up again through one private method and pass the
 * work on. With a handle that is null, destroyed or without the component, actions do nothing and
 * queries answer null or false.
 */
using Engine;
using Sarvil;

/// <summary>
/// Makes the models of UI scenes for the scripts, and works them by their scene objects; see <see cref="UISceneModel"/>. Scripts call
/// this class by exactly this name.
/// </summary>
[CustomLuaClass]
public class UISceneModelUitl
{
    public static SceneObject CreateUISceneModel(
        int type, ushort modelId, int body, int weapon, int back, int wings, Transform? parent, float x, float y, float z, float scale,
        string? defaultClip, LuaFunction? loaded, int layer)
    {
        var go = new SceneObject("ui scene model");
        // Init only notes the choice; the model is asked for in the component's first frame, so
        // the caller gets the object before there is a model.
        go.AddComponent<UISceneModel>().Init(type, modelId, body, weapon, back, wings, parent, x, y, z, scale, defaultClip, loaded, layer);
        return go;
    }

    public static void DestroyUISceneModel(SceneObject? go) => EngineObject.Destroy(go);

    /// <summary>
    /// Reloads even for an unchanged choice, and keeps the wings given at creation.
    /// </summary>
    public static void ChangeActorShow(
        SceneObject? go, ushort modelId, int body, int weapon, int back, float scale, float x, float y, float z) =>
        Of(go)?.ChangeShow(ModelChoice.None, modelId, body, weapon, back, scale, x, y, z);

    public static void ShowCommonEffect(SceneObject? go, uint effectId, string? boneName = null) =>
        Of(go)?.ShowCommonEffect(effectId, boneName);

    /// <summary>
    /// Keeps the x and z angles last given to SetModelInitRotation, 0 until then.
    /// </summary>
    public static void SetModelRotation(SceneObject? go, float y) => Of(go)?.Rotation(y);

    public static void SetModelInitRotation(SceneObject? go, float x, float y, float z) => Of(go)?.Rotation(x, y, z);

    /// <summary>
    /// A scale of 0 or less is ignored.
    /// </summary>
    public static void SetScale(SceneObject? go, float scale) => Of(go)?.SetScale(scale);

    public static SceneObject? GetModelGo(SceneObject? go) => Of(go)?.GetModelGo();

    public static void PlayAnimation(SceneObject? go, string name, float speed, bool once) => Of(go)?.PlayAnimation(name, speed, once);

    public static void SetDefaultAnimation(SceneObject? go, string? name) => Of(go)?.SetDefaultAnimation(name);

    public static void SetBRDFShader(SceneObject? go, bool black) => Of(go)?.SetBRDFShader(black);

    public static bool SetCollider(
        SceneObject? go, SceneObject? camera, List<string>? ignoreList, List<string>? touchList, LuaFunction? touched,
        LuaFunction? partTouched) =>
        Of(go)?.SetCollider(camera?.GetComponent<Camera>(), ignoreList, touchList, touched, partTouched) ?? false;

    /// <summary>
    /// Checks for life first, as scripts may still hold an object after its destruction.
    /// </summary>
    private static UISceneModel? Of(SceneObject? go) => go.IsAlive() ? go.GetComponent<UISceneModel>() : null;
}
