/*
 * Lists direct children lazily: ChildCount is read at the call, each child on enumeration.
 */
using Engine;

namespace Corelay.TestSupport;

public static class SceneTree
{
    public static IEnumerable<Transform> Children(this Transform parent) => Enumerable.Range(0, parent.ChildCount).Select(parent.GetChild);
}
