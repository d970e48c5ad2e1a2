using System.Collections;

namespace Corelay.Game.ResourceLoader;

/// <summary>
/// Follows a piece of loading work over several frames. The loader steps it once per frame until it needs no more
/// frames; whoever asked for the load yields it in a routine, which goes on once <see cref="IsDone"/> says so.
/// </summary>
public abstract class BaseLoadOperation : IEnumerator
{
    public BaseLoadedResource? LoadedResource { get; protected set; }

    /// <summary>The archive, or null when it couldn't be loaded.</summary>
    public LoadedAssetBundle? LoadedAssetBundle => LoadedResource as LoadedAssetBundle;

    /// <summary>The file's hashed name.</summary>
    public string Name { get; private set; } = "";

    /// <summary>Nobody waits for it any more. The loader drops it at its next step.</summary>
    public bool IsReleased { get; private set; } = true;

    public object? Current => null;

    public bool MoveNext() => !IsDone();

    public void Reset() { }

    protected void OnInit(string name)
    {
        Name = name;
        IsReleased = false;
    }

    public virtual void OnRelease()
    {
        Name = "";
        LoadedResource = null;
        IsReleased = true;
    }

    /// <summary>One step. True while more frames are needed.</summary>
    public abstract bool Update();

    /// <summary>The work has ended, well or not.</summary>
    public abstract bool IsDone();
}
