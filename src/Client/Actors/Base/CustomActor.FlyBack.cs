using System.Numerics;
using Engine;

namespace Corelay.Actors;

// The treasure that floats behind an actor's back. It hangs in the world and not on him, so that it can lag behind.
public abstract partial class CustomActor
{
    private const float FlySmoothSeconds = 0.6f;

    /// <summary>So long it waits before it follows: a twitch of its owner doesn't move it.</summary>
    private const float FlyDelaySeconds = 0.2f;

    /// <summary>The model that was asked for last; 0 for none.</summary>
    public ushort flybackId;

    private readonly ModelSlot _flyBack;

    /// <summary>In his own directions: to the right, up and ahead.</summary>
    private Vector3 _flyOffset;

    private Vector3 _flyVelocity;
    private float? _flyLeftBehindTime;

    public static Transform FlyRootTf => Runtime.Current.Get<FlyRoot>().Transform;

    public SceneObject? flyBackModel => _flyBack.Model;

    public Transform? flyBackModelTf => flyBackModel?.Transform;

    private protected virtual bool ShowsFlyBack => gameObject.IsActive;

    private Vector3 FlyTarget => TF.Position + TF.TransformDirection(_flyOffset);

    public void SetFlyBackId(ushort flybackId)
    {
        if (flybackId == this.flybackId)
            return;
        this.flybackId = flybackId;
        if (flybackId == 0)
        {
            _flyBack.Cancel();
            destroyFlyBackModel();
            return;
        }
        _flyOffset = new Vector3(GlobalValues.Real("flyBackDataX"), GlobalValues.Real("flyBackDataY"), GlobalValues.Real("flyBackDataZ"));
        setFlyBackModelId(flybackId);
    }

    public virtual void setFlyBackModelId(ushort flybackId) =>
        _flyBack.Load(ModelKey.Of(CommonModelType.FlyBack, flybackId), InstallFlyBack, _ => !IsDestroyed());

    public virtual void destroyFlyBackModel() => _flyBack.Release();

    /// <summary>It is at its place at once, as after a teleport.</summary>
    public virtual void ReSetFlyBackPositon() => flyBackModelTf?.Position = FlyTarget;

    /// <summary>True while it keeps up with him without lagging.</summary>
    public virtual bool FlyModelFollowPos() => false;

    private protected void RefreshFlyBackVisibility() => flyBackModel?.SetActive(ShowsFlyBack);

    private void InstallFlyBack(SceneObject treasure)
    {
        treasure.HangOn(FlyRootTf);
        treasure.Transform.Position = FlyTarget;
        treasure.SetLayerRecursively(0);
        RefreshFlyBackVisibility();
    }

    private void FollowWithFlyBack(float time)
    {
        if (flyBackModelTf is not { } treasure)
            return;
        Vector3 target = FlyTarget;
        if (FlyModelFollowPos() || Vector3.Distance(treasure.Position, target) <= CommonValue.CommonDiff)
            (treasure.Position, _flyLeftBehindTime, _flyVelocity) = (target, null, Vector3.Zero);
        else if (time - (_flyLeftBehindTime ??= time) >= FlyDelaySeconds)
            treasure.Position = Maths.SmoothDamp(treasure.Position, target, ref _flyVelocity, FlySmoothSeconds, _clock.DeltaTime);
    }

    private sealed class FlyRoot
    {
        public Transform Transform { get; } = KeptObject.Named("FlyRoot").Transform;
    }
}
