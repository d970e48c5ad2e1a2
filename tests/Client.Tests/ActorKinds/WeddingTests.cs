/*
 * Checks the wedding procession, an actor made of a riding figure, a chair and four bearers on the
 * chair's seats. The constructor supplies chairs, clips and the script functions that choose them,
 * and then announces the procession, so a test starts with a loaded actor. Dress changes the chair
 * through a message and Play starts a clip by name. The tests look at the object tree, the current
 * clip and the content's user counts, which show whether loaded archives are given back.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Client.Tests.ActorKinds;

[Collection("Runtime")]
public sealed class WeddingTests : Stage
{
    private const uint Id = 80;
    private const ushort Config = 6;
    private const string MensClips = "Props/Art/Character/Role/Animation/nan/jiehun";
    private const string WomensClips = "Props/Art/Character/Role/Animation/nv/jiehun";
    /// <summary>
    /// One second long and shared by all clips here, so waiting 1.5 seconds passes the end of any
    /// of them.
    /// </summary>
    private const string Hop = """{"tracks": [{"path": "hips", "of": "position", "times": [0, 1], "keys": [[0, 0, 0], [0, 1, 0]]}]}""";
    private const string StoryClips = "Props/Art/Character/Role/Animation/nan/juqing";

    private static readonly string[] s_seats = ["ride_11", "ride_12", "ride_21", "ride_22"];

    private readonly PlayerWeddingObj _procession;

    public WeddingTests()
    {
        Start(content =>
        {
            // Each chair gets the four seat nodes and "ride" as children; the bearers are later
            // looked for under the seats.
            string nodes = string.Join(',', s_seats.Append("ride").Select(name => $$"""{"name": "{{name}}"}"""));
            foreach (string chair in (string[])["00901", "00902"])
            {
                content.AddArchive(
                    $"Props/Prefabs/Character/Ride/{chair}.prefab",
                    ($"{chair}.json", $$"""{"name": "{{chair}}", "components": [{"type": "Animation"}], "children": [{{nodes}}]}"""));
            }

            content.AddArchive(MensClips, Clips("RideSitIdle", "RideSitWalk", "BaiTang", "PaoXiuQiu"));
            content.AddArchive(WomensClips, Clips("BaiTang", "PaoXiuQiu"));
            content.AddArchive(StoryClips, Clips("Walk"));
        });
        // These must exist before the actor is announced. For config 6, dress 1 gives chair 901
        // and dress 2 gives 902, both with a title offset of 4; dress 3 gives nothing.
        World.Lua($$"""
            function IsMale() return true end
            function GetDressIdsById(config, dress) if config == {{Config}} and dress < 3 then return 0, 0, 0, 900 + dress, 4 end end
            function GetJiaofuMon() return {{Toad}}, {{Toad}}, {{Toad}}, {{Toad}} end
            """);
        World.Receive(
            new S2C.ActorDesc { ActorId = Id, ActorType = ActorType.eActorWeddingObj, ConfigId = Config, Level = TestWorld.HeroJob });
        World.Receive(new S2C.CreateStaticFollower(Id, 2200, 2200));
        World.Receive(new S2C.DataEnd(Id));
        World.Settle();
        _procession = Actor<PlayerWeddingObj>(Id);
    }

    [Fact]
    public void Four_bearers_carry_every_chair_and_all_goes_back_to_the_cache_once()
    {
        // Counted with the procession present, so one fewer is expected once it has gone.
        int objects = ActorMgr.Root.Transform.ChildCount;
        foreach (uint dress in (uint[])[1, 2, 3])
        {
            Dress(dress);
            // Dress 3 has no answer from the scripts, so the chair of dress 2 stays.
            Assert.Equal(dress == 1 ? "00901" : "00902", _procession.mountModel!.Name);
            // Exactly one bearer on each seat, so a change of chair neither loses nor doubles
            // them.
            Assert.All(s_seats, seat => Assert.Equal("00900", Assert.Single(Children(_procession.mountModel.FindChild(seat)!)).Name));
            Assert.Equal(("RideSitIdle", 4), (_procession.currentActionName, _procession.headTitleComp!.GetOffset().Y));
        }

        Remove(Id);
        World.Frames(1);
        Assert.Equal(objects - 1, ActorMgr.Root.Transform.ChildCount);
        // Removed models may stay cached; this clears the unused ones so that the counts below can
        // reach zero.
        ActorMgr.Instance.CheckUnusedCommonModel(GameTime.Now, true);
        World.Frames(1);
        // "/0090" covers the bearers' model and both chairs.
        Assert.DoesNotContain(
            World.Content.Users, file => file.Value > 0 && (file.Key.Contains("/0090", StringComparison.Ordinal) || file.Key == MensClips));
    }

    [Fact]
    public void A_procession_that_goes_while_it_is_transformed_gives_its_clips_back()
    {
        World.Receive(new S2CBattle.ChangeShow(Id, Toad, 0, 0, 0, 0));
        World.Advance(1);
        // The dress changes while the procession looks like a toad, which must not leave its clips
        // in use after the removal.
        Dress(1);

        Remove(Id);
        World.Settle();
        Assert.Equal(0, World.Content.Users.GetValueOrDefault(MensClips));
    }

    [Fact]
    public void Three_bearers_are_none_and_the_figure_makes_do_with_a_plain_riding_clip()
    {
        // The fourth result is now nil, and an incomplete set must give no bearers at all.
        World.Lua($"function GetJiaofuMon() return {Toad}, {Toad}, {Toad} end");
        Dress(1);
        _procession.Struck(null, 1, false, isYinZhi: true, default);
        Assert.Empty(Children(_procession.mountModel!.FindChild(s_seats[0])!));
        // With bearers the clip would be "RideSitIdle"; the plain one must still hold after a hit.
        Assert.Equal("RideIdle", _procession.currentActionName);
    }

    [Fact]
    public void The_real_player_is_hidden_and_carried_along()
    {
        Dress(1);
        Player bride = Spawn<Player>(ActorType.ePlayer, TestWorld.HeroJob, owner: Id);
        // Ties the player to the procession, which from then on hides her and takes her along.
        World.Receive(new S2C.UpdateMonsterDesc(Id, bride.globalId, (byte)Monster.DescType.eMonFollowerId));
        // From x = 22 towards 30 at 200 pixels, or 2 units, a second: after one second she should
        // be near x = 24.
        World.Receive(new S2C.MoveBegin(Id, 2200, 2200, 3000, 2200, 200));
        World.Advance(1);
        Assert.Equal((false, "RideSitWalk"), (bride.IsVisible(), _procession.currentActionName));
        AssertNear(new Vector3(24, 0, 22), bride.GetPositon(), 0.3f);
    }

    [Fact]
    public void The_ball_can_be_thrown_again_and_takes_no_other_clip_with_it()
    {
        // The second round shows that the first left neither a ball on the bone nor a state that
        // blocks another throw.
        for (int i = 0; i < 2; i++)
        {
            Play("PaoXiuQiu");
            Assert.Equal(
                ("PaoXiuQiu", "00111"),
                (_procession.currentActionName, Assert.Single(Children(_procession.GetBone("effect1").SceneObject)).Name));
            World.Advance(1.5f);
            Assert.Empty(Children(_procession.GetBone("effect1").SceneObject));
        }

        // Comes from the same archive as the throw, so it would fail if removing the ball had
        // released the clips.
        Play("BaiTang");
        Assert.Equal("BaiTang", _procession.currentActionName);
    }

    [Fact]
    public void Clips_load_again_after_an_archive_has_failed()
    {
        // Only the men's wedding archive fails, and it goes on failing; "Walk" lies in the story
        // archive.
        World.Content.Fails = path => path == MensClips;
        Play("BaiTang");
        // The failed load has to be reported, not passed over.
        Assert.NotEmpty(World.TakeErrors());
        Play("Walk");
        Assert.Equal("Walk", _procession.currentActionName);
    }

    private static (string, string)[] Clips(params string[] names) =>
        [.. names.Select(name => ($"{name}.clip.json", Hop))];

    private static SceneObject[] Children(SceneObject parent) => [.. parent.Transform.Children().Select(child => child.SceneObject)];

    private void Dress(uint dress)
    {
        World.Receive(new S2C.UpdateMonsterDesc(Id, dress, (byte)Monster.DescType.eDynamicValue));
        // Gives the new chair and its bearers time to load and be attached.
        World.Advance(1);
    }

    private void Play(string clip)
    {
        _procession.PlayerActionByName(clip, 1000, false, 0, 0, null, null);
        World.Settle();
    }
}
