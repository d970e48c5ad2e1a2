using Corelay.Formats;
using Engine;

namespace Corelay.Actors;

// For a while a player may be a monster. His own model waits, hidden, until that ends. A monster with weapon or wings is assembled like
// a player, by a ChangePlayer who lends him the result.
public partial class Player
{
    /// <summary>The monster's body is shown.</summary>
    public bool bChangeModel;

    /// <summary>A monster's body is on its way.</summary>
    public bool bChangeModelIng;

    /// <summary>His look has changed meanwhile, and is assembled when the transformation ends.</summary>
    public bool bUpDateModelOnReset;

    /// <summary>When the monster's body was asked for.</summary>
    public float nChangeModelIngTick;

    /// <summary>The monster's row and its model; 0 for none.</summary>
    public ushort nChangeMonId, nChangeModelId;

    /// <summary>When the transformation ends, and when the next may begin. Kept for the local player.</summary>
    public float nChangeShowCD, nChangeShowWaitCD;

    private readonly ModelSlot _plainMonster = new();

    /// <summary>He assembles the body that is on its way.</summary>
    private ChangePlayer? _nextChangePlayer;

    private ushort _shownChangeModelId;
    private Dictionary<string, SkillEffectData>? _ownEffects;

    /// <summary>He has assembled the body that is shown.</summary>
    public ChangePlayer? changePlayer { get; private set; }

    /// <summary>His own model, while it waits.</summary>
    public SceneObject? roleModel => bChangeModel ? showObj?[0] : null;

    private MonsterInfo? ChangeMonster => nChangeModelId == 0 ? null : DataManager.monsterDataProvider.GetMonsterInfo(nChangeMonId);

    public bool IsChangeRoleStateIng() => bChangeModel || bChangeModelIng;

    public virtual CommonModelType getModelChangeType() => CommonModelType.Monster;

    public override float GetModelScale() => ChangeMonster is { Scale: not 0 and var scale } ? scale / 1000f : 1;

    public override float GetOriBodyHeight() =>
        ChangeMonster?.Height
        ?? DataManager.actorModelDataProvider.GetActorModelInfo(body != 0 ? body : (uint)modelId)?.BodyHeight
        ?? UsualHeight;

    /// <summary>Turns him into a monster, or with 0 back into himself. He stays as he is until the new body has come.</summary>
    public override void SetChangeModelId(
        ushort nChangeMonId, ushort nChangeWeapon, ushort nChangeWings, float nShowCD, float nWaitCD, bool bUpdate)
    {
        if (nChangeMonId == this.nChangeMonId)
            return;
        this.nChangeMonId = nChangeMonId;
        if (nChangeMonId == 0)
        {
            RestChangeModel();
            nChangeShowCD = 0;
        }
        else if (DataManager.monsterDataProvider.GetMonsterInfo(nChangeMonId) is not { } monster)
        {
            Log.Error($"SetChangeModelId  mon configId:{nChangeMonId} not found");
        }
        else if (monster.ModelId != nChangeModelId)
        {
            RequestMonsterBody(monster.ModelId, nChangeWeapon, nChangeWings);
        }
    }

    public virtual void onChangeModelLoaded(SceneObject new_model, int modelId)
    {
        WearMonsterBody(new_model, modelId);
        destroyChangePlayer();
    }

    /// <summary>A ChangePlayer may call twice: with the plain look, and then with weapon and wings.</summary>
    public virtual void onChangePlayerLoaded(SceneObject new_model, int modelId)
    {
        if (_nextChangePlayer?.model != new_model)
        {
            // The body that is shown got its parts. Another one may be on its way all the same.
            bool isLoading = bChangeModelIng;
            WearMonsterBody(new_model, modelId);
            bChangeModelIng = isLoading;
            return;
        }
        ChangePlayer? previous = changePlayer;
        (changePlayer, _nextChangePlayer) = (_nextChangePlayer, null);
        WearMonsterBody(new_model, modelId);
        Dismiss(previous);
        destroyChangeModel();
    }

    /// <summary>He is himself again.</summary>
    public virtual void OnRestChangeModel() { }

    /// <summary>Takes off the body that he wears. His own is put aside, with all that hangs on him.</summary>
    public void ChangeModelData()
    {
        if (!bChangeModel)
        {
            model?.SetActive(false);
            _ownEffects = m_effects;
        }
        ForgetModel();
        bChangeModel = true;
        RefreshAttachmentVisibility();
    }

    /// <summary>Ends the transformation, also one whose body hasn't come.</summary>
    public void RestChangeModel()
    {
        CancelMonsterBody();
        (bChangeModelIng, nChangeModelId, _shownChangeModelId) = (false, 0, 0);
        bool wasTransformed = bChangeModel;
        if (wasTransformed)
            WearOwnBody();
        HangPlate();
        if (bUpDateModelOnReset)
            updateShow();
        if (wasTransformed)
            OnRestChangeModel();
    }

    public void destroyChangeModel() => _plainMonster.Release();

    public void destroyChangePlayer()
    {
        Dismiss(changePlayer);
        changePlayer = null;
    }

    private static void Dismiss(ChangePlayer? lender)
    {
        lender?.destroyChange();
        lender?.DestroyGameObject();
    }

    private void RequestMonsterBody(ushort monsterModel, ushort changeWeapon, ushort changeWings)
    {
        CancelMonsterBody();
        (nChangeModelId, bChangeModelIng, nChangeModelIngTick) = (monsterModel, true, Now);
        if (changeWeapon == 0 && changeWings == 0)
        {
            var key = ModelKey.Of(getModelChangeType(), monsterModel);
            _plainMonster.Load(key, monster => onChangeModelLoaded(monster, monsterModel), MakeRoomForPlainMonster, OnMonsterBodyFailed);
            return;
        }

        ChangePlayer lender = _nextChangePlayer = new ChangePlayer();
        if (!lender.Init(ActorType.eChangePlayer, globalId, 0, 0))
        {
            OnMonsterBodyFailed();
            return;
        }

        // He stands nowhere, and only his body is ever seen.
        lender.SetChangeOwner(this);
        lender.ShowHeadInfo(false);
        lender.gameObject.SetActive(false);
        lender._lookFailed = () =>
        {
            if (lender == _nextChangePlayer)
                OnMonsterBodyFailed();
        };
        lender.SetBodyAndWeapon(0, changeWeapon, 0, changeWings, 0, false);
        lender.setModelId(monsterModel, true);
    }

    /// <summary>The slot is about to give the last monster back.</summary>
    private bool MakeRoomForPlainMonster(SceneObject next)
    {
        if (bChangeModel)
            ForgetModel();
        return true;
    }

    private void CancelMonsterBody()
    {
        _plainMonster.Cancel();
        Dismiss(_nextChangePlayer);
        _nextChangePlayer = null;
    }

    /// <summary>He stays what he is shown as.</summary>
    private void OnMonsterBodyFailed()
    {
        CancelMonsterBody();
        (bChangeModelIng, nChangeModelId) = (false, _shownChangeModelId);
        HangPlate();
        if (bUpDateModelOnReset)
            updateShow();
    }

    private void WearMonsterBody(SceneObject monster, int monsterModel)
    {
        if (HasMount)
            SetMountId(0);
        ChangeModelData();
        (bChangeModelIng, _shownChangeModelId) = (false, (ushort)monsterModel);
        m_effects = DataManager.effectDataProvider.GetSkillEffects((uint)monsterModel);
        onModelLoaded(monster, monsterModel);
        HangPlate();
    }

    private void WearOwnBody()
    {
        SceneObject? own = roleModel;
        ForgetModel();
        (bChangeModel, m_effects) = (false, _ownEffects);
        if (own is null)
        {
            updateActorModuleTransform();
        }
        else
        {
            own.SetActive(true);
            Wear(own);
            ReAddDynamicAnima();
            ResumeFishing();
        }

        oActorPart?.ResetParent();
        destroyChangeModel();
        destroyChangePlayer();
        SetWingsAction(currentAction, currentActionName);
        RefreshAttachmentVisibility();
    }
}
