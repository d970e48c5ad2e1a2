using Corelay.Demo.Server;

namespace Demo.Tests.LongPlay;

/// <summary>Whatever a player does or suffers, the log stays clean and the goal leads him on.</summary>
[Collection("Runtime")]
public sealed class MonkeyTests : IDisposable
{
    private readonly DemoGame _game = new();
    private readonly Monkey _monkey;

    public MonkeyTests() => _monkey = new Monkey(_game, new Random(1));

    public void Dispose() => _game.Dispose();

    [Fact]
    public void Who_lies_fallen_while_another_beats_the_boss_can_still_rise()
    {
        _game.StartAt("12");
        _game.UntilInWorld();
        _game.Script("Export2Lua.StopPlot()");
        (Hero hero, Boss boss) = (_game.Hero!, _game.Server.Actors.OfType<Boss>().Single());
        hero.Hp = 0;
        hero.Fall(boss);
        _game.Until("he is asked to rise", () => DemoGame.Shows("Revival"));
        boss.Hp = 0;
        boss.Fall(hero);
        _game.Until("the toad's fall is shown", Managers.Plot.IsPlaying);
        _monkey.ExpectToGetOn(steps: 2);
    }
}
