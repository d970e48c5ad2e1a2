/*
 * Measures how much the feet of walking figures slide over the ground. SetGoing enters a station,
 * starts the chosen figure and returns its client actor with a function that finds the animated
 * body. The test then follows one sole for a second at 120 frames a second, picks the steps in
 * which it is planted, and compares their mean speed with that of the figure.
 */
using System.Numerics;
using Corelay.Demo.Server;
using Engine;
using Monster = Corelay.Demo.Server.Monster;

namespace Demo.Tests.Feel;

public sealed class FeetTests() : FeelTest(SecondsPerFrame)
{
    private const float SecondsPerFrame = 1 / 120f;

    /// <summary>A foot that is so near to its lowest place is planted.</summary>
    private const float PlantedWithin = 0.015f;

    /// <summary>The sole of each kind, seen from the bone that it hangs on.</summary>
    private static readonly (string Bone, Vector3 Offset)[] s_soles =
    [
        ("leg0", new(0, -0.62f, 0)), ("foot_l", Vector3.Zero), ("arm_l", new(-0.03f, -0.27f, 0.16f)), ("leg_l", new(0, -0.16f, 0)),
    ];

    [Theory]
    [InlineData("hero")]
    [InlineData("neighbour")]
    [InlineData("mount")]
    [InlineData("duck")]
    [InlineData("toad")]
    [InlineData("cart")]
    [InlineData("drover")]
    [InlineData("bearer")]
    public void A_planted_foot_stays_where_it_is(string figure)
    {
        (CustomActor actor, Func<SceneObject?> body) = SetGoing(figure);
        Game.Until("it is on its way", () => actor.CurAction == CustomActor.ActionType.Run && body() is not null);
        Game.Wait(0.4f);
        // The first entry of s_soles whose bone is in the model is taken, so their order matters
        // for a model that has more than one of these bones.
        SceneObject model = body()!;
        (string bone, Vector3 offset) = s_soles.First(sole => model.FindInTree(sole.Bone) is not null);
        Transform foot = model.FindInTree(bone)!.Transform;

        List<Vector3> track = [];
        float speed = 0;
        // The track covers one second, so the distances added up below are also the speed in units
        // a second.
        while (track.Count * SecondsPerFrame < 1)
        {
            model.GetComponent<Animation>()!.OnlyWhileRendered = false;
            Vector2 before = PlaceOf(actor);
            Game.Frames(1);
            speed += Vector2.Distance(before, PlaceOf(actor));
            // The actor's height is taken off so that sloping ground doesn't pass for a lifted
            // foot. X and Z stay in the world, where a planted foot must not move.
            track.Add(foot.TransformPoint(offset) - new Vector3(0, actor.GetPositon().Y, 0));
        }

        float planted = track.Min(place => place.Y) + PlantedWithin;
        // Both ends of a step must be low, which leaves out the frames of lifting and setting
        // down. Height is dropped, and a slip of 0.001 units in one frame counts as 0.12 units a
        // second.
        float[] slides = [.. track.Zip(track.Skip(1)).Where(step => Math.Max(step.First.Y, step.Second.Y) < planted)
            .Select(step => ((step.Second - step.First) with { Y = 0 }).Length() / SecondsPerFrame)];
        Report($"at {speed:0.0} units a second, a foot is planted {100 * slides.Length / track.Count} % of the time "
            + $"and slides at {slides.Average():0.00}");
        Assert.InRange(speed, 1, 9);
        Assert.True(slides.Length > track.Count / 10);
        // At 4 units a second, planted feet may slide at 0.6 on average.
        Assert.InRange(slides.Average() / speed, 0, 0.15);
    }

    /// <summary>Each at the speed that the game gives it.</summary>
    private (CustomActor Actor, Func<SceneObject?> Body) SetGoing(string figure)
    {
        Enter(figure switch { "toad" => "8", "cart" or "drover" => "9", "bearer" => "14", _ => "7" });
        if (figure is "hero" or "mount" or "duck")
        {
            Hero.Place(new Vector2(66, 34));
            if (figure == "mount")
            {
                Game.Script("Export2Lua.OnMountOperater()");
                Game.Until("he rides", () => Self.mountShowed);
            }
            Game.Wait(1);
            // The key stays down through the measurement; the duck gets going by following him.
            Hold(Key.A);
            Game.Wait(1);
        }
        // The procession belongs to the escort step, so the story is moved on to there and he is
        // put at its place.
        while (figure == "bearer" && Hero.Step.Kind != StepTask.Escort)
            Game.Server.Story.Advance(Hero);
        if (figure == "bearer")
            Hero.Place(Hero.Step.Place);

        Actor[] seen = [.. Game.Server.Actors.Where(Hero.Sees)];
        Actor actor = figure switch
        {
            "neighbour" => seen.OfType<Neighbour>().Single(person => person.Name == "Old Wu"),
            "duck" => seen.OfType<Follower>().Single(),
            "toad" => seen.OfType<Monster>().MinBy(Hero.DistanceTo)!,
            "cart" => seen.OfType<Cart>().Single(),
            "drover" => seen.OfType<Figure>().Single(one => one.Viewer == Hero && one.Speed > 0),
            "bearer" => seen.OfType<Procession>().Single(),
            _ => Hero,
        };
        // These two are placed and sent walking by the server, on a path with a single goal.
        if (figure is "toad" or "neighbour")
        {
            actor.Place(figure == "toad" ? new Vector2(15, 20) : new Vector2(66, 34));
            Game.Frames(2);
            actor.Walk([actor.Position + (figure == "toad" ? new Vector2(0, 6) : new Vector2(-15, 0))]);
        }
        Game.Until("the client has it", () => actor == Hero || ActorMgr.GetActor(actor.Id)?.model is not null);
        CustomActor shown = actor == Hero ? Self : ActorMgr.GetActor(actor.Id)!;
        // A function rather than an object, because the body may not be there yet; the caller asks
        // until it gets one. For the bearer it is the first animated part under a node of the
        // mount's model.
        return (shown, () => figure switch
        {
            "mount" => shown.mountModel,
            "bearer" => shown.mountModel?.FindInTree("ride_11")!.GetComponentsInChildren<Animation>().FirstOrDefault()?.SceneObject,
            _ => shown.model,
        });
    }
}
