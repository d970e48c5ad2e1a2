using System.Globalization;

namespace Corelay.Plot;

/// <summary>An event that acts on the character "char_id". It does nothing to one who isn't there.</summary>
public abstract class PlotEventCharacter : PlotEventBase
{
    private readonly int _sceneId = LogicManager.sceneId;
    private PlotEventCharacterLoad? _character;

    /// <summary>The server may take the player elsewhere during a plot. The event's places mean nothing there.</summary>
    private protected bool IsInSameScene => _sceneId == LogicManager.sceneId;

    private protected int CharId => event_data.GetInt("char_id");

    /// <summary>Kept once found: an actor of the world who is deleted from the plot must still get back what the event took.</summary>
    private protected PlotEventCharacterLoad? Character => _character ??= manager.GetChar(CharId);

    private protected CustomActor? Actor => Character?.GetActor();

    /// <summary>Not while the scene changes: the path would lead him back to the old one.</summary>
    private protected static bool StartPath(LocalPlayer hero, float x, float z, LocalPlayer.PathCallBack onArrival) =>
        !hero.stop && hero.PathTo(LogicManager.sceneId, x, z, 0, onArrival, cancelSkillTarget: true) == LocalPlayer.PathStarted;

    /// <summary>He walks elsewhere by now, or was placed: the end of the plot must not take him to where he was going before.</summary>
    private protected void EndEarlierWalks()
    {
        foreach (PlotEventCharacter earlier in manager.PartsOf<PlotEventCharacter>())
        {
            // One that has never found its character moves nobody. In a damaged file, asking for him would throw.
            if (earlier != this && earlier._character?.GetActor() is { } walker && walker == Actor)
                earlier.GiveWay();
        }
    }

    /// <summary>For walks: another event moves the character from now on.</summary>
    private protected virtual void GiveWay() { }
}

public sealed class PlotEventCharacterShowHide : PlotEventCharacter
{
    public override void OnFire()
    {
        Character?.SetVisible(event_data.GetBool("show"));
        Finish();
    }
}

/// <summary>"5_1;6_0" shows character 5 and hides 6. Pieces of another form are passed over.</summary>
public sealed class PlotEventMultiCharacterShowHide : PlotEventBase
{
    public override void OnFire()
    {
        foreach (string piece in (event_data.GetString("show_hide_list") ?? "").Split(';'))
        {
            if (piece.Split('_') is [string first, string second, ..]
                && int.TryParse(first, CultureInfo.InvariantCulture, out int id)
                && int.TryParse(second, CultureInfo.InvariantCulture, out int flag))
                manager.GetChar(id)?.SetVisible(flag > 0);
        }
        Finish();
    }
}

/// <summary>Shows or hides the NPCs and monsters that are no characters.</summary>
public sealed class PlotEventShowHideOther : PlotEventBase
{
    public override void OnFire() => manager.SetCameraCulling(hide: !event_data.GetBool("show"));
}

public sealed class PlotEventCharacterDelete : PlotEventCharacter
{
    public override void OnFire()
    {
        Character?.Destroy();
        manager.RemoveChar(CharId);
        Finish();
    }
}

/// <summary>A speech bubble. Bubbles belong to the game's UI, so it is only seen in a plot that keeps that.</summary>
public sealed class PlotEventPlayTalkTextPlayer : PlotEventCharacter
{
    public override void OnFire()
    {
        Actor?.Say(
            event_data.GetString("content") ?? "", event_data.GetFloat("time"), event_data.GetFloat("interval"),
            (byte)event_data.GetInt("count"), (ushort)event_data.GetInt("audio_id"));
        event_data.Complete();
    }
}

public sealed class PlotEventSetDefaultIdleName : PlotEventCharacter
{
    public override void OnFire()
    {
        Actor?.SetIdleName(event_data.GetString("idle_name") ?? "");
        event_data.Complete();
    }
}
