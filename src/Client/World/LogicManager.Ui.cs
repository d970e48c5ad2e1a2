using System.Numerics;
using Engine;

// The UI roots under the names that scripts know, and what lies under a point of the screen.
public partial class LogicManager
{
    public static SceneObject? Canvas => UiRoots.Instance.Canvas;

    public static Camera? UiCamera => UiRoots.Instance.UiCamera;

    public static SceneObject? BackLayer => UiRoots.Instance.BackLayer;

    public static SceneObject? TopLayer => UiRoots.Instance.TopLayer;

    public static RawImage? SceneImg => UiRoots.Instance.SceneImg;

    public static SceneObject? PanelFloat => UiRoots.Instance.PanelFloat;

    public static SceneObject? HeadTitle => UiRoots.Instance.HeadTitle;

    public static Transform? HeadTitleImagesTrans => UiRoots.Instance.HeadTitleImages;

    public static Transform? HeadTitleTextsTrans => UiRoots.Instance.HeadTitleTexts;

    public static Transform? HeadTitleEffectTrans => UiRoots.Instance.HeadTitleEffects;

    public static Transform? HeadTitleHideTrans => UiRoots.Instance.HeadTitleHidden;

    public static SceneObject? TalkPanel => UiRoots.Instance.TalkPanel;

    public static Transform? HideTalkPanel => UiRoots.Instance.TalkPanelHidden;

    public static void RemoveSceneImg() => UiRoots.Instance.RemoveSceneImg();

    /// <summary>In screen pixels. False until the first link has stood.</summary>
    public static bool IsScreenPositionOverUI(Vector2 position) => GetScreenPositionOverUIObjects(position).Count > 0;

    public static bool IsScreenPositionOverUI(float x, float y) => IsScreenPositionOverUI(new Vector2(x, y));

    /// <summary>The list is shared: the next query changes it.</summary>
    public static List<UiHit> GetScreenPositionOverUIObjects(Vector2 position)
    {
        List<UiHit> hits = Shared.UiHits;
        hits.Clear();
        Shared.UiEvents?.HitTest(position, hits);
        return hits;
    }

    public static List<UiHit> GetScreenPositionOverUIObjects(float x, float y) => GetScreenPositionOverUIObjects(new Vector2(x, y));
}
