using System.Text.Json.Nodes;

namespace Engine;

internal enum AssetKind
{
    Template,
    Level,
    Texture,
    Sprite,
    Sound,
    Model,
    Material,
    Clip,
    Shader,
    Font,
    Text,
    Bytes,
}

/// <summary>One line of a collection's list: what there is, not yet what it holds.</summary>
internal sealed class AssetEntry(string name, AssetKind kind, string file, JsonObject? description = null)
{
    private readonly WeakReference<EngineObject?> _made = new(null);

    public string Name { get; } = name;

    public AssetKind Kind { get; } = kind;

    public AssetFiles Files { get; set; } = null!;

    public string File { get; } = file;

    /// <summary>What else the list says: the rectangle of a sprite, the material of a model.</summary>
    public JsonObject? Description { get; } = description;

    /// <summary>For a clip inside a model: that model.</summary>
    public AssetEntry? Model { get; init; }

    /// <summary>Held while one decodes it, so that it is decoded once.</summary>
    public Lock Decoding { get; } = new();

    /// <summary>What the file holds, ready to become an object on the main thread.</summary>
    public object? Prepared { get; set; }

    /// <summary>Broken ones are told once and stay null.</summary>
    public bool IsBroken { get; set; }

    /// <summary>What a model lacks is told once, however often it is loaded.</summary>
    public bool WasWarnedOf { get; set; }

    /// <summary>A template that is being made can't be a part of itself.</summary>
    public bool IsBeingMade { get; set; }

    /// <summary>The shared object, as long as somebody holds it.</summary>
    public EngineObject? Made
    {
        get => _made.TryGetTarget(out EngineObject? o) && !o.IsDestroyed ? o : null;
        set => _made.SetTarget(value);
    }

    /// <summary>Another file of the same collection, by its path from this one. It can't lead out of the collection.</summary>
    public byte[] ReadBeside(string path)
    {
        List<string> steps = [.. File.Split('/')[..^1]];
        foreach (string step in path.Split('/', '\\'))
        {
            if (step == ".." && steps.Count > 0)
                steps.RemoveAt(steps.Count - 1);
            else if (step != ".")
                steps.Add(step);
        }

        return Files.Read(string.Join('/', steps));
    }

    /// <summary>Whether somebody who asks for such objects means this one.</summary>
    public bool Fits(Type type) => type.IsAssignableFrom(Kind switch
    {
        AssetKind.Template or AssetKind.Model => typeof(SceneObject),
        AssetKind.Texture => typeof(Texture),
        AssetKind.Sprite => typeof(Sprite),
        AssetKind.Sound => typeof(AudioClip),
        AssetKind.Material => typeof(Material),
        AssetKind.Clip => typeof(AnimationClip),
        AssetKind.Shader => typeof(Shader),
        AssetKind.Font => typeof(Font),
        AssetKind.Level => typeof(Level),
        _ => typeof(TextAsset),
    });
}
