using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.LocalPlay;

// How the player's own figure differs from the others: always shown in full, never clicked, seen through walls.
public partial class LocalPlayer
{
    private const int OwnLayer = 10;
    private const uint LevelUpEffect = 100;
    private const string WingsSetting = "WingsShowType";
    private const float RidingCameraDistance = -1.5f;

    private static readonly Color s_silhouette = new Color32(3, 57, 84, 255);

    public override bool UseLocalPlayerShow() => true;

    public override bool CanClick() => false;

    public override void ApplyQuality(uint id, SceneObject model) { }

    public override void CheckInitVisibility() { }

    public override void setLayer(SceneObject obj) => obj.Layer = OwnLayer;

    public override void SetAnimationCullingType(AnimationCulling type) => base.SetAnimationCullingType(AnimationCulling.AlwaysAnimate);

    public override void onModelLoaded(SceneObject model, int id)
    {
        base.onModelLoaded(model, id);
        if (model.FindChild("combined") is { } combined)
            UseOwnShader(combined, ShaderManager.ShaderCharacterBRDFCombineLocal);
        else if (model.FindChild("body") is { } body)
            UseOwnShader(body, ShaderManager.ShaderCharacterBRDFLocal);
        SetAnimationCullingType(AnimationCulling.AlwaysAnimate);
    }

    /// <summary>The colour in which the figure shows through what hides it.</summary>
    public void setMatTransColor(Material material) => material.SetColor("_TransColor", s_silhouette);

    public void SetLocalPlayerWingsShowType(int showType, uint wingId)
    {
        WingsShowType = showType;
        SetWingsId((ushort)wingId, true);
        Runtime.Current.Settings.SetInt(WingsSetting, showType);
    }

    public void SetNewLevel(uint level)
    {
        SetLevel((ushort)level);
        actorController.SetLevel(level);
    }

    public void PlayLevelUpEffect() => Managers.Effect.PlayEffect(LevelUpEffect, TF);

    public void ShowExp(long exp)
    {
        Vector3 overHead = (headTitleComp?.GetOffset() ?? Vector3.Zero) + new Vector3(0, 0.5f, 0);
        PanelFloatTip.Show(FloatTipType.eExp, GetPositon() + overHead, Vector3.Zero, exp, NumTextType.eGreen);
    }

    /// <summary>Mounts, or dismounts.</summary>
    public void OnMountOperater()
    {
        if (IsChangeRoleStateIng())
            return;
        if (mountShowed)
            SetMountId(0);
        else
            EquipMount(true);
    }

    public override void SetMountId(int id)
    {
        base.SetMountId(id);
        if (id != 0)
            mountFootPrintInfo = DataManager.actorShowDataProvider.GetFootPrintInfo(MountPrints, (uint)id);
    }

    public override void OnEquipMount(bool equip) => LogicManager.SetMiddleCameraDistanceDiff(equip ? RidingCameraDistance : 0);

    public void RefreshMiddleCameraDistance() => OnEquipMount(IsInEquipState());

    public override void sendReleaseMount() => ScriptCall.Run("OnReleaseMountMessage");

    private void UseOwnShader(SceneObject part, string shaderName)
    {
        if (part.GetComponent<SkinnedRenderer>() is not { SharedMaterial: { } shared } renderer
            || shared.Shader.Name == shaderName || ShaderManager.IsLowerShader(shared.Shader.Name))
            return;
        Material own = renderer.Material!;
        Managers.Shader.SetShader(own, shaderName);
        setMatTransColor(own);
    }
}
