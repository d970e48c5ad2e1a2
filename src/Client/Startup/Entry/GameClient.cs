using Engine;

namespace Corelay.Startup;

/// <summary>The client as a program: it opens the window and puts the first scene into it.</summary>
public static class GameClient
{
    private const string Usage = """
        Corelay [options]
          --no-window        runs everything but the drawing
          --full-screen
          --size 1334x750    size of the window
          --data FOLDER      where settings, caches and pictures go ("data")
          --package FOLDER   the resources that ship with the client ("package")
          --cache FOLDER     where downloads go (".Cache" beside the program, shared by all games)
          --platform NAME    takes the paths of another kind of device: Android, Ios, Windows, Mac, Linux
        The folder that the client is started in holds settings.json.
        """;

    /// <summary>Runs until somebody quits. Answers 0, or 1 when the game could not start, or 2 for wrong options.</summary>
    public static int Run(string[] args)
    {
        if (Refusal(args) is { } refusal)
        {
            Console.Error.WriteLine(refusal);
            return 2;
        }
        Read(args, out RuntimeOptions options, out bool fullScreen);
        try
        {
            Sarvil.LuaLibrary.Require();
            using Runtime runtime = Start(options);
            Play(runtime, fullScreen);
            return StartOutcome.Current.HasStopped ? 1 : 0;
        }
        catch (NoDataFolderException e)
        {
            Console.Error.WriteLine($"{e.Message} Name another one with --data.");
            return 1;
        }
        catch (Exception e) when (e is NoWindowException or DllNotFoundException)
        {
            Console.Error.WriteLine(e.Message);
            return 1;
        }
    }

    /// <summary>Names the option that is wrong, with the list of all. Null when the options are right.</summary>
    public static string? Refusal(string[] args) =>
        Read(args, out _, out _) is { } wrong ? $"Wrong option: {wrong}\n{Usage}" : null;

    private static void Play(Runtime runtime, bool fullScreen)
    {
        if (fullScreen && runtime.Window is { } window)
            window.IsFullScreen = true;
        // Without a window nobody could press the buttons of a box.
        if (runtime.Window is null)
            StartOutcome.Current.Stopped += runtime.Quit;
        // Ctrl+C ends the game as its window does. Pressed once more, it doesn't wait for that.
        Console.CancelKeyPress += (_, key) =>
        {
            key.Cancel = !runtime.IsQuitting;
            runtime.Quit();
        };
        runtime.Run();
    }

    /// <summary>Starts an engine with the client's first scene. Whoever calls it runs the frames.</summary>
    /// <param name="settings">In place of those in the working folder.</param>
    public static Runtime Start(RuntimeOptions options, DeploymentSettings? settings = null)
    {
        var runtime = new Runtime(options);
        runtime.Set(settings);
        runtime.Assets.AddBuiltIn(typeof(GameClient).Assembly);
        if (runtime.Bridge is DeviceStandIn device)
            TellDevice(device, DeploymentSettings.Current);
        FirstScene.Build();
        return runtime;
    }

    /// <summary>On a desktop the settings know what a phone's platform side would.</summary>
    private static void TellDevice(DeviceStandIn device, DeploymentSettings settings)
    {
        device.ReportsStart = settings.WithPlatform;
        device.Answer(DeviceStandIn.ActivityName, "getSpId", _ => settings.SpId);
        device.Answer(DeviceStandIn.ActivityName, "getGameCustomParam", key => settings.GameCustomParam.GetValueOrDefault($"{key[0]}", ""));
    }

    /// <summary>Answers the words that it doesn't understand, or null.</summary>
    private static string? Read(string[] args, out RuntimeOptions options, out bool fullScreen)
    {
        // A value may also follow its option behind a "=".
        args = [.. args.SelectMany(word => word.StartsWith("--", StringComparison.Ordinal) ? word.Split('=', 2) : [word])];
        bool window = true;
        int width = 1334, height = 750;
        string data = "data", package = "package";
        string? cache = null;
        DevicePlatform? platform = null;
        fullScreen = false;
        string? wrong = null;
        for (int i = 0; i < args.Length && wrong is null; i++)
        {
            bool understood = true;
            string value = i + 1 < args.Length ? args[i + 1] : "";
            switch (args[i])
            {
                case "--no-window":
                    window = false;
                    continue;
                case "--full-screen":
                    fullScreen = true;
                    continue;
                case "--size":
                    string[] sides = value.Split('x');
                    understood = sides.Length == 2 && int.TryParse(sides[0], out width) && int.TryParse(sides[1], out height);
                    break;
                case "--data":
                    data = value;
                    break;
                case "--package":
                    package = value;
                    break;
                case "--cache":
                    cache = value;
                    break;
                case "--platform":
                    understood = Enum.TryParse(value, ignoreCase: true, out DevicePlatform named) && Enum.IsDefined(named);
                    platform = named;
                    break;
                case var hall when i == 0 && MsgHandler.IsLaunchArgument(hall):
                    continue;
                default:
                    wrong = args[i];
                    continue;
            }
            if (!understood || value.Length == 0)
                wrong = $"{args[i]} {(value.Length > 0 ? value : "without a value")}";
            i++;
        }
        options = new RuntimeOptions
        {
            Window = window,
            Title = "Corelay",
            Width = width,
            Height = height,
            DataFolder = data,
            ReadOnlyDataFolder = package,
            CacheFolder = cache,
            Platform = platform,
            ComponentAssemblies = [typeof(GameClient).Assembly],
        };
        return wrong;
    }
}
