using Engine;

namespace Corelay.Platform;

/// <summary>Lets the player pick his photo on the phone.</summary>
public sealed class HWUtil
{
    /// <summary>Gets the path of the picture that he picked.</summary>
    public Action<string>? OnAvatrSuc;

    /// <summary>For editions that link accounts. None of ours raises it.</summary>
    public Action<object?, object?>? OnReqCreateLink;

    public static HWUtil Instance => Runtime.Current.Get<HWUtil>();

    public void getAvatar(int nRad) => AndroidTool.Call("getAvatar", nRad);

    /// <summary>The handlers run first: one that starts the upload at once would still find the picture before.</summary>
    public void OnGetAvatar(string sPath)
    {
        OnAvatrSuc?.Invoke(sPath);
        PhotoControl.Instance.sSelectAvatrPath = sPath;
    }
}
