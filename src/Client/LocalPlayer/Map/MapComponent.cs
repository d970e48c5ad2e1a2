using System.Numerics;
using Engine;
using Sarvil;

/// <summary>
/// Draws the map of a scene inside a panel. Scripts add it and then call <see cref="SetSceneId"/>, <see cref="ResetMapInfo"/> and
/// <see cref="LoadBg(string)"/>, and <see cref="SetRecieveClick"/> for a map on which a click walks the player there.
/// </summary>
[CustomLuaClass]
public partial class MapComponent : Component
{
    /// <summary>A click on blocked ground walks to the nearest free spot towards the player.</summary>
    public bool bMoveNearestPoint = true;

    /// <summary>Pixels of the picture for each unit of the scene.</summary>
    public float mapUI2Scene = 1;

    private IconSlot _pictureFile = null!;

    /// <summary>Null until the panel is active for the first time. What is to be drawn before that is dropped.</summary>
    private Transform _map = null!;

    private Image _picture = null!;

    /// <summary>The sprite that was made here, unlike one that is shared with an image elsewhere.</summary>
    private Sprite? _ownSprite;

    private MapInfo? _placement;
    private int _sceneId;
    private int _drawnSceneId;
    private bool _keepsPlayerCentred;
    private bool _isPictureReady;

    /// <summary>The camera's yaw when the scene became ready, for scripts to read.</summary>
    public static float cameraAngle
    {
        get => Runtime.Current.Get<SharedValues>().CameraAngle;
        set => Runtime.Current.Get<SharedValues>().CameraAngle = value;
    }

    private MapProjection Projection =>
        new(new Vector2(_placement?.nOffX ?? 0, _placement?.nOffZ ?? 0), _placement?.nRotateY ?? 0, mapUI2Scene);

    /// <summary>Scrolls the picture under the player, until its edge reaches that of the panel.</summary>
    public void SetPlayerCenter(bool center) => _keepsPlayerCentred = center;

    public void SetSceneId(int sceneId)
    {
        _sceneId = sceneId;
        _map?.SceneObject.SetActive(true);
    }

    public void SetMapInfo(MapInfo? mapInfo) => _placement = mapInfo;

    /// <summary>Takes the placement of the present level, and the picture of its object "LittleMap" if it has one.</summary>
    public void ResetMapInfo()
    {
        _placement = SceneObject.Find("MapInfo")?.GetComponent<MapInfo>() ?? _placement;
        ActorMgr.localPlayer?.actorController?.SetLittleMap(this);
    }

    /// <summary>Loads the picture from a file. The map is hidden until it has come.</summary>
    public void LoadBg(string bgPath)
    {
        if (!_map.IsAlive())
            return;
        if (bgPath != _pictureFile.Path)
        {
            _isPictureReady = false;
            _map.SceneObject.SetActive(false);
            _pictureFile.Load(bgPath);
        }
        else if (_isPictureReady && _drawnSceneId != _sceneId)
        {
            // Two scenes on one level share the picture, but not the names and areas.
            DrawFixedMarkers();
        }
    }

    /// <summary>Shows the picture of an image, which keeps it.</summary>
    public void LoadBg(Image? image)
    {
        if (!_map.IsAlive() || image?.Sprite is not { } sprite)
            return;
        if (_placement == null)
            Log.Error("LoadBg mapInfo not exit sceneid = " + _sceneId);
        else if (SetMapSprite(sprite) && sprite != _ownSprite)
            _pictureFile.Clear();
    }

    public void LoadTexture(Texture? texture)
    {
        if (_placement == null)
            Log.Error("mapInfo not exit sceneid = " + _sceneId);
        else if (texture == null)
            Log.Error("Texture2D not exit sceneid = " + _sceneId);
        else if (_map.IsAlive())
            ShowOwnSprite(Sprite.Whole(texture)!);
    }

    public Image GetMapComponentImage() => _picture;

    protected override void OnCreated()
    {
        _pictureFile = new IconSlot(texture =>
        {
            if (texture != null)
                LoadTexture(texture);
            else if (_picture.Sprite == _ownSprite)
                _picture.Enabled = false;
        });
        _map = CreateRectForm(Transform, "mapObject");
        _map.MatchRect();
        _picture = CreateRectForm(_map, "bgObject").SceneObject.AddComponent<Image>();
        _picture.Enabled = false;
        CreateMarkerLayers();
    }

    protected override void OnLateFrame()
    {
        if (!_isPictureReady || ActorMgr.localPlayer is not { TF: var hero } player)
            return;
        if (_keepsPlayerCentred)
            UpdateMapToPlayerCenter(OnMap(hero.Position));
        LoadDynamicActor(player);
    }

    protected override void OnDestroyed()
    {
        _pictureFile.Clear();
        Destroy(_ownSprite);
    }

    private static Transform CreateRectForm(Transform parent, string name) => PutInMiddle(new SceneObject(name), parent);

    private static Transform PutInMiddle(SceneObject node, Transform parent)
    {
        node.Layer = parent.SceneObject.Layer;
        node.Transform.SetParent(parent, keepWorldPlacement: false);
        node.Transform.Center();
        return node.Transform;
    }

    private Vector2 OnMap(Vector3 world) => OnMap(world.X, world.Z);

    private Vector2 OnMap(float x, float z) => Projection.ToMap(new Vector2(x, z));

    private void ShowOwnSprite(Sprite sprite)
    {
        if (SetMapSprite(sprite))
            _ownSprite = sprite;
    }

    private bool SetMapSprite(Sprite sprite)
    {
        if (!sprite.Texture.IsAlive())
        {
            Log.Error("Texture2D not exit sceneid = " + _sceneId);
            return false;
        }
        if (sprite != _ownSprite)
            Destroy(_ownSprite);
        (_picture.Sprite, _picture.Enabled) = (sprite, true);
        _picture.Transform.SizeDelta = new Vector2(sprite.Texture.Width, sprite.Texture.Height);
        mapUI2Scene = _placement is { srcMapHeight: > 0 } ? sprite.Texture.Height / _placement.srcMapHeight : 1;
        _isPictureReady = true;
        _map.SceneObject.SetActive(true);
        DrawFixedMarkers();
        return true;
    }

    private void DrawFixedMarkers()
    {
        _drawnSceneId = _sceneId;
        LoadStaticActor();
        SetSafeArea(_sceneId);
    }

    private void UpdateMapToPlayerCenter(Vector2 point)
    {
        Vector2 slack = (_picture.Transform.SizeDelta - new Vector2(_map.Rect.Width, _map.Rect.Height)) / 2;
        _map.AnchoredPosition = -Vector2.Max(Vector2.Min(point, slack), -slack);
    }

    private sealed class SharedValues
    {
        public float CameraAngle { get; set; }
    }
}
