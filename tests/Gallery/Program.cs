/*
 * Shows one gallery scene in a window: the arguments choose the scene and the options, the scene
 * is built once, and then each pass of the loop steps it and runs a frame until the runtime quits.
 * With --picture it saves a screenshot after the given seconds and ends by itself.
 */
using Corelay.Gallery;
using Corelay.Gallery.Scenes;
using Engine;

// gallery [scene] [--picture FILE] [--seconds N] [--size WIDTHxHEIGHT] [--counters] [--embedded]
var scenes = new Dictionary<string, Func<IGalleryScene>>
{
    ["village"] = () => new Village(),
    ["controls"] = () => new UiControls(),
    ["texts"] = () => new UiTexts(),
    ["plates"] = () => new UiPlates(),
    ["figures"] = () => new Figures(),
    ["frames"] = () => new FrameTimes(),
    ["effects"] = () => new Effects(),
    ["portraits"] = () => new Portraits(),
    ["layers"] = () => new Layers(),
};
// The first argument that is a key of the table counts, wherever it stands.
string name = args.FirstOrDefault(scenes.ContainsKey) ?? "village";
string? screenshot = Value("--picture");
float seconds = float.Parse(Value("--seconds") ?? "3");
int[] size = [.. (Value("--size") ?? "1280x720").Split('x').Select(int.Parse)];

using var runtime = new Runtime(new RuntimeOptions
{
    Window = true,
    Title = $"Gallery: {name}",
    Width = size[0],
    Height = size[1],
    ManualStep = screenshot is null ? null : 1 / 30f,
    Embedded = args.Contains("--embedded"),
});
runtime.Drawing.ShowCounters = args.Contains("--counters");
runtime.Drawing.AntiAliasing = args.Contains("--plain") ? 0 : 4;
Camera camera = new SceneObject("Main Camera").AddComponent<Camera>();
// Only the chosen scene is constructed, as the table holds factories.
IGalleryScene scene = scenes[name]();
scene.Build(camera);
while (!runtime.IsQuitting)
{
    scene.Step((float)runtime.Clock.Time);
    if (screenshot is not null && runtime.Clock.Time >= seconds)
    {
        // The routine waits for the end of a frame, so the Frame call below must still run after
        // Quit; the loop condition is tested only afterwards.
        camera.StartRoutine(Photographer.TakeScreenshot(screenshot));
        runtime.Quit();
    }

    runtime.Frame();
}

return 0;

string? Value(string option)
{
    int at = Array.IndexOf(args, option);
    // Null when the option is absent or stands last with no value after it, which lets callers
    // fall back with ??.
    return at >= 0 && at + 1 < args.Length ? args[at + 1] : null;
}
