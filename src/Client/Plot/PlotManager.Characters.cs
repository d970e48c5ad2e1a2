using Corelay.Formats;

namespace Corelay.Plot;

// The plot's characters, by the ids that its file gives them.
public sealed partial class PlotManager
{
    /// <summary>Rows up to this one are players' jobs; the others are monster models.</summary>
    private const int LastJob = 10;

    private const float ActorSpeed = 7;

    private static readonly PlotEventType[] s_characterLoads =
        [PlotEventType.CharacterLoad, PlotEventType.CharacterLoadSceneNPC, PlotEventType.CharacterLoadMonster];

    /// <summary>An actor that only the plot knows. His id counts down from the largest, far from those of the server.</summary>
    public CustomActor CreateActor(int configId, int relateCharId)
    {
        CustomActor actor = configId <= LastJob ? new PlotPlayer() : new PlotActor();
        actor.Init(ActorType.ePlot, unchecked((uint)~relateCharId), (ushort)configId, 0);
        actor.Speed = ActorSpeed;
        return actor;
    }

    public PlotEventCharacterLoad? GetChar(int id) => _play?.Characters.GetValueOrDefault(id);

    public PlotEventCharacterLoad? GetCharLocal() => _play?.Characters.Values.FirstOrDefault(character => character.IsLocal());

    public void SetChar(int id, PlotEventCharacterLoad character)
    {
        if (_play?.Characters.TryAdd(id, character) == false)
            throw new InvalidOperationException($"Plot {playingId} loads character {id} twice");
        CheckChars();
    }

    public void RemoveChar(int id) => _play?.Characters.Remove(id);

    /// <summary>Moves the characters that belong to the world to the plot's layer, and the first time hides the rest as asked.</summary>
    public void CheckChars()
    {
        if (_play is not { Script: { } script, Loader: { } loader })
            return;
        foreach (PlotEventCharacterLoad character in _play.Characters.Values)
            character.MoveToPlotLayer();
        if (!loader.IsCameraCullingSet())
            loader.SetCameraCulling(script.hide_actors);
    }

    /// <summary>Shows the world's characters again on their own layers, also those that the plot has deleted.</summary>
    public void RestoreChars()
    {
        foreach (PlotEventCharacterLoad character in PartsOf<PlotEventCharacterLoad>())
            character.Restore();
    }

    /// <summary>The events of that kind that haven't ended.</summary>
    internal T[] PartsOf<T>() where T : PlotEventBase => [.. _play?.Parts.OfType<T>().Where(part => !part.IsDestroyed) ?? []];
}
