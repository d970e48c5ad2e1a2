/*
 * Maps the type of a plot event to the class that plays it. It is a pure lookup that creates
 * nothing and keeps no state. The result is only a Type, so a caller has to test it for null
 * before making a component from it. Abstract bases such as PlotEventCamera and PlotEventTimed
 * have no entry, since no component can be made from them.
 */
using Corelay.Formats;

namespace Corelay.Plot;

/// <summary>
/// A new event type needs its own arm here; without one it falls through to null and raises no
/// error. The class can't be derived from the type's name, because the two don't always match:
/// OtherCharacterShow gives PlotEventShowHideOther. The compiler checks that a listed class exists,
/// but not that it derives from PlotEventBase, so that is up to whoever adds the arm.
/// </summary>
internal static class PlotEventComponents
{
    /// <summary>The component that plays a type. Null for the types of the scripts, and for those that the manager handles.</summary>
    public static Type? Of(PlotEventType type) => type switch
    {
        PlotEventType.SceneLoad => typeof(PlotEventSceneLoad),
        PlotEventType.CharacterLoad => typeof(PlotEventCharacterLoad),
        PlotEventType.CharacterLoadSceneNPC => typeof(PlotEventCharacterLoadSceneNPC),
        PlotEventType.CharacterLoadMonster => typeof(PlotEventCharacterLoadMonster),
        PlotEventType.CharacterShowHide => typeof(PlotEventCharacterShowHide),
        PlotEventType.CharacterMove => typeof(PlotEventCharacterMove),
        PlotEventType.CharacterMoveReal => typeof(PlotEventCharacterMoveReal),
        PlotEventType.CharacterSetPositionReal => typeof(PlotEventCharacterSetPositionReal),
        PlotEventType.CharacterRotate => typeof(PlotEventCharacterRotate),
        PlotEventType.CharacterFaceToTarget => typeof(PlotEventCharacterFaceToTarget),
        PlotEventType.CharacterAnimate => typeof(PlotEventCharacterAnimate),
        PlotEventType.CharacterDelete => typeof(PlotEventCharacterDelete),
        PlotEventType.EffectPlay => typeof(PlotEventEffectPlay),
        PlotEventType.CameraMove => typeof(PlotEventCameraMove),
        PlotEventType.CameraRotate => typeof(PlotEventCameraRotate),
        PlotEventType.CameraMoveAndRotate => typeof(PlotEventCameraMoveAndRotate),
        PlotEventType.CameraShock => typeof(PlotEventCameraShock),
        PlotEventType.CameraRelease => typeof(PlotEventCameraRelease),
        PlotEventType.TimeScale => typeof(PlotEventTimeScale),
        PlotEventType.ScreenBlack => typeof(PlotEventScreenBlack),
        PlotEventType.ScreenGray => typeof(PlotEventScreenGray),
        PlotEventType.ScreenFade => typeof(PlotEventScreenFade),
        PlotEventType.FullAnimation => typeof(PlotEventFullAnimation),
        PlotEventType.SceneObjectAnim => typeof(PlotEventSceneObjectAnim),
        PlotEventType.UIBossDescShow => typeof(PlotEventUIBossDescShow),
        PlotEventType.ScreenFadeIn => typeof(PlotEventScreenFadeIn),
        PlotEventType.ScreenFadeOut => typeof(PlotEventScreenFadeOut),
        PlotEventType.PreEnd => typeof(PlotEventPreEnd),
        PlotEventType.OtherCharacterShow => typeof(PlotEventShowHideOther),
        PlotEventType.PlayTalkTextPlayer => typeof(PlotEventPlayTalkTextPlayer),
        PlotEventType.SetDefaultIdleName => typeof(PlotEventSetDefaultIdleName),
        PlotEventType.MultiCharacterShowHide => typeof(PlotEventMultiCharacterShowHide),
        _ => null,
    };
}
