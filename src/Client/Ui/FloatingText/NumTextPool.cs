using Corelay.Game.ObjectPool;
using Engine;

namespace Corelay.Ui;

/// <summary>Spare numbers, kept whole with their glyphs.</summary>
public static class NumTextPool
{
    private static Idle Pool => Runtime.Current.Get<Idle>();

    public static NumText Get()
    {
        // An idle number ends with the screen in which it was left.
        while (Pool.Get() is { } number)
        {
            if (number.IsAlive)
                return number;
        }
        return new NumText();
    }

    public static void Put(NumText number) => Pool.Put(number);

    private sealed class Idle() : TUSObjectPool<NumText>(autoAlloc: false);
}
