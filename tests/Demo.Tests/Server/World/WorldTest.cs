using Corelay.Demo.Server;
using Monster = Corelay.Demo.Server.Monster;

namespace Demo.Tests.Server.World;

/// <summary>The demo's world with its real tables and grounds, fixed dice, and a clock that the bots turn.</summary>
public abstract class WorldTest
{
    private static readonly Lazy<GameData> s_data = new(() => new GameData(path => TestContent.OfDemo(path)!));

    protected GameWorld World { get; } = new(Data, new Random(7)) { Failed = error => Assert.Fail(error.ToString()) };

    protected static GameData Data => s_data.Value;

    private protected Bot Enter(string? station = null, string name = "Ann") => new(World, name, station);

    private protected static Monster Nearest(Bot bot, int monsterId) =>
        bot.Around.OfType<Monster>().Where(monster => monster.Row.Id == monsterId && !monster.IsDead).MinBy(bot.Hero.DistanceTo)!;
}
