using System.Numerics;
using Corelay.Demo.Server;
using Demo.Tests.LongPlay;
using Engine;

namespace Demo.Tests.Feel;

/// <summary>Measures what a player would feel, in the real demo. The dice never miss and never hit critically.</summary>
[Collection("Runtime")]
public abstract class FeelTest(float secondsPerFrame = 1 / 60f) : IDisposable
{
    private readonly HashSet<Key> _held = [];

    private protected DemoGame Game { get; } = new(secondsPerFrame, new EvenDice());

    protected static LocalPlayer Self => DemoGame.Self!;

    protected Hero Hero => Game.Hero!;

    protected static Vector2 Place => PlaceOf(Self);

    public void Dispose()
    {
        Game.Dispose();
        GC.SuppressFinalize(this);
    }

    protected static Vector2 PlaceOf(CustomActor actor) => new(actor.GetPositon().X, actor.GetPositon().Z);

    protected static void Report(string figure) => TestContext.Current.TestOutputHelper!.WriteLine(figure);

    /// <summary>The playing copies of an effect of effect/effect.csv.</summary>
    protected static Transform[] Effects(string name)
    {
        Transform all = SceneObject.Find("Effects Parent")!.Transform;
        return [.. all.Children().Where(one => one.SceneObject.IsActive && one.Name.StartsWith(name, StringComparison.Ordinal))];
    }

    protected static bool Hears(string file) => SceneObject.FindComponents<AudioSource>().Any(one => one.Name == file && one.IsPlaying);

    /// <summary>A node of a screen that is shown.</summary>
    protected static SceneObject? Find(string screen, string node) =>
        SceneObject.Find(screen)?.FindChild(node) is { IsActiveInHierarchy: true } found ? found : null;

    /// <summary>He stands there with the game in his hands; a cut-scene is skipped.</summary>
    protected void Enter(string station)
    {
        Game.StartAt(station);
        Game.UntilInWorld();
        Game.Wait(1);
        if (Managers.Plot.IsPlaying())
            Tap(Key.Escape);
        Game.Until("he can play", () => !Managers.Plot.IsPlaying() && DemoGame.Shows("Hud") && SceneObject.Find("Fade") is null);
    }

    protected void Hold(Key key, bool isHeld = true)
    {
        if (isHeld ? _held.Add(key) : _held.Remove(key))
            Game.Client.Runtime.Input.Queue.KeyChange(key, isHeld);
    }

    /// <summary>The key is down in one frame, and up from the next on.</summary>
    protected void Tap(Key key)
    {
        Hold(key);
        Game.Frames(1);
        Hold(key, false);
    }

    /// <summary>Holds the keys that lead this way on the ground; none for zero.</summary>
    protected void Steer(Vector2 way)
    {
        const float Sideways = 0.38f;
        Vector3 view = Camera.Main!.Transform.Forward;
        Vector2 ahead = Vector2.Normalize(new Vector2(view.X, view.Z)), direction = way == Vector2.Zero ? way : Vector2.Normalize(way);
        (float forward, float right) = (Vector2.Dot(direction, ahead), Vector2.Dot(direction, new Vector2(ahead.Y, -ahead.X)));
        Hold(Key.W, forward > Sideways);
        Hold(Key.S, forward < -Sideways);
        Hold(Key.D, right > Sideways);
        Hold(Key.A, right < -Sideways);
    }

    private sealed class EvenDice() : Random(7)
    {
        public override double NextDouble() => 0.5;
    }
}
