/*
 * Repeats one lap of story and fairground in a single client and compares a census from after the
 * first lap with one from the end. The first lap stays outside the comparison, so what is loaded
 * once and kept does not count as growth.
 */
using Corelay.Demo.Server;

namespace Demo.Tests.LongPlay;

[Collection("Runtime")]
public sealed class LongPlayTests(ITestOutputHelper output)
{
    [Fact]
    public void Hours_of_play_leave_nothing_behind()
    {
        using var game = new DemoGame();
        var robot = new Robot(game, new Random(1));
        Lap();
        var before = Census.Take(game);
        (double began, int changesBefore) = (game.Seconds, game.SceneChanges);
        // Both bounds must be met: a full run lasts at least 7200 seconds of game time and also
        // 100 changes of scene, and it finishes the lap it is in.
        while (game.Seconds - began < Endurance.Rounds(few: 1, full: 7200) || game.SceneChanges - changesBefore < Endurance.Rounds(1, 100))
            Lap();

        output.WriteLine($"{game.Seconds - began:0} s of play, {game.SceneChanges - changesBefore} changes of scene\nbefore: {before}");
        var after = Census.Take(game);
        output.WriteLine($"after:  {after}");
        after.ExpectNoMoreThan(before);

        void Lap()
        {
            game.StartAt(Endurance.IsFull ? "1" : "13");
            game.UntilInWorld();
            robot.PlayUntil("the story is told", () => game.Hero!.Step.Kind == StepTask.None, seconds: 1500);
            for (int visit = Endurance.Rounds(few: 1, full: 3); visit > 0; visit--)
            {
                foreach (bool there in (bool[])[true, false])
                {
                    game.Server.Fairground.Visit(game.Hero!, there);
                    robot.Play(there ? 30 : 5);
                }
            }
        }
    }
}
