/*
 * Keeps the chosen picture's path on the instance the runtime hands out; a photo request answers
 * null without calling back, and the other methods do nothing.
 */
using Engine;

namespace Corelay.Portraits;

public class PhotoControl
{
    public static PhotoControl Instance => Runtime.Current.Get<PhotoControl>();

    public string sSelectAvatrPath = "";

    public void StartUploadPlayerPic(string charId) { }

    public void DelPlayerPic(string charId, int picIndex) { }

    public string? GetPlayerPic(string charId, int picIndex, Action<Texture?> callback) => null;

    public void RemoveToDownLoadingDic(string fileName, Action<Texture?> callback) { }
}
