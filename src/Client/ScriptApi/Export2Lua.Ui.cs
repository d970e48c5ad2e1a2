using System.Numerics;
using Engine;

// What screens need beside the engine's own classes: text input, searches, coordinates, tweens.
public partial class Export2Lua
{
    /// <summary>The text in the system's clipboard.</summary>
    public static string systemCopyBuffer { get => Runtime.Current.Clipboard; set => Runtime.Current.Clipboard = value ?? ""; }

    /// <summary>Puts a text into the clipboard, and answers true.</summary>
    public static bool CopyText(string text)
    {
        systemCopyBuffer = text;
        return true;
    }

    /// <summary>Puts a text into the clipboard.</summary>
    public static void CopyTxtInClipBoard(string text) => systemCopyBuffer = text;

    /// <summary>The text without emoji and other characters outside the basic plane.</summary>
    public static string RegexReplace(string? text) => string.Concat((text ?? "").Where(c => !char.IsSurrogate(c)));

    /// <summary>For the Validate of an input field: answers 0 for either half of an emoji, else the character.</summary>
    public static char ValidateInput(string? text, int charIndex, char addedChar) => char.IsSurrogate(addedChar) ? '\0' : addedChar;

    /// <summary>The first object of that name in a tree, depth first, the root and inactive ones included.</summary>
    public static SceneObject? FindIncludeInactive(SceneObject? parent, string name) => parent?.FindInTree(name);

    /// <summary>The child at a name or path; failing that, the first one below any descendant.</summary>
    public static SceneObject? DeepFindChild(SceneObject? root, string path)
    {
        SceneObject? found = root?.FindChild(path);
        for (int i = 0; found is null && i < root?.Transform.ChildCount; i++)
            found = DeepFindChild(root.Transform.GetChild(i).SceneObject, path);
        return found;
    }

    /// <summary>The width of an object's UI rectangle, in its own units.</summary>
    public static float GetRectTransformWidth(SceneObject node) => MathF.Abs(node.Transform.Rect.X) + node.Transform.Rect.Right;

    /// <summary>The height of an object's UI rectangle, in its own units.</summary>
    public static float GetRectTransformHeight(SceneObject node) => MathF.Abs(node.Transform.Rect.Y) + node.Transform.Rect.Top;

    /// <summary>Whether the child's bottom left or top right corner lies inside the parent's rectangle.</summary>
    public static bool ChildIsVisibleForRectTransform(SceneObject parent, SceneObject child)
    {
        Rect rect = child.Transform.Rect;
        return Shows(rect.X, rect.Y) || Shows(rect.Right, rect.Top);

        bool Shows(float x, float y) => parent.Transform.Contains(
            UiWorldToScreen(child.Transform.TransformPoint(new Vector3(x, y, 0))).AsVector2(), LogicManager.UiCamera);
    }

    /// <summary>Sets the anchored position of a UI rectangle.</summary>
    public static void SetPosByRectTranform(Transform rect, float x, float y) => rect.AnchoredPosition = new Vector2(x, y);

    /// <summary>The place on the screen of a point of the UI.</summary>
    public static Vector3 UiWorldToScreen(Vector3 point) => LogicManager.UiCamera?.WorldToScreen(point) ?? Vector3.Zero;

    /// <summary>The point of the UI under a pixel, z units in front of the UI's camera.</summary>
    public static Vector3 UiScreenToWorld(Vector3 point) => LogicManager.UiCamera?.ScreenToWorld(point) ?? Vector3.Zero;

    /// <summary>A pixel of the screen in a UI rectangle's own units, counted from its pivot.</summary>
    public static Vector2 UIScrenPointToLocalPointInRectangle(Transform rect, Vector2 screenPoint)
    {
        rect.ScreenToLocal(screenPoint, LogicManager.UiCamera, out Vector2 local);
        return local;
    }

    /// <summary>
    /// Clicks a control that listens through the host, without anybody's finger. The position isn't used.
    /// A skill's button does nothing then: it acts only while it is held.
    /// </summary>
    public static void OnPointerClickRayTargetButton(Vector3 position, SceneObject target) => EventTriggerListener.Press(target);

    /// <summary>Call it after moving a panel with masks, so that the effects in it are clipped at the new place.</summary>
    public static void ResetMask(SceneObject panel) => UIParticle.ResetMask(panel);

    /// <summary>Gives a sprite animation new frames, all of which play within one second.</summary>
    public static void SetAniSpriteArray(UISpriteAnimation animation, List<Sprite> sprites)
    {
        animation.FPS = sprites.Count;
        animation.SetAtlas(sprites);
    }

    /// <summary>Ends a tween where it is, or with the flag at its end.</summary>
    public static void KillTween(Tween? tween, bool complete)
    {
        tween?.IsRecyclable = false;
        tween?.Kill(complete);
    }

    /// <summary>Sets a tween's curve: 0 linear, 1 in, 2 out, 3 in and out, 4 overshooting, 5 bouncing.</summary>
    public static void SetTweenEase(Tween? tween, int ease) => tween?.Ease = (Ease)ease;
}
