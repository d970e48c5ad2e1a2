/*
 * Builds shader programs from embedded sources and keeps them for later draws. Get looks a program
 * up by its shader and features; on a miss, Head writes the defines, File loads the sources and
 * Link compiles the joined text once for each stage. FindUniforms then lists what the program can
 * be sent and fixes its texture units. A shader with a source of its own goes through LinkCustom,
 * which can fall back to the built-in program.
 */
using System.Reflection;
using System.Text;
using Silk.NET.OpenGL;
using static Engine.ShaderFeatures;

namespace Engine;

/// <summary>A uniform of a linked program, and what was last sent to it.</summary>
internal sealed class Uniform(int property, int location, UniformType type, int count, int unit)
{
    public int Property { get; } = property;

    public int Location { get; } = location;

    public UniformType Type { get; } = type;

    public int Count { get; } = count;

    /// <summary>Texture unit; -1 for numbers.</summary>
    public int Unit { get; } = unit;

    /// <summary>
    /// A program keeps its uniform values while others are in use, so what was last sent is
    /// remembered for each uniform of each program.
    /// </summary>
    public ShaderValues? SentFrom { get; set; }

    public int SentVersion { get; set; }
}

internal sealed class LinkedProgram(uint name, Uniform[] uniforms)
{
    public uint Name { get; } = name;

    public Uniform[] Uniforms { get; } = uniforms;
}

/// <summary>Compiles a program for each set of features when it is first needed.</summary>
internal sealed class GpuPrograms(GL gl, GpuState state, bool embedded)
{
    /// <summary>
    /// The array of texture names is compared by reference, so two shaders share a program only if
    /// they hold the same array; the source is compared by its text.
    /// </summary>
    private readonly Dictionary<(ShaderProgram, ShaderFeatures, string[], string?), LinkedProgram> _linked = [];
    private readonly Dictionary<string, string> _files = [];

    public int Count => _linked.Count;

    public LinkedProgram Get(Shader shader, ShaderFeatures features)
    {
        (ShaderProgram program, string[] textures, string? source) = (shader.Program, shader.Textures, shader.Source);
        if (_linked.TryGetValue((program, features, textures, source), out LinkedProgram? found))
            return found;
        string head = Head(program, features, textures);
        // The order matters, because GLSL needs a declaration before its use: the shared parts
        // come ahead of the program's own.
        string common = File("common") + (program is ShaderProgram.Ui or ShaderProgram.Screen or ShaderProgram.Caster ? "" : File("light"));
        // The name of the enum value is the file name: Crowd loads crowd.glsl. It is loaded for a
        // custom shader too, as its fallback.
        string own = File(program.ToString().ToLowerInvariant());
        return _linked[(program, features, textures, source)] = source is null
            ? Link($"{program} ({features})", head, common + own)
            : LinkCustom(shader, head, common, own);
    }

    /// <summary>A shader from an archive may be wrong, or not for this driver: then the built-in one that it names is used.</summary>
    private LinkedProgram LinkCustom(Shader shader, string head, string common, string builtIn)
    {
        try
        {
            return Link(shader.Name, head, common + shader.Source);
        }
        catch (InvalidOperationException e)
        {
            Log.Error($"Shader {e.Message}");
            // Get stores this result under the key of the custom shader, so the failed source is
            // not compiled again for the same features. If the built-in one fails as well, the
            // exception goes on to the caller.
            return Link(shader.Name, head, common + builtIn);
        }
    }

    private static string Head(ShaderProgram program, ShaderFeatures features, string[] textures)
    {
        var head = new StringBuilder();
        foreach (ShaderFeatures feature in Enum.GetValues<ShaderFeatures>())
        {
            // NormalMap and Gloss together give the lines NORMALMAP and GLOSS, which the sources
            // can test with #ifdef.
            if (feature != None && (features & feature) != 0)
                head.Append("#define ").Append(feature.ToString().ToUpperInvariant()).Append('\n');
        }

        if (program == ShaderProgram.Character)
            DefineSamplers(head, features, textures);
        return head.ToString();
    }

    /// <summary>Characters name their textures differently; the program calls them MAIN, NORMALTEXTURE and GLOSSTEXTURE.</summary>
    private static void DefineSamplers(StringBuilder head, ShaderFeatures features, string[] textures)
    {
        var declared = new StringBuilder();
        (string Role, ShaderFeatures Needs)[] roles = [("MAIN", None), ("NORMALTEXTURE", NormalMap), ("GLOSSTEXTURE", Gloss)];
        // Roles go by position: the first texture is MAIN, the second the normal map, the third
        // the gloss. A shorter list leaves out the later roles.
        for (int i = 0; i < roles.Length && i < textures.Length; i++)
        {
            // HasFlag(None) is true, so MAIN is declared whenever there is a first texture.
            if (!features.HasFlag(roles[i].Needs))
                continue;
            string first = textures[i];
            declared.Append("uniform sampler2D ").Append(first).Append("; ");
            if (features.HasFlag(TwoSets))
            {
                // Both are read: a lookup inside a branch has no defined mipmap level.
                declared.Append("uniform sampler2D ").Append(first).Append("2; ");
                // For a texture named skin, MAIN becomes a mix of skin and skin2 in which v_set
                // above 0 takes the second and anything else the first.
                head.Append("#define ").Append(roles[i].Role).Append(
                    $" mix(texture({first}, v_uv), texture({first}2, v_uv), float(v_set > 0.0))\n");
            }
            else
            {
                head.Append("#define ").Append(roles[i].Role).Append($" texture({first}, v_uv)\n");
            }
        }

        // A define ends with its line, so the declarations are joined by semicolons and spaces.
        // They take effect where the program writes SAMPLERS.
        head.Append("#define SAMPLERS ").Append(declared).Append('\n');
    }

    private string File(string name)
    {
        if (_files.TryGetValue(name, out string? text))
            return text;
        using Stream stream = Assembly.GetExecutingAssembly().GetManifestResourceStream($"Shaders/{name}.glsl")
            ?? throw new InvalidOperationException($"The program {name}.glsl is not built in");
        return _files[name] = new StreamReader(stream).ReadToEnd();
    }

    private LinkedProgram Link(string title, string head, string body)
    {
        // The version has to stand before everything else in the source, so the defines follow it.
        // OpenGL ES has no default float precision for fragment shaders, hence the extra lines.
        string version = embedded
            ? "#version 300 es\nprecision highp float;\nprecision highp int;\nprecision highp sampler2D;\n"
            : "#version 330 core\n";
        uint program = gl.CreateProgram();
        // Both stages are compiled from the same text; VERTEX and FRAGMENT tell it which half to
        // use.
        uint vertex = Compile(ShaderType.VertexShader, version + "#define VERTEX\n" + head + body);
        uint fragment = Compile(ShaderType.FragmentShader, version + "#define FRAGMENT\n" + head + body);
        gl.AttachShader(program, vertex);
        gl.AttachShader(program, fragment);
        gl.LinkProgram(program);
        if (gl.GetProgram(program, ProgramPropertyARB.LinkStatus) == 0)
            throw new InvalidOperationException($"{title} does not link: {gl.GetProgramInfoLog(program)}");
        // The shaders are still attached, so the driver only marks them and removes them together
        // with the program.
        gl.DeleteShader(vertex);
        gl.DeleteShader(fragment);
        return new LinkedProgram(program, FindUniforms(program));

        uint Compile(ShaderType kind, string source)
        {
            uint shader = gl.CreateShader(kind);
            gl.ShaderSource(shader, source);
            gl.CompileShader(shader);
            if (gl.GetShader(shader, ShaderParameterName.CompileStatus) == 0)
                throw new InvalidOperationException($"{title}, {kind}: {gl.GetShaderInfoLog(shader)}");
            return shader;
        }
    }

    private Uniform[] FindUniforms(uint program)
    {
        // Uniform1 below writes to the program in use, so this one has to be in use first.
        state.UseProgram(program);
        int count = gl.GetProgram(program, ProgramPropertyARB.ActiveUniforms), unit = 0;
        var uniforms = new Uniform[count];
        for (uint i = 0; i < count; i++)
        {
            string name = gl.GetActiveUniform(program, i, out int size, out UniformType type);
            int location = gl.GetUniformLocation(program, name), used = -1;
            if (type == UniformType.Sampler2D)
            {
                // Samplers get units 0, 1, 2 in the order in which the driver lists them. The unit
                // is set once here and stays with the program, so a draw only has to bind textures
                // to it.
                used = unit++;
                gl.Uniform1(location, used);
            }

            // The driver lists an array by its first element: lights[0] becomes lights, and its
            // length is in size.
            uniforms[i] = new Uniform(ShaderProperty.Id(name.Split('[')[0]), location, type, size, used);
        }

        return uniforms;
    }
}
