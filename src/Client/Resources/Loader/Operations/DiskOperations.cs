/*
 * Follows work that is handed in from outside, namely reads, checks and copies, and turns its end
 * into a loaded resource or an error text. An operation is first bound to its request; each Update
 * then reports progress, and once WorkIsDone holds it runs FinishWork a single time and counts as
 * done. The two reading kinds wait for the data and for a separate check of the file.
 */
using Engine;

namespace Corelay.Game.ResourceLoader;

/// <summary>Turns the progress of a read into bytes of a shared counter.</summary>
internal struct ReadProgress(DownloadNotify? notify, uint size)
{
    private float _lastProgress;

    public void Report(float progress)
    {
        int bytes = (int)((progress - _lastProgress) * size);
        // _lastProgress stays put while less than one byte has come, so that small steps add up.
        // With size 1000, progress 0.0004 gives 0 bytes and 0.0012 then gives 1.
        if (notify == null || bytes <= 0)
            return;
        _lastProgress = progress;
        notify.AddDownloadBytes(bytes);
    }
}

/// <summary>Reads a file from the cache or the package. The loader hands the result to the file's request.</summary>
internal abstract class BaseDiskLoadOperation : BaseLoadOperation
{
    /// <summary>
    /// Must not be readonly: Report would then change a copy of the struct and count the same bytes
    /// again.
    /// </summary>
    private ReadProgress _progress;
    private bool _isDone;

    /// <summary>Who gets the result, unless it was given up meanwhile.</summary>
    public ResLoadRequest Request { get; private set; } = null!;

    public bool IsFromPackage { get; private set; }

    public string? Error { get; protected set; }

    public override bool IsDone() => _isDone;

    /// <summary>
    /// Request is null afterwards, so take what is needed from it first. Clearing _isDone here lets
    /// a reused operation run again, since OnInit leaves it alone.
    /// </summary>
    public override void OnRelease()
    {
        base.OnRelease();
        (_isDone, Error, Request) = (false, null, null!);
    }

    public override bool Update()
    {
        if (_isDone)
            return false;
        // Comes before the test for the end, so that the last step still counts the remaining
        // bytes.
        _progress.Report(WorkProgress);
        if (!WorkIsDone)
            return true;
        try
        {
            FinishWork();
        }
        catch (Exception e)
        {
            Error = e.Message;
        }
        _isDone = true;
        return false;
    }

    protected void OnInit(ResLoadRequest request, bool fromPackage, DownloadNotify? notify, uint size)
    {
        OnInit(request.Name);
        (Request, IsFromPackage, _progress) = (request, fromPackage, new ReadProgress(notify, size));
    }

    protected abstract bool WorkIsDone { get; }

    protected abstract float WorkProgress { get; }

    /// <summary>Sets the loaded resource or the error.</summary>
    protected abstract void FinishWork();
}

/// <summary>Opens an archive.</summary>
internal sealed class LoadABFromDiskOperation : BaseDiskLoadOperation
{
    private ArchiveOperation _open = null!;
    private Task<bool> _isSound = null!;

    /// <summary>
    /// Both have to end first, so that _isSound.Result in FinishWork doesn't block the frame.
    /// </summary>
    protected override bool WorkIsDone => _open.IsDone && _isSound.IsCompleted;

    protected override float WorkProgress => _open.IsDone ? 1 : _open.Progress;

    public void OnInit(ResLoadRequest request, ArchiveOperation open, Task<bool> isSound, bool fromPackage, DownloadNotify? notify,
        uint size)
    {
        OnInit(request, fromPackage, notify, size);
        (_open, _isSound) = (open, isSound);
    }

    protected override void FinishWork()
    {
        if (_open.Archive != null && _isSound.Result)
        {
            LoadedResource = new LoadedAssetBundle(_open.Archive);
            return;
        }
        // No LoadedAssetBundle takes over the archive on this path, so it is closed here.
        _open.Archive?.Close(thorough: true);
        Error = $"{Name} is not a valid asset bundle.";
    }
}

/// <summary>Reads a loose file from the cache.</summary>
internal sealed class LoadResFromDiskOperation : BaseDiskLoadOperation
{
    private WebRequest _read = null!;
    private Task<bool> _isSound = null!;

    protected override bool WorkIsDone => _read.IsDone && _isSound.IsCompleted;

    protected override float WorkProgress => _read.IsDone ? 1 : _read.Progress;

    public void OnInit(ResLoadRequest request, WebRequest read, Task<bool> isSound, DownloadNotify? notify, uint size)
    {
        OnInit(request, fromPackage: false, notify, size);
        (_read, _isSound) = (read, isSound);
    }

    protected override void FinishWork()
    {
        using WebRequest read = _read;
        // A read error goes first; the check's result is only looked at when the read went well.
        Error = read.Error ?? (_isSound.Result ? null : $"{Name} is damaged");
        if (Error != null)
            return;
        object? content = Request.Type switch
        {
            ResourceType.AudioClipOGG or ResourceType.AudioClipWAV => read.AudioClip,
            ResourceType.Bytes => read.Bytes,
            ResourceType.Text => read.Text,
            ResourceType.Texture => read.Texture,
            _ => null,
        };
        // Covers a type that the switch doesn't list as well as a read without content of the
        // requested kind.
        if (content == null)
            Error = $"{Name} : {Request.Type} is not a valid asset type.";
        else
            LoadedResource = new LoadedCustomResource(content);
    }
}

/// <summary>Copies a loose file from the package into the cache. It leaves no resource: the cached copy is read next.</summary>
internal sealed class LoadResFromReadOnlyDiskOperation : BaseDiskLoadOperation
{
    private readonly Task _copy;

    public LoadResFromReadOnlyDiskOperation(ResLoadRequest request, Task copy, DownloadNotify? notify, uint size)
    {
        OnInit(request, fromPackage: true, notify, size);
        (_copy, GetNotify, GetTotalSize) = (copy, notify, size);
    }

    public DownloadNotify? GetNotify { get; }

    public uint GetTotalSize { get; }

    public ResourceType ResType => Request.Type;

    /// <summary>The copy failed because of the packaged file, and not because the cache can't be written.</summary>
    public bool IsSourceDamaged => _copy.Exception?.InnerException is InvalidDataException or FileNotFoundException;

    protected override bool WorkIsDone => _copy.IsCompleted;

    /// <summary>
    /// The copy tells no fraction: with size 5000 the counter gets nothing until it succeeds, then
    /// all 5000 at once. A failed copy adds nothing.
    /// </summary>
    protected override float WorkProgress => _copy.IsCompletedSuccessfully ? 1 : 0;

    /// <summary>
    /// Throws the copy's own exception, not an AggregateException around it, so that Update stores
    /// the real message in Error.
    /// </summary>
    protected override void FinishWork() => _copy.GetAwaiter().GetResult();
}
