/*
 * Keeps one entry per pair of material and mask, with a count of its users. Add finds or makes the
 * entry and hands out its copy; Remove takes that copy back and counts down. The mask's area is a
 * value stored in the copy, so Update must write it again whenever a mask or the screen changes.
 * Without a camera no area can be worked out, so Camera has to be set before Add.
 */
using Engine;
using static Corelay.Scene.ShaderManager;

namespace Corelay.Ui;

/// <summary>Copies of effect materials that draw only inside a mask. All effects with one material under one mask share a copy.</summary>
internal sealed class ClippedMaterials
{
    /// <summary>
    /// From a material's shader name to the shader that replaces it in the copy. A name without an
    /// entry here means no clipping.
    /// </summary>
    private static readonly Dictionary<string, string> s_clippingShaders = new()
    {
        [ParticlesAdditive] = ShaderUIParticlesAdditive,
        [ParticlesAlphaBlended] = ShaderUIParticlesAlphaBlend,
        [ShaderXuLieAdditive] = ShaderUIXuLieAdditive,
        [ShaderXuLieAlphaBlend] = ShaderUIXuLieAlphaBlend,
    };

    private readonly List<Entry> _entries = [];

    public ClippedMaterials() => Runtime.Current.Resized += () => Update(static _ => true);

    public Camera? Camera { get; set; }

    /// <summary>One more user of the copy. A material that can't be clipped comes back as it is.</summary>
    public Material Add(Material material, RectMask mask)
    {
        // Handed back uncounted, so a later Remove finds no entry for it and does nothing.
        if (!material.IsAlive() || Camera is null)
            return material!;
        Entry? entry = _entries.Find(known => known.Mask == mask && known.Original == material) ?? NewEntry(material, mask);
        if (entry is null)
            return material;
        entry.Users++;
        entry.Copy.SetVector(MaskArea.Property, MaskArea.Of(mask, Camera));
        return entry.Copy;
    }

    /// <summary>The copy ends with its last user. Other materials are ignored.</summary>
    public void Remove(Material copy)
    {
        // The count drops only if the copy is known. With two users, the first call leaves 1 and
        // returns; the second reaches 0 and goes on to destroy.
        if (_entries.Find(known => known.Copy == copy) is not { } entry || --entry.Users > 0)
            return;
        _entries.Remove(entry);
        EngineObject.DestroyNow(copy, assetsToo: true);
    }

    /// <summary>These masks have moved on the screen.</summary>
    public void Update(Predicate<RectMask> hasMoved)
    {
        foreach (Entry entry in _entries)
        {
            if (Camera is not null && hasMoved(entry.Mask))
                entry.Copy.SetVector(MaskArea.Property, MaskArea.Of(entry.Mask, Camera));
        }
    }

    /// <summary>
    /// Destroys the copies whatever their counts; a Remove that comes afterwards finds no entry.
    /// </summary>
    public void Clear()
    {
        _entries.ForEach(static entry => EngineObject.DestroyNow(entry.Copy, assetsToo: true));
        _entries.Clear();
    }

    private Entry? NewEntry(Material material, RectMask mask)
    {
        if (material.Shader.Name is ShaderUIParticlesAdditive or ShaderUIParticlesAlphaBlend)
        {
            Runtime.Current.Log.WriteOnce(LogKind.Error,
                $"can use ShaderUIParticlesAdditive or ShaderUIParticlesAlphaBlend on UIParticle , shader name = {material.Name}");
        }
        if (!s_clippingShaders.TryGetValue(material.Shader.Name, out string? name))
            return null;
        // Nothing is stored on failure, so the next Add looks for the shader again.
        if (Managers.Shader.FindShader(name) is not { } shader)
        {
            Log.Error($"can find shader on UIParticle , shader path = {name}");
            return null;
        }
        _entries.Add(new Entry(material, mask, new Material(material) { Shader = shader }));
        return _entries[^1];
    }

    private sealed class Entry(Material original, RectMask mask, Material copy)
    {
        public readonly Material Original = original;
        public readonly RectMask Mask = mask;
        public readonly Material Copy = copy;
        /// <summary>
        /// Starts at 0; Add counts the first user too.
        /// </summary>
        public int Users;
    }
}
