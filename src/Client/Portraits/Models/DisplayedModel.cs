using System.Numerics;
using Engine;

namespace Corelay.Portraits;

/// <summary>What a screen shows: a player-shaped model by its outfit, or a model of one piece by its family and id.</summary>
internal readonly record struct ModelChoice(int Type, ushort ModelId, int Body, int Weapon, int Back, int Wings)
{
    /// <summary>The type of a player-shaped model, and the outfit of any other.</summary>
    public const int None = -1;

    public bool IsOnePiece => Body < 0 || Weapon < 0;

    public bool IsEmpty => ModelId is 0 or ushort.MaxValue;
}

/// <summary>
/// The model of a portrait or a UI scene, borrowed from the model cache, and the effect on one of its bones. Only the last request
/// counts; whatever arrives for an earlier one goes back.
/// </summary>
internal sealed class DisplayedModel
{
    public static readonly Quaternion FacingTheViewer = Quaternion.Euler(0, 180, 0);

    private readonly ModelChanges _effectChanges = new();
    private SceneObject[] _parts = [];
    private ActorShowData[] _rows = [];
    private int _request;
    private uint _effectId;
    private string _boneName = "";

    public ModelChoice Choice { get; set; }

    public int Layer { get; set; }

    public SceneObject? Model { get; private set; }

    /// <summary>Undone when the model goes back.</summary>
    public ModelChanges Changes { get; } = new();

    public EffectInstance? Effect { get; set; }

    /// <summary>Asks for the chosen model. <paramref name="placed"/> runs when it stands on the node, maybe inside this call.</summary>
    public void Load(Transform stand, Action<SceneObject> placed)
    {
        Release();
        int request = _request;
        (int type, ushort modelId, int body, int weapon, int back, int wings) = Choice;
        if (Choice.IsOnePiece)
        {
            try
            {
                ActorMgr.Instance.LoadCommonModel((CommonModelType)type, modelId, model => model is not null && Take(model, [model], []));
            }
            catch (ArgumentException e)
            {
                // The script that chose the type may have returned frames ago.
                Log.Error($"Model {modelId} of type {type} can't be shown: {e.Message}");
            }
            return;
        }
        ActorMgr.Instance.LoadPlayerModel(modelId, (ushort)body, (ushort)weapon, (ushort)back, (ushort)wings, (model, parts, rows) =>
        {
            if (!Take(model, parts, rows))
                Array.ForEach(parts, ActorMgr.Models.Release);
        });

        bool Take(SceneObject model, SceneObject[] parts, ActorShowData[] rows)
        {
            if (request != _request || stand.IsDestroyed)
                return false;
            (Model, _parts, _rows) = (model, parts, rows);
            Place(model, stand);
            placed(model);
            return true;
        }
    }

    /// <summary>Gives the model back, and wants none of those that are on their way.</summary>
    /// <param name="later">Taking it apart may wait for a frame that has time.</param>
    public void Release(bool later = false)
    {
        _request++;
        ClearEffect();
        if (Model is not { } model)
            return;
        Model = null;
        Changes.Undo();
        if (!later)
        {
            Array.ForEach(_parts, ActorMgr.Models.Release);
            return;
        }
        model.SetActive(false);
        model.Transform.SetParent(null);
        ActorMgr.Instance.CacheDestoryModel(model, _parts, _rows, null, null, Choice.Type, Choice.ModelId, Choice.Body, Choice.Weapon);
    }

    /// <summary>The model's own node when it has no bone of that name.</summary>
    public Transform? GetBone(string? name) => (string.IsNullOrEmpty(name) ? Model : Model?.FindInTree(name) ?? Model)?.Transform;

    /// <summary>0 ends the effect. Without a bone's name, the last one holds.</summary>
    public void ShowEffect(uint effectId, string? boneName)
    {
        if (effectId == _effectId)
            return;
        _effectId = effectId;
        if (!string.IsNullOrEmpty(boneName))
            _boneName = boneName;
        RefreshEffect();
    }

    public void RefreshEffect()
    {
        ClearEffect();
        if (Model is not null && _effectId != 0)
            Effect = PlayEffect(_effectId, _boneName, effect => _effectChanges.MoveToLayer(effect.obj!, Layer));
    }

    /// <summary>The effect is the caller's to end.</summary>
    public EffectInstance? PlayEffect(uint effectId, string? boneName, Action<EffectInstance>? loaded) =>
        Managers.Effect.PlayEffect(effectId, GetBone(boneName), unmanaged: true, loaded: loaded);

    private void ClearEffect()
    {
        _effectChanges.Undo();
        Effect?.Destory();
        Effect = null;
    }

    private void Place(SceneObject model, Transform stand)
    {
        model.Name = "actor";
        model.HangOn(stand);
        model.Transform.LocalRotation = FacingTheViewer;
        Changes.MoveToLayer(model, Layer);
        foreach (Animation animation in model.GetComponentsInChildren<Animation>(inactiveToo: true))
            animation.Enabled = true;
    }
}
