/*
 * Holds plain mutable fields that LogicManager reaches through Runtime.Current, so scene ids and
 * the rest belong to the current run and not to the process.
 */
using System.Numerics;
using Engine;

namespace Corelay.World;

/// <summary>What stands behind the static members of <see cref="LogicManager"/>, for one run.</summary>
internal sealed class WorldState
{
    public readonly List<UiHit> UiHits = [];
    /// <summary>
    /// LogicManager.Initialize sets it from the current runtime's Events.
    /// </summary>
    public EventSystem? UiEvents;
    public int SceneId;
    public uint SceneMemId;
    public int MainPanelOrder = 10188;
    public float PacketInvalidDistance;
    public Vector4 CurWeatherIntensity;
    public Vector4 SrcWeatherIntensity;
    public Vector4 DstWeatherIntensity;
    public float WeatherStartTime;
    public Action<bool>? ActionAutoFight;
    public Func<bool>? LongIdleAutoHangup;
    public Func<bool>? AutoDoAction;
}
