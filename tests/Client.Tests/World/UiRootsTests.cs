/*
 * Checks how LogicManager hands out the roots of the UI when one was destroyed, removed or can't
 * exist. xUnit builds the class anew for each test, so each gets a TestWorld of its own, which
 * Dispose takes down. Where layout or hits are read, the test runs a frame first.
 */
using System.Numerics;
using Engine;

namespace Client.Tests.World;

[Collection("Runtime")]
public sealed class UiRootsTests : IDisposable
{
    private readonly TestWorld _world = new();

    public void Dispose() => _world.Dispose();

    [Fact]
    public void A_root_that_was_destroyed_is_built_anew_with_its_layers_and_fills_the_back_layer()
    {
        SceneObject first = LogicManager.HeadTitle!;
        Assert.Same(first, LogicManager.HeadTitle);
        EngineObject.DestroyNow(first);

        Transform root = LogicManager.HeadTitle!.Transform;
        _world.Frames(1);

        Transform[] layers =
        [
            LogicManager.HeadTitleImagesTrans!, LogicManager.HeadTitleTextsTrans!, LogicManager.HeadTitleEffectTrans!,
            LogicManager.HeadTitleHideTrans!,
        ];
        Assert.Equal("Images 5, Texts 5, Effects 5, Hide 0", string.Join(", ", layers.Select(l => $"{l.Name} {l.SceneObject.Layer}")));
        Assert.All(layers, layer => Assert.Equal((root, LogicManager.BackLayer!.Transform.Rect), (layer.Parent, layer.Rect)));
    }

    [Fact]
    public void Without_a_canvas_there_is_no_root()
    {
        EngineObject.DestroyNow(LogicManager.Canvas);

        // The chain of "or" gives the first root that isn't nil, so a single one that is left
        // makes the result false. RemoveSceneImg has to cope with the missing canvas as well.
        Assert.Equal(true, _world.Lua("""
            local L = LogicManager
            L.RemoveSceneImg()
            return (L.BackLayer or L.TopLayer or L.SceneImg or L.PanelFloat or L.HeadTitle or L.TalkPanel) == nil
            """));
    }

    [Fact]
    public void The_scenes_picture_lets_touches_through_and_can_be_had_again_after_its_removal()
    {
        var point = new Vector2(100, 100);
        RawImage first = LogicManager.SceneImg!;
        _world.Frames(1);
        Assert.False(LogicManager.IsScreenPositionOverUI(point));

        LogicManager.RemoveSceneImg();
        RawImage second = LogicManager.SceneImg!;
        // Only the second picture takes hits, so the one object found under the point below must
        // be this one.
        second.TakesHits = true;
        _world.Frames(1);

        Assert.Equal((true, false), (first.IsDestroyed, second.IsDestroyed));
        Assert.Single(LogicManager.GetScreenPositionOverUIObjects(point.X, point.Y));
    }
}
