using Engine;
using Sarvil;

/// <summary>Shows a character's photo on the image of its object, and the icon of his job until that has come.</summary>
[CustomLuaClass]
public class PhotoComponent : Component
{
    private string? _awaitedFile;

    /// <summary>The index 0 means that he has no photo.</summary>
    public void SetPlayerIcon(string? charId, int picIndex, int nJob)
    {
        Show(Managers.Game.GetSprite("UI/Textures/Shared2", $"charIcon{nJob}"));
        if (picIndex != 0 && !IsDestroyed)
            _awaitedFile = PhotoControl.Instance.GetPlayerPic(charId, picIndex, SetSprite);
    }

    public void SetSprite(Texture? texture) => Show(Sprite.Whole(texture));

    /// <summary>Shows a picture file of this device, before it is sent. Scripts call this member by exactly this name.</summary>
    public void ShowLocalSelecltPic(string? path, int size)
    {
        if (PhotoControl.LoadTextureByIO(path, size) is { } picture)
            Show(picture);
    }

    protected override void OnDestroyed() => StopWaiting();

    private void Show(Sprite? sprite)
    {
        StopWaiting();
        if (!IsDestroyed)
            GetComponent<Image>()?.Sprite = sprite;
    }

    private void StopWaiting()
    {
        if (_awaitedFile is not null)
            PhotoControl.Instance.RemoveToDownLoadingDic(_awaitedFile, SetSprite);
        _awaitedFile = null;
    }
}
