namespace Corelay.Demo.Server;

/// <summary>Where a hero may go at this point of his story.</summary>
internal static class Walls
{
    /// <summary>A mask of the scene's areas; 0 opens all. A hero who has come to beat a boss is shut in with it.</summary>
    public static uint OpenAreas(Hero hero)
    {
        StepRow step = hero.Step;
        if (!hero.Ground.HasWalls)
            return 0;
        uint here = hero.Ground.MaskAt(hero.Position);
        bool atBoss = step.Kind == StepTask.Kill && hero.World.Data.Monsters[step.Target].IsBoss
            && hero.SceneId == step.SceneId && here == hero.Ground.MaskAt(step.Place);
        return atBoss && !hero.IsDead ? here : (uint)step.OpenAreas;
    }

    public static IEnumerable<TriggerRow> JumpTriggers(Hero hero) =>
        hero.World.Data.Triggers.Where(trigger => trigger.nSceneId == hero.SceneId && trigger.Data[0] == TriggerRow.Jump);

    /// <summary>A ring behind a wall is off.</summary>
    public static bool IsOn(Hero hero, TriggerRow trigger) => hero.Ground.IsFree(trigger.Place, OpenAreas(hero));
}
