using System.Numerics;
using Engine;

namespace Corelay.Tour;

/// <summary>The keepers of scene/sceneNpc.csv, and the moves on the panels that their booths share.</summary>
internal static class Booths
{
    public const uint Ring = 11, StrawMan = 12, Wardrobe = 13, Photo = 14, Shop = 15, WeatherHouse = 16, Theatre = 17, NoticeBoard = 18;
    public const string Rows = "ListPanel/Window/Rows", Note = "ListPanel/Window/Note", Gold = "ListPanel/Window/Gold";

    /// <summary>What the client has asked of the phone.</summary>
    public static IReadOnlyList<DeviceCall> DeviceCalls => ((DeviceStandIn)Runtime.Current.Bridge).Calls;

    extension(Trip trip)
    {
        public void UntilReads(string node, string part) => trip.Player.Until(
            $"{node} says \"{part}\"", () => Tourist.Sees(node) && Tourist.Reads(node).Contains(part, StringComparison.Ordinal));

        /// <summary>Turns the wheel until the row is in view. The list must not be past it.</summary>
        public void ScrollTo(string name, float notches = 1)
        {
            Vector2 middle = trip.Player.PlaceOf(Rows);
            trip.Player.Until("the list has rows", () => Row("") is not null);
            trip.Player.Until($"the row \"{name}\" is in view", () =>
            {
                if (Row(name) is not null)
                    return true;
                trip.Player.TurnWheel(middle, -notches);
                trip.Player.UntilSteady("the list", () => Tourist.Find($"{Rows}/Content")!.Transform.Position);
                return false;
            });
        }

        public void ClickRow(string name)
        {
            trip.ScrollTo(name);
            trip.Player.Click(Tourist.MiddleOf(Row(name)!));
        }

        public void UntilRowSays(string name, string value) => trip.Player.Until(
            $"the row \"{name}\" says \"{value}\"", () => Row(name)?.FindChild("Value")!.GetComponent<Text>()!.Value == value);
    }

    /// <summary>The row of the list panel whose name begins so, if its middle is in view.</summary>
    private static SceneObject? Row(string name)
    {
        if (Tourist.Find(Rows) is not { } rows)
            return null;
        Rect area = rows.Transform.Rect;
        Vector2 top = Tourist.OnScreen(rows.Transform, area.Center + new Vector2(0, area.Height / 2));
        float reach = top.Y - Tourist.MiddleOf(rows).Y;
        return rows.GetComponentsInChildren<Text>()
            .Where(text => text.Name == "Name" && text.Value.StartsWith(name, StringComparison.Ordinal))
            .Select(text => text.Transform.Parent!.SceneObject)
            .FirstOrDefault(row => Math.Abs(Tourist.MiddleOf(row).Y - Tourist.MiddleOf(rows).Y) < reach - 4);
    }
}
