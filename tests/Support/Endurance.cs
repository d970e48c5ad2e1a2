namespace Corelay.TestSupport;

/// <summary>Tests that try chance after chance run few rounds, and all of them with CORELAY_ENDURANCE=full in the environment.</summary>
public static class Endurance
{
    private const long Megabyte = 1 << 20, MaxHeapGrowth = 2 * Megabyte, MaxProcessGrowth = 24 * Megabyte;

    public static bool IsFull => Environment.GetEnvironmentVariable("CORELAY_ENDURANCE") == "full";

    public static int Rounds(int few, int full) => IsFull ? full : few;

    /// <summary>
    /// Plays the rounds. In the full run, which has its process for itself, the second half of them must leave no more memory in use
    /// than the first: neither on the heap nor outside it, where the decoders work.
    /// </summary>
    public static void WithoutGrowth(int few, int full, Action<int> play)
    {
        int rounds = Rounds(few, full);
        (long Heap, long Process) halfWay = default;
        for (int round = 0; round < rounds; round++)
        {
            if (IsFull && round == rounds / 2)
                halfWay = MemoryInUse();
            play(round);
        }
        if (!IsFull)
            return;

        (long heap, long process) = MemoryInUse();
        string figures = $"{rounds} rounds. Half way and at the end: heap {halfWay.Heap / 1024} and {heap / 1024} KB, " +
            $"process {halfWay.Process / Megabyte} and {process / Megabyte} MB";
        Console.WriteLine(figures);
        if (heap - halfWay.Heap > MaxHeapGrowth || process - halfWay.Process > MaxProcessGrowth)
            throw new InvalidOperationException($"Memory has grown. {figures}");
    }

    private static (long Heap, long Process) MemoryInUse()
    {
        long heap = GC.GetTotalMemory(forceFullCollection: true);
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        return (heap, Environment.WorkingSet);
    }
}
