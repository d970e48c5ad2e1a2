/*
 * Checks the table that links host objects to the numbers by which a script state knows them.
 * Objects enter it when they are pushed, and leave it when the script collector finalises their
 * value or when gc is called directly. Several tests call add and gc themselves to force an order
 * that the collector would seldom produce.
 */
using Engine;
using Sarvil;

namespace ScriptHost.Tests.Marshalling;

[Collection("Runtime")]
public sealed class ObjectCacheTests : ScriptFixture
{
    private ObjectCache Cache => ObjectCache.get(State.L)!;

    [Fact]
    public void An_object_is_one_value_to_scripts_and_its_copy_of_a_structure_another()
    {
        object ferry = new();
        State["a"] = ferry;
        State["b"] = ferry;
        State["c"] = new Rect(1, 2, 3, 4);
        State["d"] = new Rect(1, 2, 3, 4);
        // Using b to find the entry stored under a works only if both are the same script value.
        // The equal structures c and d stay two values.
        Assert.Equal(true, Run("local t = { [a] = 1 } return t[b] == 1 and rawequal(a, b) and not rawequal(c, d)"));
        Assert.Same(ferry, State["b"]);
    }

    [Fact]
    public void An_object_lives_as_long_as_scripts_hold_it_and_never_gets_its_number_back()
    {
        Boat ferry = new();
        State["a"] = ferry;
        int first = IdOf("a");
        Assert.True(Cache.isObjInLua(ferry));
        // Lua first finalises a value and frees its memory in a later cycle, hence two
        // collections.
        Run("a = nil  collectgarbage()  collectgarbage()");
        Assert.False(Cache.isObjInLua(ferry));
        State["a"] = ferry;
        // Exactly one higher: the returning object gets the next number, so nothing else may be
        // pushed in between.
        Assert.Equal(first + 1, IdOf("a"));
    }

    [Fact]
    public void A_late_finaliser_leaves_the_newer_number_alone()
    {
        object ferry = new();
        int old = Cache.add(ferry), newer = Cache.add(ferry);
        // The object now belongs to the newer number, so releasing the old one must not remove
        // that link.
        Cache.gc(old);
        Assert.True(Cache.isObjInLua(ferry));
        Cache.gc(newer);
        Assert.False(Cache.isObjInLua(ferry));
    }

    [Fact]
    public void A_destroyed_engine_object_is_nil_and_a_released_one_reads_as_nothing()
    {
        SceneObject pier = new("Pier");
        SarvilObject.pushValue(State.L, pier);
        LuaDLL.lua_setglobal(State.L, "pier");
        EngineObject.DestroyNow(pier);
        // The value pushed before the destruction still leads to the object, while a new push
        // gives nil.
        Assert.Same(pier, State["pier"]);
        SarvilObject.pushValue(State.L, pier);
        Assert.True(LuaDLL.lua_isnil(State.L, -1));
        LuaDLL.lua_pop(State.L, 1);

        Cache.gc(pier);
        Assert.Null(State["pier"]);
    }

    [Fact]
    public void A_script_thread_uses_the_cache_of_its_state()
    {
        nint thread = 0;
        Define("look", l =>
        {
            thread = l;
            Assert.Same(Cache, ObjectCache.get(l));
            Assert.Same(State, SarvilState.get(l));
            return SarvilObject.ok(l);
        });
        // Clearing __main_state shows that the lookup from a coroutine works without that global.
        Run("__main_state = nil  coroutine.wrap(look)()");
        Assert.NotEqual(State.L, thread);
        // A failed assertion inside look becomes a script error, which Run logs instead of
        // throwing. This check makes it count.
        Assert.Empty(Logged);
    }

    private int IdOf(string global)
    {
        LuaDLL.lua_getglobal(State.L, global);
        int id = LuaDLL.luaS_rawnetobj(State.L, -1);
        LuaDLL.lua_pop(State.L, 1);
        return id;
    }
}
