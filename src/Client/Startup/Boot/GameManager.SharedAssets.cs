using Corelay.Game.ObjectPool;
using Engine;
using Sarvil;

// The assets that the preloads brought. Everybody may use them, for the whole run.
public partial class GameManager
{
    private readonly Dictionary<string, Dictionary<string, Sprite?>> _sprites = [];
    private readonly Dictionary<string, Texture> _textures = [];
    private readonly Dictionary<(string Archive, string Name), SceneObject> _prefabs = [];
    private readonly Dictionary<(string Archive, string Name), Queue<SceneObject>> _instances = [];

    public Sprite? GetSprite(string? sAssetBundle, string? name) =>
        _sprites.GetValueOrDefault(sAssetBundle ?? "")?.GetValueOrDefault(name ?? "");

    public Texture? GetTexture(string? sAssetBundle) =>
        _textures.GetValueOrDefault(sAssetBundle ?? "") is { IsDestroyed: false } texture ? texture : null;

    /// <summary>
    /// An instance of a shared template. One that was used before still lies where <see cref="PutPrefabObject"/> put it: the caller
    /// places it.
    /// </summary>
    public SceneObject? GetPrefabObject(string sAssetBundle, string name)
    {
        if (_instances.TryGetValue((sAssetBundle, name), out Queue<SceneObject>? idle))
        {
            while (idle.TryDequeue(out SceneObject? used))
            {
                if (used.IsAlive())
                    return used;
            }
        }
        return _prefabs.TryGetValue((sAssetBundle, name), out SceneObject? template) ? SceneObject.Copy(template) : null;
    }

    /// <summary>Takes an instance back and hides it far away. Beyond the limit it is destroyed; 0 is no limit.</summary>
    public void PutPrefabObject(string sAssetBundle, string name, SceneObject? obj, int limit)
    {
        if (!obj.IsAlive())
            return;
        if (!_instances.TryGetValue((sAssetBundle, name), out Queue<SceneObject>? idle))
            _instances[(sAssetBundle, name)] = idle = new Queue<SceneObject>();
        if (idle.Contains(obj))
        {
            PoolFaults.ReturnedTwice(obj);
        }
        else if (limit != 0 && idle.Count >= limit)
        {
            EngineObject.Destroy(obj);
        }
        else
        {
            obj.Transform.SetInvalidPos();
            idle.Enqueue(obj);
        }
    }

    /// <summary>Finds the sprites that rich texts name as "archive,sprite,".</summary>
    [NotForScripts]
    public EngineObject? AssetDelegate(string assetPath, Type type) =>
        GetAssetInfo(assetPath, out string archive, out string name) ? GetSprite(archive, name) : null;

    /// <summary>Splits "archive,sprite,". Both parts end with a comma, and the archive has at least one character.</summary>
    internal static bool GetAssetInfo(string assetPath, out string assetBundle, out string name)
    {
        assetBundle = name = "";
        int comma = assetPath.IndexOf(',', Math.Min(1, assetPath.Length));
        if (comma < 0)
            return false;
        assetBundle = assetPath[..comma];
        int start = comma + 1;
        int end = assetPath.IndexOf(',', start);
        if (end < 0)
            return false;
        name = assetPath[start..end];
        return true;
    }

    private void KeepPrefab(string archive, string name, EngineObject?[] loaded)
    {
        if (loaded is [SceneObject template, ..])
            _prefabs[(archive, name)] = template;
        else
            Log.Error($"PreLoad: {archive} has no template {name}");
    }
}
