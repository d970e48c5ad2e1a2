/*
 * Builds the signed form posts that PhotoControl sends to upload or fetch a photo. Both kinds go
 * through one private method and differ in the photo part and in what the signature covers.
 * PhotoControl checks IsSetUp before either, since address and key come from settings.
 */
using System.Globalization;
using Engine;

namespace Corelay.Portraits;

/// <summary>The signed requests of the photo service. The same address takes a photo and, when the form has none, gives one.</summary>
internal static class PhotoService
{
    /// <summary>A text that holds it is a refusal.</summary>
    public const string FailTag = "FAIL";

    /// <summary>
    /// 3 × 1,048,576 = 3,145,728 bytes, the limit for replies and for files to upload.
    /// </summary>
    public const int MaxBytes = 3 << 20;

    private const int NonceDigits = 6;

    public static bool IsSetUp => SystemDefine.uploadPicUrl.Length > 0 && DeploymentSettings.Current.PhotoKey.Length > 0;

    public static WebRequest Upload(string charId, byte[] photo) => Request(charId, new WebPart("photo", photo, charId, "image/png"));

    public static WebRequest Download(string charId) => Request(charId, photo: null);

    private static WebRequest Request(string charId, WebPart? photo)
    {
        DeploymentSettings settings = DeploymentSettings.Current;
        string nonce = string.Concat(Enumerable.Range(0, NonceDigits).Select(_ => Runtime.Current.Random.Range(1, 10)));
        string time = PhotoControl.DateTimeToStamp(Runtime.Current.Clock.Now).ToString(CultureInfo.InvariantCulture);
        // The time signed here must be the very string sent below. MD5ForPHP lowercases its input,
        // so letter case in key or id doesn't change the sign.
        string inner = PhotoControl.MD5ForPHP(settings.PhotoKey + charId + time);
        string sign = PhotoControl.MD5ForPHP(inner + (photo is null ? settings.PhotoDownloadSalt : nonce));
        WebPart?[] parts =
        [
            new("random", nonce), new("role_id", charId), new("channel_id", Util.GetChannel()), photo, new("time", time), new("sign", sign),
        ];
        // OfType drops the null photo part of a download.
        var request = WebRequest.PostParts(SystemDefine.uploadPicUrl, parts.OfType<WebPart>());
        request.MaxBytes = MaxBytes;
        return request;
    }
}
