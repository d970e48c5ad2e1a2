using System.Numerics;
using Corelay.Formats;
using Engine;
using Sarvil;

// Snapshots of the player, of actors and of table rows. What isn't there gives no result.
public partial class Export2Lua
{
    /// <summary>The cells around a blocked one, in the order in which they are tried.</summary>
    private static readonly Vector2[] tOffset =
        [new(-1, -1), new(0, -1), new(1, -1), new(-1, 0), new(1, 0), new(-1, 1), new(0, 1), new(1, 1)];

    // GetBattlePanel(): the panel, its stick, its skills, the hero's frame and the corner of the small map.
    private static int GetBattlePanel(nint L) => ActorController.battlePanel is not { } panel ? 0
        : PushAll(L, panel, ActorController.joyPanel, ActorController.skillPanel, ActorController.headPanel, ActorController.rightTopPanel);

    // GetLocalPlayerAttr(): his abilities by their index, from 0.
    private static int GetLocalPlayerAttr(nint L)
    {
        if (ActorMgr.localPlayer?.attrModule is not { } abilities)
            return 0;
        LuaDLL.lua_newtable(L);
        for (int i = 0; i < abilities.GetAbilCount(); i++)
        {
            LuaDLL.lua_pushnumber(L, abilities.GetAbilByIndex(i));
            LuaDLL.lua_rawseti(L, -2, i);
        }
        return 1;
    }

    // GetPlayerPosition(avoidsBlocked): { x, y, z }; with the flag, a free cell beside a blocked one.
    private static int GetPlayerPosition(nint L)
    {
        if (ActorMgr.localPlayer?.GetPositon() is not { } place)
            return 0;
        var point = new Vector2(place.X, place.Z);
        if (LuaDLL.lua_toboolean(L, 1) && LogicManager.Instance is not null && !IsFree(point))
            point += Array.Find(tOffset, offset => IsFree(point + offset));
        return PushRecord(L, ("x", point.X), ("y", place.Y), ("z", point.Y));

        static bool IsFree(Vector2 at) =>
            LogicManager.Instance!.MateScene is var grid && grid.IndexOK(at.X, at.Y) && !grid.IsBlock((uint)at.X, (uint)at.Y, false);
    }

    // GetBuffList(): a list of { [buff id] = end time }; nothing without buffs.
    private static int GetBuffList(nint L)
    {
        if (ActorMgr.localPlayer?.battleModule.GetBuffList() is not { Count: > 0 } buffs)
            return 0;
        LuaDLL.lua_createtable(L, buffs.Count, 0);
        for (int i = 0; i < buffs.Count; i++)
        {
            PushRecord(L, (buffs[i].Id, buffs[i].endTime));
            LuaDLL.lua_rawseti(L, -2, i + 1);
        }
        return 1;
    }

    // GetPlayerInfo(actor): a player's model, body, weapon, back and wings.
    private static int GetPlayerInfo(nint L) => ActorAt(L, 1) is Player { actorType: ActorType.ePlayer } player
        ? PushAll(L, player.modelId, player.body, player.weapon, player.back, player.wingsId)
        : 0;

    // GetActorPosition(actor): x and z.
    private static int GetActorPosition(nint L) => ActorAt(L, 1)?.GetPositon() is { } place ? PushAll(L, place.X, place.Z) : 0;

    // CheckActorExistBuff(actor, buff)
    private static int CheckActorExistBuff(nint L) => PushAll(L, ActorAt(L, 1)?.battleModule?.CheckExistBuff(IdAt(L, 2)) ?? false);

    // CheckNpcSensor(npc): true when the player is near enough to talk.
    private static int CheckNpcSensor(nint L) =>
        ActorMgr.localPlayer is { } player && ActorMgr.GetNpc(IdAt(L, 1))?.CheckExistActor(player) == true ? PushAll(L, true) : 0;

    // getNearNpcId(): the table ids of all NPCs in the scene.
    private static int getNearNpcId(nint L)
    {
        LuaDLL.lua_newtable(L);
        int count = 0;
        foreach (uint npcId in ActorMgr.GetNpcList().Keys)
        {
            LuaDLL.lua_pushnumber(L, npcId);
            LuaDLL.lua_rawseti(L, -2, ++count);
        }
        return 1;
    }

    // GetRevivedRule(scene, area index): on the spot, kind and amount of the cost, not at a safe place, the scripts' callback.
    private static int GetRevivedRule(nint L) => CheckedAreaProperty(L, SceneAreaPropertyType.eRevivedRule)?.revivedRule is { } rule
        ? PushAll(L, rule.enableLocal, rule.consumeType, rule.consumeCount, rule.disableSafe, rule.callbackId)
        : 0;

    // GetCityPoint(scene, area index): scene, x and z of the town to which the area belongs.
    private static int GetCityPoint(nint L) => CheckedAreaProperty(L, SceneAreaPropertyType.eCityPoint)?.cityPoint is { } city
        ? PushAll(L, city.sceneId, city.posX, city.posY)
        : 0;

    // GetCurrentCityPoint(): the same, as the server has told it.
    private static int GetCurrentCityPoint(nint L) =>
        LogicManager.Instance is { } world ? PushAll(L, world.citySceneId, world.cityPosX, world.cityPosY) : 0;

    // GetCurrentAreanTransfer(): whether the player's area shows a loading bar, and whether it allows a transfer.
    private static int GetCurrentAreanTransfer(nint L) =>
        ActorMgr.localPlayer is { } player
        && DataManager.sceneDataProvider.GetSceneAreaDataProperty(player.sceneAreaId, (int)SceneAreaPropertyType.eTranfer)
            is { value.transferLimit: { } limit }
            ? PushAll(L, limit.enableLoadProcess != 0, limit.enableTransfer != 0)
            : 0;

    // GetSceneInfo(scene): { id, name, level }
    private static int GetSceneInfo(nint L) => DataManager.sceneDataProvider.GetSceneInfo(LuaDLL.lua_tointeger(L, 1)) is { } scene
        ? PushRecord(L, ("id", scene.nId), ("name", scene.sName), ("level", scene.nLevelMin))
        : 0;

    // GetSceneWeatherDefine(weather): { id, name, brightness, icon, effect, hideEffectAtNight, Rain }
    private static int GetSceneWeatherDefine(nint L) =>
        DataManager.sceneDataProvider.FindSceneWeatherDefine(LuaDLL.lua_tointeger(L, 1)) is { } weather
            ? PushRecord(
                L, ("id", weather.WeatherId), ("name", weather.sName), ("brightness", weather.nBrightness), ("icon", weather.nIcon),
                ("effect", weather.nEffectId), ("hideEffectAtNight", weather.bHideEffectAtNight), ("Rain", weather.bRain))
            : 0;

    // GetSceneWeatherConfig(scene): { id, hideInUI, colorDay = { r, g, b }, colorNight = { r, g, b } }
    private static int GetSceneWeatherConfig(nint L)
    {
        if (DataManager.sceneDataProvider.GetSceneWeatherConfig(LuaDLL.lua_tointeger(L, 1)) is not { } config)
            return 0;
        PushRecord(L, ("id", config.DupId), ("hideInUI", config.bHideInUI));
        ReadOnlySpan<(string, Color)> colors = [("colorDay", config.colorDay), ("colorNight", config.colorNight)];
        foreach ((string name, Color color) in colors)
        {
            PushRecord(L, ("r", color.R), ("g", color.G), ("b", color.B));
            LuaDLL.lua_setfield(L, -2, name);
        }
        return 1;
    }

    // GetModelAction(model): the clip that its row names.
    private static int GetModelAction(nint L) =>
        DataManager.actorModelDataProvider.GetActorModelInfo(IdAt(L, -1))?.sActionName is { Length: > 0 } clip ? PushAll(L, clip) : 0;

    // GetSettingQualityRuleValue(): the rule by which the quality level was chosen.
    private static int GetSettingQualityRuleValue(nint L) => PushAll(L, Managers.Settings.GetStringValue("QualityRule"));

    // GetLeftTopPos(rectangle): x and y of its top left corner on the screen.
    private static int GetLeftTopPos(nint L)
    {
        if (SarvilObject.checkObj(L, 1) is not Transform { IsDestroyed: false } node || LogicManager.UiCamera is not { } camera)
            return 0;
        Vector3 corner = camera.WorldToScreen(node.TransformPoint(new Vector3(node.Rect.X, node.Rect.Top, 0)));
        return PushAll(L, corner.X, corner.Y);
    }

    private static uint IdAt(nint L, int index) => (uint)(long)LuaDLL.lua_tonumber(L, index);

    private static CustomActor? ActorAt(nint L, int index) => ActorMgr.GetActor(IdAt(L, index));

    private static SceneAreaPropertyValue? CheckedAreaProperty(nint L, SceneAreaPropertyType type) =>
        AreaProperty(LuaDLL.luaL_checkinteger(L, 1), LuaDLL.luaL_checkinteger(L, 2), (int)type);

    /// <summary>Answers how many values it has pushed, as a raw function must.</summary>
    private static int PushAll(nint L, params ReadOnlySpan<object?> values)
    {
        foreach (object? value in values)
            SarvilObject.pushVar(L, value);
        return values.Length;
    }

    private static int PushRecord(nint L, params ReadOnlySpan<(object Key, object? Value)> fields)
    {
        LuaDLL.lua_createtable(L, 0, fields.Length);
        foreach ((object key, object? value) in fields)
        {
            PushAll(L, key, value);
            LuaDLL.lua_rawset(L, -3);
        }
        return 1;
    }
}
