using Sarvil;

public partial class Export2Lua
{
    // Export2Lua.PickAllDrop(): how many drops of each item the player may take, as { [item] = count }. It takes none.
    private static int PickAllDrop(nint L)
    {
        if (ActorMgr.localPlayer is not { } player)
            return 0;
        List<DropObj> drops = [];
        player.PickAllDrop(drops, float.PositiveInfinity);
        LuaDLL.lua_newtable(L);
        foreach ((var item, int count) in drops.CountBy(drop => drop.ConfigBigId))
        {
            LuaDLL.lua_pushnumber(L, item);
            LuaDLL.lua_pushinteger(L, count);
            LuaDLL.lua_rawset(L, -3);
        }
        return 1;
    }
}
