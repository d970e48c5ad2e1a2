using System.Globalization;

namespace Corelay.App;

/// <summary>The texts of the start-up, which are needed before any table is read.</summary>
public static class Language
{
    /// <summary>Puts values into the places of a text.</summary>
    public static string Fill(string text, params ReadOnlySpan<object?> values) =>
        string.Format(CultureInfo.InvariantCulture, text, values);

    public static string TipsGetVersionInfo = "正在获取版本信息";
    public static string TipsDownVersionInfo = "{0}/{1}{2}({3:F0}%)";
    public static string TipsGetVersionInfoCRC = "正在获取版本号";
    public static string TipsDownload = "正在下载必要资源({0:F0}%) 请耐心等待";
    public static string TipsMinDetailDownload = "正在下载必要资源({0:F0}%) 请耐心等待";
    public static string TipsDownloadConfig = "正在检查配置表({0:F0}%)";
    public static string TipsStartScript = "正在启动脚本引擎";
    public static string TipsLoadConfig = "正在加载配置表({0:F0}%)";
    public static string TipsPreLoad = "正在预加载({0:F0}%)";
    public static string TipsPreLoadShader = "正在加载材质";
    public static string TipsStartGame = "正在启动游戏({0:F0}%)";
    public static string TipsInit = "正在初始化";
    public static string TipsReadyStartGame = "正在启动游戏";
    public static string TipsCanNotDownload = "无法下载资源{0}";
    public static string TipsCanNotDownloadTitle = "请重新进入游戏";
    public static string TipsResError = "请求资源格式错误";
    public static string TipsNetError = "网络异常,请检查网络状况";
    public static string TipsPreInitResText = "正在初始化资源{0:F0}%";
    public static string TipsLoadFontText = "正在初始化字体";
    public static string TipsLoadMinFontText = "您需要下载{0}{1}资源";
    public static string TipsProcessText = "({0:F0}/{1:F0}M)({2:F0}%)";
    public static string TipsResourceText = "{0}/{1}{2}";
    public static string TipsScriptError = "脚本启动失败";
    public static string TipsStartError = "游戏启动失败";
}
