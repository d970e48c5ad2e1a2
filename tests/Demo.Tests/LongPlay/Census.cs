/*
 * Finds leaks by comparing two counts of the client's memory. Take brings the game to a comparable
 * state and builds a Census, whose constructor counts archives and script handles and then walks
 * the object graph by reflection, breadth first. Walk notes for each object who led to it, and
 * from these notes WayTo and KeeperOf name the holders. ExpectNoMoreThan compares with an earlier
 * Census and fails with the names that grew most.
 */
using System.Reflection;
using System.Runtime.CompilerServices;
using Engine;
using Sarvil;

namespace Demo.Tests.LongPlay;

/// <summary>
/// What the client holds at the login screen, when its caches have run out. It walks the objects that the run can reach, so the
/// server and the tests that run beside this one don't count.
/// </summary>
internal sealed class Census
{
    private const float SecondsUntilCachesRunOut = 200;
    private const int ObjectHeader = 16;
    /// <summary>
    /// Reflection doesn't show a base class's private fields on the derived type. Layout therefore
    /// asks each level for its own, and DeclaredOnly keeps inherited ones from counting twice.
    /// </summary>
    private const BindingFlags OwnFields = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    private readonly Dictionary<Type, (FieldInfo[] Leads, int Size)> _layouts = [];
    private readonly Dictionary<string, long> _bytesByType = [];
    private readonly Dictionary<string, long> _objects = [];
    private readonly Dictionary<string, long> _media = [];
    private readonly Dictionary<string, long> _remains = [];
    private readonly Dictionary<string, long> _archives;
    private readonly Dictionary<string, long> _scriptHandles = [];
    private readonly long _scriptKilobytes;

    private Census(DemoGame game)
    {
        _archives = game.Client.Content.Users.ToDictionary(file => file.Key, file => (long)file.Value);
        _scriptKilobytes = (long)(double)game.Client.Lua("return collectgarbage('count')")!;
        ObjectCache known = ObjectCache.get(SarvilState.main!.L)!;
        // Types are left out, as they stay loaded and say nothing of a leak.
        foreach (object handle in known.Objs.Where(handle => handle is not Type))
            Add(_scriptHandles, $"{handle}", 1);
        Walk(game.Client.Runtime, SarvilState.main, known);
    }

    private long Kilobytes => _bytesByType.Values.Sum() / 1024;

    public static Census Take(DemoGame game)
    {
        game.LogOut();
        Clock clock = game.Client.Runtime.Clock;
        // Steps of 2 s cross the 200 s in about 100 frames, where 0.05 s would need 4000.
        clock.ManualStep = 2;
        game.Wait(SecondsUntilCachesRunOut);
        clock.ManualStep = DemoGame.SecondsPerFrame;
        // The second pass can collect what was let go only during the first.
        for (int pass = 0; pass < 2; pass++)
        {
            Util.ClearMemory();
            game.Frames(3);
        }
        return new Census(game);
    }

    /// <summary>
    /// Pools keep what their busiest moment needed, so objects and memory may have grown by a few hundredths. The scripts' memory
    /// goes up and down by a fifth.
    /// </summary>
    public void ExpectNoMoreThan(Census before)
    {
        string[] grown =
        [
            .. Growth("archives held", before._archives, _archives, allowed: 0),
            .. Growth("textures and sounds", before._media, _media, allowed: 0),
            .. Growth("objects", before._objects, _objects, allowed: 0.05),
            .. Growth("bytes", before._bytesByType, _bytesByType, allowed: 0.05),
            .. Growth("script handles", before._scriptHandles, _scriptHandles, allowed: 0.05),
            .. Growth("script memory", new() { [""] = before._scriptKilobytes }, new() { [""] = _scriptKilobytes }, allowed: 0.25),
        ];
        if (grown.Length == 0)
            return;
        // Destroyed objects that are still held only explain a failure. Their growth alone doesn't
        // cause one.
        IEnumerable<string> hint = Growth("destroyed objects, by who keeps them", before._remains, _remains, allowed: 0);
        Assert.Fail($"Before: {before}\nNow:    {this}\n{string.Join('\n', grown.Concat(hint))}");
    }

    public override string ToString() =>
        $"{_objects.Values.Sum()} objects, {_remains.Values.Sum()} destroyed ones, {_archives.Count} archives, " +
        $"{_media.Values.Sum()} textures and sounds, {_scriptHandles.Values.Sum()} script handles, " +
        $"{_scriptKilobytes} KB of scripts, {Kilobytes} KB";

    private static IEnumerable<string> Growth(string what, Dictionary<string, long> before, Dictionary<string, long> now, double allowed)
    {
        // Totals are compared, so one name may grow while another shrinks. With 1000 before and
        // 0.05 allowed, 1040 passes and 1060 fails.
        if (now.Values.Sum() <= before.Values.Sum() * (1 + allowed))
            yield break;
        // A name that is new counts in full, since its earlier amount defaults to 0.
        var most = now.Select(entry => (entry.Key, More: entry.Value - before.GetValueOrDefault(entry.Key)))
            .Where(entry => entry.More > 0).OrderByDescending(entry => entry.More).Take(15);
        yield return $"More {what}: {string.Concat(most.Select(entry => $"\n  +{entry.More} {entry.Key}"))}";
    }

    private static void Add(Dictionary<string, long> counts, string name, long amount) =>
        counts[name] = counts.GetValueOrDefault(name) + amount;

    /// <summary>
    /// The walk stops at these. A DemoGame, for one, leads to the server, and MemberInfo leads into
    /// the runtime's own data.
    /// </summary>
    private static bool IsOutside(object found) =>
        found is MemberInfo or Assembly or Thread or Pointer or TestContent or TestRun or DemoGame or Robot or Task;

    /// <summary>
    /// Tells whether a value of this type can hold a reference worth following. A struct of three
    /// floats can't, one with a string can. Primitives must be ruled out first, because an int's
    /// own field is an int and the recursion would never end.
    /// </summary>
    private static bool CanLead(Type type) => !type.IsPrimitive && !type.IsEnum && !type.IsPointer && !type.IsFunctionPointer
        && (!type.IsValueType || type.GetFields(OwnFields).Any(field => CanLead(field.FieldType)));

    /// <summary>
    /// A field of a reference type takes one pointer here. What it points to is counted when the
    /// walk reaches it.
    /// </summary>
    private static int SizeOf(Type type) => type.IsValueType ? RuntimeHelpers.SizeOf(type.TypeHandle) : nint.Size;

    private void Walk(params object[] roots)
    {
        // Compares by identity, as two equal strings are still two objects. Roots have no holder,
        // and that null ends the ways back.
        var holders = roots.ToDictionary(root => root, object? (_) => null, (IEqualityComparer<object>)ReferenceEqualityComparer.Instance);
        var open = new Queue<object>(roots);
        while (open.TryDequeue(out object? found))
        {
            Count(found, holders);
            foreach (object? next in Leads(found))
            {
                // The first finder stays the holder, and as the queue goes breadth first, the way
                // back is a shortest one.
                if (next is not null && !IsOutside(next) && holders.TryAdd(next, found))
                    open.Enqueue(next);
            }
        }
    }

    private IEnumerable<object?> Leads(object found) => found is Array array
        ? CanLead(array.GetType().GetElementType()!) ? array.Cast<object?>() : []
        : Layout(found.GetType()).Leads.Select(field => field.GetValue(found));

    private void Count(object found, Dictionary<object, object?> holders)
    {
        Type type = found.GetType();
        // A struct arrives here boxed by reflection, and its bytes are already in its holder's
        // size, hence 0. A string of 10 letters counts 16 + 20 = 36.
        Add(_bytesByType, type.ToString(), found switch
        {
            ValueType => 0,
            string text => ObjectHeader + (2 * text.Length),
            Array array => ObjectHeader + (array.LongLength * SizeOf(type.GetElementType()!)),
            _ => Layout(type).Size,
        });
        if (found is SceneObject { IsDestroyed: false } node)
            Add(_objects, node.Name, 1);
        else if (found is Texture { IsDestroyed: false } or AudioClip { IsDestroyed: false })
            Add(_media, WayTo(found, holders), 1);
        else if (found is EngineObject { IsDestroyed: true })
            Add(_remains, KeeperOf(found, holders), 1);
    }

    /// <summary>The way to the last living thing on the way to a destroyed one.</summary>
    private static string KeeperOf(object destroyed, Dictionary<object, object?> holders)
    {
        // Goes on to the root and keeps the last destroyed object it meets. If living A holds
        // destroyed B, which holds destroyed C, then C is reported as B < A.
        object first = destroyed;
        for (object? step = destroyed; step is not null; step = holders[step])
            first = step is EngineObject { IsDestroyed: true } ? step : first;
        return WayTo(first, holders);
    }

    private static string WayTo(object found, Dictionary<object, object?> holders)
    {
        List<string> steps = [];
        for (object? step = found; step is not null; step = holders[step])
        {
            // Structs and collections are skipped, so the way names the owners and not the lists
            // between them.
            if (step is not (ValueType or System.Collections.ICollection))
                steps.Add(step is EngineObject ? $"{step}" : step.GetType().Name);
        }
        return string.Join(" < ", steps);
    }

    private (FieldInfo[] Leads, int Size) Layout(Type type)
    {
        if (_layouts.TryGetValue(type, out var known))
            return known;
        List<FieldInfo> fields = [];
        for (Type? level = type; level is not null; level = level.BaseType)
            fields.AddRange(level.GetFields(OwnFields));
        // An estimate without padding, which is enough, as both counts make it in the same way.
        int size = ObjectHeader + fields.Sum(field => SizeOf(field.FieldType));
        return _layouts[type] = ([.. fields.Where(field => CanLead(field.FieldType))], size);
    }
}
