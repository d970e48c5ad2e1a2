using Corelay.Formats;
using Engine;

namespace Corelay.ActorKinds;

/// <summary>A thing that the server has put into the scene.</summary>
public class SceneObj : CustomActor
{
    protected const float DefaultHeight = 2.2f;

    /// <summary>The part of the game that placed it; 0 for none.</summary>
    public ushort moduleId { get; set; }

    public void SetModuleId(ushort id) => moduleId = id;

    public ushort GetModuleId() => moduleId;

    public override float GetOriBodyHeight() => DefaultHeight;

    public override CommonModelType getModelType() => CommonModelType.Other;

    public override Renderer? GetModelRendered() => gameObject.GetComponentInChildren<MeshRenderer>(inactiveToo: true);

    /// <summary>Things have no HP bar.</summary>
    protected void BecomeThing(SceneObjType type, string objectName, bool showsName)
    {
        sceneObjType = type;
        gameObject.Name = objectName;
        ShowHp(false);
        ShowName(showsName);
    }
}
