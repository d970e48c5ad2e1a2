using System.Numerics;

namespace Engine;

/// <summary>What a camera draws. Base of mesh, skinned, sprite, line, trail and particle renderers.</summary>
public abstract class Renderer : Component
{
    private Material[]? _ownMaterials;

    /// <summary>The materials as they are; others may use the same ones.</summary>
    public Material[] SharedMaterials { get; set; } = [];

    /// <summary>The first of them; the others stay.</summary>
    public Material? SharedMaterial
    {
        get => SharedMaterials.Length > 0 ? SharedMaterials[0] : null;
        set
        {
            if (value is null)
                SharedMaterials = [];
            else
                SharedMaterials = [value, .. SharedMaterials.Skip(1)];
        }
    }

    /// <summary>Own copies, made at the first call. From then on they are what "shared" reads; they end with the renderer.</summary>
    public Material[] Materials
    {
        get
        {
            if (!ReferenceEquals(_ownMaterials, SharedMaterials) || _ownMaterials is null)
            {
                FreeOwnMaterials();
                SharedMaterials = _ownMaterials = [.. SharedMaterials.Select(m => m is null ? null! : new Material(m))];
            }

            return _ownMaterials;
        }
    }

    public Material? Material => Materials.FirstOrDefault();

    /// <summary>Higher ones are drawn over lower ones, whatever their distance. For transparent things only.</summary>
    public int SortingOrder { get; set; }

    /// <summary>Which of the <see cref="LightMaps"/> lies on it; -1 for none.</summary>
    public int LightMapIndex { get; set; } = -1;

    public Vector4 LightMapScaleOffset { get; set; } = new(1, 1, 0, 0);

    public virtual Bounds Bounds => default;

    /// <summary>Some camera saw it in the frame before this one.</summary>
    public bool IsVisible => LastSeenFrame >= Runtime.Current.Clock.FrameCount - 1;

    internal long LastSeenFrame { get; set; } = long.MinValue;

    /// <summary>Values of this renderer alone; they go before those of the material.</summary>
    internal ShaderValues? Overrides { get; set; }

    /// <summary>Overrides a value of the materials for this renderer alone, without copying them.</summary>
    public void SetVector(string name, Vector4 value) => (Overrides ??= new ShaderValues()).SetVector(ShaderProperty.Id(name), value);

    public void SetFloat(string name, float value) => SetVector(name, new Vector4(value, 0, 0, 0));

    public void SetColor(string name, Color value) => SetVector(name, value.ToVector());

    public void SetTexture(string name, Texture? value) => (Overrides ??= new ShaderValues()).SetTexture(ShaderProperty.Id(name), value);

    /// <summary>The renderer's own value; zero when it has none.</summary>
    public Vector4 GetVector(string name) => Overrides?.GetVector(ShaderProperty.Id(name), default) ?? default;

    public float GetFloat(string name) => GetVector(name).X;

    public Color GetColor(string name) => Color.FromVector(GetVector(name));

    public Texture? GetTexture(string name) => Overrides?.GetTexture(ShaderProperty.Id(name));

    /// <summary>Drops the renderer's own values: those of its materials count again.</summary>
    public void ClearValues() => Overrides = null;

    protected internal override void OnDestroyed() => FreeOwnMaterials();

    /// <summary>A copy of a renderer with materials of its own gets its own too, since those end with their renderer.</summary>
    internal override void OnCopied(Component source)
    {
        var renderer = (Renderer)source;
        if (renderer._ownMaterials is not null && ReferenceEquals(renderer._ownMaterials, renderer.SharedMaterials))
            _ = Materials;
    }

    internal override void OnAttached() => Transform.CountTreeChange();

    /// <summary>How far from a point it may show while nobody moves its parts. Infinite for what lives by itself.</summary>
    internal virtual float ReachFrom(Vector3 point) => float.PositiveInfinity;

    /// <summary>The second stage of prefetching: what the renderer refers to. See <see cref="CpuCache"/>.</summary>
    internal virtual void PrefetchFields()
    {
        CpuCache.PrefetchTransform(Transform);
        CpuCache.Prefetch(SharedMaterials);
    }

    /// <summary>The third stage: what those refer to.</summary>
    internal virtual void PrefetchContents()
    {
        foreach (Material? material in SharedMaterials)
            CpuCache.Prefetch(material, lines: 5);
    }

    /// <summary>Asked for each camera, right before <see cref="Collect"/>.</summary>
    internal virtual bool IsIn(in Frustum frustum, FrameData frame) => frustum.Sees(Bounds);

    /// <summary>Adds what a camera has to draw; called once for each camera that sees the bounds.</summary>
    internal abstract void Collect(DrawList list);

    /// <summary>Moves particles and trails on.</summary>
    internal virtual void Step(float seconds) { }

    private void FreeOwnMaterials()
    {
        foreach (Material? material in _ownMaterials ?? [])
        {
            if (material is not null)
                material.IsDestroyed = true;
        }

        _ownMaterials = null;
    }
}

public sealed class MeshRenderer : Renderer
{
    private Matrix4x4 _place;
    private Bounds _bounds;
    private bool _isKept;

    public Mesh? Mesh { get; set; }

    /// <summary>Never moves again: place and bounds are worked out once and kept.</summary>
    [NotStored]
    public bool IsStatic
    {
        get;
        set => (field, _isKept) = (value, false);
    }

    public override Bounds Bounds
    {
        get
        {
            if (_isKept)
                return _bounds;
            _place = Transform.World;
            _bounds = Mesh is null ? default : Mesh.Bounds.Transformed(_place);
            _isKept = IsStatic && Mesh is not null;
            return _bounds;
        }
    }

    /// <summary>Everything in the tree stays where it stands.</summary>
    public static void MakeStatic(SceneObject tree)
    {
        foreach (MeshRenderer renderer in tree.GetComponentsInChildren<MeshRenderer>(inactiveToo: true))
            renderer.IsStatic = true;
    }

    internal override float ReachFrom(Vector3 point) => Mesh is null ? 0 : Vector3.Distance(point, Bounds.Center) + Bounds.Size.Length();

    /// <summary>What moves is mostly small, and its centre decides.</summary>
    internal override bool IsIn(in Frustum frustum, FrameData frame) =>
        (!IsStatic && Mesh is not null && frustum.Sees(Vector3.Transform(Mesh.Bounds.Center, Transform.World))) || frustum.Sees(Bounds);

    internal override void Collect(DrawList list)
    {
        if (!Mesh.IsAlive())
            return;
        ref readonly Matrix4x4 place = ref _isKept ? ref _place : ref Transform.World;
        for (int i = 0; i < Mesh.SubMeshes.Length && i < SharedMaterials.Length; i++)
            list.Add(this, Mesh, i, SharedMaterials[i], place, Color.White);
    }
}
