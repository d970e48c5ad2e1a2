using Engine;

namespace Corelay.Ui;

/// <summary>Has every text build its glyphs anew in the frame in which the shared font's atlas was rebuilt.</summary>
public class UIFontDirty : Component
{
    private Font? _font;
    private bool _isDirty;

    protected override void OnCreated()
    {
        _font = Font.Default;
        _font.AtlasRebuilt += OnAtlasRebuilt;
    }

    protected override void OnLateFrame()
    {
        if (!_isDirty)
            return;
        _isDirty = false;
        foreach (Text text in SceneObject.FindComponents<Text>())
            text.SetMeshDirty();
    }

    protected override void OnDestroyed() => _font?.AtlasRebuilt -= OnAtlasRebuilt;

    private void OnAtlasRebuilt(Font font) => _isDirty = true;
}
