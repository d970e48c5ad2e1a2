using System.Numerics;
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>Takes each hero through the rows of story/steps.csv.</summary>
internal sealed class Story(GameWorld world)
{
    private const float EscortRange = 10, MaxIntroSeconds = 15;
    private const int Coins = 6, Pearl = 7;

    /// <summary>This role of his is played out, and doesn't come back with a reconnect.</summary>
    public static void Spend(Hero hero, Actor actor)
    {
        if (hero.Cast.FirstOrDefault(pair => pair.Value == actor).Key is { } role && hero.Cast.Remove(role))
            hero.Character.Spent.Add(role);
    }

    /// <summary>He has done something. True when his step asked for it.</summary>
    public bool Report(Hero hero, StepTask task, int target = 0)
    {
        if (hero.Step.Kind != task || hero.Step.Target != target)
            return false;
        if (++hero.Character.Done < hero.Step.Count)
            Tell(hero, advanced: false);
        else
            Advance(hero);
        return true;
    }

    /// <summary>For the steps whose end only the scripts can see.</summary>
    public void Finish(Hero hero, int stepId)
    {
        if (hero.Step.Id == stepId)
            hero.IntroEndsAt = 0;
        if (hero.Step.Id == stepId && hero.Step.Kind is StepTask.Watch or StepTask.Script)
            Advance(hero);
    }

    /// <summary>For the steps that ask for a state: it counts also when he was in it before.</summary>
    public void Watch(Hero hero)
    {
        StepRow step = hero.Step;
        bool here = hero.SceneId == step.SceneId && world.Now >= hero.LandsAt;
        bool done = step.Kind switch
        {
            StepTask.Reach => here && hero.DistanceTo(step.Place) <= step.Target,
            StepTask.Sit => here && hero.DistanceTo(step.Place) <= step.Target && hero.State == PlayerState.eSitdown,
            StepTask.Wear => hero.Character.Worn.Values.Any(item => item.Id == step.Target),
            StepTask.Ride => hero.IsRiding,
            StepTask.Travel => hero.SceneId == step.Target,
            StepTask.Escort => here && Escort(hero),
            _ => false,
        };
        if (done)
            Advance(hero);
    }

    /// <summary>Sets the stage for his step: when it begins, and when he enters a scene.</summary>
    public void Begin(Hero hero, bool advanced)
    {
        hero.EscortCorner = 0;
        hero.IntroEndsAt = hero.Step.Intro != 0 && hero.SceneId == hero.Step.SceneId ? world.Now + MaxIntroSeconds : 0;
        hero.TellAll();
        world.Spawns.Stage(hero, withEffects: advanced);
        if (Escorted(hero) is Cart cart)
        {
            cart.SetRobbed(hero.Step.Kind == StepTask.Kill);
            // Over the drover's head, the frame of the first robber would hide it.
            if (cart.IsRobbed)
                hero.Mei.Show(new S2CBattle.Say(hero.Mei.Id, (ushort)TextId.Thieves, 3000, 0, 1));
        }
        if (hero.Step.Kind == StepTask.Ceremony && Escorted(hero) is Procession procession)
            Celebrate(hero, procession);
        Tell(hero, advanced);
    }

    private static Actor? Escorted(Hero hero) => hero.Cast.Values.FirstOrDefault(actor => actor is Cart or Procession);

    private static Actor? Drover(Hero hero) => hero.Cast.Values.FirstOrDefault(actor => actor is Figure { Type: ActorType.eTaskNpc });

    private static void Tell(Hero hero, bool advanced) => hero.Call(new ToClient.Step(
        hero.Step.Id, hero.Character.Done, advanced, WalkWith: hero.Step.Kind == StepTask.Escort ? Escorted(hero)?.Id ?? 0 : 0));

    /// <summary>The cart or the procession goes its way while he is near. True at the way's end.</summary>
    private static bool Escort(Hero hero)
    {
        if (Escorted(hero) is not { } lead)
            return false;
        Vector2[] way = Cells.Points(hero.Step.Way);
        if (lead.Position == way[hero.EscortCorner] && ++hero.EscortCorner == way.Length)
            return true;

        Actor? drover = Drover(hero);
        if (hero.DistanceTo(lead) > EscortRange)
        {
            lead.Stop();
            drover?.Stop();
        }
        else if (!lead.IsWalking)
        {
            drover?.Walk([way[hero.EscortCorner] + drover.Position - lead.Position]);
            lead.Walk([way[hero.EscortCorner]]);
        }
        return false;
    }

    internal void Advance(Hero hero)
    {
        StepRow step = hero.Step;
        hero.Character.CompleteStep();
        if (step.Gives != 0)
            hero.Call(new ToClient.Gained(step.Gives, 1, step.X, step.Z));
        if (step.Drops > 0 && hero.SceneId == step.SceneId)
        {
            world.Spawns.Scatter(hero, step.Place, Coins, step.Drops - 1);
            world.Spawns.Scatter(hero, step.Place, Pearl, 1);
        }
        Begin(hero, advanced: true);
    }

    private void Celebrate(Hero hero, Procession procession)
    {
        world.After(1, () => procession.Play("BaiTang", 2.5f));
        world.After(4, () => procession.Play("PaoXiuQiu", 2.5f));
        world.After(7, () =>
        {
            if (!procession.IsGone)
                Report(hero, StepTask.Ceremony);
        });
    }
}
