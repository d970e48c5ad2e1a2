namespace Engine;

/// <summary>One shared random source with a seed that can be set.</summary>
public sealed class RandomSource
{
    private Random _source = new();
    private uint _seedsGiven;

    public void Seed(int seed) => _source = new Random(seed);

    /// <summary>For something with dice of its own. Never 0, and the same row of seeds in every run.</summary>
    internal uint NextOwnSeed() => (++_seedsGiven * 2654435761) | 1;

    /// <summary>Without the upper end; equal ends give the lower.</summary>
    public int Range(int low, int high) => high <= low ? low : _source.Next(low, high);

    /// <summary>With both ends.</summary>
    public float Range(float low, float high) => low + ((high - low) * (float)(_source.Next(1 << 24) / (double)((1 << 24) - 1)));
}
