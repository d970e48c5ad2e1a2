namespace Engine;

internal struct DrawCall
{
    public Material Material;

    /// <summary>Of the material, kept here so that batching needn't read every material again.</summary>
    public ulong BatchKey;
    public int Queue;

    /// <summary>Null for a range of indices out of <see cref="Canvas"/> or, without one, out of <see cref="FrameData"/>.</summary>
    public Mesh? Mesh;
    public int SubMesh;
    public UiDrawList? Canvas;
    public int FirstIndex;
    public int IndexCount;
    public int FirstInstance;
    public int InstanceCount;

    /// <summary>Values of a renderer that can't travel with the instances.</summary>
    public ShaderValues? Overrides;

    /// <summary>Takes the place of the material's main texture.</summary>
    public Texture? Texture;
    public Texture? LightMap;

    /// <summary>In pixels of the target.</summary>
    public Rect? Clip;
    public bool Skinned;

    /// <summary>Number of the first instance in <see cref="SoftwareSkinning"/>.</summary>
    public int FirstFigure;

    /// <summary>Its figures were offered to the <see cref="CrowdRasterizer"/>.</summary>
    public bool IsInCrowd;

    /// <summary>A negative scale has reversed the winding of the triangles.</summary>
    public bool Mirrored;
    public bool IsParticles;

    /// <summary>Draws only where something hides the mesh, in one colour.</summary>
    public bool IsSilhouette;

    /// <summary>The texture is shown once, so its opposite edge must not bleed in.</summary>
    public bool ClampsTextures;

    /// <summary>See <see cref="NearFloor"/>.</summary>
    public bool SkipsMipmaps;

    public readonly Texture? FindTexture(int property, ShaderValues globals) =>
        (Texture is not null && property == TextureSlots.Main ? Texture : null)
        ?? (Overrides is null ? null : TextureSlots.Find(Overrides, property))
        ?? TextureSlots.Find(Material.Values, property)
        ?? globals.GetTexture(property);

    /// <summary>Whether the other's instances can be drawn by this call.</summary>
    public readonly bool CanTake(in DrawCall other) =>
        Mesh is not null && Mesh == other.Mesh && SubMesh == other.SubMesh && Overrides is null && other.Overrides is null
        && LightMap == other.LightMap && Mirrored == other.Mirrored && Skinned == other.Skinned && IsSilhouette == other.IsSilhouette
        && BatchKey == other.BatchKey && Queue == other.Queue;
}
