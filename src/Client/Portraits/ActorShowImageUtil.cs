/*
 * Turns script calls on a scene object into calls on its ActorShowImage component. Calls on an
 * existing portrait go through Of, whose null makes them do nothing and give null or false where a
 * result is due. CreateImageCommonModel and CreateImage instead attach a new component through
 * NewPortrait and run Init on it. CreateImage works on the Lua stack itself, reading one table,
 * and Export registers it under the table name. No state is kept here between calls.
 */
using System.Numerics;
using Engine;
using Sarvil;
using static Corelay.Portraits.ModelChoice;

/// <summary>
/// Makes portraits for the scripts, and works them by their scene objects; see <see cref="ActorShowImage"/>. An object that is no
/// portrait is left alone. A player's portrait is made by "ImageUtilExport.CreateImage".
/// </summary>
[CustomLuaClass]
public class ActorShowImageUtil
{
    private const string TableName = "ImageUtilExport";
    /// <summary>
    /// SetScale ignores values of 0 or less, so a portrait at 1.5 stays at 1.5 and a new one stays
    /// at 1.
    /// </summary>
    private const float SameScale = -1;

    /// <summary>Registers "ImageUtilExport", as the host has done before the first script ran. The argument isn't used.</summary>
    [LuaOverride("Export")]
    public static void ExportAgain(object? state = null) => Export(SarvilState.main!.L);

    /// <summary>A portrait of a model of one piece, such as a monster or a mount.</summary>
    public static SceneObject CreateImageCommonModel(
        int type, ushort modelId, Transform? parent, int width, int height, float x, float y, float z, bool showBackground,
        float scale = SameScale, bool replaceMaterial = true)
    {
        ActorShowImage portrait = NewPortrait();
        portrait.Init(type, modelId, None, None, None, None, parent, width, height, x, y, z, showBackground, scale, replaceMaterial);
        return portrait.SceneObject;
    }

    /// <summary>
    /// Place and material change only together with the model: asking for the same type and id
    /// again returns before either is touched. With a new id, omitted x, y and z move the model to
    /// 0, 0, 0 before the camera.
    /// </summary>
    public static void ChangeCommonModel(
        SceneObject? go, int type, ushort modelId, float scale = SameScale, float x = 0, float y = 0, float z = 0,
        bool replaceMaterial = true) =>
        Of(go)?.ChangeShow(type, modelId, None, None, None, scale, x, y, z, replaceMaterial);

    /// <summary>
    /// Without a back argument the portrait keeps the back it has.
    /// </summary>
    public static void ChangeActorShow(SceneObject? go, ushort modelId, int body, int weapon) =>
        Of(go)?.ChangeShow(None, modelId, body, weapon, SameScale);

    public static void ChangeActorShow(SceneObject? go, ushort modelId, int body, int weapon, int back) =>
        Of(go)?.ChangeShow(None, modelId, body, weapon, back, SameScale);

    public static void ChangeActorShow(
        SceneObject? go, ushort modelId, int body, int weapon, int back, float x, float y, float z, bool replaceMaterial) =>
        ChangeActorShow(go, modelId, body, weapon, back, SameScale, x, y, z, replaceMaterial);

    public static void ChangeActorShow(
        SceneObject? go, ushort modelId, int body, int weapon, int back, float scale, float x, float y, float z, bool replaceMaterial) =>
        Of(go)?.ChangeShow(None, modelId, body, weapon, back, scale, x, y, z, replaceMaterial);

    public static void ShowCommonEffect(SceneObject? go, uint effectId, string? boneName = null) =>
        Of(go)?.ShowCommonEffect(effectId, boneName);

    public static void SetExtraOptions(SceneObject? go, LuaTable? options)
    {
        // The portrait disposes the table itself, so only the other branch has to release it here.
        if (Of(go) is { } portrait)
            portrait.SetExtraOptions(options);
        else
            options?.Dispose();
    }

    public static void SetModelRotation(SceneObject? go, float y) => Of(go)?.Rotation(y);

    public static void SetModelInitRotation(SceneObject? go, float x, float y, float z) => Of(go)?.Rotation(x, y, z);

    public static void SetModelScale(SceneObject? go, float x, float y) => Of(go)?.SetModelScale(x, y);

    public static void SetCameraRrthographicSize(SceneObject? go, float size) => Of(go)?.SetCameraRrthographicSize(size);

    public static void SeJueseBgEffectPos(SceneObject? go, float x, float y, float z) => Of(go)?.SeJueseBgEffectPos(x, y, z);

    public static void SetJueseBgEffectRotation(SceneObject? go, float x, float y, float z) => Of(go)?.SetJueseBgEffectRotation(x, y, z);

    public static Transform? GetRootContentRtf(SceneObject? go) => Of(go)?.GetRootContentRtf();

    public static SceneObject? GetModelGo(SceneObject? go) => Of(go)?.GetModelGo();

    public static bool ShowDynamicAnimation(SceneObject? go, AnimationClip? clip) => Of(go)?.ShowDynamicAnimation(clip) ?? false;

    public static bool SetDontDesotryOnLoaded(SceneObject? go) => Of(go)?.SetDontDesotryOnLoaded() ?? false;

    public static void SetModelRootVisible(SceneObject? go, bool show) => Of(go)?.SetModelRootVisible(show);

    internal static void Export(nint L) => RawFunctions.RegisterFunc(L, CreateImage, nameof(CreateImage), TableName);

    // CreateImage({ nModelId, nBodyId, nWeaponId, nBackId, nWingsId, parent, width, height, tVect, bShowBg, nScale,
    //   bReplaceEffectMatieral, tShowIdInfo = { [kind of ornament] = model } }): the portrait's scene object.
    private static int CreateImage(nint L)
    {
        // The table is the last argument, so a self from a colon call is passed over. With no
        // arguments top is 0, which is no stack slot; checking slot 1 instead raises the usual
        // argument error.
        int top = LuaDLL.lua_gettop(L);
        LuaDLL.luaL_checktype(L, Math.Max(top, 1), LuaTypes.LUA_TTABLE);
        SarvilObject.checkType(L, top, out LuaTable? table);
        using LuaTable order = table!;
        using var ornaments = Field("tShowIdInfo") as LuaTable;
        Vector3 offset = Field("tVect") as Vector3? ?? Vector3.Zero;

        ActorShowImage portrait = NewPortrait();
        // Must come before Init, which reads these ids when it loads the model. Pairs whose key or
        // value isn't a number are dropped.
        portrait.InitShowTypeInfo(ornaments?.Where(pair => pair is { key: double, value: double })
            .ToDictionary(pair => (ShowType)(double)pair.key!, pair => (int)(double)pair.value!));
        // Id gives 0 to 65535, so body and weapon are never negative and the model is always
        // player-shaped. A missing width or height becomes 0, which Init raises to 1 pixel, and a
        // missing nScale leaves the scale at 1.
        portrait.Init(
            None, Id("nModelId"), Id("nBodyId"), Id("nWeaponId"), Id("nBackId"), Id("nWingsId"), Field("parent") as Transform,
            (int)Number("width"), (int)Number("height"), offset.X, offset.Y, offset.Z, Flag("bShowBg"), (float)Number("nScale"),
            Flag("bReplaceEffectMatieral"));
        SarvilObject.pushObject(L, portrait.SceneObject);
        return 1;

        object? Field(string key) => order.get(key, wholekey: true, rawget: true);
        double Number(string key) => Field(key) as double? ?? 0;
        // Going through long lets a negative number wrap: -1 becomes 65535, which as a model id
        // counts as empty, so no model loads.
        ushort Id(string key) => (ushort)(long)Number(key);
        // As in Lua, only nil and false are false, so 0 counts as true.
        bool Flag(string key) => Field(key) is not (null or false);
    }

    private static ActorShowImage NewPortrait() => new SceneObject("actor image").AddComponent<ActorShowImage>();

    private static ActorShowImage? Of(SceneObject? go) => go.IsAlive() ? go.GetComponent<ActorShowImage>() : null;
}
