// How a class becomes visible to scripts. The binding generator reads these marks while the client is built:
//
//     [CustomLuaClass]              public class EventManager { }      scripts see it under its full name
//     [CustomLuaClass("FloatTip")]  public class PanelFloatTip { }     scripts see it as FloatTip
//     [NotForScripts]               public void Attach(Socket s) { }   this member stays on the host's side
//     [LuaOverride("Close")]        public void CloseNow() { }         scripts call this member Close
//
// Every public method, property and field that the class itself declares is bound; what a script can't call (generic
// methods, spans, pointers) is a build error that names the member until it carries [NotForScripts].
// Types of other libraries are listed in one place, Bindings.cs of the client, with [assembly: ExposeToLua(...)].
namespace Sarvil;

/// <summary>Shows a class, structure or enumeration to scripts, under its full name or under the given one.</summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Struct | AttributeTargets.Enum | AttributeTargets.Interface, Inherited = false)]
public sealed class CustomLuaClassAttribute(string? luaName = null) : Attribute
{
    public string? LuaName { get; } = luaName;
}

/// <summary>Keeps a public member, or a nested type, away from scripts.</summary>
[AttributeUsage(AttributeTargets.All, Inherited = false)]
public sealed class NotForScriptsAttribute : Attribute;

/// <summary>Gives a member the name that scripts call it by.</summary>
[AttributeUsage(AttributeTargets.Method | AttributeTargets.Property | AttributeTargets.Field, Inherited = false)]
public sealed class LuaOverrideAttribute(string fn) : Attribute
{
    public string fn { get; } = fn;
}

/// <summary>Marks a static class whose extension members scripts find on <paramref name="targetType"/> itself.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false, AllowMultiple = true)]
public sealed class OverloadLuaClassAttribute(Type targetType) : Attribute
{
    public Type targetType { get; } = targetType;
}

/// <summary>Shows a type of another library to scripts. <see cref="Except"/> names members that stay on the host's side.</summary>
[AttributeUsage(AttributeTargets.Assembly, AllowMultiple = true)]
public sealed class ExposeToLuaAttribute(Type type, string? luaName = null) : Attribute
{
    public Type Type { get; } = type;

    public string? LuaName { get; } = luaName;

    public string[] Except { get; set; } = [];
}
