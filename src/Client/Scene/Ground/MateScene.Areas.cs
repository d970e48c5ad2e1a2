using Corelay.Formats;
using Engine;

namespace Corelay.Scene;

// Parts of the ground that are closed for a while. The scripts say which areas are open.
public sealed partial class MateScene
{
    private AreaMasks? _areas;

    /// <summary>The open areas, a bit for each; 0 when nothing is closed.</summary>
    public uint areaAloneMaskFlag { get; set; }

    /// <summary>Takes the file that says which areas the cells belong to, or null for a scene without areas.</summary>
    public void SetAreaAloneData(byte[]? info)
    {
        areaAloneMaskFlag = 0;
        _areas = null;
        if (info is null)
            return;

        (uint magic, AreaMasks areas) = AreaMasks.Read(info);
        if (magic != AreaMasks.Magic)
            Assert("res is old, build");
        if (areas.Width != mateWidth || areas.Height != mateHeight)
            Assert($"the areas are made for {areas.Width} × {areas.Height} cells, the ground has {mateWidth} × {mateHeight}");
        _areas = areas;
    }

    /// <summary>Opens one more area, counted from 1. With 0 nothing is closed any more.</summary>
    public void SetAreaAloneMaskFlag(uint flag) => areaAloneMaskFlag = flag == 0 ? 0 : areaAloneMaskFlag | (1u << (int)((flag - 1) % 32));

    public void SetAreaAloneMaskFlagRaw(uint mask) => areaAloneMaskFlag = mask;

    // A file that is too short for the ground closes nothing.
    private FreeCells Free => areaAloneMaskFlag != 0 && _areas is { } areas && areas.Masks.Length >= _grid!.Walk.Length
        ? new FreeCells(_grid.Walk, areas.Masks, areaAloneMaskFlag)
        : new FreeCells(_grid!.Walk, [], 0);

    private static void Assert(string text) => Runtime.Current.Log.Write(LogKind.Assertion, text);
}
