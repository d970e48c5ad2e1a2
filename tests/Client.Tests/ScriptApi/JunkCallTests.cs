/*
 * Finds the script-callable members by reflection, writes Lua calls to them with arguments from
 * Junk, and runs these in a TestWorld. Play is the centre: Populate gives Junk its first objects,
 * RawCalls and Calls return functions that write a call when invoked, and the answers go back into
 * Junk for later calls. After each call a frame runs and Check moves logged exceptions into
 * _failures, which must be empty at the end. Seeds come from round and share, so a failing share
 * can be played again. A second theory runs fixed calls on a fresh world.
 */
using System.Reflection;
using System.Text.RegularExpressions;
using Corelay.Formats;
using Engine;
using Sarvil;

namespace Client.Tests.ScriptApi;

/// <summary>
/// Everything that scripts can call is called with junk in a running world, with a frame after each call. The call may end in a script
/// error, and the log may say what was wrong; but no frame may throw or hang.
/// </summary>
[Collection("Runtime")]
public sealed partial class JunkCallTests(ITestOutputHelper output)
{
    /// <summary>
    /// DeclaredOnly leaves inherited members to the class that declares them, so they are not tried
    /// again for each subclass.
    /// </summary>
    private const BindingFlags Declared = BindingFlags.Public | BindingFlags.Instance | BindingFlags.Static | BindingFlags.DeclaredOnly;
    private const string RawFunctions = "GlobalExport";
    private const int Shares = 8;

    /// <summary>Objects that only a sensible call makes.</summary>
    private const string Samples = """
        local texture, place = Engine.Texture(4, 4, nil, true), Engine.SceneObject("Place").Transform
        return ListInt(), ListString(), ListData(), ListSprite(), texture, Engine.Sprite.Whole(texture), Engine.Mesh(),
          Engine.Material(Engine.Shader.Find("Kaldrun/Character")), Engine.Shader.Find("Kaldrun/Character"), Engine.Rect(0, 0, 2, 2),
          Engine.AudioClip("beep", { 0, 1 }, 2, 1, 8000), Engine.Tween.Position(place, Engine.Vector3.one, 5),
          Engine.RenderTexture.Take(8, 8),
          Engine.TweenSequence(), LuaHandle(), FloatTip(), NumText(), NumText.Show(1, place, 0, 0, 12), Engine.Color32(1, 2, 3, 4),
          Engine.Ray(Engine.Vector3.up, Engine.Vector3.down), Engine.WebRequest.Get("a"), Engine.UiMeshBuilder()
        """;

    /// <summary>
    /// The raw functions have no type to reflect on; a null type marks them and sends them to
    /// RawCalls.
    /// </summary>
    private static readonly (string Name, Type? Type)[] s_classes = [(RawFunctions, null), .. BoundClasses()];

    private readonly List<string> _failures = [];
    /// <summary>
    /// xUnit makes a new instance for each test case, so these counts and the failures belong to a
    /// single share.
    /// </summary>
    private int _calls, _refused;

    public static TheoryData<int> ShareNumbers => [.. Enumerable.Range(0, Shares)];

    /// <summary>Each round deals the classes anew, so that their objects meet.</summary>
    [Theory]
    [MemberData(nameof(ShareNumbers))]
    public void Junk_is_a_script_error_at_most(int share)
    {
        for (int round = 0; round < Endurance.Rounds(1, 25); round++)
        {
            (string, Type?)[] dealt = [.. s_classes];
            // The seed is the round alone, so all shares shuffle alike and a class falls to
            // exactly one share in a round.
            new Random(round).Shuffle(dealt);
            // Share 3 takes places 3, 11, 19 and so on. Its seed in round 2 is 2 * 8 + 3 = 19, a
            // number that no other round and share have, as a share is below 8.
            Play([.. dealt.Where((_, i) => i % Shares == share)], new Random((round * Shares) + share));
        }
        output.WriteLine($"{_calls} calls, {_refused} of them script errors");
        Assert.True(_failures.Count == 0, string.Join("\n", _failures));
        // The range guards the test itself. With 900 calls, 1 to 600 may be refused: none would
        // mean that the junk is too tame, and more that too little gets past the wrappers.
        Assert.InRange(_refused, 1, _calls * 2 / 3);
    }

    /// <summary>What the long run has found.</summary>
    [Theory]
    [InlineData("LuaHelper.GetResManager():LoadScene(nil, 2, 'a', 'a', 0, 0)")]
    [InlineData("LuaHelper.GetResManager():LoadUIScene(1, nil, 'a')")]
    [InlineData("LuaHelper.GetResManager():AppLoadScene(nil)")]
    [InlineData("UISceneModelUitl.CreateUISceneModel(102, 2, -1, -1, -1, -1, nil, 0, 0, 0, 1, 'a', nil, 5)")]
    [InlineData("Engine.Tween.Float(function() return {} end, function() end, 0, 1, Engine.SceneObject('a'))")]
    [InlineData("local a, b = Engine.TweenSequence(), Engine.TweenSequence() a:Append(b) b:Join(a) a:Kill(false)")]
    [InlineData("Engine.Runtime.Current:SetScreenSize(2^31 - 1, 102)")]
    [InlineData("Engine.Runtime.Current.Clock.TimeScale = 0/0")]
    [InlineData("Engine.Runtime.Current.Clock.ManualStep = 1e30")]
    [InlineData("Engine.EngineObject.Destroy(Engine.Shader.Find('Kaldrun/Character'))")]
    public void Known_junk_leaves_the_world_as_it_was(string call)
    {
        using var world = new TestWorld();
        world.SpawnHero();
        // The pcall takes a script error, which is allowed here; what counts is the state of the
        // world afterwards.
        world.Lua($"pcall(function() {call} end)");
        world.Settle();
        Assert.DoesNotContain(world.Entries, entry => entry.Kind == LogKind.Exception);
        // A time scale of NaN or a huge step that got through to the clock would carry the time
        // out of this range.
        Assert.InRange(world.Runtime.Clock.Time, 0, 60);
        Assert.True(Shader.Find("Kaldrun/Character").IsAlive());
        world.TakeErrors();
    }

    /// <summary>Their job is to quit, disconnect, pause, or to open or move something outside the game.</summary>
    [GeneratedRegex(@"Quit|Restart|OpenUrl|Engine\.Folders\.|Clipboard|systemCopyBuffer|SendConnect")]
    private static partial Regex LeftOut();

    private void Play((string Name, Type? Type)[] classes, Random random)
    {
        using var world = new TestWorld();
        var junk = new Junk(random);
        // This must come before the calls are written, or the first ones would find no objects to
        // work on.
        Populate(world, junk, classes.Select(tried => tried.Type).OfType<Type>());
        Func<string>[] members =
            [.. classes.SelectMany(tried => tried.Type is null ? RawCalls(world, junk, random) : Calls(tried.Name, tried.Type, junk))];
        // Each entry is a function that draws new arguments when it is invoked, so listing it
        // twice gives two different calls.
        members = [.. members, .. members];
        random.Shuffle(members);

        List<string> made = [];
        // The query is lazy: a call is written only when the loop reaches it, and can therefore
        // use an object that the call before it returned.
        foreach (string call in members.Select(member => member()).Where(call => !LeftOut().IsMatch(call)))
        {
            made.Add(call);
            _calls++;
            // The pattern wants exactly success and one answer. The Lua code keeps only the first
            // result, and a call without a result yields nil, which Keep passes over.
            if (world.Lua($"local ok, answer = pcall(function() {call} end) return ok, answer") is object?[] and [true, var answer])
                junk.Keep(answer);
            else
                _refused++;
            world.Frames(1);
            Check();
        }
        // Gives timers and other delayed work a second to fail after the last call.
        world.Advance(1);
        Check();

        void Check()
        {
            // A raw function logs its failure within the call, in place of a script error.
            world.Entries.RemoveAll(entry => entry.Text.StartsWith("The script function", StringComparison.Ordinal));
            foreach (LogEntry thrown in world.Entries.Where(entry => entry.Kind == LogKind.Exception))
            {
                string stack = string.Join('\n', thrown.Stack.Split('\n').Take(4));
                // A text already known is not added again, so an exception that returns every
                // frame is listed once, with the two calls that preceded its first appearance.
                if (!_failures.Exists(known => known.StartsWith(thrown.Text, StringComparison.Ordinal)))
                    _failures.Add($"{thrown.Text}\n{stack}\n   after {string.Join("; ", made.TakeLast(2))}");
            }
            // Emptying the log ties the next exception to the call after which it appears.
            world.Entries.Clear();
        }
    }

    private static IEnumerable<(string, Type?)> BoundClasses()
    {
        foreach (Type type in typeof(Export2Lua).Assembly.GetTypes().Where(type => !type.IsEnum))
        {
            // A mark without a name binds the class under its full name, where a nested A+B is
            // written A.B.
            if (type.GetCustomAttribute<CustomLuaClassAttribute>() is { } mark)
                yield return (mark.LuaName ?? type.FullName!.Replace('+', '.'), type);
        }
        foreach (Type type in typeof(EngineObject).Assembly.GetExportedTypes())
        {
            // Engine types carry no mark, so they are chosen by shape. Enums, interfaces, open
            // generics and by-ref-like types are passed over, along with attributes, delegates and
            // exceptions.
            if (type is
                {
                    Namespace: "Engine", IsNested: false, IsEnum: false, IsInterface: false, IsGenericType: false,
                    IsByRefLike: false
                }
                && !type.IsSubclassOf(typeof(Attribute)) && !type.IsSubclassOf(typeof(Delegate)) && !type.IsSubclassOf(typeof(Exception)))
                yield return (type.FullName!, type);
        }
    }

    /// <summary>A hero, a monster, an NPC, something on a canvas, and objects of the classes that are tried.</summary>
    private static void Populate(TestWorld world, Junk junk, IEnumerable<Type> tried)
    {
        // The order matters further down, where actors[1], the monster, supplies the animation and
        // the renderer.
        CustomActor[] actors = [world.SpawnHero(), world.Spawn(ActorType.eMonster, 22, 20), world.Spawn(ActorType.eFunNpc, 18, 20)];
        Canvas canvas = new SceneObject("Canvas").AddComponent<Canvas>();
        var panel = new SceneObject("Panel");
        panel.Transform.SetParent(canvas.Transform, keepWorldPlacement: false);
        panel.Transform.MakeRect();
        var gone = new SceneObject("Gone");
        object?[] things =
            [.. actors, actors[1].gameObject, panel, panel.Transform, panel.AddComponent<Image>(), gone, gone.Transform, Camera.Main];
        Array.ForEach(things, junk.Keep);
        // Destroyed only after it was kept, so that scripts can still name a dead object and its
        // transform.
        EngineObject.DestroyNow(gone);

        Array.ForEach((object?[])world.Lua(Samples)!, junk.Keep);
        Animation clips = actors[1].gameObject.GetComponentInChildren<Animation>()!;
        object?[] playing =
        [
            clips, clips.Clips[0], clips[clips.Clips[0].Name], actors[1].gameObject.GetComponentInChildren<Renderer>(),
            Managers.Effect.PlayEffect(1, unmanaged: true), Managers.UIEffect.PlayEffect(637, panel.Transform),
            Managers.Sound.Play2DSound(default, "chime"), Managers.UISound.PlaySound(default, "chime"),
        ];
        Array.ForEach(playing, junk.Keep);

        Runtime run = world.Runtime;
        junk.Keep(run);
        // The runtime's services are kept too, so their instance members have an object to be
        // called on.
        foreach (PropertyInfo service in typeof(Runtime).GetProperties(BindingFlags.Public | BindingFlags.Instance))
            junk.Keep(service.GetValue(run));
        // A new SceneObject has its Transform already, so that class is left out; abstract
        // components cannot be added.
        foreach (Type type in tried.Where(type => !type.IsAbstract && type.IsSubclassOf(typeof(Component)) && type != typeof(Transform)))
        {
            var holder = new SceneObject("Holder");
            holder.Transform.SetParent(canvas.Transform, keepWorldPlacement: false);
            holder.Transform.MakeRect();
            // A component that already sits with the game manager is used as it is, which avoids a
            // second copy of a manager.
            junk.Keep(Facade.AppGameManager.GetComponent(type) ?? holder.AddComponent(type));
        }
    }

    private static IEnumerable<Func<string>> RawCalls(TestWorld world, Junk junk, Random random)
    {
        using LuaTable functions = (LuaTable)world.Lua($"return {RawFunctions}")!;
        // A Lua table has no dependable order, so the names are sorted to let a seed replay the
        // same calls.
        string[] names = [.. functions.Select(entry => (string)entry.key!).Order(StringComparer.Ordinal)];
        Type[] kinds = [typeof(int), typeof(int), typeof(string), typeof(LuaTable), typeof(LuaFunction), typeof(SceneObject), typeof(bool)];
        // Nothing tells what a raw function expects, so it gets zero to five arguments of random
        // kinds. The int listed twice is twice as likely.
        string Arguments() =>
            string.Join(", ", Enumerable.Range(0, random.Next(6)).Select(_ => junk.For(kinds[random.Next(kinds.Length)])));
        // Three entries for each name, doubled in Play, make six calls per function. The names are
        // copied out by now, so the functions no longer need the Lua table that is released on
        // return.
        return [.. from name in names from _ in Enumerable.Range(0, 3)
            select (Func<string>)(() => $"return {RawFunctions}.{name}({Arguments()})")];
    }

    private static IEnumerable<Func<string>> Calls(string name, Type type, Junk junk)
    {
        foreach (MemberInfo member in type.GetMembers(Declared).Where(member => !member.IsDefined(typeof(NotForScriptsAttribute))))
        {
            // An override replaces the name that scripts use, so the call has to be written with
            // it.
            string called = member.GetCustomAttribute<LuaOverrideAttribute>()?.fn ?? member.Name;
            switch (member)
            {
                // Components are not constructed by calls here; Populate adds them to a holder
                // instead.
                case ConstructorInfo constructor when !type.IsSubclassOf(typeof(Component)):
                    yield return () => $"return {name}({Arguments(constructor)})";
                    break;
                // Property accessors and operators have special names and drop out. Generic
                // methods are left out too, as are names that don't begin with a letter.
                case MethodInfo { IsSpecialName: false, IsGenericMethod: false } method when char.IsLetter(called[0]):
                    yield return () => $"return {Owner(method.IsStatic)}{(method.IsStatic ? '.' : ':')}{called}({Arguments(method)})";
                    break;
                case PropertyInfo property:
                    bool isStatic = property.GetAccessors()[0].IsStatic;
                    yield return () => $"return {Owner(isStatic)}.{called}";
                    // A property with a public setter yields a second call that assigns junk;
                    // others are only read.
                    if (property.SetMethod is { IsPublic: true })
                        yield return () => $"{Owner(isStatic)}.{called} = {junk.For(property.PropertyType)}";
                    break;
                // Constants and readonly fields cannot be assigned and are passed over.
                case FieldInfo { IsLiteral: false, IsInitOnly: false } field:
                    yield return () => $"{Owner(field.IsStatic)}.{called} = {junk.For(field.FieldType)}";
                    break;
            }
        }

        // The Lua comment puts the class name into the text of an instance call, where a failure
        // report shows it and LeftOut can match it, as with "Engine.Folders.". With no fitting
        // object, "nobody" stands for nil and the call ends as a script error.
        string Owner(bool isStatic) => isStatic ? name : $"--[[{name}.]] {junk.Object(type) ?? "nobody"}";

        // An out parameter takes the marker Tolk.out in its place; a ref parameter gets junk of
        // the type it refers to.
        string Arguments(MethodBase method) =>
            string.Join(", ", method.GetParameters().Select(parameter => parameter.IsOut ? "Tolk.out" : junk.For(parameter.ParameterType)));
    }
}
