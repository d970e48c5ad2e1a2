using Corelay.DLL;
using Engine;
using Sarvil;

/// <summary>
/// Starts the scripts: makes their Lua state, loads them and calls their "Main". The file "ls.txt" in the working folder makes it
/// read loose files, so that a script author edits, saves and plays.
/// </summary>
[CustomLuaClass]
public class LuaManager : Manager
{
    private const string SwitchFile = "ls.txt";
    private const string PatternEnd = "?.lua";
    private const string MainScript = "Main.lua";

    // Vectors are the scripts' own tables, so the generated bindings can't give them methods.
    private const string VectorMethods = """
        for size = 2, 4 do _G["Engine.Vector" .. size .. ".Instance"].AlmostEquals = Util.AlmostEquals end
        _G["Engine.Vector3.Instance"].IsZero = Util.IsZero
        """;

    /// <summary>
    /// Where loose scripts are looked for below the folder that the switch file names. Packed content has them in "script".
    /// </summary>
    private static readonly string[] s_looseFolders = ["Game", "script", "Game/Client", "Game/ClientCommon"];

    private readonly List<string> _searchPaths = [];
    private readonly Dictionary<string, Archive> _packages = [];
    private bool _fromPackage = true;
    private bool _loadIsDue;

    public SarvilSvr Svr { get; private set; } = null!;

    /// <summary>The scripts have said that they are ready; from then on they get the back key.</summary>
    public bool luaLoadComplete { get; private set; }

    protected override void OnCreated()
    {
        LuaDLL.AllowCompiledChunks = DeploymentSettings.Current.AllowCompiledScripts;
        Svr = new SarvilSvr(false);
        LuaRpc.CltLogicLuaRpc = new LuaRpc(Svr.luaState!.L);
    }

    /// <summary>Shows the host's classes to the scripts. The scripts themselves are loaded as a task of the next frame.</summary>
    public void InitStart() => Svr.init(null, () => _loadIsDue = true, LuaSvrFlag.LSF_EXTLIB);

    /// <summary>Binds and loads within the call.</summary>
    internal void InitInPlace() => Svr.init(null, LoadScripts, LuaSvrFlag.LSF_EXTLIB);

    protected override void OnFrame()
    {
        if (!_loadIsDue)
            return;
        _loadIsDue = false;
        facade.GetManager<TaskMgr>(ManagerName.Task)!.AddTask(new LoadLuaTask(this));
    }

    /// <summary>Both the client and the scripts are ready: the game begins.</summary>
    public void OnMainStart()
    {
        facade.GetManager<TaskMgr>(ManagerName.Task)!.Release();
        using LuaFunction? main = Svr.luaState!.getFunction("Main");
        if (main == null)
        {
            Log.Error($"The scripts have no function \"Main\": {MainScript} failed or doesn't define it.");
            GameManager.OnScriptsFailed();
            return;
        }
        main.call();
    }

    public void SetLuaLoadComplete() => luaLoadComplete = true;

    /// <summary>Calls the function at a dotted path, such as "module.function". Null when there is none.</summary>
    public object? CallFunction(string funcName, params object?[]? args)
    {
        using LuaFunction? function = Svr.luaState!.getFunction(funcName);
        return function?.call(args);
    }

    /// <summary>Makes the scripts free everything they can.</summary>
    public void LuaGC() => LuaDLL.lua_gc(Svr.luaState!.L, LuaGCOptions.LUA_GCCOLLECT, 0);

    /// <summary>Keeps a package under the last part of its name.</summary>
    public void AddBundle(string bundleName, Archive bundle) => AddSearchBundle(bundleName[(bundleName.LastIndexOf('/') + 1)..], bundle);

    public void AddSearchBundle(string name, Archive bundle) => _packages[name] = bundle;

    /// <summary>Scripts hand their package of protocol definitions in; <see cref="LoadPBCProto"/> reads the resource package.</summary>
    public void SetProtoBundle(Archive bundle) { }

    /// <summary>Closes the packages that the scripts handed in.</summary>
    public void Close()
    {
        foreach (Archive package in _packages.Values)
            package.Close(thorough: true);
        _packages.Clear();
    }

    /// <summary>Reads a protocol definition and gives it to the scripts' parser.</summary>
    public void LoadPBCProto(string fileName)
    {
        string? text = SystemDefine.protoPath is { } folder
            ? File.ReadAllText(folder + fileName)
            : Brisa.GetPkgFileDataAsString($"script/protobufs/{fileName}", true);
        Util.CallMethod("parser", "register_text", text, fileName);
    }

    public void AddSearchPath(string path) => _searchPaths.Add(ToPackagePath(path));

    /// <summary>
    /// The place of a loose script: a rooted name as it stands, any other in the first search path that has it. Dots in a name are
    /// part of the file's name.
    /// </summary>
    public string? FindFile(string fileName)
    {
        if (fileName.Length == 0)
            return "";
        bool hasEnding = fileName.EndsWith(".lua", StringComparison.Ordinal);
        if (Path.IsPathRooted(fileName))
            return hasEnding ? fileName : fileName + ".lua";
        string name = hasEnding ? fileName[..^4] : fileName;
        return _searchPaths.Select(pattern => pattern.Replace("?", name, StringComparison.Ordinal)).FirstOrDefault(File.Exists);
    }

    /// <summary>Gives the script state the bytes of a file, or null when there is no such script.</summary>
    [NotForScripts]
    public byte[]? LoaderDelegate(string fileName, ref string absoluteFn)
    {
        if (_fromPackage)
            return Brisa.GetPkgFileData($"script/{fileName}{(fileName.EndsWith(".lua", StringComparison.Ordinal) ? "" : ".lua")}", true);
        return FindFile(fileName) is { Length: > 0 } path && File.Exists(path) ? File.ReadAllBytes(path) : null;
    }

    /// <summary>Makes a folder a pattern in which "?" stands for the script's name.</summary>
    internal static string ToPackagePath(string path)
    {
        path = path.Replace('\\', '/');
        return path.Length == 0 || path.EndsWith('/') ? path + PatternEnd : $"{path}/{PatternEnd}";
    }

    /// <summary>Takes the script folder from the switch file, if there is one: a path that may end with the pattern.</summary>
    internal void ChooseSource(string? switchText)
    {
        _fromPackage = switchText == null;
        if (switchText == null)
            return;
        Log.Info("lua OnStart 3");
        string root = switchText.Trim();
        if (root.EndsWith(PatternEnd, StringComparison.OrdinalIgnoreCase))
            root = root[..^PatternEnd.Length].TrimEnd('/', '\\');
        if (root.Length == 0)
            root = ".";
        Log.Info($"Loose scripts are read from {Path.GetFullPath(root)}");
        foreach (string folder in s_looseFolders)
            AddSearchPath($"{root}/{folder}");
    }

    /// <summary>The place for libraries of the client's own. It has none: the script server opens all that scripts use.</summary>
    private static void OpenLibs() { }

    /// <summary>Each step is logged, so that after a crash the log tells how far the load got.</summary>
    private void LoadScripts()
    {
        SarvilState state = Svr.luaState!;
        Log.Info("lua OnStart");
        SarvilState.loaderDelegate = LoaderDelegate;
        SarvilState.errorFunc = LoadLuaTask.LuaErrorHandler;
        LuaDebugger.Init(state.L);
        Log.Info("lua OnStart 2");
        ChooseSource(File.Exists(SwitchFile) ? File.ReadAllText(SwitchFile) : null);
        OpenLibs();
        Log.Info("lua OnStart 4");
        Export2Lua.Export(state.L);
        state.doString(VectorMethods, nameof(VectorMethods));
        ActorShowImageUtil.Export(state.L);
        Log.Info("lua OnStart 5");
        Svr.start(MainScript);
        Log.Info("lua OnStart 6");
        state.startTick();
    }

    /// <summary>Loads the scripts as the second half of a task: scripts run on the main thread.</summary>
    private sealed class LoadLuaTask(LuaManager mgr) : TaskBase
    {
        /// <summary>The message handler of later states, which also uploads the traceback. The main state keeps its own.</summary>
        [MessageHandler]
        public static int LuaErrorHandler(nint l)
        {
            if (Util.PCallMethod("debug", "traceback") is string traceback)
                Main.main?.LogError(traceback);
            return LuaDLL.LuaErrorHandler(l);
        }

        public override void OnStart() { }

        public override void OnFinish()
        {
            // The client ended before its turn came.
            if (!mgr.IsAlive())
                return;
            try
            {
                mgr.LoadScripts();
            }
            catch (Exception e)
            {
                Log.Exception(e, $"{MainScript} can't be run");
                mgr.GameManager.OnScriptsFailed();
                return;
            }
            mgr.GameManager.OnThreadFinish();
        }
    }
}
