/*
 * Draws the last 300 frame times as a curve while textures are loaded in the background over and
 * over, so that a stall caused by loading shows as a peak. Build writes the archive to a temporary
 * file and creates grid, curve and text. Step measures the time since its last call, redraws the
 * curve from a ring buffer and lets Load advance by one stage. Build must come first, as Load
 * opens the file it writes.
 */
using System.Diagnostics;
using System.IO.Compression;
using System.Numerics;
using Engine;
using static Corelay.Gallery.UiKit;

namespace Corelay.Gallery.Scenes;

/// <summary>A graph of frame times while an archive of 50 MB is loaded again and again: the curve must stay flat.</summary>
internal sealed class FrameTimes : IGalleryScene
{
    private const int Frames = 300;
    private const float Width = 16;
    private const float UnitsForMillisecond = 0.1f;

    /// <summary>
    /// The process id keeps galleries that run side by side from sharing a file.
    /// </summary>
    private readonly string _file = Path.Combine(Path.GetTempPath(), $"gallery-{Environment.ProcessId}.pack");
    private readonly float[] _times = new float[Frames];
    private LineRenderer _curve = null!;
    private Text _text = null!;
    private ArchiveOperation? _opening;
    private AssetOperation? _loading;
    /// <summary>
    /// Timestamp of the previous step; 0 means that there is none yet.
    /// </summary>
    private long _last;
    private int _frame;
    private int _loads;
    private float _longest;

    public void Build(Camera camera)
    {
        (camera.Orthographic, camera.OrthographicSize, camera.Near, camera.Clear) = (true, 4.5f, -1, CameraClear.Color);
        (camera.ClearColor, camera.LayerMask) = (Painter.NightBlue, 1);
        WriteArchive();
        for (int milliseconds = 0; milliseconds <= 60; milliseconds += 10)
            Line(milliseconds == 0 ? 0.04f : 0.015f, Painter.RiverBlue).Points = [Point(0, milliseconds), Point(Frames - 1, milliseconds)];
        _curve = Line(0.04f, Painter.Gold);
        // Creates all 300 points at the zero line, which Step later moves by index.
        _curve.Points = [.. Enumerable.Range(0, Frames).Select(i => Point(i, 0))];

        Transform root = NewCanvas(Color.Clear);
        // Clears depth alone, so the graph of the first camera stays visible behind the text.
        root.GetComponent<Canvas>()!.WorldCamera!.Clear = CameraClear.Depth;
        _text = Write(Place<Text>(root, new Vector2(0.5f, 1), new Rect(0, -40, 1200, 60)), "", 26);
    }

    public void Step(float time)
    {
        // Measures real time itself, because the time passed in comes from the runtime's clock,
        // which gets a manual step when a picture is taken.
        long now = Stopwatch.GetTimestamp();
        float milliseconds = _last == 0 ? 0 : (float)Stopwatch.GetElapsedTime(_last, now).TotalMilliseconds;
        _last = now;
        // After the increment, _frame % Frames is the oldest slot, so the loop below draws from
        // oldest to newest. After 301 frames the newest value is in slot 0, and drawing starts at
        // slot 1.
        _times[_frame++ % Frames] = milliseconds;
        for (int i = 0; i < Frames; i++)
            _curve.SetPoint(i, Point(i, _times[(_frame + i) % Frames]));
        // Leaves the first 30 frames out, so that starting up doesn't count as the longest.
        if (_frame > 30)
            _longest = MathF.Max(_longest, milliseconds);
        // Runs after the measurement, so time spent here shows in the value of the next frame.
        Load();
        _text.Value = $"one line for each 10 ms   longest frame {_longest:0.0} ms   50 MB loaded {_loads} times";
    }

    /// <summary>
    /// Maps frame 0 to x of -8 and frame 299 to about 7.95; 0 ms lies at y of -3.5 and 60 ms at
    /// 2.5. Longer times are cut at 70 ms, y of 3.5, to stay in the view, which ends at 4.5.
    /// </summary>
    private static Vector3 Point(int frame, float milliseconds) =>
        new((frame * Width / Frames) - (Width / 2), (MathF.Min(milliseconds, 70) * UnitsForMillisecond) - 3.5f, 0);

    private static LineRenderer Line(float width, Color color)
    {
        var line = new SceneObject("line").AddComponent<LineRenderer>();
        line.SharedMaterial = new Material(Shader.Find("Kaldrun/UnlitTransparent")!);
        (line.StartWidth, line.EndWidth, line.StartColor, line.EndColor) = (width, width, color, color);
        return line;
    }

    /// <summary>
    /// Takes at most one stage for each frame: open, load all textures, then count and close.
    /// Clearing both fields makes the next call open the file again.
    /// </summary>
    private void Load()
    {
        if (_opening is null)
            _opening = Runtime.Current.Assets.OpenAsync(_file);
        else if (_opening is { IsDone: true, Archive: not null } && _loading is null)
            _loading = _opening.Archive.LoadAllAsync(typeof(Texture));
        else if (_loading is { IsDone: true })
        {
            _loads++;
            _opening.Archive!.Close(thorough: true);
            (_opening, _loading) = (null, null);
        }
    }

    /// <summary>Textures of noise, which can't be packed smaller.</summary>
    private void WriteArchive()
    {
        var random = new Random(1);
        using var archive = new ZipArchive(File.Create(_file), ZipArchiveMode.Create);
        var lines = new List<string>();
        // 13 textures of 1024 by 1024 pixels at 4 bytes make about 54.5 million bytes.
        for (int i = 0; i < 13; i++)
        {
            var pixels = new Color32[1024 * 1024];
            random.NextBytes(System.Runtime.InteropServices.MemoryMarshal.AsBytes(pixels.AsSpan()));
            var noise = new Texture(1024, 1024, pixels, readable: true);
            // The entry has to be closed before the next one is created, since an archive in
            // create mode allows only one open entry.
            using (Stream entry = archive.CreateEntry($"{i}.png", CompressionLevel.NoCompression).Open())
                entry.Write(noise.ToPng());
            EngineObject.DestroyNow(noise, assetsToo: true);
            lines.Add($$"""{ "name": "{{i}}", "kind": "texture", "file": "{{i}}.png" }""");
        }

        // Disposed before the archive, in reverse order of declaration, so the list is flushed
        // before the archive is completed.
        using var list = new StreamWriter(archive.CreateEntry("archive.json").Open());
        list.Write($$"""{ "format": 1, "assets": [ {{string.Join(", ", lines)}} ] }""");
        AppDomain.CurrentDomain.ProcessExit += (_, _) => File.Delete(_file);
    }
}
