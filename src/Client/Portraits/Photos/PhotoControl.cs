using System.Collections;
using System.Diagnostics.CodeAnalysis;
using Engine;

namespace Corelay.Portraits;

/// <summary>
/// The players' photos. Each is fetched once and kept in memory and in a file, under its character's id and an index that changes
/// with every new photo. They come from other players, so none is trusted to be a picture, or a small one.
/// </summary>
public class PhotoControl : Component
{
    private const int MaxSide = 2048;

    /// <summary>No photo is shown larger, and a list of friends brings many at once.</summary>
    private const int KeptSide = 512;

    private const int MaxIdLength = 64;
    private const int LoggedReplyLength = 200;

    private readonly Dictionary<string, Texture> _photos = [];
    private readonly Dictionary<string, int> _indexOfCharacter = [];

    /// <summary>A photo is in here for as long as it loads, also when nobody waits for it any more.</summary>
    private readonly Dictionary<string, List<Action<Texture>>> _waiting = [];

    private Task<Texture?> _lastDecoding = Task.FromResult<Texture?>(null);

    public static PhotoControl Instance =>
        Runtime.Current.Get(static () => KeptObject.Named("(photo_callback)").AddComponent<PhotoControl>());

    /// <summary>The picture that was last chosen in the device's picker; empty when none.</summary>
    public string sSelectAvatrPath { get; set; } = "";

    /// <summary>
    /// The callback gets the photo, or is never called when there is none to be had. While it waits, the answer is the name by which
    /// to call it off.
    /// </summary>
    public string? GetPlayerPic(string? charId, int picIndex, Action<Texture> callback)
    {
        if (!CheckId(charId))
            return null;
        string fileName = FileName(charId, picIndex);
        if (_photos.TryGetValue(fileName, out Texture? photo))
        {
            callback(photo);
            Log.Info("LoadTextureFromCache");
            return null;
        }
        if (_waiting.TryGetValue(fileName, out List<Action<Texture>>? others))
        {
            others.Add(callback);
            return fileName;
        }

        bool isOnDisk = File.Exists(PathOf(fileName));
        if (!isOnDisk && !PhotoService.IsSetUp)
            return null;
        Log.Info(isOnDisk ? "LoadTextureFromLocal" : "LoadTextureFromNetwork");
        if (!isOnDisk && _indexOfCharacter.TryGetValue(charId, out int older))
            DelPlayerPic(charId, older);
        _waiting[fileName] = [callback];
        StartRoutine(isOnDisk ? LoadLocal(charId, picIndex) : Download(charId, picIndex));
        return fileName;
    }

    /// <summary>The callback no longer waits for that photo.</summary>
    public void RemoveToDownLoadingDic(string fileName, Action<Texture> callback) => _waiting.GetValueOrDefault(fileName)?.Remove(callback);

    /// <summary>Forgets a photo and deletes its file. Whoever shows it keeps it.</summary>
    public void DelPlayerPic(string? charId, int picIndex)
    {
        if (!CheckId(charId))
            return;
        _indexOfCharacter.Remove(charId);
        _photos.Remove(FileName(charId, picIndex));
        DeleteFile(FileName(charId, picIndex));
    }

    /// <summary>Sends the chosen picture, if there is one, and tells "CharDescModule.UploadPicCallBack" how that went.</summary>
    public void StartUploadPlayerPic(string? charId)
    {
        if (string.IsNullOrEmpty(sSelectAvatrPath))
            return;
        string path = sSelectAvatrPath;
        sSelectAvatrPath = "";
        if (CheckId(charId) && ReadForUpload(path) is { } photo)
            StartRoutine(Upload(charId, photo));
        else
            ReportUpload(false);
    }

    /// <summary>A picture file of this device, in its own size whatever size is asked for. Null after a failure.</summary>
    public static Sprite? LoadTextureByIO(string? path, int size)
    {
        try
        {
            return Sprite.Whole(
                Texture.FromBytes(File.ReadAllBytes(path ?? ""), "photo") ?? throw new InvalidDataException("The file is no picture"));
        }
        catch (Exception e) when (IsFileFailure(e))
        {
            Log.Error($"LoadTextureByIO Fail:{e.Message}");
            return null;
        }
    }

    public static string MD5ForPHP(string text) => Util.md5(text.ToLowerInvariant());

    /// <summary>Seconds since 1970 on the local clock, so Unix time plus the device's offset: the service expects that.</summary>
    public static long DateTimeToStamp(DateTime time) => (time.Ticks - DateTime.UnixEpoch.Ticks) / TimeSpan.TicksPerSecond;

    private IEnumerator LoadLocal(string charId, int picIndex)
    {
        string fileName = FileName(charId, picIndex);
        using WebRequest request = WebRequest.Get(PackagePaths.FileProtocol(Runtime.Current.Device.Platform) + PathOf(fileName));
        request.MaxBytes = PhotoService.MaxBytes;
        Log.Info($"LoadTexture at local {request.Url}");
        yield return request;
        Task<Texture?> decoding = DecodeInBackground(request.Bytes);
        while (!decoding.IsCompleted)
            yield return null;
        Texture? photo = decoding.Result;
        if (photo is null)
        {
            // Without its file, the next request asks the service.
            Log.Error($"The photo {fileName} is damaged and is deleted. {request.Error}");
            DeleteFile(fileName);
        }
        Deliver(charId, picIndex, photo);
    }

    private IEnumerator Download(string charId, int picIndex)
    {
        using WebRequest request = PhotoService.Download(charId);
        yield return request;

        // The bytes of a picture may spell anything.
        Task<Texture?> decoding = DecodeInBackground(request.Error is null ? request.Bytes : []);
        while (!decoding.IsCompleted)
            yield return null;
        Texture? photo = decoding.Result;
        if (photo is not null)
            SaveFile(FileName(charId, picIndex), request.Bytes);
        else if (request.Error is not null)
            Log.Error($"DownLoadPlayerPic FAIL:{request.Error}");
        else
            Log.Error(Refusal(request) is { } text ? $"DownLoadPlayerPic FAIL2:{text}" : "DownLoadPlayerPic texture is null: ");
        Deliver(charId, picIndex, photo);
    }

    private static IEnumerator Upload(string charId, byte[] photo)
    {
        using WebRequest request = PhotoService.Upload(charId, photo);
        yield return request;
        string? failure = request.Error is { } error ? $"FAIL:{error}" : Refusal(request) is { } text ? $"FAIL2:{text}" : null;
        if (failure is not null)
            Log.Error($"UploadPlayerPic {failure}");
        ReportUpload(failure is null);
    }

    private void Deliver(string charId, int picIndex, Texture? photo)
    {
        string fileName = FileName(charId, picIndex);
        if (photo is not null)
        {
            (_photos[fileName], _indexOfCharacter[charId]) = (photo, picIndex);

            // One callback may call another off.
            while (_waiting[fileName] is [Action<Texture> next, ..])
            {
                _waiting[fileName].RemoveAt(0);
                try
                {
                    next(photo);
                }
                catch (Exception e)
                {
                    Runtime.Current.Log.WriteRepeated(e, "Showing a photo");
                }
            }
        }
        _waiting.Remove(fileName);
    }

    /// <summary>Null for what no other client would show.</summary>
    private static byte[]? ReadForUpload(string path)
    {
        try
        {
            if (!PhotoService.IsSetUp)
                throw new InvalidDataException("The settings name no photo service");
            byte[] file = new FileInfo(path).Length <= PhotoService.MaxBytes ? File.ReadAllBytes(path) : [];
            Destroy(Decode(file) ?? throw new InvalidDataException("The file is no picture, or too large a one"));
            return file;
        }
        catch (Exception e) when (IsFileFailure(e))
        {
            Log.Error($"UploadPlayerPic FAIL:{e.Message}");
            return null;
        }
    }

    private static void SaveFile(string fileName, byte[] bytes)
    {
        try
        {
            SafeFile.Write(PathOf(fileName), bytes);
        }
        catch (Exception e) when (IsFileFailure(e))
        {
            Log.Error($"CreateFile Fail:{e.Message}");
        }
    }

    private static void DeleteFile(string fileName)
    {
        try
        {
            File.Delete(PathOf(fileName));
        }
        catch (Exception e) when (IsFileFailure(e))
        {
            Log.Error($"The photo {fileName} can't be deleted: {e.Message}");
        }
    }

    /// <summary>The id becomes part of a path and of a form's headers.</summary>
    private static bool CheckId([NotNullWhen(true)] string? charId)
    {
        if (charId is { Length: > 0 and <= MaxIdLength } && charId.All(char.IsAsciiLetterOrDigit))
            return true;
        Log.Error(string.IsNullOrEmpty(charId) ? "charId is null" : "charId holds more than letters and digits");
        return false;
    }

    private static string? Refusal(WebRequest request) =>
        request.Text is var text && text.Contains(PhotoService.FailTag, StringComparison.Ordinal)
            ? text[..Math.Min(text.Length, LoggedReplyLength)]
            : null;

    private static void ReportUpload(bool isDone) => ScriptCall.Run("CharDescModule.UploadPicCallBack", isDone);

    /// <summary>One after the other: a large photo takes 16 MB while it is decoded. The end of the run waits for one at most.</summary>
    private Task<Texture?> DecodeInBackground(byte[] file) =>
        _lastDecoding = BackgroundJobs.Add(_lastDecoding.ContinueWith(_ => IsDestroyed ? null : Decode(file), TaskScheduler.Default));

    internal static Texture? Decode(byte[] file) =>
        file.Length == 0 ? null : Texture.FromBytes(file, "photo", maxSide: MaxSide, keptSide: KeptSide);

    private static bool IsFileFailure(Exception e) =>
        e is IOException or UnauthorizedAccessException or ArgumentException or InvalidDataException;

    private static string FileName(string charId, int picIndex) => $"{charId}_{picIndex}";

    private static string PathOf(string fileName) => Path.Combine(Runtime.Current.Folders.Persistent, $"{fileName}.png");
}
