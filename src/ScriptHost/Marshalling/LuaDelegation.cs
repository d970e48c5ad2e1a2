using System.Reflection;

namespace Sarvil;

/// <summary>
/// The adapters that make host delegates of script functions: static methods that take the function's handle and then the delegate's
/// arguments. The generator writes a class of them for each assembly, one for each signature that exposed members take.
/// </summary>
public static class LuaDelegation
{
    private static readonly List<Type> s_collections = [];

    internal static IEnumerable<MethodInfo> Adapters =>
        s_collections.SelectMany(collection =>
            collection.GetMethods(BindingFlags.Static | BindingFlags.NonPublic | BindingFlags.DeclaredOnly));

    public static void Add(Type collection)
    {
        if (!s_collections.Contains(collection)) s_collections.Add(collection);
    }
}
