using System.Buffers.Binary;
using System.Diagnostics;
using System.Text;
using Engine;

namespace Corelay.Platform;

/// <summary>
/// The link to the game hall that started this process. It runs only where a scene carries this component. The hall's boss key
/// hides and shows the window; when the link breaks, the game ends.
/// </summary>
public class MsgHandler : Component, INamedPipeClientCallBack
{
    private const int GameExitCommand = 1;
    private const int BossKeyCommand = 3;
    private const int NewConnectionCommand = 11;
    private const uint MillisecondsToConnect = 5000;

    /// <summary>The hall starts us with one argument: "ID=7,Key=k,PROCPARA=p1,PfKey=f".</summary>
    private readonly Dictionary<string, string> _launchValues = [];

    public static MsgHandler? Inst => Runtime.Current.Find<MsgHandler>();

    /// <summary>The player's id in the hall.</summary>
    public static string openID => LaunchValue("ID");

    /// <summary>The hall's login key for that id.</summary>
    public static string openKey => LaunchValue("Key");

    public static string pipeName => LaunchValue("PROCPARA");

    public static string PfKey => LaunchValue("PfKey");

    public NamedPipeClient? pipe { get; private set; }

    internal string[] LaunchArguments { get; set; } = Environment.GetCommandLineArgs();

    public void OnReceiveMsg(int cmd, byte[] data)
    {
        if (cmd == BossKeyCommand)
            OnBossKey(data);
    }

    public void OnConnectionBroken(object sender)
    {
        if (sender != pipe)
            return;
        pipe = null;
        Runtime.Current.Quit();
    }

    public void OnBossKey(byte[] data)
    {
        if (BinaryPrimitives.ReadInt32LittleEndian(data) == 0)
            ToolControlTaskBar.HideTaskBar();
        else
            ToolControlTaskBar.ShowTaskBar();
    }

    public void ReqestNewConnection() => pipe?.SendMsg(NewConnectionCommand, null);

    public void GameExit()
    {
        pipe?.SendMsg(GameExitCommand, null);
        pipe?.Disconnect();
    }

    /// <summary>Starts a second game on the pipe that the hall names.</summary>
    public void OnNewConnectionAccepted(byte[] data)
    {
        if (SecondGame(data) is { } start)
            Process.Start(start)?.Dispose();
        else
            Log.Error("The hall's name for the new pipe isn't made of letters and digits.");
    }

    public void OnNewConnectionRefused() { }

    public void OnBringToTop() { }

    /// <summary>Whether an argument of the command line is the hall's.</summary>
    internal static bool IsLaunchArgument(string argument) => argument.Contains("PROCPARA=", StringComparison.Ordinal);

    /// <param name="data">The pipe's name and a closing zero.</param>
    internal static ProcessStartInfo? SecondGame(byte[] data)
    {
        string name = Encoding.ASCII.GetString(data, 0, Math.Max(0, data.Length - 1));
        return name.Length > 0 && name.All(char.IsAsciiLetterOrDigit)
            ? new ProcessStartInfo(Environment.ProcessPath!, [$"ID={openID},Key={openKey},PROCPARA={name}"])
            : null;
    }

    protected override void OnFirstFrame()
    {
        Runtime.Current.Set(this);
        if (LaunchArguments.Length < 2)
        {
            Log.Error("The hall's launch arguments are missing. To test the game, start it from the hall's folder of mini-games.");
            return;
        }
        foreach (string piece in LaunchArguments[1].Split(','))
            TakeLaunchValue(piece);
        if (openID.Length == 0 || openKey.Length == 0 || pipeName.Length == 0)
            Log.Info("The hall's launch arguments are missing ID, Key or PROCPARA.");

        HallSettings hall = DeploymentSettings.Current.Hall;
        if (hall.PipeKey.Length == 0 || hall.CheckConstant is null)
        {
            Log.Warning($"The link to the game hall is off: {DeploymentSettings.FileName} lacks hall.pipeKey or hall.checkConstant.");
            return;
        }
        pipe = new NamedPipeClient(this, hall);
        if (!pipe.Connect(pipeName, MillisecondsToConnect))
            Log.Info("跟大厅建立管道连接失败");
    }

    protected override void OnFrame() => pipe?.UpdateMsg();

    protected override void OnDestroyed() => pipe?.Dispose();

    private static string LaunchValue(string name) => Inst?._launchValues.GetValueOrDefault(name) ?? "";

    /// <summary>Errors are uploaded, so of a key only the name is logged, however many "=" its value holds.</summary>
    private void TakeLaunchValue(string piece)
    {
        string[] parts = piece.Split('=');
        bool isSecret = parts[0] is "Key" or "PfKey";
        Log.Error(isSecret ? parts[0] : piece);
        if (parts is not [string name, string value])
            return;
        _launchValues[name] = value;
        Log.Info(isSecret ? name : $"{name} == {value}");
    }
}
