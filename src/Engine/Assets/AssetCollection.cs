using System.Numerics;
using System.Runtime.CompilerServices;
using System.Text.Json.Nodes;

namespace Engine;

/// <summary>
/// Assets of one origin: an archive, or what is built in. Loading has two halves. Preparing reads and decodes files, with all that
/// they link to, on any thread. Finishing makes the objects, on the main thread, and costs little.
/// </summary>
internal sealed class AssetCollection
{
    /// <summary>Templates in templates: a longer row would use up the stack.</summary>
    private const int MaxNested = 16;

    /// <summary>For whoever wants a sprite and names a texture.</summary>
    private static readonly ConditionalWeakTable<Texture, Sprite> s_wholeSprites = [];

    private readonly AssetStore _store;
    private readonly AssetFiles _files;
    private readonly List<AssetEntry> _entries = [];
    private readonly Dictionary<string, List<AssetEntry>> _byName = [];

    private List<AssetEntry>? _modelClips;
    private volatile bool _isClosed;

    public AssetCollection(AssetStore store, AssetFiles files, string name)
    {
        (_store, _files, Name) = (store, files, name);
        Add(files);
    }

    public string Name { get; }

    public void Add(AssetFiles more)
    {
        _modelClips = null;
        foreach (AssetEntry entry in more.List())
        {
            entry.Files = more;
            _entries.Add(entry);
            if (!_byName.TryGetValue(entry.Name, out List<AssetEntry>? namesakes))
                _byName.Add(entry.Name, namesakes = []);
            namesakes.Add(entry);
        }
    }

    public void Close()
    {
        _isClosed = true;
        _files.Dispose();
    }

    /// <summary>The asset of that name which fits the wanted class, or one that can give such a part.</summary>
    public AssetEntry? Find(string name, Type type)
    {
        List<AssetEntry>? namesakes = _byName.GetValueOrDefault(name);
        return namesakes?.Find(e => e.Fits(type)) ?? ModelClips(type).Find(e => e.Name == name) ?? namesakes?.Find(e => GivesPart(e, type));
    }

    public IEnumerable<AssetEntry> FindAll(Type type) => _entries.Where(e => e.Fits(type)).Concat(ModelClips(type));

    /// <summary>An asset and its parts: a texture and its sprites, or the clips of a model.</summary>
    public IEnumerable<AssetEntry> FindWithParts(string name, Type type) =>
        FindAll(type).Where(
            e => e.Name == name || e.Model?.Name == name || (e.Kind == AssetKind.Sprite && (string?)e.Description?["of"] == name));

    /// <summary>Reads and decodes assets and all that they link to, so that finishing them waits for nothing. Any thread.</summary>
    public void Prepare(IEnumerable<AssetEntry> wanted, Operation operation)
    {
        // In waves, not one inside the other: links may lead round in circles or through thousands of templates.
        (AssetCollection Owner, AssetEntry Entry)[] wave = [.. wanted.Select(entry => (this, entry))];
        var known = new HashSet<AssetEntry>(wave.Select(next => next.Entry));
        var counting = new Lock();
        float done = 0;
        while (wave.Length > 0)
        {
            Parallel.ForEach(wave, next =>
            {
                next.Owner.DecodeOnce(next.Entry.Model ?? next.Entry);
                lock (counting)
                {
                    done++;
                    // Templates are read in no time, and nobody knows yet how much they lead to.
                    if (next.Entry.Prepared is not JsonObject)
                        operation.Progress = Math.Max(operation.Progress, done / known.Count);
                }
            });
            wave = [.. wave.SelectMany(next => next.Owner.Links(next.Entry)).Where(link => known.Add(link.Entry))];
        }
    }

    /// <summary>Makes the object that was prepared, or gives the one that exists. Main thread.</summary>
    public EngineObject? Finish(AssetEntry entry, Type type)
    {
        if (entry.Model is { } model)
            return entry.Made ??= (Finish(model, typeof(SceneObject)) as SceneObject)?.GetComponent<Animation>()?[entry.Name]?.Clip;
        EngineObject? made = entry.Made;
        if (made is null)
        {
            DecodeOnce(entry);
            if (entry.IsBroken || entry.Prepared is not { } prepared)
                return null;
            made = MakeOnce(entry, prepared);
        }

        return made is null || type.IsInstanceOfType(made) ? made : PartOf(made, type);
    }

    /// <summary>A level's root objects, in no level yet; null when it is broken. Main thread.</summary>
    public List<SceneObject>? MakeLevel(AssetEntry entry)
    {
        DecodeOnce(entry);
        try
        {
            return entry.Prepared is JsonObject json ? new TemplateReader(this, entry.Name).ReadLevel(json) : null;
        }
        catch (Exception e)
        {
            MarkBroken(entry, e);
            return null;
        }
    }

    /// <summary>Another asset by its name here, or by "archive:name". Null is told in the log.</summary>
    public EngineObject? Resolve(string link, Type type)
    {
        (AssetCollection? owner, AssetEntry? entry) = Locate(link, type);
        if (entry is not null)
            return owner!.Finish(entry, type);
        Log.Error($"{Name}: nothing named \"{link}\" ({type.Name}) is there" + (owner is null ? "; its archive is not open" : ""));
        return null;
    }

    /// <summary>Ends every object that was loaded from here and still lives.</summary>
    public void DestroyLoaded()
    {
        foreach (AssetEntry entry in _entries.Concat(_modelClips ?? []))
        {
            if (entry.Made is { } made)
                EngineObject.DestroyNow(made, assetsToo: true);
        }
    }

    /// <summary>
    /// The clips inside the models, for whoever asks for clips. Their names are read when that first happens. Main thread.
    /// </summary>
    private List<AssetEntry> ModelClips(Type wanted) =>
        wanted != typeof(AnimationClip) ? [] : _modelClips ??= [.. _entries.Where(e => e.Kind == AssetKind.Model).SelectMany(ClipsOf)];

    private IEnumerable<AssetEntry> ClipsOf(AssetEntry model)
    {
        try
        {
            return [.. new GltfHeader(model.Files.Read(model.File)).ClipNames
                .Select(name => new AssetEntry(name, AssetKind.Clip, model.File) { Model = model })];
        }
        catch (Exception e)
        {
            if (!model.IsBroken && !_isClosed)
                MarkBroken(model, e);
            return [];
        }
    }

    private void DecodeOnce(AssetEntry entry)
    {
        lock (entry.Decoding)
        {
            if (entry.Made is not null || entry.Prepared is not null || entry.IsBroken)
                return;
            try
            {
                entry.Prepared = Decode(entry);
            }
            catch (Exception e)
            {
                // Nobody waits for what an archive held that was closed meanwhile.
                if (!_isClosed)
                    MarkBroken(entry, e);
            }
        }
    }

    private EngineObject? MakeOnce(AssetEntry entry, object prepared)
    {
        _store.Nesting++;
        try
        {
            if (entry.IsBeingMade)
                throw new InvalidDataException("it contains itself");
            if (_store.Nesting > MaxNested)
                throw new InvalidDataException($"it lies inside {MaxNested} others that hold each other");
            entry.IsBeingMade = true;
            EngineObject made = Make(entry, prepared);

            // A built-in shader keeps its name, and outlives the archive that names it.
            if (made is Shader { Source: null })
                return made;
            made.Name = entry.Name;
            entry.Made = made;
            return made;
        }
        catch (Exception e)
        {
            MarkBroken(entry, e);
            return null;
        }
        finally
        {
            entry.Prepared = null;
            entry.IsBeingMade = false;
            _store.Nesting--;
        }
    }

    private object Decode(AssetEntry entry) => entry.Kind switch
    {
        AssetKind.Texture => DecodeTexture(entry),
        AssetKind.Sound => SoundFile.Read(entry.Files.Read(entry.File), entry.Name),
        AssetKind.Model => new ModelFile(entry.Files.Read(entry.File), entry.Name, (bool?)entry.Description?["figure"], entry.ReadBeside),
        AssetKind.Template or AssetKind.Level or AssetKind.Material or AssetKind.Clip =>
            AssetFiles.ParseJson(entry.Files.Read(entry.File)),
        AssetKind.Sprite => entry.Description!,
        _ => entry.Files.Read(entry.File),
    };

    private EngineObject Make(AssetEntry entry, object prepared) => (entry.Kind, prepared) switch
    {
        (AssetKind.Texture or AssetKind.Sound, EngineObject done) => done,
        (AssetKind.Model, ModelFile model) => MakeModel(entry, model),
        (AssetKind.Template, JsonObject json) => new TemplateReader(this, entry.Name).Read(json),
        (AssetKind.Material, JsonObject json) => MaterialReader.Read(json, this),
        (AssetKind.Clip, JsonObject json) => ClipReader.Read(json, entry.Name),
        (AssetKind.Sprite, JsonObject json) => MakeSprite(json),
        (AssetKind.Shader, byte[] text) => Shader.Read(System.Text.Encoding.UTF8.GetString(text), entry.Name),
        (AssetKind.Font, byte[] bytes) => Font.FromBytes(bytes, entry.Name) ?? throw new InvalidDataException("is no font"),
        (AssetKind.Text or AssetKind.Bytes, byte[] bytes) => new TextAsset { Bytes = bytes },
        _ => throw new InvalidDataException($"a {entry.Kind} can't be loaded as an object"),
    };

    /// <summary>Its line may say "readable", "data" (alpha is no transparency) and "wrap".</summary>
    private static Texture DecodeTexture(AssetEntry entry)
    {
        JsonObject line = entry.Description ?? [];
        bool readable = (bool?)line["readable"] ?? false, isData = (bool?)line["data"] ?? false;
        Texture texture = Texture.FromBytes(entry.Files.Read(entry.File), entry.Name, readable, isData)
            ?? throw new InvalidDataException("not an image that can be read");
        texture.Wrap = (TextureWrap)ValueReader.Read(line["wrap"], typeof(TextureWrap))!;
        return texture;
    }

    private SceneObject MakeModel(AssetEntry entry, ModelFile model)
    {
        if (model.LeftOut.Count > 0 && !entry.WasWarnedOf)
            Log.Warning($"{Name}: model \"{entry.Name}\" ({entry.File}) is drawn without {string.Join("; ", model.LeftOut)}");
        entry.WasWarnedOf = true;
        return model.MakeTemplate(
            (string?)entry.Description?["material"] is { } material ? (Material?)Resolve(material, typeof(Material)) : null);
    }

    private Sprite MakeSprite(JsonObject json)
    {
        var texture = (Texture?)Resolve((string?)json["of"] ?? "", typeof(Texture)) ?? StandIns.Current.Texture;
        var whole = new Rect(0, 0, texture.Width, texture.Height);
        return new Sprite(
            texture,
            json["rect"] is { } rect ? (Rect)ValueReader.Read(rect, typeof(Rect))! : whole,
            json["pivot"] is { } pivot ? (Vector2)ValueReader.Read(pivot, typeof(Vector2))! : new Vector2(0.5f),
            json["border"] is { } border ? (Vector4)ValueReader.Read(border, typeof(Vector4))! : default);
    }

    private (AssetCollection? Owner, AssetEntry? Entry) Locate(string link, Type type)
    {
        int colon = link.IndexOf(':', StringComparison.Ordinal);
        if (colon >= 0)
        {
            AssetCollection? other = _store.FindOpen(link[..colon]);
            return (other, other?.Find(link[(colon + 1)..], type));
        }

        if (Find(link, type) is { } own)
            return (this, own);
        AssetCollection builtIn = _store.BuiltInAssets;
        return (builtIn, builtIn.Find(link, type));
    }

    // Any text in a template may name something that takes long to decode. Only the names of nodes never do, though many sound like assets.
    private IEnumerable<(AssetCollection Owner, AssetEntry Entry)> Links(AssetEntry entry)
    {
        if (entry.Prepared is not JsonObject json)
            yield break;
        foreach (string text in Texts(json))
        {
            if (Locate(text, typeof(EngineObject)) is ({ } owner, { } linked) && linked != entry)
                yield return (owner, linked);
        }
    }

    private static IEnumerable<string> Texts(JsonNode? node) => node switch
    {
        JsonObject o => o.Where(member => member.Key is not ("name" or "type")).SelectMany(member => Texts(member.Value)),
        JsonArray a => a.SelectMany(Texts),
        JsonValue v when v.TryGetValue(out string? text) => [text],
        _ => [],
    };

    private static Sprite WholeSprite(Texture texture) =>
        new(texture, new Rect(0, 0, texture.Width, texture.Height), new Vector2(0.5f)) { Name = texture.Name };

    private static bool GivesPart(AssetEntry entry, Type type) =>
        (entry.Kind == AssetKind.Texture && type == typeof(Sprite))
        || (entry.Kind == AssetKind.Model && (type == typeof(Mesh) || type == typeof(AnimationClip)));

    private static EngineObject? PartOf(EngineObject whole, Type type) => whole switch
    {
        Texture texture when type == typeof(Sprite) => s_wholeSprites.GetValue(texture, WholeSprite),
        SceneObject model when type == typeof(Mesh) =>
            model.GetComponentInChildren<SkinnedRenderer>(inactiveToo: true)?.Mesh
                ?? model.GetComponentInChildren<MeshRenderer>(inactiveToo: true)?.Mesh,
        SceneObject model when type == typeof(AnimationClip) => model.GetComponent<Animation>()?.DefaultClip,
        _ => null,
    };

    private void MarkBroken(AssetEntry entry, Exception e)
    {
        entry.IsBroken = true;
        Log.Error($"{Name}: {entry.Kind.ToString().ToLowerInvariant()} \"{entry.Name}\" can't be loaded: {e.Message}");
    }
}
