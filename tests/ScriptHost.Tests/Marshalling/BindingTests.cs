/*
 * Checks how host types look from a script: calls and overloads, properties, delegates, arrays,
 * structures, operators and the errors they raise. The constructor puts a new Ship into the script
 * global ship before each case. Most cases hand a list of expressions to Text, which gives their
 * values joined by spaces, or the message if evaluation fails. Run executes statements instead,
 * and their errors end up in Logged.
 */
using System.Numerics;
using Engine;
using Sarvil;

namespace ScriptHost.Tests.Marshalling;

[Collection("Runtime")]
public sealed class BindingTests : ScriptFixture
{
    /// <summary>
    /// The same object as the script global ship, so a test can look from the host at what a script
    /// did to it.
    /// </summary>
    private readonly Ship _ship = new("Anna");

    public BindingTests() => State["ship"] = _ship;

    /// <summary>
    /// Arguments are evaluated from left to right, so ship.Name after ship:Rename(nil) is already
    /// nil. An overload is picked by the values passed: 3, 2.5 and 'tea' reach three different
    /// ones. Tolk.out holds the place of an out parameter, whose value follows the normal result.
    /// Total reads the elements of a table as whole numbers, so { 1, 2.5, 3 } gives 1 + 2 + 3 = 6.
    /// The operators on Cabin give 6 * 3 / 2 - 1 = 8.
    /// </summary>
    [Theory]
    [InlineData("ship.Name, ship.Decks, ship.Masts", "Anna 2 nil")]
    [InlineData("Ship.Masts, Flag.Red", "3 4")]
    [InlineData("ship:AddWeight(3)", "8")]
    [InlineData("Ship('Karl', 9).Crew, Ship('Karl').Crew, Ship().Name", "9 3 Elsa")]
    [InlineData("Ship.Build('Otto').Name", "Otto")]
    [InlineData("ship:Load(3), ship:Load(2.5), ship:Load('tea'), ship:Load('tea', true)", "3 tons 2.5 tons exactly tea tea, with care")]
    [InlineData("ship:FindBerth('Kiel', Tolk.out, 7)", "true 4 14")]
    [InlineData("ship:Sum(1), ship:Sum(1, 2, 3)", "1 6")]
    [InlineData("ship:Total({ 1, 2.5, 3 }), ship:Total(Tolk.MakeArray('System.Int32', { 4, 5 })), ship:Total(7)", "6 9 -1")]
    [InlineData("ship:Depth(4, 2.5, 3), ship:Hoist(Flag.Red, nil), ship:Hoist(nil, 2)", "2.5 Red| |2")]
    [InlineData("ship:Load(Vessel()), ship:Load(Tolk.Class(Ship)())", "a boat of 5 tons a boat of 5 tons")]
    [InlineData("(Cabin(6, 0) * 3 / 2 - Cabin(1, 0)).Beds, (-Cabin(6, 0)).Beds", "8 -6")]
    [InlineData("Cabin(1, 0) < Cabin(2, 0), Cabin(2, 0) < Cabin(2, 0), Cabin(2, 0) <= Cabin(2, 0)", "true false true")]
    [InlineData("ship:Moor(nil), ship:Rename(nil), ship.Name", "nil nil nil")]
    [InlineData("Ship.CountArguments(1, nil, 3)", "3")]
    [InlineData("ship:getItem(4), ship:Rename('Emma'), ship.Name", "40 nil Emma")]
    [InlineData("ship:ToString() == tostring(ship), ship:Equals(ship), ship:GetType().Name", "true true Ship")]
    [InlineData("Engine.SceneObject('Buoy').Transform.Position", "Vector3(0.000000,0.000000,0.000000)")]
    public void Members_answer_scripts(string expression, string values) => Assert.Equal(values, Text(expression));

    [Fact]
    public void Engine_objects_can_be_compared()
    {
        Run("a, b = Engine.SceneObject('A'), Engine.SceneObject('B')");
        // Each access to a.Transform must lead to an equal value, while two ships, whose type has
        // no equality operator, raise an error instead of comparing as false.
        Assert.Equal("false true false", Text("a == b, a.Transform == a.Transform, a.Transform == b.Transform"));
        Assert.Equal("Sarvil.LuaException: No eq operator", Text("Ship() == Ship()"));
    }

    /// <summary>
    /// Argument numbers in the messages count the object itself as the first, so the weight in
    /// ship:AddWeight('much') is argument 2. With a dot instead of a colon the object is missing,
    /// or the first argument takes its place, as Cabin() does. The comparison covers just the start
    /// of the message.
    /// </summary>
    [Theory]
    [InlineData("ship:Sink()", "System.InvalidOperationException: sunk")]
    [InlineData("ship:Unlink(), ship.Name", "Sarvil.LuaException: expect self, but get null")]
    [InlineData("ship.Load()", "Sarvil.LuaException: expect self, but get null")]
    [InlineData("ship.Load(Cabin())", "System.InvalidCastException: ")]
    [InlineData("ship:Load('tea', true, 3)", "No matched override function Load to call")]
    [InlineData("Ship(1, 2, 3)", "New object failed.")]
    [InlineData("Engine.Transform()", "Can't new this object")]
    [InlineData("ship:AddWeight('much')", "Sarvil.LuaException: arg 2 expect number, got string")]
    [InlineData("ship:Moor(Cabin())", "Sarvil.LuaException: arg 2 is not type of Vessel")]
    public void A_failing_call_is_a_script_error(string expression, string message) => Assert.StartsWith(message, Text(expression));

    [Fact]
    public void A_missing_member_is_reported_and_a_property_keeps_its_direction()
    {
        // Both messages come from one script, so a missing member is logged without ending the
        // script. Writing and reading word the message differently.
        Run("ship.Nothing = 1  nothing = ship.Nothing");
        Assert.Equal(["call host fail! can not find Nothing", "call host fail! Can not find Nothing"], Logged);
        Run("ship.Crew = 5");
        Assert.Contains("property Crew is read only", Logged[^1]);
        Assert.Equal(3, _ship.Crew);
    }

    [Fact]
    public void Functions_are_assigned_added_and_removed()
    {
        // A plain assignment replaces the whole delegate, while a table with "+=" or "-=" adds or
        // removes one function. After g, f, f and the removal of one f, Ring(1) calls g and f once
        // each, and after nil Ring(2) calls nothing. Removal works only if a script function turns
        // into an equal delegate each time it is passed.
        Run("""
            rung = ""
            local function f(i) rung = rung .. "f" .. i end
            local function g(i) rung = rung .. "g" .. i end
            ship.OnBell = g
            ship.OnBell = { "+=", f }
            ship.OnBell = { "+=", f }
            ship.OnBell = { "-=", f }
            ship:Ring(1)
            ship.OnBell = nil
            ship:Ring(2)
            local function docked(port) rung = rung .. port end
            ship.Docked = { "+=", docked }
            ship:Dock("Kiel")
            ship.Docked = { "-=", docked }
            ship:Dock("Rostock")
            """);
        Assert.Equal("g1f1Kiel", State["rung"]);
        // The assignment is wrapped in a function because Text takes expressions, not statements.
        Assert.Equal("Sarvil.LuaException: expect valid Delegate", Text("(function() ship.OnBell = 5 end)()"));
    }

    [Fact]
    public void A_control_tells_its_listeners()
    {
        Slider slider = new SceneObject("Slider").AddComponent<Slider>();
        State["slider"] = slider;
        // The second Invoke comes after the removal, so 0.7 must not arrive and told keeps its
        // single entry.
        Run("""
            told = {}
            local function listener(value) told[#told + 1] = value end
            slider.Changed:AddListener(listener)
            slider.Changed:Invoke(0.5)
            slider.Changed:RemoveListener(listener)
            slider.Changed:Invoke(0.7)
            """);
        Assert.Equal("1 0.5", Text("#told, told[1]"));
    }

    [Fact]
    public void A_script_builds_a_screen()
    {
        Run("""
            local canvas = Engine.SceneObject("Canvas"):AddComponent(Engine.Canvas)
            local object = Engine.SceneObject("Sail")
            object.Transform:SetParent(canvas.Transform, false)
            object.Transform:MakeRect()
            object.Transform.SizeDelta = Engine.Vector2(200, 60)
            local image = object:AddComponent(Engine.Image)
            image.Color = Engine.Color(1, 0.5, 0)
            image.Kind = Engine.ImageKind.Filled
            object:AddComponent(Engine.Button).Clicked:AddListener(function() sailed = true end)
            found = canvas.Transform:Find("Sail")
            """);
        // The script found the object by name through its parent, so this also proves that
        // SetParent took effect.
        SceneObject button = ((Transform)State["found"]!).SceneObject;
        Assert.Equal(new Vector2(200, 60), button.Transform.SizeDelta);
        Assert.Equal((new Color(1, 0.5f, 0), ImageKind.Filled), (button.GetComponent<Image>()!.Color, button.GetComponent<Image>()!.Kind));
        // The host raises the click, which runs the script closure and sets sailed.
        button.GetComponent<Button>()!.Clicked.Invoke();
        Assert.Equal(true, State["sailed"]);
    }

    /// <summary>
    /// Covers numbers, booleans, objects already known to scripts, vectors and text as arguments or
    /// results.
    /// </summary>
    [Theory]
    [InlineData("ship:AddWeight(i)")]
    [InlineData("ship.IsAfloat")]
    [InlineData("ship:Follow(other)")]
    [InlineData("ship:Steer(position)")]
    [InlineData("ship:Load('tea')")]
    public void Values_that_scripts_know_make_no_garbage(string call)
    {
        const int calls = 1000;
        State["other"] = new Ship("Otto");
        using LuaFunction loop = (LuaFunction)Run($"""
            local position = Engine.Vector3(1, 2, 3)
            return function() for i = 1, {calls} do local _ = {call} end end
            """)!;
        // The first run makes what is created once and kept, so that the second shows the lasting
        // cost alone.
        loop.call();
        long before = GC.GetAllocatedBytesForCurrentThread();
        loop.call();
        // The limit is 1000 bytes for 1000 calls. Even one small object per call would take many
        // times that.
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, calls);
    }

    [Fact]
    public void A_structure_changes_in_the_script_that_holds_it()
    {
        // Add(2) raises a.Beds from 5 to 7 and the script keeps the change. AddAndCount(3) returns
        // 10, yet a.Beds stays 7, so the sum with b is 7 + 4 = 11. Changing a leaves b alone.
        Run("a = Cabin(2, 3.5)  b = Cabin(4, 1)  a.Beds = 5  a:Add(2)  counted = a:AddAndCount(3)");
        Assert.Equal("7 10 4 11", Text("a.Beds, counted, b.Beds, (a + b).Beds"));
    }

    /// <summary>
    /// Pier is reached through Harbour.North although its full name shows that it belongs to the
    /// name space ScriptHost.Tests. FindType takes the name that scripts use, here Engine.Vector3
    /// for the vector of System.Numerics.
    /// </summary>
    [Fact]
    public void A_type_finds_the_members_of_every_registered_ancestor_and_of_its_own_name_space()
    {
        Assert.Equal("true true", Text("Harbour.North.Pier ~= nil, Harbour.North.Pier.Length == 7"));
        Assert.StartsWith("ScriptHost.Tests.Pier, ", Text("Harbour.North.Pier"));
        Assert.Same(typeof(Vector3), SarvilObject.FindType("Engine.Vector3"));
    }

    /// <summary>
    /// The member is used once before it is replaced, so a lookup remembered from that use would
    /// still give the old answer. The replacement goes into the metatable of the type itself or of
    /// its ancestor Vessel. For a property, slot 1 holds the function that reads it.
    /// </summary>
    [Theory]
    [InlineData("ship.AddWeight", "Vessel", "AddWeight", "function() return 'patched' end", "ship:AddWeight(1)")]
    [InlineData("ship.AddWeight", "Ship", "AddWeight", "function() return 'patched' end", "ship:AddWeight(1)")]
    [InlineData("ship.Name", "Ship", "Name[1]", "function() return 'patched' end", "ship.Name")]
    public void A_member_can_be_replaced_after_its_first_use(string use, string owner, string member, string replacement, string read)
    {
        Run($"local _ = {use}  getmetatable({owner}()).{member} = {replacement}");
        Assert.Equal("patched", Text(read));
    }

    /// <summary>
    /// A bad value has to fail in the statement that passes it, where the message can name the
    /// member or argument. Accepted, it would surface later inside a frame, far from its cause.
    /// Members that run or end the runtime itself cannot be called from scripts at all.
    /// </summary>
    [Theory]
    [InlineData("sparks.Bursts = nil", "Bursts expect ")]
    [InlineData("sparks.RateOverTime = nil", "RateOverTime expect ")]
    [InlineData("object.Name = {}", "Name expect string, got table")]
    [InlineData("object:AddComponent(Engine.Slider).Changed:AddListener(nil)", "arg 2 expect Action<float>, got nil")]
    [InlineData("ship:Follow(nil)", "arg 2 expect Vessel, got nil")]
    [InlineData("ship:Escort({ ship, io.stdout })", "arg 2 expect Vessel at index 2, got nil")]
    [InlineData("Engine.Runtime.Current:Dispose()", "attempt to call method 'Dispose'")]
    [InlineData("Engine.Runtime.Current:Frame()", "attempt to call method 'Frame'")]
    [InlineData("Engine.Runtime.Current:Run()", "attempt to call method 'Run'")]
    [InlineData("Engine.Runtime()", "Can't new this object")]
    public void What_would_break_later_frames_is_refused_at_once(string statement, string message)
    {
        Run("object = Engine.SceneObject('Sparks')  sparks = object:AddComponent(Engine.ParticleSystem)");
        Assert.Contains(message, Text($"(function() {statement} end)()"));
        // The refused statement may have logged something itself; what counts is that the two
        // frames after it log nothing.
        Logged.Clear();
        Frames(2);
        Assert.Empty(Logged);
    }

    [Fact]
    public void Host_arrays_count_from_one()
    {
        // Index 1 is the first element, so decks[2] is 5 and decks[0] is an error. Writing 8.0
        // into the whole-number array stores 8.
        State["decks"] = new[] { 3, 5 };
        Assert.Equal("5 2 2 Array<Int32> 3", Text("decks[2], decks.Length, #decks, decks, decks.Table[1]"));
        Assert.StartsWith("Sarvil.LuaException: index base 1", Text("decks[0]"));
        Run("decks[1] = 8.0");
        Assert.Equal("8", Text("decks[1]"));
    }
}
