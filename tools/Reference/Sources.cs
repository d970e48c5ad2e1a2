/*
 * Parses a project's C# files into a Roslyn compilation and reads the comments above declarations.
 * Read takes one project at a time, and the projects that it uses must be read before it, because
 * their compilations become its references. Comment goes from a symbol back to its syntax and has
 * LuaText turn the lines into plain text.
 */
using System.Xml.Linq;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;

namespace Corelay.Reference;

/// <summary>Reads a project's declarations and comments. Its packages stay unknown: scripts see nothing of them.</summary>
internal static class Sources
{
    /// <summary>
    /// A build generates these usings into "obj", which Read leaves out. Without them, names such
    /// as List would stay unresolved.
    /// </summary>
    private static readonly string[] s_implicitUsings =
        ["System", "System.Collections.Generic", "System.IO", "System.Linq", "System.Net.Http", "System.Threading",
            "System.Threading.Tasks"];

    /// <summary>
    /// With documentation mode None, "///" lines remain ordinary comment trivia, which Comment
    /// reads as text.
    /// </summary>
    private static readonly CSharpParseOptions s_parsing = new(LanguageVersion.Latest, DocumentationMode.None);

    /// <summary>
    /// The platform list also names the running program's own libraries, so only assemblies from
    /// the runtime's folder are kept.
    /// </summary>
    private static readonly MetadataReference[] s_framework =
    [
        .. ((string)AppContext.GetData("TRUSTED_PLATFORM_ASSEMBLIES")!).Split(Path.PathSeparator)
            .Where(path => Path.GetDirectoryName(path) == Path.GetDirectoryName(typeof(object).Assembly.Location))
            .Select(path => MetadataReference.CreateFromFile(path)),
    ];

    public static Compilation Read(string sourceFolder, string project, params Compilation[] used)
    {
        string folder = Path.Combine(sourceFolder, project);
        // Sorting and AsOrdered keep the trees in the same order on every run, although they are
        // parsed in parallel.
        IEnumerable<SyntaxTree> files = Directory.GetFiles(folder, "*.cs", SearchOption.AllDirectories)
            .Where(path => Path.GetRelativePath(folder, path).Split(Path.DirectorySeparatorChar)[0] is not ("bin" or "obj"))
            .Order(StringComparer.Ordinal).AsParallel().AsOrdered()
            .Select(path => CSharpSyntaxTree.ParseText(File.ReadAllText(path), s_parsing, path));
        // Nullable annotations must be enabled, because LuaTypes derives its marks for nil from
        // them.
        return CSharpCompilation.Create(project, [GlobalUsings(folder), .. files],
            [.. s_framework, .. used.Select(other => other.ToMetadataReference())],
            new CSharpCompilationOptions(OutputKind.DynamicallyLinkedLibrary, nullableContextOptions: NullableContextOptions.Enable));
    }

    /// <summary>The comment lines right above a declaration, as plain text. Plain "//" lines count only when asked for.</summary>
    public static string Comment(ISymbol? symbol, bool takesPlainLines = false) =>
        symbol?.OriginalDefinition.DeclaringSyntaxReferences.Select(place => Comment(place.GetSyntax(), takesPlainLines))
            .FirstOrDefault(text => text.Length > 0) ?? "";

    private static string Comment(SyntaxNode node, bool takesPlainLines)
    {
        // A field's symbol points at the declarator, after the type, but the comment stands before
        // the whole declaration, two levels up.
        if (node is VariableDeclaratorSyntax { Parent.Parent: { } field })
            node = field;
        // SkipLast drops the indentation in front of the declaration itself. Reading backwards
        // then keeps only the unbroken run of comment lines nearest to it, so a blank line cuts
        // off whatever stands above.
        IEnumerable<string> lines = node.GetLeadingTrivia().ToFullString().Split('\n').SkipLast(1).Select(line => line.Trim())
            .Reverse().TakeWhile(line => line.StartsWith(takesPlainLines ? "//" : "///", StringComparison.Ordinal)).Reverse();
        return LuaText.WithoutXml(string.Join(' ', lines.Select(line => line.TrimStart('/', ' '))));
    }

    private static SyntaxTree GlobalUsings(string folder)
    {
        // An item with an alias becomes "Alias = Include", which completes a "global using" alias
        // below.
        IEnumerable<string> declared = Directory.GetFiles(folder, "*.props").SelectMany(path => XDocument.Load(path).Descendants("Using"))
            .Select(item => (item.Attribute("Alias") is { } alias ? $"{alias.Value} = " : "") + item.Attribute("Include")!.Value);
        return CSharpSyntaxTree.ParseText(string.Concat(s_implicitUsings.Concat(declared).Select(name => $"global using {name};")),
            s_parsing);
    }
}
