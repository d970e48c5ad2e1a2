using System.Diagnostics;

namespace Engine.Tests;

internal static class Waiting
{
    /// <summary>Runs frames until another thread or the system has done its part. The limit only ends a test that would hang.</summary>
    public static void Until(Func<bool> isSo)
    {
        var waited = Stopwatch.StartNew();
        while (!isSo())
        {
            Assert.True(waited.Elapsed < TimeSpan.FromMinutes(1), "It did not happen");
            Runtime.Current.Frame();
            Thread.Sleep(1);
        }
    }
}
