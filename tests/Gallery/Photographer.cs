using System.Collections;
using Engine;

namespace Corelay.Gallery;

internal static class Photographer
{
    /// <summary>A routine that saves the screen as it stands at the end of the present frame.</summary>
    public static IEnumerator TakeScreenshot(string path)
    {
        yield return WaitEndOfFrame.Instance;
        File.WriteAllBytes(path, Runtime.Current.Drawing.Screenshot()!.ToPng());
        Console.WriteLine(path);
    }
}
