using Sarvil;

// Raw functions that change the world. Most take a whole script table; elements of the wrong kind are left out.
public partial class Export2Lua
{
    // CheckCollectionShow(task, show): shows or hides the task's things, and builds those that waited for it.
    private static int CheckCollectionShow(nint L)
    {
        if (!LuaDLL.lua_isnumber(L, 1) || ActorMgr.localPlayer is null)
            return 0;
        (int taskId, bool show) = (LuaDLL.lua_tointeger(L, 1), LuaDLL.lua_toboolean(L, 2));
        // Building a thing calls the scripts and changes both tables.
        foreach (CollectionObj thing in ActorMgr.GetCollectionDic(taskId)?.Values.ToArray() ?? [])
            thing.CheckCollectionShow(show);
        foreach (uint actorId in show ? ActorMgr.GetDelayCollectionDic(taskId)?.Keys.ToArray() ?? [] : [])
        {
            ActorMgr.CreateDelayCreateActor(actorId, false);
            ActorMgr.DestroyDelayCreateActor(actorId);
        }
        return PushAll(L, true);
    }

    // TrackNearestCollection(collection, count): walks to the nearest thing of that row.
    private static int TrackNearestCollection(nint L)
    {
        if (LuaDLL.lua_isnumber(L, 1))
            CollectionObj.TrackNearestCollection(LuaDLL.lua_tointeger(L, 1), LuaDLL.lua_tointeger(L, 2));
        return 0;
    }

    // SetActorDisposeState(actor, isUsedUp)
    private static int SetActorDisposeState(nint L)
    {
        if (ActorMgr.localPlayer is null || ActorAt(L, 1) is not { } actor)
            return 0;
        actor.SetActorDisposeState(LuaDLL.lua_toboolean(L, 2));
        return PushAll(L, true);
    }

    // SyncTeamPos({ { actor, x, z }, ... }): the dots on the map.
    private static int SyncTeamPos(nint L)
    {
        if (ActorMgr.localPlayer is not { } player)
            return 0;
        player.RestTeamMemPos();
        int slot = 0;
        foreach (double[] member in RowsAt(L, 1, 3).Where(member => (uint)member[0] != player.globalId))
            player.SetTeamMemPos(slot++, (int)(uint)member[0], (float)member[1], (float)member[2]);
        return 0;
    }

    // SyncTriggerInfo({ { trigger, isOn }, ... }): the other triggers are as their rows say.
    private static int SyncTriggerInfo(nint L)
    {
        ActorMgr.ResetTriggers();
        foreach (double[] trigger in RowsAt(L, 1, 2))
            ActorMgr.SetTriggerValid((int)trigger[0], trigger[1] != 0);
        return 0;
    }

    // SetSkillReleaseSlot({ skillId, ... }): the order in which automatic fighting tries the skills: their ids, not their slots.
    private static int SetSkillReleaseSlot(nint L)
    {
        ActorMgr.localPlayer?.updateReleaseSkillSlot(IdsAt(L, 1));
        return 0;
    }

    // SetDynamicSkillReleaseSlot({ skillId, ... }): the same while he is transformed. A click on a monster casts the last.
    private static int SetDynamicSkillReleaseSlot(nint L)
    {
        ActorMgr.localPlayer?.UpdateReleaseDynamicSkillSlot(IdsAt(L, 1));
        return 0;
    }

    // ShowGetItemEffect({ nPosX, nPosZ, tShowWayList }): rows of DropShowWay.csv fly to the player from there, in whole units.
    private static int ShowGetItemEffect(nint L)
    {
        if (!LuaDLL.lua_istable(L, -1) || ActorMgr.localPlayer is not { } player)
            return 0;
        (ushort x, ushort z) = ((ushort)GetTableNumber(L, "nPosX"), (ushort)GetTableNumber(L, "nPosZ"));
        LuaDLL.lua_pushstring(L, "tShowWayList");
        LuaDLL.lua_rawget(L, -2);
        List<uint> showWays = [];
        if (LuaDLL.lua_istable(L, -1))
        {
            for (LuaDLL.lua_pushnil(L); LuaDLL.lua_next(L, -2); LuaDLL.lua_pop(L, 1))
                showWays.Add(IdAt(L, -1));
        }
        player.PlayGetItemEffect(showWays, x, z);
        return 0;
    }

    // SetFuncTypeValue(count): how many drops may show a model.
    private static int SetFuncTypeValue(nint L)
    {
        DropObj.SetShowDropModelNum(LuaDLL.lua_tointeger(L, 1));
        return 0;
    }

    private static uint[] IdsAt(nint L, int index) =>
        [.. NumbersAt(L, index, LuaDLL.lua_istable(L, index) ? LuaDLL.lua_rawlen(L, index) : 0).Select(number => (uint)(long)number)];

    private static List<double[]> RowsAt(nint L, int index, int width)
    {
        List<double[]> rows = [];
        for (int i = 1; LuaDLL.lua_istable(L, index) && i <= LuaDLL.lua_rawlen(L, index); i++)
        {
            LuaDLL.lua_rawgeti(L, index, i);
            if (LuaDLL.lua_istable(L, -1))
                rows.Add(NumbersAt(L, -1, width));
            LuaDLL.lua_pop(L, 1);
        }
        return rows;
    }

    private static double[] NumbersAt(nint L, int index, int count)
    {
        double[] numbers = new double[count];
        for (int i = 0; i < count; i++)
        {
            LuaDLL.lua_rawgeti(L, index, i + 1);
            numbers[i] = PopNumber(L);
        }
        return numbers;
    }

    /// <summary>True counts as 1.</summary>
    private static double PopNumber(nint L)
    {
        double number = LuaDLL.lua_isboolean(L, -1) && LuaDLL.lua_toboolean(L, -1) ? 1 : LuaDLL.lua_tonumber(L, -1);
        LuaDLL.lua_pop(L, 1);
        return number;
    }
}
