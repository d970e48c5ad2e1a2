// How a class becomes visible to scripts. The binding generator reads these marks while the client is built:
//
//     [CustomLuaClass]              public class EventManager { }      scripts see it under its full name
//     [CustomLuaClass("FloatTip")]  public class PanelFloatTip { }     scripts see it as FloatTip
//     [NotForScripts]               public void Attach(Socket s) { }   this member stays on the host's side
//     [LuaOverride("Close")]        public void CloseNow() { }         scripts call this member Close
//
// Every public method, property, field and event that the class itself declares is bound; what a script can't call (generic
// methods, pointers) is a build error that names the member until it carries [NotForScripts].
// Scripts may pass nil only where the declaration allows null ("LuaFunction? done"). The one exception is a text argument of a marked
// class, which is null when the script gives no text.
// Types of other libraries are listed with the assembly attributes at the end of this file.
namespace Sarvil;

/// <summary>Shows a class, structure or enumeration to scripts, under its full name or under the given one.</summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Struct | AttributeTargets.Enum | AttributeTargets.Interface, Inherited = false)]
public sealed class CustomLuaClassAttribute(string? luaName = null) : Attribute
{
    public string? LuaName { get; } = luaName;
}

/// <summary>Keeps a public member away from scripts.</summary>
[AttributeUsage(AttributeTargets.All, Inherited = false)]
public sealed class NotForScriptsAttribute : Attribute;

/// <summary>
/// Puts a raw script function, which answers a success flag first, into its class's type table. Unmarked ones are left out.
/// </summary>
[AttributeUsage(AttributeTargets.Method, Inherited = false)]
public sealed class StaticExportAttribute : Attribute;

/// <summary>Gives a member the name that scripts call it by.</summary>
[AttributeUsage(AttributeTargets.Method | AttributeTargets.Property | AttributeTargets.Field | AttributeTargets.Event, Inherited = false)]
public sealed class LuaOverrideAttribute(string fn) : Attribute
{
    public string fn { get; } = fn;
}

/// <summary>
/// Scripts find the extension members of a static class on <paramref name="targetType"/>. On an assembly, name that class too.
/// </summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Assembly, Inherited = false, AllowMultiple = true)]
public sealed class OverloadLuaClassAttribute(Type targetType, Type? extensions = null) : Attribute
{
    public Type targetType { get; } = targetType;

    public Type? Extensions { get; } = extensions;
}

/// <summary>Shows one type of another library to scripts. The members named in <see cref="Except"/> stay on the host's side.</summary>
[AttributeUsage(AttributeTargets.Assembly, AllowMultiple = true)]
public sealed class ExposeToLuaAttribute(Type type, string? luaName = null) : Attribute
{
    public Type Type { get; } = type;

    public string? LuaName { get; } = luaName;

    public string[] Except { get; set; } = [];

    /// <summary>Leaves the type's own members out, so that scripts find the extension members alone.</summary>
    public bool ExtensionsOnly { get; set; }
}

/// <summary>
/// Shows the public types of another library's namespace to scripts: that of <paramref name="anyTypeOfIt"/>. Members that scripts
/// can't call are left out silently, because the library doesn't know about scripts.
/// </summary>
[AttributeUsage(AttributeTargets.Assembly, AllowMultiple = true)]
public sealed class ExposeNamespaceToLuaAttribute(Type anyTypeOfIt) : Attribute
{
    public Type AnyTypeOfIt { get; } = anyTypeOfIt;

    public Type[] Except { get; set; } = [];
}

/// <summary>Names the registration list that the generator writes for this assembly. Without it: BindCustom, order 3.</summary>
[AttributeUsage(AttributeTargets.Assembly)]
public sealed class LuaBindListAttribute(string name, int order) : Attribute
{
    public string Name { get; } = name;

    public int Order { get; } = order;
}

/// <summary>
/// Marks a registration list: a class whose static GetBindList gives an array of registration functions (<c>Action&lt;nint&gt;</c>),
/// each called with the native state. The server runs the lists by ascending order.
/// </summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class LuaBinderAttribute(int order) : Attribute
{
    public int order { get; } = order;
}
