using System.Numerics;
using Engine;

// A click on the map walks the player there.
public partial class MapComponent
{
    /// <summary>Makes the map clickable. Call it once. Scripts call this member by exactly this name.</summary>
    public void SetRecieveClick() => EventTriggerListener.Get(_map.SceneObject, UiEventKind.PointerClick)?.AddEventListener(OnClick);

    /// <summary>
    /// Steps cell by cell from the end towards the start, and moves the end to the first free one. False when there is none.
    /// </summary>
    internal static bool FixNearesTWalkPoint(MateScene ground, Vector2 start, ref Vector2 end)
    {
        Vector2 way = start - end;
        float cells = Math.Max(Math.Abs(way.X), Math.Abs(way.Y));
        for (int step = 1; step <= cells; step++)
        {
            Vector2 candidate = end + (way / cells * step);
            if (ground.checkPosition(candidate) && !ground.IsBlock((uint)candidate.X, (uint)candidate.Y, checkAreaAlone: false))
            {
                end = candidate;
                return true;
            }
        }
        return false;
    }

    private static bool WalkTo(LocalPlayer player, Vector2 goal, bool checksClosedAreas) => LocalPlayer.PathStarted == player.PathTo(
        LogicManager.sceneId, goal.X, goal.Y, cancelSkillTarget: true, equipMount: true, showEffect: true, stopAutoFight: true,
        bCheckAloneArea: checksClosedAreas);

    private void OnClick(BaseEventData data)
    {
        if (!_isPictureReady || ActorMgr.localPlayer is not { TF: var hero } player || data is not PointerEventData click
            || !_map.ScreenToLocal(click.Position, LogicManager.UiCamera, out Vector2 clicked))
        {
            return;
        }
        Vector2 goal = Projection.ToScene(clicked), here = Planar(hero.Position);
        if (!WalkTo(player, goal, checksClosedAreas: false) && bMoveNearestPoint
            && FixNearesTWalkPoint(TerrainUtil.Ground!, here, ref goal))
            WalkTo(player, goal, checksClosedAreas: true);
    }
}
