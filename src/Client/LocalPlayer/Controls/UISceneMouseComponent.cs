using System.Numerics;
using Engine;

namespace Corelay.LocalPlay;

/// <summary>Makes a model in a UI scene clickable, as a whole and by its named parts.</summary>
public class UISceneMouseComponent : Component, IColliderClick
{
    public Action? OnMouseDownHandle;

    /// <summary>Gets the name of each part under the pointer, the nearest first.</summary>
    public Action<string>? OnMouseDownSubHandle;

    private Camera? mUISceneCamera;
    private IReadOnlyList<string>? mIgnoreArray;
    private IReadOnlyList<string>? mTouchArray;

    /// <param name="ignoreList">The names of all the UI elements that always lie over the model.</param>
    /// <param name="touchList">The names of the parts that can be clicked.</param>
    public void Init(Camera? camera, IReadOnlyList<string>? ignoreList, IReadOnlyList<string>? touchList) =>
        (mUISceneCamera, mIgnoreArray, mTouchArray) = (camera, ignoreList, touchList);

    /// <summary>Whether the UI under the pointer is other than what always lies there.</summary>
    public bool hasHitUI() => IsCovered(Runtime.Current.Input.MousePosition);

    public bool IsCovered(Vector2 screen)
    {
        List<UiHit> hits = LogicManager.GetScreenPositionOverUIObjects(screen);
        return hits.Count > 0 && (hits.Count != mIgnoreArray?.Count || hits.Any(hit => !mIgnoreArray.Contains(hit.Object.Name)));
    }

    public void OnColliderClick(Vector2 screen)
    {
        if (!mUISceneCamera.IsAlive())
            return;
        List<RayHit> hits = [];
        Rays.CastAll(mUISceneCamera.ScreenToRay(screen), hits, layerMask: 1u << SceneObject.Layer);
        if (hits.Any(hit => hit.Object == SceneObject))
            OnMouseDownHandle?.Invoke();
        foreach (RayHit hit in hits)
        {
            if (mTouchArray?.Contains(hit.Object.Name) == true)
                OnMouseDownSubHandle?.Invoke(hit.Object.Name);
        }
    }

    protected override void ForgetListeners() => (OnMouseDownHandle, OnMouseDownSubHandle) = (null, null);
}
