using Engine;

namespace Corelay.Actors;

/// <summary>A prop in a player's hand for one action. The action starts when both the prop and its clip are there.</summary>
public sealed class ActorPart
{
    private const CustomActor.ActionType Family = CustomActor.ActionType.Spec;

    private Player? _player;
    private ResHelper? _assets;
    private SceneObject? _prop;
    private string _bone = "";
    private bool _hasAddedClips;

    /// <summary>The action has started.</summary>
    public bool bPlayed { get; private set; }

    /// <param name="callBack">Runs right before the action, and never if a load fails.</param>
    public void Init(
        Player player, string path, string bone, string clipArchive, string clip, float time, float cross, bool loop, Action? callBack)
    {
        ClearData();
        (_player, _bone, _assets, bPlayed) = (player, bone, ResHelper.Get(), false);
        _assets.Load<SceneObject>(path, Path.GetFileNameWithoutExtension(path), template =>
        {
            if (template == null)
                return false;
            _prop = SceneObject.Copy(template);
            ResetParent();
            StartIfComplete();
            return true;
        });
        if (player.HasAction(clip))
            return;
        _assets.LoadClips(clipArchive, clips =>
        {
            // Not the others of the archive: an action that used one of them would lose it when the prop goes.
            AnimationClip[] own = Array.FindAll(clips, loaded => loaded.Name == clip);
            _hasAddedClips = own.Length > 0 && !player.HasAction(clip);
            if (_hasAddedClips)
                player.AddDynamicAnima(Family, own);
            StartIfComplete();
            return _hasAddedClips;
        });

        void StartIfComplete()
        {
            if (bPlayed || _prop == null || !player.HasAction(clip))
                return;
            callBack?.Invoke();
            player.SetAction(Family, clip, time, cross, loop);
            bPlayed = true;
        }
    }

    public void RePlayAction(
        string path, string bone, string clipArchive, string clip, float time, float cross, bool loop, Action? callBack)
    {
        if (_player != null)
            Init(_player, path, bone, clipArchive, clip, time, cross, loop, callBack);
    }

    /// <summary>Hangs the prop on its bone; again after the player got a new body. A monster's body doesn't hold it.</summary>
    public void ResetParent()
    {
        if (_player == null || _prop == null)
            return;
        _prop.HangOn(_player.bChangeModel ? _player.TF : _player.GetBone(_bone));
        _prop.SetActive(!_player.bChangeModel);
    }

    /// <summary>Drops the prop and its clips. What is still loading is refused.</summary>
    public void ClearData()
    {
        EngineObject.Destroy(_prop);
        if (_hasAddedClips)
        {
            // Clips are removed by name, which also takes those of the same names that were added for other actions.
            _player?.RemoveDynamicAnima(Family);
            _player?.ReAddDynamicAnima();
        }

        ResHelper.Put(_assets);
        (_prop, _assets, _hasAddedClips) = (null, null, false);
    }

    /// <summary>The player's hand is free for the next prop.</summary>
    public void OnDestroy()
    {
        ClearData();
        if (_player?.oActorPart == this)
            _player.oActorPart = null;
        _player = null;
    }
}
