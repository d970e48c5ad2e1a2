using Engine;

namespace Corelay.Actors;

// Clips that don't come with the body. They are remembered by the kind of action that they were loaded for.
public partial class Player
{
    private readonly Dictionary<ActionType, AnimationClip[]> _addedClips = [];

    /// <summary>A rider asks in every frame until he has it.</summary>
    private string? _clipOnItsWay;

    /// <summary>Takes the place of the clips that were added for that kind before. What isn't a clip is passed over.</summary>
    public void AddDynamicAnima(ActionType type, IEnumerable<EngineObject?> animaClips)
    {
        RemoveDynamicAnima(type);
        AddToBody(_addedClips[type] = [.. animaClips.OfType<AnimationClip>()]);
    }

    /// <summary>It isn't remembered: the caller removes it.</summary>
    public void AddDynamicAnima(AnimationClip animaClip) => AddToBody([animaClip]);

    public void RemoveDynamicAnima(ActionType type)
    {
        if (_addedClips.Remove(type, out AnimationClip[]? clips))
            RemoveFromBody(clips);
    }

    public void RemoveDynamicAnima(string clipname) => m_ActorAnimation?.RemoveClip(clipname);

    /// <summary>Puts the remembered clips on a new body.</summary>
    public void ReAddDynamicAnima()
    {
        foreach (AnimationClip[] clips in _addedClips.Values)
            AddToBody(clips);
    }

    /// <summary>Takes the remembered clips off the body, and remembers them still.</summary>
    public void ClearOldRefDynamicAnima()
    {
        foreach (AnimationClip[] clips in _addedClips.Values)
            RemoveFromBody(clips);
    }

    /// <summary>Loads the clip from where the scripts say, and then plays it as a loop. False when the body has it.</summary>
    public override bool SetPreLoadAction(
        ActionType type, string actionName, float time, float cross, bool loopAnimation, bool showLastFrame, float beginTimePos)
    {
        if (HasAction(actionName))
            return false;
        if (_clipOnItsWay == actionName)
            return true;

        // After a failure the name stays, so that it isn't tried again and again.
        _clipOnItsWay = actionName;
        resHelper?.AsyncLoadAnima(ScriptCall.AskText("GetAnimationPath", "", configId, (int)type, actionName), null, loaded =>
        {
            if (_clipOnItsWay == actionName && loaded.Any(clip => clip?.Name == actionName))
                _clipOnItsWay = null;
            if (m_ActorAnimation is null || HasAction(actionName))
                return false;
            AddDynamicAnima(ActionType.Idle, loaded);
            if (mountModel is not null)
                SetAction(type, actionName, loopAnimation: true);
            return true;
        });
        return true;
    }

    private void AddToBody(AnimationClip[] clips)
    {
        foreach (AnimationClip clip in clips)
        {
            if (m_ActorAnimation?[clip.Name]?.Clip != clip)
                m_ActorAnimation?.AddClip(clip, clip.Name);
        }
    }

    /// <summary>A body's own clip of the same name stays.</summary>
    private void RemoveFromBody(AnimationClip[] clips)
    {
        foreach (AnimationClip clip in clips)
        {
            if (m_ActorAnimation?[clip.Name]?.Clip == clip)
                m_ActorAnimation.RemoveClip(clip.Name);
        }
    }
}
