using System.Numerics;
using Sarvil;

namespace ScriptHost.Tests;

[CustomLuaClass("Vessel")]
public class Vessel
{
    public double Weight { get; set; } = 5;

    public double AddWeight(double tons) => Weight += tons;
}

[CustomLuaClass("Steamer")]
public class Steamer : Vessel;

/// <summary>What scripts do with a bound class, one member for each kind.</summary>
[CustomLuaClass("Ship")]
public class Ship : Steamer
{
    public Ship() { }

    public Ship(string name, int crew = 3) => (Name, Crew) = (name, crew);

    public string Name = "Elsa";
    public const int Masts = 3;
    public readonly int Decks = 2;

    public int Crew { get; private set; }

    public static int Built { get; set; }

    public Action<int>? OnBell;

    public event Action<string>? Docked;

    public Vector3 Position { get; set; }

    public bool IsAfloat => true;

    public Vessel Follow(Vessel other) => other;

    public int Escort(Vessel[] others) => others.Length;

    [StaticExport]
    public static int CountArguments(nint l)
    {
        LuaDLL.lua_pushinteger(l, LuaDLL.lua_gettop(l));
        return SarvilObject.ok(l, 1);
    }

    public Vector3 Steer(Vector3 target) => target - Position;

    [LuaOverride("Rename")]
    public void SetName(string name) => Name = name;

    [NotForScripts]
    public T Cargo<T>() => default!;

    public static Ship Build(string name) => new(name) { Crew = Built++ };

    public string Load(int tons) => $"{tons} tons";

    public string Load(double tons) => $"{tons} tons exactly";

    public string Load(Vessel boat) => $"a boat of {boat.Weight} tons";

    public string Load(string goods) => goods;

    public string Load(string goods, bool fragile) => fragile ? $"{goods}, with care" : goods;

    public bool FindBerth(string port, out int berth, ref int fee)
    {
        (berth, fee) = (port.Length, fee * 2);
        return berth > 3;
    }

    public void Sink() => throw new InvalidOperationException("sunk");

    public void Moor(Vessel? beside) => Crew += beside == null ? 0 : 1;

    public void Ring(int times) => OnBell?.Invoke(times);

    public void Dock(string port) => Docked?.Invoke(port);

    public int Sum(int first, params int[] others) => first + others.Sum();

    public double Depth(params double[] soundings) => soundings.Min();

    public string Hoist(Flag? flag, float? height) => $"{flag}|{height}";

    public int Total(int[]? values) => values?.Sum() ?? -1;

    public int this[int deck] { get => deck * 10; set => Weight = deck + value; }
}

[CustomLuaClass("Cabin")]
public record struct Cabin(int Beds, float Price)
{
    public void Add(int beds) => Beds += beds;

    public int AddAndCount(int beds) => Beds += beds;

    public static Cabin operator +(Cabin a, Cabin b) => new(a.Beds + b.Beds, a.Price + b.Price);

    public static Cabin operator -(Cabin a, Cabin b) => a + -b;

    public static Cabin operator -(Cabin a) => a * -1;

    public static Cabin operator *(Cabin a, int times) => new(a.Beds * times, a.Price * times);

    public static Cabin operator /(Cabin a, int parts) => new(a.Beds / parts, a.Price / parts);

    public static bool operator <(Cabin a, Cabin b) => a.Beds < b.Beds;

    public static bool operator >(Cabin a, Cabin b) => b < a;

    public static bool operator <=(Cabin a, Cabin b) => !(b < a);

    public static bool operator >=(Cabin a, Cabin b) => b <= a;
}

[CustomLuaClass("Flag")]
public enum Flag
{
    White = 1,
    Red = 4,
}

[CustomLuaClass("Harbour.North.Pier")]
public static class Pier
{
    public static int Length => 7;
}

/// <summary>A script module that host code brings along.</summary>
public static class Compass
{
    [LualibReg("compass")]
    public static int Open(nint l)
    {
        LuaDLL.lua_pushstring(l, "north");
        return 1;
    }
}
