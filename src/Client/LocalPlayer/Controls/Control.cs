using Engine;

namespace Corelay.LocalPlay;

/// <summary>A component that belongs to an actor.</summary>
public class BaseComponent : Component
{
    public CustomActor? owner { get; private set; }

    public virtual void Init(CustomActor actor) => owner = actor;
}

public class AnimationComponent : BaseComponent;

public class PathComponent : BaseComponent;

/// <summary>A source of input. <see cref="ActorController"/> steps it, so that it rests when the player does.</summary>
public class Control : BaseComponent
{
    /// <summary>The slots of the key-state table.</summary>
    public enum EControl
    {
        eNone,
        eTouchDown,
        eJoyMove,
        eJump,
        eSit,
        eSkillNormal,
        eSkill1,
        eSkill2,
        eSkill3,
        eSkill4,
        eSkill5,
        eSkill6,
        eSkill7,
        eSkill8,
        eSkill9,
        eSkillChangeShow,
        eSkillSpecial,
        eSkillJump,
        eSkillBF,
        eSkillAQ,
        eSkillJN,
        eSkillSit,
        eControlCount,
    }

    protected static Input Input => Runtime.Current.Input;

    public virtual void Init() { }

    public virtual void UpdateControl() { }

    /// <summary>Whether that finger touches the screen. While a cut-scene plays, the answer is no for every finger.</summary>
    protected static bool IsFingerDown(int fingerId)
    {
        for (int i = 0; i < Util.GetTouchCount(); i++)
        {
            if (Input.GetTouch(i) is var touch && touch.FingerId == fingerId)
                return touch.Phase != TouchPhase.Ended;
        }
        return false;
    }
}
