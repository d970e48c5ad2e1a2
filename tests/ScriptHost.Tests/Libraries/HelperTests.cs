/*
 * Tests what scripts can do with host objects through the table "Tolk" and through plain member
 * access. The constructor puts sample objects into script globals, and xUnit creates the class
 * anew for each case, so changes made by one case do not reach the next. Expressions are evaluated
 * by Text, which also turns failures into text, so many rows expect an error message instead of a
 * value.
 */
using System.Collections;
using Engine;

namespace ScriptHost.Tests.Libraries;

/// <summary>The table "Tolk" and the access to objects without bindings.</summary>
[Collection("Runtime")]
public sealed class HelperTests : ScriptFixture
{
    /// <summary>
    /// Has no binding, so its members are looked up at run time. It offers a private field,
    /// overloads, an event and an out parameter for that lookup to deal with.
    /// </summary>
    public class Unbound
    {
        private int _hidden = 5;

        public string Name { get; set; } = "Elsa";

        public event Action? Changed;

        /// <summary>
        /// Changes the field that the string overload shows, so the order of calls matters:
        /// Total(2) makes it 7, then Total("x") gives "x7".
        /// </summary>
        public int Total(int value) => _hidden += value;

        public string Total(string value) => value + _hidden;

        /// <summary>
        /// A script passes a placeholder for `half` and gets it back as a second result: Split(9,
        /// 0) returns true and 4.
        /// </summary>
        public bool Split(int value, out int half)
        {
            Changed?.Invoke();
            half = value / 2;
            return true;
        }
    }

    public HelperTests()
    {
        State["o"] = new Unbound();
        State["list"] = new ArrayList { 5, "x" };
        State["map"] = new Dictionary<string, int> { ["a"] = 1 };
        // The key is an enum, so the script's number 1 has to be converted to Monday before the
        // lookup.
        State["days"] = new Dictionary<DayOfWeek, string> { [DayOfWeek.Monday] = "washing" };
        State["berths"] = new Dictionary<Ship, int>();
        State["ship"] = new Ship("Anna");
    }

    /// <summary>
    /// Host lists count from 0 in scripts. A missing member or dictionary key is an error, not nil,
    /// and a failed CreateClass may return no value at all, which select('#') makes visible. The
    /// zero byte in 'a\0b' must survive the way to bytes and back, giving length 3.
    /// </summary>
    [Theory]
    [InlineData("Tolk.version, Tolk.IsNull(nil), Tolk.IsNull(ship), Tolk.IsNull(3)", "5376 true false false")]
    [InlineData("#Tolk.ToString(Tolk.ToBytes('a\\0b')), Tolk.ToString(3), Tolk.ToBytes({})", "3 nil nil")]
    [InlineData("Tolk.CreateClass('System.Text.StringBuilder', 'a').Length", "1")]
    [InlineData("select('#', Tolk.CreateClass('ScriptHost.Tests.Ship', {}, {}))", "0")]
    [InlineData("Tolk.CreateClass('Nothing')", "Can't find Nothing to create")]
    [InlineData("Tolk.GetClass('System.Int32').MaxValue, Tolk.GetClass('System.Math').Max(3, 4)", "2147483647 4")]
    [InlineData("Tolk.iter(ship)", "passed in object isn't enumerable")]
    [InlineData("Tolk.As(ship, {})", "No matched type of param 2")]
    [InlineData("Tolk.As(ship, { __fullname = 'Nothing' })", "No matched type of param 2")]
    [InlineData("o._hidden, o.Name, o.Changed", "5 Elsa nil")]
    [InlineData("o:Total(2), o:Total('x'), o:Split(9, 0)", "7 x7 true 4")]
    [InlineData("o.Nothing", "Sarvil.LuaException: Can't find Nothing")]
    [InlineData("o[1]", "assertion failed!")]
    [InlineData("list[0], list[1], map.a, days[1]", "5 x 1 washing")]
    [InlineData("map.b", "Sarvil.LuaException: Can't find b")]
    public void Expressions_reach_host_types(string expression, string values) => Assert.Equal(values, Text(expression));

    /// <summary>
    /// Assigning to a missing dictionary key adds it, although reading one fails. A host object can
    /// serve as a key as well.
    /// </summary>
    [Theory]
    [InlineData("o.Name = 'Otto'", "o.Name", "Otto")]
    [InlineData("o._hidden = 8", "o._hidden", "8")]
    [InlineData("list[0] = 'y'", "list[0]", "y")]
    [InlineData("map.b = 4", "map.b", "4")]
    [InlineData("berths[ship] = 4", "berths[ship]", "4")]
    public void Scripts_write_to_host_objects(string script, string expression, string value)
    {
        Run(script);
        Assert.Equal(value, Text(expression));
    }

    [Theory]
    [InlineData("o.Changed = print", "Event can't set")]
    [InlineData("o.Total = print", "Method can't set")]
    public void What_is_no_value_is_not_written(string script, string message)
    {
        // The failure does not reach the host as an exception; it shows up as the last line of the
        // log.
        Run(script);
        Assert.Contains(message, Logged[^1]);
    }

    [Fact]
    public void The_generic_for_walks_a_host_list_and_a_script_function_becomes_a_callback()
    {
        // The loop leaves its values in a script table, whose indices start at 1, so all[2] is the
        // list's second entry.
        Run("all = {}  for v in Tolk.iter(list) do all[#all + 1] = v end  action = Tolk.CreateAction(function() called = true end)");
        Assert.Equal("2 x", Text("#all, all[2]"));
        ((Action)State["action"]!)();
        // The delegate was called from the host, and the global shows that the script function
        // really ran.
        Assert.Equal(true, State["called"]);
    }

    [Fact]
    public void An_object_is_seen_as_another_of_its_types()
    {
        // `same` is assigned before the conversion and still loses Name afterwards. As therefore
        // changes how the one script object is seen and does not return a separate view.
        Run("same = ship  Tolk.As(ship, Vessel)");
        Assert.Equal("nil 8", Text("same.Name, same:AddWeight(3)"));
    }

    [Fact]
    public void A_destroyed_engine_object_is_null_to_scripts()
    {
        SceneObject buoy = new("Buoy");
        State["buoy"] = buoy;
        // The host still holds a reference that is not null, but a destroyed engine object must
        // count as null in scripts.
        EngineObject.DestroyNow(buoy);
        Assert.Equal("true", Text("Tolk.IsNull(buoy)"));
    }

    [Fact]
    public void A_script_class_adds_to_a_host_class()
    {
        // The constructor receives the object, its class and then the arguments. CarFerry brings
        // nothing of its own and relies on what Ferry has. Name is stored in the host object,
        // while `passengers` and `cars` exist only on the script side.
        Run("""
            Ferry = Tolk.Class(Ship, { kind = "ferry" }, {
              ctor = function(self, class, name) self.Name, self.passengers = name, 7 end,
              Text = function(self) return self.Name .. self.passengers end,
            })
            ferry = Ferry("Dawn")
            CarFerry = Tolk.Class(Ferry)
            carFerry = CarFerry("Dusk")
            carFerry.Name, carFerry.cars = "Noon", 4
            """);
        // One expression covers the four sources of a member: the script method, the host method,
        // the script's static value and the host's static value.
        Assert.Equal("Dawn7 8 ferry 3", Text("ferry:Text(), ferry:AddWeight(3), Ferry.kind, Ferry.Masts"));
        Assert.Equal("Dawn", ((Ship)State["ferry"]!).Name);
        Assert.Equal("Noon", ((Ship)State["carFerry"]!).Name);
        // Setting `cars`, which Ship does not know, must not be logged as a failed host access.
        Assert.DoesNotContain(Logged, line => line.Contains("host fail"));
    }
}
