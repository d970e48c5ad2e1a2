using System.Numerics;
using Corelay.DLL.QNT;
using Engine;
using Sarvil;

// Helpers for scene objects, components and input.
public static partial class Util
{
    /// <summary>The object at a slash path below this one, or null.</summary>
    public static SceneObject? Child(SceneObject go, string subnode) => go.FindChild(subnode);

    public static SceneObject? Child(Transform go, string subnode) => go.SceneObject.FindChild(subnode);

    /// <summary>The object at a slash path below this one's parent, or null.</summary>
    public static SceneObject? Peer(SceneObject go, string subnode) => Peer(go.Transform, subnode);

    public static SceneObject? Peer(Transform go, string subnode) => go.Parent?.SceneObject.FindChild(subnode);

    /// <summary>The component of the object at a slash path, or null when any step of the way is missing.</summary>
    [NotForScripts]
    public static T? Get<T>(SceneObject? go, string subnode) where T : Component => go?.FindChild(subnode)?.GetComponent<T>();

    [NotForScripts]
    public static T? Get<T>(Component? go, string subnode) where T : Component => Get<T>(go?.SceneObject, subnode);

    /// <summary>Scripts can't ask for a kind of component. They get the one that every object has.</summary>
    public static Transform? Get(SceneObject? go, string subnode) => go?.FindChild(subnode)?.Transform;

    public static Transform? Get(Component? go, string subnode) => Get(go?.SceneObject, subnode);

    /// <summary>Puts a fresh component in the place of all that the object has of that kind.</summary>
    public static Component? Add(SceneObject? go, Type type)
    {
        if (go == null)
            return null;
        foreach (Component old in go.GetComponents(type))
            EngineObject.Destroy(old);
        return go.AddComponent(type);
    }

    public static Component? Add(Transform? go, Type type) => Add(go?.SceneObject, type);

    [NotForScripts]
    public static T? Add<T>(SceneObject? go) where T : Component, new() => (T?)Add(go, typeof(T));

    [NotForScripts]
    public static T? Add<T>(Transform? go) where T : Component, new() => Add<T>(go?.SceneObject);

    /// <summary>Sets the layer of the object and of all below it that are active.</summary>
    public static void SetLayerRecursively(this SceneObject go, int layer)
    {
        go.Layer = layer;
        for (int i = 0; i < go.Transform.ChildCount; i++)
        {
            SceneObject child = go.Transform.GetChild(i).SceneObject;
            if (child.IsActiveInHierarchy)
                SetLayerRecursively(child, layer);
        }
    }

    public static void ClearChild(Transform? go)
    {
        for (int i = (go?.ChildCount ?? 0) - 1; i >= 0; i--)
            EngineObject.Destroy(go!.GetChild(i).SceneObject);
    }

    /// <summary>Puts a rectangle into the middle of its parent.</summary>
    public static void Center(this Transform rect)
    {
        Place(rect, new Vector2(0.5f), new Vector2(0.5f), new Vector2(0.5f));
        rect.AnchoredPosition = Vector2.Zero;
    }

    /// <summary>Stretches a rectangle over its parent.</summary>
    public static void MatchRect(this Transform rect)
    {
        Place(rect, Vector2.Zero, Vector2.One, new Vector2(0.5f));
        rect.OffsetMin = Vector2.Zero;
        rect.OffsetMax = Vector2.Zero;
    }

    /// <summary>Puts a rectangle to the left edge of its parent, at half its height.</summary>
    public static void LeftCenter(this Transform rect, float xOffset)
    {
        Place(rect, new Vector2(0, 0.5f), new Vector2(0, 0.5f), new Vector2(0, 0.5f));
        rect.AnchoredPosition = new Vector2(xOffset, 0);
    }

    public static void PlayAnimation(Animation anim, AnimationClip clip)
    {
        anim.AddClip(clip, clip.Name);
        anim.DefaultClip = clip;
        anim[clip.Name]!.Time = 0;
        anim.Play();
    }

    public static void RemoveAnimation(Animation anim, string clip)
    {
        if (anim[clip] != null)
            anim.RemoveClip(clip);
    }

    // Scripts create and destroy objects through these. The category names what the object is for.

    /// <summary>Copies an object, a material or a texture. For a component its whole object is copied.</summary>
    public static EngineObject TracedInstantiate(EngineObject original, string category) => original switch
    {
        SceneObject template => TracedInstantiateGo(template, category),
        Component part => TracedInstantiateGo(part.SceneObject, category).GetComponent(part.GetType())!,
        Material material => Traced(new Material(material), category),
        Texture texture => Traced(texture.Copy(), category),
        _ => throw new ArgumentException($"{original} can't be copied."),
    };

    public static SceneObject TracedInstantiateGo(SceneObject original, string category) => Traced(SceneObject.Copy(original), category);

    public static void TracedDestroy(EngineObject? obj, float t = 0) => EngineObject.Destroy(Untraced(obj), t);

    public static void TracedDestroyObject(EngineObject? obj, float t = 0) => EngineObject.Destroy(Untraced(obj), t);

    public static void TracedDestroyGo(SceneObject? obj) => TracedDestroy(obj);

    public static void TracedDestroyImmediate(EngineObject? obj, bool allowDestroyingAssets = false) =>
        EngineObject.DestroyNow(Untraced(obj), allowDestroyingAssets);

    private static T Traced<T>(T made, string category) where T : EngineObject
    {
        ProfilerTracer.MainTracer?.RecordCustomAlloc(made, category, skipFrames: 1);
        return made;
    }

    private static EngineObject? Untraced(EngineObject? destroyed)
    {
        if (destroyed is not null)
            ProfilerTracer.MainTracer?.RecordCustomFree(destroyed);
        return destroyed;
    }

    /// <summary>Input is ignored while a cut-scene plays.</summary>
    private static bool IsInputBlocked => AppFacade.Instance.GetManager<PlotManager>(ManagerName.Plot)?.IsPlaying() == true;

    /// <summary>Whether a button is held: 0 left, 1 right, 2 middle.</summary>
    public static bool GetMouseButton(int button) => !IsInputBlocked && button switch
    {
        0 => Runtime.Current.Input.MouseHeld,
        1 => Runtime.Current.Input.RightMouseHeld,
        2 => Runtime.Current.Input.MiddleMouseHeld,
        _ => false,
    };

    public static bool GetMouseButtonUp(int button) => !IsInputBlocked && button switch
    {
        0 => Runtime.Current.Input.MouseReleased,
        1 => Runtime.Current.Input.RightMouseReleased,
        2 => Runtime.Current.Input.MiddleMouseReleased,
        _ => false,
    };

    public static int GetTouchCount() => IsInputBlocked ? 0 : Runtime.Current.Input.TouchCount;

    private static void Place(Transform rect, Vector2 anchorMin, Vector2 anchorMax, Vector2 pivot)
    {
        rect.MakeRect();
        rect.AnchorMin = anchorMin;
        rect.AnchorMax = anchorMax;
        rect.Pivot = pivot;
        rect.LocalScale = Vector3.One;
    }
}
