using System.Numerics;
using Engine;

// Emotes and sprites are child objects, placed where the layout left room for them.
public partial class QyvRichText
{
    /// <summary>A child of this name gives every picture its height.</summary>
    private const string m_RefHeightGoName = "QyvRichTextRefHeightGo";

    // What the asset callback is asked for an emote, whose number stands for {0}: a sprite up to 499, a template from 500 on.
    public static string emotePngPathFormat = "Assets/QyvRichText/Atlas/i{0}.png";
    public static string animEmotePrefabPathFormat = "Assets/QyvRichText/Prefabs/i{0}.prefab";

    /// <summary>True until the game has started.</summary>
    public static bool editorMode = true;

    private readonly Dictionary<string, RichAsset> m_AssetDataDict = [];
    private bool _arePicturesStale;

    /// <summary>The asset of a path and type, if it is loaded. The client's own knows the shared sprites, as "archive,sprite,".</summary>
    public static Func<string, Type, EngineObject?>? assetDelegate { get => Shared.AssetDelegate; set => Shared.AssetDelegate = value; }

    /// <summary>Other players choose these paths, so a missing one is no error of ours.</summary>
    private static EngineObject? LoadAsset(Type type, string path)
    {
        EngineObject? asset = assetDelegate?.Invoke(path, type);
        if (asset is null)
        {
            Runtime.Current.Log.WriteOnce(
                LogKind.Warning, $"===============QyvRichText.LoadAsset asset not exit!!! 资源不存在！！！：{path.ReplaceLineEndings(" ")}");
        }
        return asset;
    }

    private void PreLoadAsset(Dictionary<string, int> needed)
    {
        m_AssetDataDict.Clear();
        Transform? reference = Transform.Find(m_RefHeightGoName);
        foreach ((string path, int kind) in needed)
        {
            bool isAnimated = kind == QyvRichTextParser.RICHTEXT_ANIM_EMOTE_BASE;
            EngineObject? asset = LoadAsset(isAnimated ? typeof(SceneObject) : typeof(Sprite), path);
            if (((asset as Sprite)?.Rect ?? (asset as SceneObject)?.Transform.Rect) is not { Height: > 0 } own)
                continue;
            float factor = reference is { IsRect: true } ? reference.Rect.Height / own.Height : 1;
            m_AssetDataDict[path] = new RichAsset(asset!, new Vector2(own.Width, own.Height) * factor);
        }
    }

    private void ShowPictures()
    {
        _arePicturesStale = false;
        ClearAssetGo();
        foreach (RichLayout.Picture picture in _layout.Pictures)
        {
            if (!picture.Shown.Asset.IsAlive())
                continue;
            SceneObject shown = picture.Shown.Asset is SceneObject template ? SceneObject.Copy(template) : new SceneObject("Picture");
            if (picture.Shown.Asset is Sprite sprite)
            {
                Image image = shown.AddComponent<Image>();
                (image.Sprite, image.TakesHits) = (sprite, false);
            }
            Transform place = shown.AddComponent<QyvAssetIdentify>().Transform;
            place.SetParent(Transform, keepWorldPlacement: false);
            place.Center();
            place.AnchorMin = place.AnchorMax = Vector2.UnitY;
            place.SizeDelta = picture.Shown.Size;
            place.LocalPosition = new Vector3(picture.Center, 0);
        }
    }

    private void ClearAssetGo()
    {
        for (int i = Transform.ChildCount - 1; i >= 0; i--)
        {
            if (Transform.GetChild(i).GetComponent<QyvAssetIdentify>() is { SceneObject: var picture })
            {
                picture.SetActive(false);
                Destroy(picture);
            }
        }
    }

    /// <summary>Marks the objects that the text made.</summary>
    private sealed class QyvAssetIdentify : Component;
}
