using System.Runtime.CompilerServices;
using System.Runtime.Intrinsics.X86;

namespace Engine;

/// <summary>
/// Hundreds of figures don't fit the processor's cache, and a pass over them would wait for memory at every reference that it follows.
/// So a pass prefetches in stages: the object that is due a few turns on, and for nearer turns what their objects refer to.
/// </summary>
public static unsafe class CpuCache
{
    private const int LineBytes = 64;

    /// <summary>Starts loading the first cache lines of an object. Only a hint: null, or an address that has moved, does no harm.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static void Prefetch(object? target, int lines = 1)
    {
        if (!Sse.IsSupported || target is null)
            return;
        byte* start = (byte*)Unsafe.As<object, nint>(ref target);
        for (int line = 0; line < lines; line++)
            Sse.Prefetch0(start + (line * LineBytes));
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static void PrefetchTransform(Transform? transform) => Prefetch(transform, lines: 5);

    /// <summary>As much of it as a move of the parent touches.</summary>
    public static void PrefetchFirstChild(Transform parent) => Prefetch(parent.FirstChild, lines: 3);
}
