using System.Diagnostics.CodeAnalysis;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Sarvil;

/// <summary>
/// The host objects that one script state holds. Scripts see a userdata with a number; this maps the number to the object and keeps
/// the object alive for as long as its userdata may be used. An object has one userdata at a time, so scripts can compare it and use
/// it as a table key. Main thread only.
/// </summary>
public sealed class ObjectCache
{
    private const string DynamicMetatable = "SarvilVarObject";
    private const string ArrayMetatable = "SarvilArray";

    private static readonly Dictionary<nint, ObjectCache> s_caches = [];
    private static readonly Dictionary<Type, string> s_qualifiedNames = [];
    private static nint s_lastState;
    private static ObjectCache? s_lastCache;

    private readonly FreeList _objects = new();
    private readonly Dictionary<object, int> _ids = new(ReferenceEqualityComparer.Instance);
    private readonly Dictionary<Type, int> _metatables = [];
    private readonly Dictionary<Type, MethodInfo> _adapters = [];
    private readonly int _userdataCache;

    private ObjectCache(nint l)
    {
        LuaNative.lua_createtable(l, 0, 0);
        LuaNative.lua_createtable(l, 0, 1);
        LuaDLL.lua_pushstring(l, "v");
        LuaDLL.lua_setfield(l, -2, "__mode");
        LuaNative.lua_setmetatable(l, -2);
        _userdataCache = LuaNative.luaL_ref(l, LuaIndexes.LUA_REGISTRYINDEX);
    }

    /// <summary>The objects that scripts hold, value objects left out.</summary>
    public IReadOnlyCollection<object> Objs => _ids.Keys;

    public int size() => _ids.Count;

    public bool isObjInLua(object o) => _ids.ContainsKey(o);

    // One cache for each state

    /// <summary>The cache of a state or of one of its coroutines; null for a state that the bridge didn't make.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static ObjectCache? get(nint l) => l == s_lastState ? s_lastCache : Find(l);

    private static ObjectCache? Find(nint l)
    {
        nint main = SarvilState.MainPointer(l);
        if (!s_caches.TryGetValue(main, out ObjectCache? cache)) return null;
        (s_lastState, s_lastCache) = (main, cache);
        return cache;
    }

    internal static ObjectCache Of(nint l) => get(l) ?? throw new LuaException("This script state has no object cache.");

    public static void make(nint l)
    {
        ObjectCache cache = new(l);
        s_caches[l] = cache;
        (s_lastState, s_lastCache) = (l, cache);
    }

    public static void del(nint l) => s_caches.Remove(l);

    public static void clear() => (s_lastState, s_lastCache) = (0, null);

    // Objects to scripts

    /// <summary>Pushes an object: the userdata that scripts hold already, or a new one.</summary>
    public void push(nint l, object? o)
    {
        if (o is Array array) push(l, array);
        else if (allocID(l, o) is var id and >= 0) PushNew(l, id, o!.GetType(), isGcObject(o));
    }

    /// <summary>The flag changes nothing: a reference object always keeps its one userdata.</summary>
    public void push(nint l, object? o, bool checkReference) => push(l, o);

    public void push(nint l, Array? array)
    {
        int id = allocID(l, array);
        if (id < 0) return;
        LuaDLL.luaL_getmetatable(l, ArrayMetatable);
        LuaDLL.PushObject(l, id, _userdataCache);
    }

    /// <summary>Pushes an object as one of its interfaces or base types.</summary>
    public void pushInterface(nint l, object? o, Type type)
    {
        int id = allocID(l, o);
        if (id >= 0) PushNew(l, id, type, true);
    }

    /// <summary>The id to push, or -1 when nil or the living userdata was pushed already.</summary>
    public int allocID(nint l, object? o)
    {
        if (o == null)
        {
            LuaNative.lua_pushnil(l);
            return -1;
        }
        if (_ids.TryGetValue(o, out int id) && LuaDLL.luaS_getcacheud(l, id, _userdataCache) == 1) return -1;
        return add(o);
    }

    public int add(object o)
    {
        int id = _objects.add(o);
        if (isGcObject(o)) _ids[o] = id;
        return id;
    }

    private void PushNew(nint l, int id, Type type, bool cached)
    {
        LuaDLL.lua_getref(l, MetatableOf(l, type));
        LuaDLL.PushObject(l, id, cached ? _userdataCache : 0);
    }

    private int MetatableOf(nint l, Type type)
    {
        if (_metatables.TryGetValue(type, out int reference)) return reference;
        LuaDLL.luaL_getmetatable(l, getAQName(type));
        if (LuaDLL.lua_isnil(l, -1))
        {
            LuaDLL.lua_pop(l, 1);
            LuaDLL.luaL_getmetatable(l, DynamicMetatable);
        }
        reference = LuaNative.luaL_ref(l, LuaIndexes.LUA_REGISTRYINDEX);
        _metatables.Add(type, reference);
        return reference;
    }

    /// <summary>Called when a type's metatables were registered: the next push looks them up anew.</summary>
    internal void ForgetMetatable(nint l, Type type)
    {
        if (_metatables.Remove(type, out int reference)) LuaDLL.lua_unref(l, reference);
    }

    // Script values to objects

    /// <summary>The object behind a value, an instance of a script class included; null when there is none or it was released.</summary>
    public object? get(nint l, int index)
    {
        int id = LuaDLL.luaS_rawnetobj(l, index);
        if (id < 0 && LuaDLL.PushBaseObject(l, index))
        {
            id = LuaDLL.luaS_rawnetobj(l, -1);
            LuaDLL.lua_pop(l, 1);
        }
        return _objects.get(id);
    }

    /// <summary>Stores the changed copy of a value object under its userdata.</summary>
    public void setBack(nint l, int index, object o)
    {
        int id = LuaDLL.luaS_rawnetobj(l, index);
        if (id > 0) _objects.set(id, o);
    }

    // Releasing

    /// <summary>The end of a userdata. A later userdata of the same object keeps its own entry.</summary>
    public void gc(int id)
    {
        if (!_objects.get(id, out object? o)) return;
        if (_ids.TryGetValue(o, out int current) && current == id) _ids.Remove(o);
        _objects.del(id);
    }

    public void gc(Engine.EngineObject o)
    {
        if (_ids.Remove(o, out int id)) _objects.del(id);
    }

    public void destoryObject(nint l, int index) => gc(LuaDLL.luaS_rawnetobj(l, index));

    // Types

    public static bool isGcObject(object o) => !o.GetType().IsValueType;

    public static string getAQName(object o) => getAQName(o.GetType());

    /// <summary>
    /// The name under which a type's instance metatable is registered. It differs from the full name, which is the static side's.
    /// </summary>
    public static string getAQName(Type type)
    {
        if (s_qualifiedNames.TryGetValue(type, out string? name)) return name;
        name = type.AssemblyQualifiedName ?? $"{type.Name}, {type.Assembly.FullName}";
        s_qualifiedNames.Add(type, name);
        return name;
    }

    /// <summary>A type by its qualified or full name, or else the first public type with this short name.</summary>
    public static Type? getTypeInGlobal(string name) => SarvilObject.FindType(name)
        ?? AppDomain.CurrentDomain.GetAssemblies().SelectMany(PublicTypes).FirstOrDefault(type => type.Name == name);

    private static Type[] PublicTypes(Assembly assembly)
    {
        try { return assembly.GetExportedTypes(); }
        catch (Exception failure) when (failure is NotSupportedException or IOException or TypeLoadException) { return []; }
    }

    // Delegates

    /// <summary>
    /// The adapter that makes a script function a delegate of this type; null when no exposed member takes its signature.
    /// </summary>
    public MethodInfo? getDelegateMethod(Type delegateType)
    {
        if (_adapters.TryGetValue(delegateType, out MethodInfo? adapter)) return adapter;
        adapter = LuaDelegation.Adapters.FirstOrDefault(method => isMethodCompatibleWithDelegate(method, delegateType));
        if (adapter != null) _adapters.Add(delegateType, adapter);
        return adapter;
    }

    /// <summary>Whether the adapter has the delegate's signature, after its own first parameter, the function's handle.</summary>
    public static bool isMethodCompatibleWithDelegate(MethodInfo adapter, Type delegateType) =>
        delegateType.GetMethod("Invoke") is { } invoke && invoke.ReturnType == adapter.ReturnType
        && ParameterTypes(invoke).SequenceEqual(ParameterTypes(adapter).Skip(1));

    private static IEnumerable<Type> ParameterTypes(MethodInfo method) =>
        method.GetParameters().Select(parameter => parameter.ParameterType);

    /// <summary>
    /// Objects by number. Numbers start at 1 and are never used twice, so a late finaliser can't meet a newer object. They are kept in
    /// pages, and a page goes when its last object does.
    /// </summary>
    public sealed class FreeList
    {
        private const int PageBits = 10;
        private const int PageSize = 1 << PageBits;

        private object?[]?[] _pages = new object?[]?[16];
        private int[] _counts = new int[16];
        private int _next = 1;

        public int add(object o)
        {
            set(_next, o);
            return _next++;
        }

        public void del(int i)
        {
            if (get(i) == null) return;
            int page = i >> PageBits;
            _pages[page]![i & (PageSize - 1)] = null;
            if (--_counts[page] == 0) _pages[page] = null;
        }

        public bool get(int i, [NotNullWhen(true)] out object? o) => (o = get(i)) != null;

        public object? get(int i)
        {
            object?[]?[] pages = _pages;
            int page = i >> PageBits;
            return (uint)page < (uint)pages.Length ? pages[page]?[i & (PageSize - 1)] : null;
        }

        public void set(int i, object o)
        {
            int page = i >> PageBits;
            if (page >= _pages.Length)
            {
                Array.Resize(ref _pages, page * 2);
                Array.Resize(ref _counts, page * 2);
            }
            object?[] objects = _pages[page] ??= new object?[PageSize];
            if (objects[i & (PageSize - 1)] == null) _counts[page]++;
            objects[i & (PageSize - 1)] = o;
        }
    }
}
