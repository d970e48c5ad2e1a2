using Engine;
using Sarvil;

// What the phone shows or keeps for the scripts: store pages, web windows, photos and pictures.
public partial class Export2Lua
{
    /// <summary>Opens the phone's picker for the player's photo.</summary>
    public static void getAvatar(int nRad) => HWUtil.Instance.getAvatar(nRad);

    /// <summary>Adds a function that gets the path of the picture that the player picked.</summary>
    public static void PlayerSelectPicCallBack(LuaFunction? handler) => HWUtil.Instance.OnAvatrSuc += path => handler?.call(path);

    /// <summary>Uploads the picked picture as this character's photo.</summary>
    public static void ReqUploadPlayerPic(string charId) => PhotoControl.Instance.StartUploadPlayerPic(charId);

    /// <summary>Forgets a character's photo on this device.</summary>
    public static void DelPlayerPic(string charId, int picIndex) => PhotoControl.Instance.DelPlayerPic(charId, picIndex);

    /// <summary>Opens an application's page in a store; both go by their package names. Always true.</summary>
    public static bool MarkScoreAppInAZ(string? appId, string? storePackage)
    {
        static bool IsPackageName(string name) => name.All(c => char.IsAsciiLetterOrDigit(c) || c is '.' or '_');

        (appId, storePackage) = (appId ?? "", storePackage ?? "");
        if (IsPackageName(storePackage) && (IsPackageName(appId) || WebAddress.IsHttp(appId)))
            Launch(appId, storePackage);
        else
            Log.Error("A store page is opened by package names or an HTTP address, and by nothing else.");
        return true;
    }

    /// <summary>Opens an HTTP or HTTPS address outside the game.</summary>
    public static void OpenUrl(string? address)
    {
        if (MayOpen(address))
            Launch(address!, "");
    }

    /// <summary>Shows an HTTP or HTTPS address in a window. The function gets its answer, and those of all later windows.</summary>
    public static void OpenUrlWindw(float width, float height, string? url, string? title, LuaFunction? handler)
    {
        if (!MayOpen(url))
            return;
        AndroidExtraUtil.CheckInit();
        AndroidExtraUtil.fAndroidLuaCallBackStrCall += answer => handler?.call(answer);
        AndroidTool.SDKCall("OpenUrlWindw", AndroidTool.aContext, width, height, url, title);
    }

    /// <summary>Opens the real-name check of that platform class. The function gets its answer, and those of all later checks.</summary>
    public static void OpenSDKRealName(string? classPath, LuaFunction? handler)
    {
        AndroidExtraUtil.CheckInit();
        AndroidExtraUtil.fAndroidLuaCallBackRealNameCall += answer => handler?.call(answer);
        AndroidTool.SDKCall("realName", classPath);
    }

    /// <summary>Opens the messenger that the deployment's settings name, whatever the arguments say.</summary>
    public static void OpenAndroidApp(string? packageName, string? iosAddress)
    {
        if (DeploymentSettings.Current.MessengerAddress is { Length: > 0 } address)
            Launch(address, "");
    }

    /// <summary>Takes a picture of a part of the screen when the frame is drawn. The answer is the path of the one before.</summary>
    public static string CaptureScreen(float x, float y, int width, int height, string fileName) =>
        Managers.Game.CaptureScreen(x, y, width, height, fileName);

    /// <summary>A copy of any texture whose pixels can be read. Destroy it when you are done.</summary>
    public static Texture DeCompressTexture(Texture source)
    {
        RenderTexture target = RenderTexture.Take(source.Width, source.Height, depthBits: 0);
        try
        {
            target.CopyFrom(source);
            return target.ReadBack();
        }
        finally
        {
            RenderTexture.GiveBack(target);
        }
    }

    /// <summary>Saves a texture among the player's pictures as "NAME.png", unless that exists. Calls one of the two functions.</summary>
    public static void SaveQRcode(Texture texture, string? name, LuaFunction? saved, LuaFunction? failed)
    {
        Texture readable = DeCompressTexture(texture);
        byte[] png = readable.ToPng();
        EngineObject.DestroyNow(readable, assetsToo: true);
        (Gallery.Save(name, png) ? saved : failed)?.call();
    }

    private static void Launch(string target, string store) => AndroidTool.SDKCall("LaunchAppDetail", AndroidTool.aContext, target, store);

    /// <summary>Addresses may come from other players' chat, and any other scheme could start any program.</summary>
    private static bool MayOpen(string? address)
    {
        if (WebAddress.IsHttp(address))
            return true;
        Log.Error("Scripts can open HTTP and HTTPS addresses only.");
        return false;
    }
}
