/*
 * Turns a player's requests into changes of the hero's state, his gains and his story progress.
 * Talking, sitting and picking up finish at once, while gathering and fishing set a state and
 * leave the rest to IfUndisturbed. That runs the next stage through world.After, and only if
 * hero.StateChanges has kept its value. So a stage must set its state before it schedules what
 * follows. Finished chores go to world.Story.Report, which ignores what the current step doesn't
 * ask for.
 */
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>What a hero does with his hands and his time: talking, gathering, fishing, sitting, picking up.</summary>
internal sealed class Chores(GameWorld world)
{
    private const float Reach = 6, DropReach = 12, GatherSeconds = 1.5f, CastSeconds = 1.5f, DipSeconds = 2.5f;
    private const int Carp = 4;

    public void Talk(Hero hero, int npcId)
    {
        if (world.Actors.Any(actor => actor is Figure { Type: ActorType.eFunNpc } npc && npc.ConfigId == npcId && IsNear(hero, npc, Reach)))
            world.Story.Report(hero, StepTask.Talk, npcId);
    }

    public void Sit(Hero hero)
    {
        hero.SetRiding(false);
        hero.SetState(PlayerState.eSitdown);
    }

    public void PickUp(Hero hero, uint actorId)
    {
        if (world.Find(actorId) is not Drop drop || !IsNear(hero, drop, DropReach))
            return;
        world.Remove(drop);
        hero.Gain(drop.Item.Id, 1, drop.Position);
    }

    public void Gather(Hero hero, uint actorId)
    {
        // A repeated request is dropped here, as setting the state anew would disturb the
        // gathering that is under way.
        if (hero.State is PlayerState.eCollect or PlayerState.eDig)
            return;
        if (world.Find(actorId) is not Thing { Type: SceneObjType.eCollect } thing || !IsNear(hero, thing, Reach)
            || hero.Step.Kind != StepTask.Gather || hero.Step.Target != thing.ConfigId)
        {
            hero.TellState();
            hero.Notify(TextId.NotNow);
            return;
        }

        CollectionRow row = world.Data.Collections[thing.ConfigId];
        Dismount(hero);
        hero.SetState(row.Dig ? PlayerState.eDig : PlayerState.eCollect);
        IfUndisturbed(hero, GatherSeconds, () =>
        {
            // A row with item 0 leaves the thing standing and gives nothing, but still counts for
            // the step.
            if (row.Item != 0)
            {
                Story.Spend(hero, thing);
                world.Remove(thing);
                hero.Gain(row.Item, 1, thing.Position);
            }

            // His client first hears that it is gone, or automatic fighting would ask for it once more.
            hero.View.Update();
            // The state is cleared before the report, because Report may advance the story and
            // begin the next step at once.
            hero.SetState(PlayerState.None);
            world.Story.Report(hero, StepTask.Gather, row.nId);
        });
    }

    /// <summary>The first click casts the line; one while the float dips lands the carp.</summary>
    public void Fish(Hero hero)
    {
        Actor? spot = world.Actors.FirstOrDefault(actor => actor is Thing { Type: SceneObjType.eFish } && IsNear(hero, actor, Reach + 2));
        switch (hero.Fishing)
        {
            // This case stands first, so it answers in all phases of fishing, and the cases below
            // may use spot without a null check.
            case var _ when spot is null:
                hero.Notify(TextId.ComeCloser);
                break;
            case FishingStep.None:
                Dismount(hero);
                hero.SetState(PlayerState.eFish, FishingStep.Cast);
                IfUndisturbed(hero, CastSeconds, () => WaitForBite(hero));
                break;
            case FishingStep.Dip:
                // The new state also calls off the pending GotAway. The carp is given at once, and
                // the timer only ends the pose.
                hero.SetState(PlayerState.eFish, FishingStep.Catch);
                IfUndisturbed(hero, CastSeconds, () => hero.SetState(PlayerState.None));
                hero.Gain(Carp, 1, spot.Position);
                world.Story.Report(hero, StepTask.Fish, Carp);
                break;
            case FishingStep.Wait:
                hero.Notify(TextId.TooEarly);
                break;
            // Clicks during the cast or the catch are ignored.
            default:
                break;
        }
    }

    private static bool IsNear(Hero hero, Actor actor, float reach) => hero.Sees(actor) && hero.DistanceTo(actor) <= reach;

    private static void Dismount(Hero hero)
    {
        if (hero.IsRiding)
            hero.Send(new S2C.UpdatePlayerDesc(hero.Id, 0, (byte)PlayerValue.MountState));
        hero.SetRiding(false);
    }

    // His client holds him in his place meanwhile, so one who needs no carp soon packs up.
    private void WaitForBite(Hero hero, int bitesLeft = 2)
    {
        hero.SetState(PlayerState.eFish, FishingStep.Wait);
        IfUndisturbed(hero, world.Between(2, 4), () =>
        {
            hero.SetState(PlayerState.eFish, FishingStep.Dip);
            hero.Call(new ToClient.Bite());
            IfUndisturbed(hero, DipSeconds, () =>
            {
                hero.Notify(TextId.GotAway);
                // With no fishing step, the first miss has 2 bites left and waits again with 1;
                // the second fails 1 > 1 and ends the fishing. During a fishing step it goes on
                // without limit.
                if (bitesLeft > 1 || hero.Step.Kind == StepTask.Fish)
                    WaitForBite(hero, bitesLeft - 1);
                else
                    hero.SetState(PlayerState.None);
            });
        });
    }

    // A step, a cast, a blow or a lost link changes his state, and so ends what he was doing.
    private void IfUndisturbed(Hero hero, float seconds, Action then)
    {
        // Taken at the moment of the call, so a state change between here and the callback makes
        // the two counts differ.
        int changes = hero.StateChanges;
        world.After(seconds, () =>
        {
            if (hero.StateChanges == changes)
                then();
        });
    }
}
