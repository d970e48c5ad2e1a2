/*
 * Checks what a settled monster shows while actions, hits, death, dissolves and lines play on him.
 * A new world and toad are made for each case, and Dispose ends the world. The tests act through
 * direct calls or server messages, move the clock with Advance, then read clips, material values
 * and chains back from the toad's scene objects.
 */
using Corelay.Formats;
using Engine;
using static Corelay.Actors.CustomActor;

namespace Client.Tests.Actors;

/// <summary>
/// Classes in one xunit collection don't run side by side, which matters because ActorMgr is static
/// and shared by the tests.
/// </summary>
[Collection("Runtime")]
public sealed class ActionTests : IDisposable
{
    private const ushort Lightning = 901;

    /// <summary>
    /// The skill row ties the toad's Attack2 to an effect, and the line row names the bones where a
    /// chain starts and ends. Rows that mention "dissolve" leave the preload table, so the dissolve
    /// test runs without that preload.
    /// </summary>
    private readonly TestWorld _world = Cast.World(content =>
    {
        content.AddRows(
            "configs/line/line.csv",
            $"Id={Lightning};AssetBundleName=bolt;AssetName=bolt;sStartAttachPosName=effect1;sEndAttachPosName=head");
        content.AddArchive("bolt", ("bolt.json", """{"components": [{"type": "MeshRenderer"}]}"""));
        content.AddRows(
            "configs/skill/skill_effect.csv", $"ActorId={Cast.Toad};AssetName=Attack2;AssetBundleName=Props/Prefabs/Effect/tongue.prefab");
        content.DropPreloads("dissolve");
    });

    private readonly Monster _toad;

    public ActionTests() => _toad = _world.Settled(_world.NewMonster());

    /// <summary>
    /// Looked up again at each read, inactive renderers included, so it follows whatever model and
    /// material he has now.
    /// </summary>
    private Material Skin => _toad.model!.GetComponentInChildren<Renderer>(inactiveToo: true)!.SharedMaterial!;

    /// <summary>
    /// A fresh search at each read; a stored array would not show that a chain has been added or
    /// removed.
    /// </summary>
    private LightningChain[] Chains => _toad.gameObject.GetComponentsInChildren<LightningChain>(inactiveToo: true);

    public void Dispose() => _world.Dispose();

    /// <summary>
    /// The third column is the clip with his own names unset, the fourth with m_idleName "Doze" and
    /// m_runName "Hop". Those names replace only some results: Run with 0 becomes Hop, but Run with
    /// 3 stays Walk. Both eRideWedding 2 and 3 turn into the run name, and 1 keeps its {0}
    /// unfilled.
    /// </summary>
    [Theory]
    [InlineData(ActionType.Idle, 6, "CollectLoop", "CollectLoop")]
    [InlineData(ActionType.Idle, 0, "Idle", "Doze")]
    [InlineData(ActionType.Idle, 9, "Idle", "Idle")]
    [InlineData(ActionType.Run, 0, "Run", "Hop")]
    [InlineData(ActionType.Run, 3, "Walk", "Walk")]
    [InlineData(ActionType.Run, -1, "Run", "Run")]
    [InlineData(ActionType.Attack, 12, "Attack12", "Attack12")]
    [InlineData(ActionType.Dig, 5, "CollectDown", "CollectDown")]
    [InlineData(ActionType.eRideWedding, 2, "RideRun", "Hop")]
    [InlineData(ActionType.eRideWedding, 3, "RideIdle", "Hop")]
    [InlineData(ActionType.eRideWedding, 1, "RideWedding{0}", "RideWedding{0}")]
    public void An_action_names_its_clip(ActionType type, int param, string usually, string withServersNames)
    {
        Assert.Equal(usually, _toad.GetActionName(type, param));
        (_toad.m_idleName, _toad.m_runName) = ("Doze", "Hop");
        Assert.Equal(withServersNames, _toad.GetActionName(type, param));
    }

    [Fact]
    public void A_clip_and_its_effect_are_stretched_to_the_time_and_then_he_stands()
    {
        // Speed 2 for half a second means that the clip lasts one second at normal speed. The
        // check at 0.4 s falls before the end, the next one well after it.
        _toad.SetAction(ActionType.Attack, 2, time: 0.5f);
        Assert.Equal(2, _toad.m_ActorAnimation!["Attack2"]!.Speed);
        Assert.NotNull(_toad.m_CurrentActionEffect);

        _world.Advance(0.4f);
        Assert.Equal(ActionType.Attack, _toad.CurAction);
        _world.Advance(2);

        Assert.Equal("Idle", _toad.Clip());
        Assert.Null(_toad.m_CurrentActionEffect);
    }

    [Theory]
    [InlineData(0, ActionType.Idle)]
    [InlineData(2, ActionType.Spec)]
    public void A_clip_that_he_lacks_counts_only_with_a_time(float seconds, ActionType doing)
    {
        // Without a time the missing clip is refused and he stays Idle; with 2 seconds the action
        // is accepted and lasts although there is nothing to play.
        Assert.Equal(seconds > 0, _toad.SetAction(ActionType.Spec, "Dance", seconds));
        Assert.Equal(doing, _toad.CurAction);
    }

    /// <summary>
    /// Speed counts in thousandths: 2000 plays the one-second clip in 0.5 s, and 0 plays it at
    /// normal speed. The looping row ends after its hold of 2500 ms instead.
    /// </summary>
    [Theory]
    [InlineData(2000u, false, 0u, 0.5f)]
    [InlineData(0u, false, 0u, 1f)]
    [InlineData(1000u, true, 2500u, 2.5f)]
    public void A_named_action_ends_on_time_even_if_he_was_hidden_meanwhile(uint speed, bool loops, uint holdMilliseconds, float seconds)
    {
        _toad.PlayerActionByName("Attack1", speed, loops, holdMilliseconds, 0, null, null);

        // The two advances straddle the end, for example 0.4 s and 0.6 s around 0.5 s. Hiding him
        // in between must neither restart the action's time nor lose its clip.
        _world.Advance(seconds - 0.1f);
        _toad.SetVisible(false);
        _toad.SetVisible(true);
        Assert.Equal("Attack1", _toad.Clip());
        _world.Advance(0.2f);

        Assert.Equal(ActionType.Idle, _toad.CurAction);
    }

    [Fact]
    public void He_flashes_when_the_hero_hits_him_and_his_neighbour_does_not()
    {
        _world.SpawnHero();
        // Same monster row, hence the same model: a highlight written to a material that both
        // share would show up on him too.
        Monster neighbour = _world.Settled(_world.NewMonster());

        _world.Receive(new S2CBattle.Struck(_toad.globalId, TestWorld.HeroId, 900, 1000, 100, false, 0, Stagger: true));

        Assert.Equal("Hurt", _toad.Clip());
        Assert.True(Skin.GetFloat("_HighLight") > 0);
        Assert.Equal(0, neighbour.model!.GetComponentInChildren<Renderer>()!.SharedMaterial!.GetFloat("_HighLight"));
        _world.Advance(0.2f);
        Assert.Equal(0, Skin.GetFloat("_HighLight"));
    }

    [Fact]
    public void He_dissolves_when_he_dies_and_is_whole_again_when_revived_also_without_the_pattern()
    {
        _world.Receive(new S2CBattle.Die(_toad.globalId, 0));
        // Half dissolved after 1.25 s, with a small tolerance because time moves in frames; two
        // seconds later the value has stopped at 1.
        _world.Advance(1.25f);
        Assert.Equal(0.5f, Skin.GetFloat("_Dissolve"), 0.02f);
        _world.Advance(2);
        Assert.Equal((1, true, "Die"), (Skin.GetFloat("_Dissolve"), Skin.IsKeywordEnabled("DISSOLVE_ON"), _toad.Clip()));

        _world.Receive(new S2CBattle.Reviviscent(_toad.globalId));

        // No time passes after the revival, so value, keyword and clip must be reset while the
        // message is handled.
        Assert.Equal((0, false, "Idle"), (Skin.GetFloat("_Dissolve"), Skin.IsKeywordEnabled("DISSOLVE_ON"), _toad.Clip()));
    }

    [Theory]
    [InlineData(0)]
    [InlineData(0.5f)]
    public void The_end_of_a_dissolve_is_told_once(float seconds)
    {
        // Counting calls catches both a callback that is lost at zero seconds and one that repeats
        // in later frames.
        int ends = 0;

        _toad.startMaterialDissolve(seconds, () => ends++);
        _world.Advance(1);

        Assert.Equal((1, 1), (ends, Skin.GetFloat("_Dissolve")));
    }

    [Fact]
    public void A_line_is_drawn_once_while_both_ends_have_bodies_and_goes_with_its_owner()
    {
        // Nobody has this id yet. The wolf made below gets the next id and so becomes the far end
        // of the line.
        var line = new LineInfo { lineId = 1, lineConfigId = Lightning, destId = _toad.globalId + 1 };
        _toad.PlayLineEffect(line);
        _toad.PlayLineEffect(line);
        _world.Settle();
        // Two requests with the same lineId leave one chain, which stays disabled until its far
        // end has a body.
        Assert.False(Assert.Single(Chains).Enabled);

        Monster wolf = _world.Settled(_world.NewMonster(Cast.Wolf));
        Assert.True(Chains[0].Enabled);
        Assert.Same(wolf.GetBone("head"), Chains[0].target);
        // Losing the far end only disables the chain; losing the owner removes it.
        ActorMgr.RemoveActor(wolf.globalId, true);
        Assert.False(Chains[0].Enabled);

        ActorMgr.RemoveActor(_toad.globalId, true);
        Assert.Empty(Chains);
    }

    [Fact]
    public void A_flash_of_lightning_and_a_delayed_object_end_by_themselves()
    {
        var ghost = new SceneObject("after-image");
        _toad.AddDelayDestroy(ghost, 1);
        // Both ends are the toad himself, so the chain has its bodies at once and only the time
        // limit of one second can end it.
        _toad.PlayLineLimitTimeEffect(new LineInfo { lineConfigId = Lightning, destId = _toad.globalId }, 1);

        _world.Advance(0.9f);
        Assert.Equal((1, false), (Chains.Length, ghost.IsDestroyed));
        _world.Advance(0.2f);
        Assert.Equal((0, true), (Chains.Length, ghost.IsDestroyed));
    }
}
