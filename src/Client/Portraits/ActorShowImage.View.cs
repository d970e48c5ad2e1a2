using System.Numerics;
using Engine;

// The portrait's camera, the texture that it draws into, and the picture behind the model.
public partial class ActorShowImage
{
    private const string BackgroundArchive = "PropsUI/Prefabs/Fx/UI/juese_beijing.prefab";
    private const string BackgroundAsset = "juese_beijing";

    /// <summary>All portraits are on one layer, so they stand far enough below each other for no camera to see two.</summary>
    private const int SlotHeight = 20;

    private Camera? _camera;
    private Transform? _content;
    private RawImage? _image;
    private (int Width, int Height) _textureSize;
    private string _imageShader = ShaderManager.ShaderUIImageRT;
    private Material? _imageMaterial;
    private ResHelper? _archives;
    private Transform? _background;
    private Vector3 _backgroundPosition = new(0, 0, 10.58f);
    private Vector3 _backgroundAngles;

    /// <summary>The height at which the next portrait stands.</summary>
    public static int pos_y { get => Runtime.Current.Get<Slots>().Next; set => Runtime.Current.Get<Slots>().Next = value; }

    /// <summary>Takes a texture again after <see cref="DestroyRt"/>.</summary>
    public void CreateRt()
    {
        if (_camera is not { Target: null })
            return;
        _image!.Texture = _camera.Target = RenderTexture.Take(_textureSize.Width, _textureSize.Height, depthBits: 16, samples: 4);
        SwitchCamera();
    }

    /// <summary>Gives the texture back, for a portrait that stays hidden for long.</summary>
    public void DestroyRt()
    {
        if (_camera?.Target is not { } texture)
            return;
        _image!.Texture = _camera.Target = null;
        SwitchCamera();
        RenderTexture.GiveBack(texture);
    }

    /// <summary>Half the height of the view. Scripts call this member by exactly this name.</summary>
    public void SetCameraRrthographicSize(float size) => _camera?.OrthographicSize = size;

    /// <summary>The background's place as seen from the camera. Scripts call this member by exactly this name.</summary>
    public void SeJueseBgEffectPos(float x, float y, float z)
    {
        _backgroundPosition = new Vector3(x, y, z);
        _background?.LocalPosition = _backgroundPosition;
    }

    public void SetJueseBgEffectRotation(float x, float y, float z)
    {
        _backgroundAngles = new Vector3(x, y, z);
        _background?.LocalEulerAngles = _backgroundAngles;
    }

    /// <summary>Another shader for the image, if it has a material of its own.</summary>
    public void ChangeReplaceShader(string shaderName)
    {
        _imageShader = shaderName;
        SetImageMaterial(_imageMaterial is not null);
    }

    /// <summary>An upright node at the camera's place, for what else the portrait shall show.</summary>
    public Transform? GetRootContentRtf() => _content;

    /// <summary>False without a camera. Scripts call this member by exactly this name.</summary>
    public bool SetDontDesotryOnLoaded()
    {
        _camera?.SceneObject.KeepAcrossLevels();
        return _camera is not null;
    }

    protected override void OnEnabled() => SwitchCamera();

    protected override void OnDisabled() => SwitchCamera();

    /// <summary>A hidden portrait costs no drawing.</summary>
    private void SwitchCamera() => _camera?.Enabled = _camera.Target is not null && IsActiveAndEnabled;

    private static Transform NewChild(string name, Transform parent)
    {
        var child = new SceneObject(name);
        child.AttachTo(parent);
        child.Transform.Rotation = Quaternion.Identity;
        return child.Transform;
    }

    private void BuildImage(Transform? parent, bool replaceMaterial)
    {
        Transform.SetParent(parent, keepWorldPlacement: false);
        (Transform.LocalPosition, Transform.LocalRotation, Transform.LocalScale) = (Vector3.Zero, Quaternion.Identity, Vector3.One);
        _image = GetComponent<RawImage>() ?? SceneObject.AddComponent<RawImage>();
        Transform.MatchRect();
        SetImageMaterial(replaceMaterial);
    }

    private void SetImageMaterial(bool replace)
    {
        Destroy(_imageMaterial);
        _imageMaterial = replace && Managers.Shader.FindShader(_imageShader) is { } shader ? new Material(shader) : null;
        _image?.Material = _imageMaterial;
    }

    /// <summary>Gives the node for the content.</summary>
    private Transform BuildCamera(int width, int height)
    {
        _camera = KeptObject.Named("camera_rtt").AddComponent<Camera>();
        _camera.Transform.Position = new Vector3(0, pos_y + 1.39f, -4.18f);
        _camera.Transform.EulerAngles = new Vector3(5, 0, 0);
        (_camera.Orthographic, _camera.OrthographicSize, _camera.FieldOfView, _camera.Far) = (true, 1.7f, 40, 50);
        (_camera.LayerMask, _camera.Clear, _camera.ClearColor) = (1 << UiRoots.UiLayer, CameraClear.Color, default);
        pos_y -= SlotHeight;
        _textureSize = (Math.Max(1, width), Math.Max(1, height));
        CreateRt();
        return _content = NewChild("rootContent", _camera.Transform);
    }

    private void RemoveCamera()
    {
        DestroyRt();
        SetImageMaterial(replace: false);
        Destroy(_camera!.SceneObject);
        ResHelper.Put(_archives);
        (_camera, _content, _background, _archives) = (null, null, null, null);
    }

    private void LoadBackground() => (_archives = ResHelper.Get()).Load<SceneObject>(BackgroundArchive, BackgroundAsset, template =>
    {
        if (template is null)
            return false;
        SceneObject picture = SceneObject.Copy(template, _camera!.Transform);
        picture.SetLayerOfTree(UiRoots.UiLayer);
        picture.SetActive(true);
        _background = picture.Transform;
        (_background.LocalPosition, _background.LocalEulerAngles) = (_backgroundPosition, _backgroundAngles);
        if (picture.GetComponentInChildren<SpriteRenderer>()?.Sprite is { } sprite)
        {
            float viewHeight = 2 * _camera.OrthographicSize * Sprite.PixelsPerUnit;
            float viewWidth = viewHeight * _textureSize.Width / _textureSize.Height;
            _background.LocalScale = new Vector3(viewWidth / sprite.Rect.Width, viewHeight / sprite.Rect.Height, 1);
        }
        return true;
    });

    private sealed class Slots
    {
        public int Next;
    }
}
