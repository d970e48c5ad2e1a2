using Engine;

namespace Corelay.Scene;

/// <summary>
/// The geometry or the effects of one tile, on the way from an archive into the level. It holds that archive until released.
/// </summary>
internal sealed class TilePiece(string sceneName, int x, int y, SceneObject root, bool isGeometry)
{
    private readonly string _name = isGeometry ? $"Group_{x}_{y}" : $"Effect_{x}_{y}";
    private ResHelper? _archive;
    private SceneObject? _template;
    private SceneObject? _copy;

    /// <summary>Nothing more will come: it stands in the level, or it failed to load.</summary>
    public bool IsSettled { get; private set; }

    /// <summary>Loads the template and then joins those who wait for <see cref="Place"/>.</summary>
    public void Load(List<TilePiece> arrivals)
    {
        // A level may bring a tile along.
        IsSettled = root.FindChild(_name).IsAlive();
        if (IsSettled)
            return;
        _archive = ResHelper.Get();
        _archive.Load<SceneObject>($"Scene_Processed/{sceneName}/{_name}.prefab", _name, template =>
        {
            _template = template;
            if (template == null)
                GiveUp();
            else
                arrivals.Add(this);
            return true;
        });
    }

    public void Place()
    {
        IsSettled = true;
        if (!_template.IsAlive() || !root.IsAlive())
            return;
        _copy = SceneObject.Copy(_template, root.Transform);
        if (!isGeometry)
            return;
        ShadowCamera.AddLoadObject(_copy);
        MeshRenderer.MakeStatic(_copy);
    }

    public void Release()
    {
        if (_copy != null && isGeometry)
            ShadowCamera.RemoveLoadObj(_name);
        EngineObject.Destroy(_copy);
        ResHelper.Put(_archive);
        (_copy, _template, _archive) = (null, null, null);
    }

    /// <summary>A hole in the scenery is better than a loading screen that never ends.</summary>
    private void GiveUp()
    {
        Log.Error($"Error on load {(isGeometry ? "node" : "effect node")} {sceneName}, {x}, {y}");
        IsSettled = true;
    }
}
