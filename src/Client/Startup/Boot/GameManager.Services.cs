using System.Collections;
using Corelay.DLL;
using Engine;

// Memory figure and screenshots, for the scripts.
public partial class GameManager
{
    private string _lastScreenshot = "";

    /// <summary>Kilobytes in use, at most five seconds old. The first call starts the measuring and may give 0.</summary>
    public long GetMemSize() => Runtime.Current.Get<MemoryPoll>().Kilobytes;

    /// <summary>
    /// Saves a part of the screen as JPEG, at the end of the frame; what lies beside the screen is left out. Gives the path of the
    /// last screenshot that was finished before.
    /// </summary>
    /// <param name="fileName">A plain name; the file lands in the persistent folder, with the ending ".png" that callers know.</param>
    public string CaptureScreen(float x, float y, int width, int height, string fileName)
    {
        if (string.IsNullOrEmpty(fileName) || fileName != Path.GetFileName(fileName) || fileName.Contains('\\'))
            Log.Error($"A screenshot can't be called \"{fileName}\".");
        else
            StartRoutine(SaveScreen((int)x, (int)y, width, height, fileName));
        return _lastScreenshot;
    }

    private IEnumerator SaveScreen(int x, int y, int width, int height, string fileName)
    {
        yield return WaitEndOfFrame.Instance;
        if (Runtime.Current.Drawing.Screenshot(x, y, width, height) is not { } screenshot)
        {
            Log.Error($"There is nothing on the screen to save as \"{fileName}\".");
            yield break;
        }
        string path = $"{Runtime.Current.Folders.Persistent}//{fileName}.png";
        byte[] jpeg = screenshot.ToJpeg();
        DestroyNow(screenshot, assetsToo: true);
        File.WriteAllBytes(path, jpeg);
        _lastScreenshot = path;
    }

    /// <summary>Measures beside the main thread, until the run ends.</summary>
    private sealed class MemoryPoll : IDisposable
    {
        private const int MillisecondsBetweenPolls = 5000;

        private readonly Timer _timer;
        private long _kilobytes;

        public MemoryPoll() =>
            _timer = new Timer(_ => Volatile.Write(ref _kilobytes, Brisa.GetCurrentMemUsageKB()), null, 0, MillisecondsBetweenPolls);

        public long Kilobytes => Volatile.Read(ref _kilobytes);

        public void Dispose() => _timer.Dispose();
    }
}
