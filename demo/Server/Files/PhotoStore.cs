using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;

namespace Corelay.Demo.Server;

/// <summary>What the photo service and its clients sign with. Each world makes its own.</summary>
public sealed record PhotoKeys(string Key, string DownloadSalt)
{
    public static PhotoKeys New() =>
        new(RandomNumberGenerator.GetHexString(32, lowercase: true), RandomNumberGenerator.GetHexString(13, lowercase: true));
}

/// <summary>The photo service: keeps one picture for each character. A form with a picture stores it, one without asks for it.</summary>
/// <param name="packed">The photo of one of the game's own people, or null.</param>
public sealed class PhotoStore(Func<string, byte[]?> packed)
{
    public const string Address = "/upload.php";

    /// <summary>Clients send the time of their local clock, which is up to 14 hours from ours.</summary>
    private const int MaxSecondsApart = 15 * 3600;

    private readonly ConcurrentDictionary<string, byte[]> _photos = [];

    public PhotoKeys Keys { get; } = PhotoKeys.New();

    public void Keep(string characterId, byte[] photo) => _photos[characterId] = photo;

    public HttpReply Answer(HttpRequest request)
    {
        Dictionary<string, byte[]> form = MultipartForm.Read(request.Body);
        string id = Field("role_id"), time = Field("time");
        byte[]? photo = form.GetValueOrDefault("photo");
        if (Field("sign") != Digest(Digest(Keys.Key + id + time) + (photo is null ? Keys.DownloadSalt : Field("random"))))
            return HttpReply.Text("FAIL: wrong sign");
        if (!long.TryParse(time, out long seconds) || Math.Abs(seconds - DateTimeOffset.UtcNow.ToUnixTimeSeconds()) > MaxSecondsApart)
            return HttpReply.Text("FAIL: wrong time");
        if (photo is null)
            return Find(id) is { } kept ? new HttpReply(200, [.. kept]) : HttpReply.Text("FAIL: no photo");
        Keep(id, photo);
        return HttpReply.Text("OK");

        string Field(string name) => Encoding.UTF8.GetString(form.GetValueOrDefault(name, []));
    }

    private byte[]? Find(string characterId) => _photos.GetValueOrDefault(characterId) ?? packed(characterId);

#pragma warning disable CA5351 // The clients sign with MD5.
    private static string Digest(string text) => Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(text.ToLowerInvariant())));
#pragma warning restore CA5351
}
