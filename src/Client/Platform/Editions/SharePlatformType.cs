namespace Corelay.Platform;

/// <summary>Where the Taiwan edition shares a picture or a link.</summary>
public static class SharePlatformType
{
    public static string sharePicToLine => "share_pic_line";
    public static string sharePicToInstagram => "share_pic_instagram";
    public static string sharePicToFacebook => "share_pic_facebook";
    public static string sharePicToWhatsapp => "share_pic_whatsapp";
    public static string shareUrlToLine => "share_link_line";
    public static string shareUrlToInstagram => "share_link_messenger";
    public static string shareUrlToFacebook => "share_link_facebook";
    public static string shareUrlToWhatsapp => "share_link_whatsapp";
}
