using System.Numerics;
using Engine;

namespace Corelay.LocalPlay;

/// <summary>The picture in the target frame. Whatever arrives for an earlier target is dropped.</summary>
internal sealed class TargetPortrait : IDisposable
{
    /// <summary>The face of every monster that has none of its own.</summary>
    private const string SharedMonsterHead = "monsterHead_13";

    private const float JobIconScale = 0.9f;

    private readonly Image _image;
    private readonly IconSlot _icon;
    private readonly ResHelper resHelper = ResHelper.Get();
    private Sprite? _sharedHead;
    private (string File, Action<Texture?> Callback)? _awaitedPhoto;

    /// <summary>Counts the requests; only the latest may show its picture.</summary>
    private uint nSetIconIdx;

    public TargetPortrait(Image image) => (_image, _icon) = (image, new IconSlot(icon => Show(Sprite.Whole(icon))));

    public Vector3 Position => _image.Transform.Position;

    public void ShowJob(int job)
    {
        NextRequest();
        _icon.Clear();
        Show(Managers.Game.GetSprite("UI/Textures/Shared2", $"charIcon{job}"), JobIconScale);
    }

    public void ShowMonster(string? assetPath, string? assetName)
    {
        uint request = NextRequest();
        if (assetName != SharedMonsterHead && !string.IsNullOrEmpty(assetPath))
        {
            if (_icon.Path != assetPath)
                Show(null);
            _icon.Load(assetPath);
            return;
        }

        _icon.Clear();
        Show(_sharedHead);
        if (_sharedHead.IsAlive())
            return;
        resHelper.AsyncLoadSprites("UI/Textures/Battle", "Battle", sprites =>
        {
            _sharedHead = sprites.GetValueOrDefault(SharedMonsterHead);
            if (request == nSetIconIdx)
                Show(_sharedHead);
            return true;
        });
    }

    public void ShowPhoto(string charId, int picIndex)
    {
        uint request = NextRequest();
        Action<Texture?> arrived = photo =>
        {
            if (request != nSetIconIdx)
                return;
            _awaitedPhoto = null;
            if (photo != null)
                Show(Sprite.Whole(photo), JobIconScale);
        };
        if (PhotoControl.Instance.GetPlayerPic(charId, picIndex, arrived) is { } file)
            _awaitedPhoto = (file, arrived);
    }

    public void Dispose()
    {
        NextRequest();
        _icon.Clear();
        ResHelper.Put(resHelper);
    }

    private uint NextRequest()
    {
        if (_awaitedPhoto is var (file, callback))
            PhotoControl.Instance.RemoveToDownLoadingDic(file, callback);
        _awaitedPhoto = null;
        return ++nSetIconIdx;
    }

    private void Show(Sprite? sprite, float scale = 1) =>
        (_image.Sprite, _image.Enabled, _image.Transform.LocalScale) = (sprite, sprite != null, new Vector3(scale));
}
