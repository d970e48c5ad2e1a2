using System.Numerics;
using Engine;

namespace Corelay.ActorKinds;

// The fall of a fresh drop, its landing, and the beam that stands over it afterwards.
public partial class DropObj
{
    private const string FallArchive = "Props/Art/Other/Drop";

    /// <summary>A drop whose model or clip takes longer than this lands without a fall.</summary>
    private const float MaxWaitForFall = 3;

    /// <summary>It comes into the world now, not merely into view.</summary>
    private bool _isFresh;
    private bool _hasNoModel;

    /// <summary>Null while it isn't falling or waiting to.</summary>
    private float? _landingTime;

    /// <summary>Holds the clip for this life only, so that one that comes late can't reach the next.</summary>
    private ResHelper? _fallAssets;
    private AnimationState? _fall;
    private EffectInstance? _idleEffect;

    public override bool loadDefaultModel() => false;

    /// <summary>Id 0 is a drop without a model, which has nothing to wait for.</summary>
    public override void setModelId(ushort id, bool bUpdate)
    {
        if (id != 0)
        {
            base.setModelId(id, bUpdate);
            return;
        }

        ClearModel();
        BecomeReadySoon();
    }

    public override void onModelLoaded(SceneObject newModel, int modelId)
    {
        base.onModelLoaded(newModel, modelId);
        if (Camera.Main is { } camera)
            newModel.Transform.EulerAngles = new Vector3(0, camera.Transform.EulerAngles.Y + 180, 0);
        if (_landingTime != null)
            LoadFall(newModel);
    }

    protected override void OnModelFailed()
    {
        _hasNoModel = true;
        if (_landingTime != null)
            Land();
    }

    private void Appear()
    {
        if (!_isFresh || _hasNoModel || _look is not { nModelId: not 0 })
        {
            Land();
            return;
        }

        _landingTime = Now + MaxWaitForFall;
        if (model != null)
            LoadFall(model);
    }

    /// <summary>The model stays hidden meanwhile, or it would lie on the ground before it falls.</summary>
    private void LoadFall(SceneObject falling)
    {
        falling.SetActive(false);
        _fallAssets ??= ResHelper.Get();
        _fallAssets.LoadClips(FallArchive, clips =>
        {
            if (_landingTime == null || falling != model)
                return false;
            if (clips is [AnimationClip clip, ..])
                Fall(falling, clip);
            else
                Land();
            return true;
        });
    }

    private void Fall(SceneObject falling, AnimationClip clip)
    {
        _landingTime = Now + clip.Length;
        falling.SetActive(true);
        Animation animation = falling.GetComponent<Animation>() ?? falling.AddComponent<Animation>();
        if (animation[clip.Name] != null)
            return;
        animation.AddClip(clip, clip.Name);
        animation.Play(clip.Name);
        _fall = animation[clip.Name];
    }

    private void Land()
    {
        _landingTime = null;
        BecomeReadySoon();
        if (!bShowModel)
            return;
        model?.SetActive(true);
        ShowName(true);
        if (_look is not { nAppearEffectId: not 0 } look)
            return;

        // The beam doesn't wait for the flash: in a shower of drops a later one may take that over before it has loaded.
        PlayEffect(look.nAppearEffectId);
        if (look.nNoramlEffectID != 0)
            _idleEffect ??= PlayEffect(look.nNoramlEffectID, true, Vector3.Zero);
    }

    /// <summary>The model goes back to its cache as it came: on the ground, and without the clip.</summary>
    private void ResetAppearance()
    {
        _idleEffect?.Destory();
        if (_fall != null && model?.GetComponent<Animation>() is { } animation)
        {
            animation.Play(_fall.Name);
            _fall.NormalizedTime = 1;
            animation.Sample();
            animation.Stop();
            animation.RemoveClip(_fall.Name);
        }

        ResHelper.Put(_fallAssets);
        ClearModel();
        (_isFresh, _hasNoModel, _landingTime) = (false, false, null);
        (_fallAssets, _fall, _idleEffect) = (null, null, null);
    }
}
