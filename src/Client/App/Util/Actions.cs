using System.Collections;

namespace Corelay.App;

/// <summary>Generic callback types.</summary>
public static class Actions
{
    /// <summary>Gets what was loaded. True: the caller keeps it, and the archive stays; false: the archive may go.</summary>
    public delegate bool BoolAction<in T>(T value);

    /// <summary>Gives a routine that does the work for the value.</summary>
    public delegate IEnumerator IEnumeratorAction<in T>(T value);
}

/// <summary>Tolerances that several subsystems share.</summary>
public static class CommonValue
{
    /// <summary>A remaining distance or turn below this counts as none.</summary>
    public static float CommonDiff = 0.01f;
}
