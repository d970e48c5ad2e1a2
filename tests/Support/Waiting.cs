namespace Corelay.TestSupport;

/// <summary>Waits for other threads and programs, without running frames.</summary>
public static class Waiting
{
    /// <summary>Only ends a test that would hang. A busy machine must never reach it.</summary>
    public static TimeSpan Limit { get; } = TimeSpan.FromMinutes(1);

    public static void Until(Func<bool> isSo)
    {
        if (!SpinWait.SpinUntil(isSo, Limit))
            throw new TimeoutException("Waited too long.");
    }
}
