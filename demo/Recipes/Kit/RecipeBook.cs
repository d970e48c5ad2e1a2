using System.Reflection;
using System.Text.Json.Nodes;

namespace Corelay.Demo.Recipes;

/// <summary>Marks a static method that turns an order's parameters into a file's bytes, and names it for orders.</summary>
[AttributeUsage(AttributeTargets.Method)]
internal sealed class RecipeAttribute(string name) : Attribute
{
    public string Name => name;
}

/// <summary>Everything that can be ordered in "make.json" and under "make" in "archive.json", by name.</summary>
public static class RecipeBook
{
    public static IReadOnlyDictionary<string, Func<JsonObject, byte[]>> All { get; } = (
        from type in typeof(RecipeBook).Assembly.GetTypes()
        from method in type.GetMethods(BindingFlags.Public | BindingFlags.Static)
        let recipe = method.GetCustomAttribute<RecipeAttribute>()
        where recipe is not null
        orderby recipe.Name
        select (recipe.Name, Make: method.CreateDelegate<Func<JsonObject, byte[]>>())).ToDictionary();

    /// <summary>Changes with the code that the recipe uses, and with no other.</summary>
    public static string VersionOf(string recipe) => RecipeVersions.Of(All[recipe].Method.DeclaringType!);
}
