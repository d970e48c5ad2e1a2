/*
 * Declares the calls that actor code makes on name plates and speech bubbles, with bodies that do
 * nothing. Calls to the void methods return at once and change no state, so their order has no
 * effect here. What a caller can observe is the text from PlateText, the null transform and the
 * two public fields.
 */
using System.Numerics;
using Engine;

namespace Corelay.Actors;

public static class PlateText
{
    /// <summary>
    /// Null becomes an empty string, so the result can be used without a null check; any other text
    /// comes back unchanged, markup included.
    /// </summary>
    public static string Escape(string? text) => text ?? "";
}

public partial class HeadTitleController
{
    public Action<HeadTitleController>? TopChangeHandle;
    /// <summary>
    /// Stays 0 until a caller assigns it, since no method here writes it.
    /// </summary>
    public uint Height;
    public void Init(CustomActor actor, HeadTitleShowType shows, bool initVisible) { }
    public void OnDestroy() { }
    public void onUpdate() { }
    public void RefreshPos() { }
    public void UpdateName(string? name, string? unionName, string? celebrityName) { }
    public void UpdateNameColor(string? color) { }
    public void ShowName(bool show) { }
    public void ShowHp(bool show) { }
    public void SetVisible(bool show) { }
    public void SetShowCanvasGroupAlpha(float alpha) { }
    /// <summary>
    /// The result is null, so a caller has to test it before hanging anything on the plate.
    /// </summary>
    public Transform? GetUITransform() => null;
    public void SetHpBarColor(HpBarType type) { }
    public void updateHp(float current, float max) { }
    public void updateHuDun(float current, float max) { }
    public void ShowCastProgress(float time, float value) { }
    public void adjustPosition(Vector3 offset) { }
    public void SetGradientColor(string? top, string? bottom) { }
    public void SetTitleEffect(uint titleId) { }
    public void SetTouxianIconId(uint id) { }
    public void ShowAnger(sbyte anger) { }
    public void ShowMilitaryName(string? name) { }
    public void ShowOtherImage(string name) { }
    public void HideOtherImg() { }
}

public partial class TalkController
{
    public void Init(CustomActor actor) { }
    public void OnDestroy() { }
    public void onUpdate() { }
    public void Say(string text, float time, float interval, uint count, uint soundId) { }
    public void HeadTopChange(HeadTitleController plate) { }
    public void RefreshPos(HeadTitleController? plate) { }
}
