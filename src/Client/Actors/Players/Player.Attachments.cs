using System.Globalization;
using System.Numerics;
using Engine;

namespace Corelay.Actors;

// What hangs on a player without being part of his model: sword aura, hidden weapon, flying treasure, a prop.
public partial class Player
{
    private const string AttachmentBone = "effect1";

    public readonly Dictionary<ActorExtendPartType, ActorExtendPart> actorExtendPartDic = [];

    /// <summary>The sword aura.</summary>
    public ushort jianqiId;

    public ushort hiddenWeaponId;

    /// <summary>What the scripts have hidden for now; 0 for what they haven't.</summary>
    private (ushort Wings, ushort Treasure, ushort SwordAura, ushort HiddenWeapon) _putAside;

    private Vector3? _hiddenWeaponOffset;

    /// <summary>An animated prop. He has one at most.</summary>
    public ActorPart? oActorPart { get; set; }

    private protected override bool ShowsFlyBack => base.ShowsFlyBack && !bChangeModel;

    public void SetJianQiId(ushort jianqi, bool updateShow)
    {
        jianqiId = jianqi;
        if (updateShow)
            ShowExtendPart(ActorExtendPartType.eJianQi, jianqi);
    }

    public void SetAnQiId(ushort hiddenWeaponId, bool updateShow)
    {
        this.hiddenWeaponId = hiddenWeaponId;
        if (updateShow)
            ShowExtendPart(ActorExtendPartType.eHiddenWeapon, hiddenWeaponId);
    }

    public void SetFlybackId(ushort flybackId, bool updateShow)
    {
        if (updateShow)
            SetFlyBackId(flybackId);
    }

    public void UpdateFlyBackInfo(ushort flybackId) => SetFlyBackId(flybackId);

    /// <summary>Where the hidden weapon floats. What the global key lacks is 0.</summary>
    public Vector3 GetAnQiModelOffset()
    {
        if (_hiddenWeaponOffset is { } known)
            return known;
        string text = DataManager.globalDataProvider.GetGlobalInfo("sHiddenWeaponInitPos")?.StringValue ?? "";
        string[] pieces = text.Split(';', StringSplitOptions.RemoveEmptyEntries);
        return (_hiddenWeaponOffset = new Vector3(Piece(0), Piece(1), Piece(2))).Value;

        float Piece(int i) => float.TryParse(pieces.ElementAtOrDefault(i), CultureInfo.InvariantCulture, out float value) ? value : 0;
    }

    // Each call hides the part, or brings it back.
    public void ChangeWingsShowState() => SetWingsId(Toggle(ref _putAside.Wings, wingsId), true);

    public void ChangeFaBaoShowState() => SetFlyBackId(Toggle(ref _putAside.Treasure, flybackId));

    public void ChangejianqiShowState() => SetJianQiId(Toggle(ref _putAside.SwordAura, jianqiId), true);

    public void ChangeAnQiShowState() => SetAnQiId(Toggle(ref _putAside.HiddenWeapon, hiddenWeaponId), true);

    /// <summary>Hangs a prop on a bone and plays its clip, unless he has one already.</summary>
    public void PlayActorPartAction(
        string sPath, string sBone, string sAnimPath, string sAnimName, float time, float cross, bool loopAnimation, Action? callBack)
    {
        if (oActorPart is not null)
            return;
        oActorPart = new ActorPart();
        oActorPart.Init(this, sPath, sBone, sAnimPath, sAnimName, time, cross, loopAnimation, callBack);
    }

    public override void updateActorModuleTransform()
    {
        base.updateActorModuleTransform();
        foreach (ActorExtendPart part in actorExtendPartDic.Values)
            part.UpdateActorExtTransform(mountShowed);
    }

    /// <summary>The id to show from now on.</summary>
    private static ushort Toggle(ref ushort putAside, ushort shown)
    {
        ushort next = putAside;
        putAside = putAside == 0 ? shown : default;
        return next;
    }

    private void ShowExtendPart(ActorExtendPartType type, ushort id)
    {
        if (id == 0)
        {
            if (actorExtendPartDic.Remove(type, out ActorExtendPart? old))
                old.OnDestroy();
            return;
        }
        if (!actorExtendPartDic.TryGetValue(type, out ActorExtendPart? part))
        {
            actorExtendPartDic[type] = part = type == ActorExtendPartType.eJianQi
                ? new ActorExtendPart(CommonModelType.JianQi, true)
                : new ActorExtendPart(CommonModelType.eActorModel, false) { initPos = GetAnQiModelOffset() };
            (part.oPlayer, part.sParentBone, part.bShowMount) = (this, AttachmentBone, mountShowed);
        }
        part.SetModelId(id);
        if (bChangeModel)
            part.SetModelVisible(false);
    }

    /// <summary>A transformed player shows none of them.</summary>
    private void RefreshAttachmentVisibility()
    {
        foreach (ActorExtendPart part in actorExtendPartDic.Values)
            part.SetModelVisible(!bChangeModel);
        RefreshFlyBackVisibility();
    }

    private void DestroyAttachments()
    {
        oActorPart?.OnDestroy();
        oActorPart = null;
        foreach (ActorExtendPart part in actorExtendPartDic.Values)
            part.OnDestroy();
        actorExtendPartDic.Clear();
    }
}
