/*
 * Plays effects from three made-up table rows through the static effect manager and checks how
 * many are alive, where they are and when they end. Each test gets a new world with its files in
 * memory, starts effects, lets simulated time pass with Settle, Frames, Advance or Until, and then
 * reads the manager's counters or the playing particle systems. Since managers and scene objects
 * are reached through static members, the class belongs to the "Runtime" collection, whose tests
 * xUnit runs one after another. The last tests put single scene components, such as a fade or a
 * linked line, through the same clock.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Client.Tests.Scene;

[Collection("Runtime")]
public sealed class EffectTests : IDisposable
{
    private const uint Puff = 9001;
    private const uint Aura = 9002;
    private const uint Sparkle = 9003;
    private const string Archive = "Props/Test/fx";

    /// <summary>
    /// Field initialisers run before the constructor's body, so the world exists when the quality
    /// is set. Puff has a medium and a low asset, aura a medium one alone, and sparkle is stored
    /// without a quality suffix.
    /// </summary>
    private readonly TestWorld _world = new(content =>
    {
        content.AddRows(
            "configs/effect/effect.csv", $"Id={Puff};AssetBundleName={Archive};AssetName=puff",
            $"Id={Aura};AssetBundleName={Archive};AssetName=aura;AttachPositon=1;AttachBone=hand",
            $"Id={Sparkle};AssetBundleName=PropsUI/Test/fx;AssetName=sparkle");
        // An emission of 0.5 seconds and particles that live for 0.2 end after about 0.7 seconds,
        // on which the waiting times below rely.
        const string Once = """{"components": [{"type": "ParticleSystem", "Length": 0.5, "Life": [0.2, 0.2], "Loop": false}]}""";
        // The two nested systems differ in sorting order, 7 and the default 0, so a test can see
        // whether each gets its own value back.
        const string Looping = """
            {"children": [{"name": "main", "components": [{"type": "ParticleSystem", "SortingOrder": 7}],
              "children": [{"name": "more", "components": [{"type": "ParticleSystem"}]}]}]}
            """;
        content.AddArchive(Archive, ("puff_m.json", Once), ("puff_l.json", Once), ("aura_m.json", Looping));
        content.AddArchive("PropsUI/Test/fx", ("sparkle.json", Once));
    });

    public EffectTests() => Managers.Quality.level = QualityLevels.Medium;

    private static EffectManager Effects => Managers.Effect;

    private static IEnumerable<ParticleSystem> Playing => SceneObject.FindComponents<ParticleSystem>().Where(system => system.IsPlaying);

    public void Dispose() => _world.Dispose();

    [Fact]
    public void A_loop_that_nobody_holds_ends_with_its_bearer_or_its_scene()
    {
        var bearer = new SceneObject("Bearer");
        Effects.PlayEffect(Aura, bearer.Transform);
        Effects.PlayEffect(Aura);
        Effects.PlayEffect(Aura, loaded: timed => timed.SetEndTime(3600));
        Effects.PlayEffect(Aura, new SceneObject("Stays").Transform);
        Effects.PlayEffect(Aura, unmanaged: true);
        _world.Settle();
        Assert.Equal(5, Effects.nUseTotolEffect);

        EngineObject.Destroy(bearer);
        _world.Frames(2);
        Assert.Equal(4, Effects.nUseTotolEffect);
        // No frame passes between this request and the switch, so the sparkle is still loading
        // when its scene ends, and its callback must stay silent. Of the four loops left, two
        // outlive the switch.
        Effects.PlayEffect(Sparkle, loaded: _ => Assert.Fail("It has come too late for its scene."));
        Effects.OnSwitchScene();
        _world.Frames(5);
        Assert.Equal(2, Effects.nUseTotolEffect);
    }

    [Theory]
    [InlineData(ActorType.eFunNpc)]
    [InlineData(ActorType.eMonster)]
    public void A_loop_that_nobody_holds_comes_back_with_a_hidden_figure_and_leaves_with_him(ActorType kind)
    {
        CustomActor figure = _world.Spawn(kind, 5, 5);
        new SceneObject("hand").AttachTo(figure.model!.Transform);
        Effects.PlayEffect(Aura, figure.model!.Transform);
        _world.Settle();
        // Select runs while Assert.Equal reads it, so the figure is first hidden and then shown,
        // with a look after each. Nothing plays the aura again: the loop has to come back by
        // itself.
        Assert.Equal([false, true], ((bool[])[false, true]).Select(isShown =>
        {
            figure.SetVisible(isShown);
            _world.Frames(3);
            return Playing.Any(system => system.Name == "main");
        }));

        ActorMgr.RemoveActor(figure.globalId, true);
        _world.Frames(3);
        Assert.Equal(0, Effects.nUseTotolEffect);
    }

    [Theory]
    [InlineData(Puff, false, 10, 0)]
    [InlineData(Puff, true, 20, 20)]
    [InlineData(Sparkle, true, 25, 25)]
    public void An_asset_plays_only_so_often_at_once(uint id, bool unmanaged, int playing, int handles)
    {
        // A managed play returns null even when it is accepted, so those effects have to be
        // counted in the scene. Of 25 unmanaged puffs, 20 get a handle and 5 get null.
        Assert.Equal(handles, Enumerable.Range(0, 25).Count(_ => Effects.PlayEffect(id, unmanaged: unmanaged) != null));
        _world.Frames(10);
        Assert.Equal((playing, playing), (Playing.Count(), Effects.nUseTotolEffect));

        // The limit now equals the number in use. It binds callers that pass checkUseCount, while
        // others still get their effect.
        Effects.nMaxUseTotolEffect = playing;
        Assert.Null(Effects.PlayEffect(Aura, unmanaged: true, checkUseCount: true));
        Assert.NotNull(Effects.PlayEffect(Aura, unmanaged: true));
    }

    [Fact]
    public void Each_quality_has_its_asset_which_is_unloaded_twenty_seconds_after_its_last_play()
    {
        Effects.PlayEffect(Puff);
        Effects.PlayEffect(Puff, quality: QualityLevels.Low);
        _world.Frames(10);
        Assert.Equal(["puff_l|" + Archive, "puff_m|" + Archive], Playing.Select(system => system.Name).Order());
        _world.Advance(20);
        // The archive is in use after 20 seconds and free one second later, so the two checks
        // enclose the delay. The instances kept for reuse must go too, hence the parent without
        // children.
        Assert.Contains(Archive, _world.Content.Users.Keys);
        _world.Advance(1);
        Assert.DoesNotContain(Archive, _world.Content.Users.Keys);
        Assert.Equal(0, SceneObject.Find("Effects Parent")!.Transform.ChildCount);
    }

    [Fact]
    public void The_next_play_finds_a_used_instance_as_new()
    {
        Transform giant = new SceneObject().Transform;
        (giant.LocalScale, giant.EulerAngles) = (new Vector3(3), new Vector3(0, 90, 0));
        EffectInstance first = Effects.PlayEffect(Aura, giant, unmanaged: true, loaded: effect => effect.SetAlpha(0.5f), speed: 2)!;
        _world.Settle();
        first.SetKeepModelScale(2);
        first.SetIncrSortOrder(100);
        // Each group holds alpha, speed, sorting order and scale. The increment of 100 does not
        // add to the assets' 7 and 0: the systems are numbered 100 and 101 in the order in which
        // they are listed.
        Assert.Equal("0.5 2 100 2 | 0.5 2 101 2", Looks(first));
        first.Destory();
        _world.Frames(1);

        // No Settle follows this play, because the reused instance already has its object. The
        // same handle is given out again, so first now stands for the new effect too.
        EffectInstance second = Effects.PlayEffect(Aura, unmanaged: true)!;
        Assert.Same(first, second);
        Assert.Equal("1 1 7 1 | 1 1 0 1", Looks(second));
        Assert.Equal((Vector3.One, Quaternion.Identity), (second.obj!.Transform.LocalScale, second.obj.Transform.LocalRotation));

        static string Looks(EffectInstance effect) => string.Join(" | ", effect.GetParticleSystemAll().Select(s =>
            FormattableString.Invariant($"{s.StartColor.A} {s.SimulationSpeed} {s.SortingOrder} {s.Transform.LocalScale.X}")));
    }

    [Fact]
    public void An_effect_follows_its_bone_without_garbage_until_its_end_time()
    {
        Transform body = new SceneObject().Transform;
        new SceneObject("hand").Transform.SetParent(body);
        body.Find("hand")!.LocalPosition = Vector3.UnitX;
        EffectInstance aura = Effects.PlayEffect(Aura, body, unmanaged: true, offset: Vector3.UnitY)!;
        EffectInstance puff = Effects.PlayEffect(Puff, body, unmanaged: true)!;
        aura.SetEndTime(2);
        puff.SetEndTime(2);
        _world.Advance(1);
        body.Position = new Vector3(0, 0, 5);
        // The second that has passed lets first calls do their allocating. Nothing but the update
        // may stand between the two readings, as an assertion's own garbage would count.
        long before = GC.GetAllocatedBytesForCurrentThread();
        Effects.UpdateEffectInfo(onlyCheck: false);
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());
        // Aura sits on the bone and adds its offset: (0, 0, 5) + (1, 0, 0) + (0, 1, 0) = (1, 1,
        // 5). Puff's row has no AttachPositon, so it stays where the body was at first.
        Assert.Equal((new Vector3(1, 1, 5), Vector3.Zero), (aura.GetPosition(), puff.GetPosition()));

        Assert.Equal([false, true], ((bool[])[false, true]).Select(isShown =>
        {
            body.SceneObject.SetActive(isShown);
            _world.Frames(1);
            return aura.IsPlaying();
        }));

        // With the second and the frames above, this passes the end time of 2. The loop's handle
        // becomes invalid, whereas the puff's stays valid without playing.
        _world.Advance(1.1f);
        Assert.Equal((false, true, false), (aura.__IsValid(), puff.__IsValid(), puff.IsPlaying()));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void An_effect_that_cannot_be_loaded_ends_and_holds_nothing(bool isListed)
    {
        if (isListed)
            _world.Content.Fails = path => path == Archive;
        else
            _world.Content[Archive] = null;
        EffectInstance effect = Effects.PlayEffect(Puff, unmanaged: true, loaded: _ => Assert.Fail("there is nothing to show"))!;
        // Until the load has failed, the handle counts as playing, so a caller cannot yet tell a
        // bad asset from a slow one.
        Assert.True(effect.IsPlaying());
        _world.Settle();
        Assert.False(effect.IsPlaying());
        // Given a value, Assert.Single counts the entries equal to it: this message must occur
        // exactly once.
        Assert.Single(_world.TakeErrors(), $"Load EffectError {Archive}, puff_m");
        Assert.DoesNotContain(Archive, _world.Content.Users.Keys);
    }

    [Fact]
    public void A_load_for_a_pool_that_was_dropped_is_given_back()
    {
        // Holding the archive keeps the first load open while its effect is destroyed and
        // CheckReleasedEffect drops the pool. ReleaseAll then lets the loads finish, and the
        // single user left at the end is the second play's.
        _world.Content.Holds = path => path == Archive;
        Effects.PlayEffect(Aura, unmanaged: true)!.Destory();
        _world.Frames(1);
        _world.Lua("Export2Lua.CheckReleasedEffect()");
        EffectInstance again = Effects.PlayEffect(Aura, unmanaged: true)!;
        _world.Content.ReleaseAll();
        _world.Settle();
        Assert.NotNull(again.obj);
        Assert.Equal((1, 2), (_world.Content.Users[Archive], SceneObject.Find("Effects Parent")!.Transform.ChildCount));
    }

    [Fact]
    public void A_load_callback_that_clears_the_memory_keeps_its_own_effect()
    {
        Effects.PlayEffect(Puff);
        _world.Advance(2);
        // ClearMemory runs inside the play's own callback, so the effect must already count as in
        // use by then.
        Effects.PlayEffect(Puff, unmanaged: true, loaded: _ => Effects.ClearMemory());
        _world.Frames(1);
        Assert.Equal(1, Effects.nUseTotolEffect);
    }

    [Fact]
    public void A_straight_flight_ends_at_its_goal_or_with_the_scene()
    {
        // At speed 5 the first flight needs 2 seconds for its 10 m, the second 20 seconds for 100
        // m. The two systems that play after 2.1 seconds are therefore main and more of the second
        // flight.
        Effects.TraceEffect(Vector3.UnitY, new Vector3(10, 1, 0), Aura, speed: 5);
        Effects.TraceEffect(Vector3.UnitY, new Vector3(0, 1, 100), Aura, speed: 5);
        _world.Advance(1);
        Assert.Contains(Playing, system => Vector3.Distance(system.Transform.Position, new Vector3(5, 1, 0)) < 0.01f);
        _world.Advance(1.1f);
        Assert.Equal(2, Playing.Count());
        _world.Lua("Export2Lua.OnSwitchScene(1, 0)");
        Assert.Empty(Playing);
    }

    [Theory]
    [InlineData(8, 0.8, 1.4)]
    [InlineData(38, 2, 2.1)]
    public void A_homing_flight_ends_at_its_actor_or_after_two_seconds(float distance, double min, double max)
    {
        LocalPlayer hero = _world.SpawnHero(x: 1, z: 1);
        // The clock is read before the call, so loading counts as part of the flight. At speed 10,
        // 8 m take 0.8 seconds; 38 m would take 3.8, but the flight ends at 2.
        double start = _world.Runtime.Clock.Time;
        Effects.MoveTargetEffect(new Vector3(1 + distance, 0, 1), hero, Aura, speed: 10);
        _world.Until(() => Playing.Any(system => system.Name == "main"));
        _world.Until(() => !Playing.Any(system => system.Name == "main"));
        Assert.InRange(_world.Runtime.Clock.Time - start, min, max);
    }

    [Fact]
    public void A_ui_effect_tells_its_script_when_it_is_there_and_once_when_it_is_over()
    {
        // The destroy callback destroys its own handle again, which must not lead to a second
        // report. A play that returns nil must not call its callback either, which here is error
        // and would raise.
        _world.Lua($"""
            told = ""
            function Play(name)
              local function loaded(handle) told = told .. handle:GetId() .. " " end
              local handle = Export2Lua.PlayEffect({Sparkle}, LogicManager.TopLayer.Transform, loaded, false)
              handle:SetLuaDestroyCallback(function() told = told .. name .. " " handle:Destroy() end)
              return handle
            end
            Play("over")
            kept = Play("kept")
            kept:SetAutoDestroy(false)
            assert(Export2Lua.PlayEffect(60000, nil, error, false) == nil)
            """);
        _world.Advance(2);
        Assert.Equal("9003 9003 over ", _world.Lua("return told"));
        Assert.Equal("9003 9003 over kept ", _world.Lua("kept:Destroy() kept:Destroy() return told"));
    }

    [Fact]
    public void A_mesh_is_hidden_while_it_is_scaled_to_nothing()
    {
        // The component is added before the renderer, so it has to find one that comes later. A
        // scale of exactly 0.01 still counts as nothing.
        MeshRenderer mesh = new SceneObject().AddComponent<MeshScaleVisible>().SceneObject.AddComponent<MeshRenderer>();
        Assert.Equal([false, false, true], ((float[])[0.005f, 0.01f, 0.02f]).Select(scale =>
        {
            mesh.Transform.LocalScale = new Vector3(scale);
            _world.Frames(1);
            return mesh.Enabled;
        }));
    }

    [Fact]
    public void A_fade_thins_the_particles_out_and_calls_back_once()
    {
        ParticleSystem rain = new SceneObject().AddComponent<ParticleSystem>();
        EffectFade fade = rain.SceneObject.AddComponent<EffectFade>();
        int calls = 0;
        // The factor falls from 1 to 0 in 2 seconds, so the default rate of 10 is 5 halfway. The
        // extra second afterwards shows that the end is not reported again.
        fade.SetFade(1, 0, 2, () => calls++);
        _world.Advance(1);
        Assert.Equal(5, rain.Rate, 0.2);
        _world.Advance(2);
        Assert.Equal((0f, 0, 1), (rain.Rate, rain.MaxCount, calls));
        EngineObject.DestroyNow(fade);
        Assert.Equal((10f, 1000), (rain.Rate, rain.MaxCount));
    }

    [Theory]
    [InlineData(1, 9)]
    [InlineData(0.25f, 33)]
    [InlineData(0, 65)]
    public void Lightning_joins_its_ends_in_as_many_pieces_as_its_detail_asks(float detail, int points)
    {
        LightningChain chain = new SceneObject().AddComponent<LightningChain>();
        (chain.start, chain.target, chain.detail, chain.yOffset) = (chain.Transform, new SceneObject().Transform, detail, 1);
        chain.target.Position = new Vector3(8, 0, 0);
        _world.Frames(1);
        Vector3[] line = chain.GetComponent<LineRenderer>()!.Points;
        // The ends are 8 m apart: pieces of 1 m give 9 points, pieces of 0.25 m give 33. Detail 0
        // cannot be met and stops at 64 pieces. Both ends are raised by yOffset.
        Assert.Equal((points, Vector3.UnitY, new Vector3(8, 1, 0)), (line.Length, line[0], line[^1]));
    }

    [Fact]
    public void A_linked_line_follows_its_ends_and_stays_when_one_is_gone()
    {
        LineRenderer line = new SceneObject().AddComponent<LineRenderer>();
        LineLinker linker = line.SceneObject.AddComponent<LineLinker>();
        (linker.from, linker.to) = (new SceneObject().Transform, new SceneObject().Transform);
        _world.Frames(1);
        linker.to.Position = new Vector3(8, 1, 0);
        _world.Frames(1);
        Assert.Equal([Vector3.Zero, new(8, 1, 0)], line.Points);

        EngineObject.DestroyNow(linker.to.SceneObject);
        // The end that is left moves as well, yet the line keeps both old points, for it is not
        // redrawn while one end is missing.
        linker.from.Position = Vector3.One;
        _world.Frames(1);
        Assert.Equal([Vector3.Zero, new(8, 1, 0)], line.Points);
    }

    [Fact]
    public void Marked_parts_show_during_their_clips_or_during_all_others()
    {
        var model = new SceneObject();
        (SceneObject dust, SceneObject halo) = (Part(showsWhileRunning: true), Part(showsWhileRunning: false));

        // A part is active when being listed in animaNames equals visibleFlag. Idle is not listed,
        // so dust (true) is off and halo (false) is on; Run turns both round.
        Export2Lua.ProcessEffectVisible(model, "Idle");
        Assert.Equal((false, true), (dust.IsActive, halo.IsActive));
        Export2Lua.ProcessEffectVisible(model, "Run");
        Assert.Equal((true, false), (dust.IsActive, halo.IsActive));

        SceneObject Part(bool showsWhileRunning)
        {
            EffectAnimaControl mark = new SceneObject().AddComponent<EffectAnimaControl>();
            (mark.animaNames, mark.visibleFlag) = (["Run"], showsWhileRunning);
            mark.Transform.SetParent(model.Transform);
            return mark.SceneObject;
        }
    }
}
