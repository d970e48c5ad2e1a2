namespace Corelay.Resources;

/// <summary>Some editions replace a few assets by their own, which lie in a folder of the edition's name.</summary>
internal static class EditionResource
{
    /// <summary>Puts the edition's archive and asset in place of the usual ones, when there is an edition and the row has such.</summary>
    public static void Apply(string edition, bool hasOwn, ref string archive, ref string asset, ref string? archivePattern,
        ref string? editionAsset)
    {
        if (!hasOwn || edition.Length == 0)
            return;
        archive = (archivePattern ?? "").Replace("{0}", edition, StringComparison.Ordinal);
        asset = editionAsset ?? "";
        archivePattern = editionAsset = null;
    }
}
