/*
 * Watches every frame and gathers two sorts of complaints: ways that take too long, and figures
 * that come or go in view without an effect nearby. Look runs at the end of each frame and passes
 * on to TimeWay and WatchFigures, which compare the frame with what was kept from the last one.
 * Whoever uses it turns it on, sets LongestWay back and collects the result with TakeComplaints.
 */
using System.Numerics;
using Engine;

namespace Corelay.Tour;

/// <summary>What a player feels all along the story: how long he is led from place to place, and whether anybody just pops up.</summary>
internal sealed class Impressions
{
    private const double MaxWaySeconds = 30, PauseThatEndsAWay = 1.5, SecondsAroundAnEntrance = 0.5;
    private const float EffectReach = 3;

    private static readonly string[] s_entranceEffects = ["burst", "appear", "mud_pop", "shock_wave"];

    private readonly Trip _trip;
    private readonly List<string> _complaints = [];
    private readonly List<(string What, Vector3 Place, double Time)> _entrances = [];
    private readonly List<(Vector3 Place, double Time)> _effects = [];
    private Dictionary<uint, (string Name, Vector3 Place, bool IsDead)> _figures = [];
    private double _wayBegan, _movedAt, _inSceneSince;
    private (int Step, Vector2 Place) _before;

    public Impressions(Trip trip)
    {
        _trip = trip;
        trip.Player.FrameEnded += _ => Look();
    }

    /// <summary>Only in the story.</summary>
    public bool IsOn { get; set; }

    /// <summary>In seconds, since it was last set.</summary>
    public double LongestWay { get; set; }

    private double Now => _trip.Player.Clock.Time;

    /// <summary>
    /// Empties the list but leaves LongestWay alone, so a long way is reported again until the
    /// caller resets it.
    /// </summary>
    public IEnumerable<string> TakeComplaints()
    {
        string[] complaints = [.. _complaints];
        _complaints.Clear();
        return LongestWay > MaxWaySeconds ? [.. complaints, $"a way took {LongestWay:0} s"] : complaints;
    }

    private static bool IsStoryFigure(CustomActor actor) =>
        actor is ActorKinds.Monster or NPC or Wujiang or Pet or AdvanceBF or Totem or EcsortObject or PlayerWeddingObj;

    /// <summary>
    /// A point behind the camera can also project into the screen's rectangle, hence the test of Z.
    /// </summary>
    private static bool IsInView(Vector3 place) => Camera.Main!.WorldToScreen(place) is { Z: > 0 } point
        && new Rect(0, 0, Runtime.Current.ScreenWidth, Runtime.Current.ScreenHeight).Contains(point.AsVector2());

    private void Look()
    {
        if (!IsOn || ActorMgr.localPlayer is null || _trip.World.Server.Players.Find(Trip.Name) is not { } hero)
        {
            // Keeps the times current while nothing is watched. Otherwise the idle time would
            // count as a way, and the outdated figures would all seem to come or go at once.
            _wayBegan = _movedAt = _inSceneSince = Now;
            return;
        }
        TimeWay(hero);
        if (hero.IsLoading || Managers.Plot.IsPlaying() || Tourist.Sees("Fade"))
            _inSceneSince = Now;
        WatchFigures();
    }

    private void TimeWay(Demo.Server.Hero hero)
    {
        // Only being led counts: a new step, held keys, automatic fighting or a long enough stop
        // begins the way anew.
        if (hero.Step.Id != _before.Step || _trip.Player.HoldsKeys || Trip.Self.m_bIsOnAutoFight || Now - _movedAt > PauseThatEndsAWay)
            _wayBegan = Now;
        // Grows only when he moves or loads, so a final stop adds nothing but a short one in
        // between does. Walking 10 s, standing 1 s and walking 5 s makes 16 s; after a stop of 2 s
        // the count starts again.
        if (Trip.Place != _before.Place || hero.IsLoading)
            (_movedAt, LongestWay) = (Now, Math.Max(LongestWay, Now - _wayBegan));
        _before = (hero.Step.Id, Trip.Place);
    }

    // The dead dissolve; everybody else needs an effect to come or go.
    private void WatchFigures()
    {
        Dictionary<uint, (string Name, Vector3 Place, bool IsDead)> figures = [];
        foreach (CustomActor actor in ActorMgr.Actors)
        {
            if (IsStoryFigure(actor) && actor.model is { IsActiveInHierarchy: true })
                figures[actor.globalId] = ($"{actor.actorType} {actor.configId}", actor.GetPositon(), actor.IsDead());
        }
        // Right after a scene opens, figures may appear freely; they are still stored below, so
        // they don't count as new later.
        if (Now - _inSceneSince > SecondsAroundAnEntrance)
        {
            _entrances.AddRange(
                from figure in figures.ExceptBy(_figures.Keys, one => one.Key).Concat(_figures.ExceptBy(figures.Keys, one => one.Key))
                where !figure.Value.IsDead && IsInView(figure.Value.Place)
                select ($"{figure.Value.Name} {(figures.ContainsKey(figure.Key) ? "comes" : "goes")}", figure.Value.Place, Now));
        }
        _figures = figures;

        _effects.RemoveAll(effect => Now - effect.Time > SecondsAroundAnEntrance);
        _effects.AddRange(s_entranceEffects.SelectMany(Trip.Effects).Select(effect => (effect.Position, Now)));
        // An effect may come shortly before or after its figure. For one that appears at 10.0, an
        // effect at 9.6 or 10.4 within reach clears it; without any, the complaint follows once
        // 10.5 has passed. So matching must come before the complaints.
        _entrances.RemoveAll(entrance => _effects.Exists(effect => Vector3.Distance(effect.Place, entrance.Place) < EffectReach));
        _complaints.AddRange(_entrances.Where(IsOver).Select(entrance => $"{entrance.What} without an effect"));
        _entrances.RemoveAll(IsOver);

        bool IsOver((string, Vector3, double Time) entrance) => Now - entrance.Time > SecondsAroundAnEntrance;
    }
}
