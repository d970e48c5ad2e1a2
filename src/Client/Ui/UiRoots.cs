using System.Numerics;
using Engine;

namespace Corelay.Ui;

/// <summary>
/// The canvas, its camera, and the layers for the UI that is bound to the world. Each is found or built on first use, and again
/// when it was destroyed. Without a canvas they are null.
/// </summary>
public sealed class UiRoots
{
    public const int UiLayer = 5;

    /// <summary>The UI camera doesn't draw it.</summary>
    private const int HiddenLayer = 0;

    private SceneObject? _canvas, _backLayer, _topLayer, _panelFloat, _headTitle, _talkPanel;
    private Camera? _camera;
    private RawImage? _sceneImage;

    public static UiRoots Instance => Runtime.Current.Get<UiRoots>();

    /// <summary>The floating tips' panel was built.</summary>
    public event Action? PanelFloatBuilt;

    public SceneObject? Canvas => _canvas.IsAlive() ? _canvas : _canvas = SceneObject.Find("Canvas");

    public Camera? UiCamera => _camera.IsAlive() ? _camera : _camera = SceneObject.Find("UICamera")?.GetComponent<Camera>();

    public SceneObject? BackLayer => _backLayer.IsAlive() ? _backLayer : _backLayer = Canvas?.FindChild("BackLayer");

    public SceneObject? TopLayer => _topLayer.IsAlive() ? _topLayer : _topLayer = Canvas?.FindChild("TopLayer");

    /// <summary>A picture behind all UI that fills the screen.</summary>
    public RawImage? SceneImg
    {
        get
        {
            if (!_sceneImage.IsAlive() && (_sceneImage = BackLayer?.AddComponent<RawImage>()) is not null)
                _sceneImage.TakesHits = false;
            return _sceneImage;
        }
    }

    /// <summary>Where floating tips stand.</summary>
    public SceneObject? PanelFloat
    {
        get
        {
            if (_panelFloat.IsAlive())
                return _panelFloat;
            if (BackLayer is not { } back)
                return null;
            _panelFloat = AddCanvas("PanelFloat", back, UiLayer).SceneObject;
            PanelFloatBuilt?.Invoke();
            return _panelFloat;
        }
    }

    /// <summary>Where name plates stand. Their bars, texts and effects lie in a layer each, so that each layer is one draw call.</summary>
    public SceneObject? HeadTitle
    {
        get
        {
            if (_headTitle.IsAlive())
                return _headTitle;
            if (BackLayer is not { } back)
                return null;
            _headTitle = AddStretched("HeadTitle", back, HiddenLayer);
            HeadTitleImages = AddCanvas("Images", _headTitle, UiLayer);
            HeadTitleTexts = AddCanvas("Texts", _headTitle, UiLayer);
            HeadTitleEffects = AddCanvas("Effects", _headTitle, UiLayer);
            HeadTitleHidden = AddCanvas("Hide", _headTitle, HiddenLayer);
            return _headTitle;
        }
    }

    // The four layers of the name plates: null until HeadTitle was read.
    public Transform? HeadTitleImages { get; private set; }

    public Transform? HeadTitleTexts { get; private set; }

    public Transform? HeadTitleEffects { get; private set; }

    public Transform? HeadTitleHidden { get; private set; }

    /// <summary>Where speech bubbles stand.</summary>
    public SceneObject? TalkPanel
    {
        get
        {
            if (_talkPanel.IsAlive())
                return _talkPanel;
            if (BackLayer is not { } back)
                return null;
            _talkPanel = AddStretched("TalkPanel", back, HiddenLayer);
            TalkPanelHidden = AddCanvas("Hide", _talkPanel, HiddenLayer);
            return _talkPanel;
        }
    }

    /// <summary>Null until <see cref="TalkPanel"/> was read.</summary>
    public Transform? TalkPanelHidden { get; private set; }

    public void RemoveSceneImg()
    {
        EngineObject.Destroy(_sceneImage);
        _sceneImage = null;
    }

    private static Transform AddCanvas(string name, SceneObject parent, int layer) =>
        AddStretched(name, parent, layer).AddComponent<Canvas>().Transform;

    private static SceneObject AddStretched(string name, SceneObject parent, int layer)
    {
        var child = new SceneObject(name) { Layer = layer };
        child.Transform.SetParent(parent.Transform, keepWorldPlacement: false);
        child.Transform.MatchRect();
        child.Transform.LocalPosition = Vector3.Zero;
        return child;
    }
}
