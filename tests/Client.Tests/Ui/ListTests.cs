/*
 * Tests the scrolling lists that keep only some items alive and reuse them for other elements. The
 * constructor builds a scroll view and a Lua script whose functions open a list of a given kind
 * and fill it; each item takes the number of its element as its name. The tests move the view by
 * speed, drag, wheel or a jump, let frames run and compare names with positions. AssertGrid covers
 * items of equal size and AssertColumn those of varying height, and both end in AssertCovered,
 * which looks for holes in the visible part.
 */
using System.Numerics;
using Engine;

namespace Client.Tests.Ui;

/// <summary>The lists, driven from Lua in a view of 430 by 500.</summary>
[Collection("Runtime")]
public sealed class ListTests : IDisposable
{
    private readonly TestWorld _world = new();
    private readonly ScrollView _view;
    private readonly Transform _content;

    public ListTests()
    {
        _view = new SceneObject("View").AddComponent<ScrollView>();
        _view.Transform.SetParent(UiRoots.Instance.TopLayer!.Transform, keepWorldPlacement: false);
        _view.Transform.Center();
        _view.Transform.SizeDelta = new Vector2(430, 500);
        _view.Content = _content = new SceneObject("Content").Transform;
        _content.SetParent(_view.Transform, keepWorldPlacement: false);
        _content.MakeRect();
        // Anchors and pivot are at the top left. Items further down thus have a more negative Y,
        // while the content's own Y grows as the list is scrolled down.
        _content.AnchorMin = _content.AnchorMax = _content.Pivot = Vector2.UnitY;
        _content.AnchoredPosition = Vector2.Zero;
        // Fill hands the list a new ListData, whereas Append adds to the current one without
        // telling the list. Uneven gives heights from 30 to 149: for n = 4 it is 30 + 148 % 120 =
        // 58. Only elements with a height resize their item, which is how the lists of varying
        // height get something to measure. Clicks are noted as index:old>new and selections as the
        // name with true or false.
        _world.Lua("""
            updates, heard = 0, {}
            function Open(kind)
              list = Engine.SceneObject.Find("Content"):AddComponent(kind)
              list:SetItemCreateHandle(function(item)
                local face = Engine.SceneObject("Face").Transform
                face:SetParent(item.Transform, false)
                face:MakeRect()
                item:SetUpdateHandle(function(_, index, data)
                  updates = updates + 1
                  item.Name = tostring(data.n)
                  if data.height then
                    item.Transform.SizeDelta = Engine.Vector2(400, data.height)
                    face.SizeDelta = Engine.Vector2(400, data.height)
                  end
                end)
                item:SetClickHandle(function(_, index, old, new) table.insert(heard, index .. ":" .. old.n .. ">" .. new.n) end)
                item:SetSelectHandle(function(on) table.insert(heard, item.Name .. " " .. tostring(on)) end)
              end)
            end
            function Fill(count, height)
              elements = ListData()
              Append(count, height)
              list:Data(elements)
            end
            function Append(count, height)
              for n = elements.Count, elements.Count + count - 1 do elements:Add({ n = n, height = height and height(n) }) end
            end
            function Grid(count) Open(LuaListBox) list:SetGap(10, 10) list:SetItemSize(200, 80) Fill(count) end
            function Uneven(n) return 30 + n * 37 % 120 end
            """);
    }

    public void Dispose() => _world.Dispose();

    /// <summary>
    /// Sorted by element number, because reused items need not be in order among the children.
    /// </summary>
    private Transform[] Shown =>
        [.. _content.Children().Where(item => item.SceneObject.IsActive).OrderBy(Number)];

    [Fact]
    public void A_long_list_holds_a_page_and_its_spare_lines_and_never_shows_a_gap()
    {
        _world.Lua("Grid(10000)");
        _world.Frames(3);
        foreach (float speed in (float[])[9000, -2500, 400])
        {
            _view.Velocity = new Vector2(0, speed);
            // Checks after each frame, since a gap may last for one frame only.
            for (int frame = 0; frame < 20; frame++)
            {
                _world.Frames(1);
                AssertGrid();
            }
        }
        // Eight lines of two. A line takes 80 + 10 = 90, so they cover 720 of the 500 that are
        // visible.
        Assert.Equal(16, _content.ChildCount);

        _view.StopMovement();
        // The index lies far beyond the end and must lead to the last element. The jump may update
        // no more than one page of 16 items, whatever the distance.
        _world.Lua("updates = 0 list:setFirstItemIndex(99999)");
        _world.Frames(5);
        AssertGrid();
        Assert.Equal((9999, true), (Number(Shown[^1]), _world.Lua("return list:IsEnd() and updates <= 16")));
    }

    [Fact]
    public void Items_are_made_within_the_budget_and_a_list_that_grows_while_scrolled_places_them_right()
    {
        // This clock moves on by 3 ms whenever it is read, so the time allowed for making items
        // runs out after two of them. The content stays hidden until the page is complete.
        _world.Runtime.Clock.BudgetClock = () => _world.BudgetMilliseconds += 3;
        _world.Lua("ListBox.bShowListOnCreate = false Grid(15)");
        _world.Frames(1);
        Assert.Equal((2, false), (_content.ChildCount, _content.SceneObject.IsActive));
        _world.Until(() => _content.SceneObject.IsActive);

        _world.Lua("list:setFirstRowIndex(2)");
        _world.Frames(2);
        // The list is two rows down when it grows from 15 to 100 elements, so the new items must
        // be placed for that offset and not for the top.
        _world.Lua("Fill(100)");
        _world.Frames(5);
        AssertGrid();
        _world.Lua("list:ClearList()");
        _world.Frames(2);
        Assert.Equal(0, _content.ChildCount);
    }

    [Fact]
    public void A_click_names_the_element_and_the_one_before_loses_its_selection()
    {
        _world.Lua("Grid(41) list:SetInitSelectItemIndex(32)");
        _world.Frames(3);
        _world.Lua("list:setFirstItemIndex(40)");
        _world.Frames(1);
        Click(Shown.Single(item => Number(item) == 35).TransformPoint(new Vector3(5, -5, 0)));
        // An item is 200 wide with a gap of 10, so 215 lies in the empty cell beside element 40,
        // the last of an odd number. Such a click takes the selection from 35 without calling the
        // click handler.
        Click(Shown[^1].TransformPoint(new Vector3(215, -5, 0)));
        Assert.Equal("32 false, 35:32>35, 35 false", _world.Lua("return table.concat(heard, ', ')"));
    }

    [Theory]
    [InlineData("ListBoxVHeight")]
    [InlineData("ListBoxUnequalHeight")]
    public void Uneven_items_follow_each_other_after_jumps_scrolling_and_new_data(string kind)
    {
        _world.Lua($"Open({kind}) Fill(60, Uneven) list:SetShowIndex(59)");
        _world.Frames(20);
        AssertColumn();
        Assert.Equal(59, Number(Shown[^1]));
        ScrollToTop();

        _world.Lua("list:SetShowIndex(30)");
        _world.Frames(1);
        // The new data arrive one frame after a jump, while the list stands in the middle.
        _world.Lua("Fill(60, Uneven)");
        _world.Frames(2);
        AssertColumn();
    }

    [Theory]
    [InlineData(2)]
    [InlineData(40)]
    public void A_chat_that_grew_by_many_lines_jumps_to_its_last(int before)
    {
        // The list learns of the 50 added lines only through the jump. Two lines are 30 + 67 = 97
        // high and leave the view partly empty; forty are higher than the view.
        _world.Lua($"Open(ListBoxVHeight) Fill({before}, Uneven) Append(50, Uneven) list:SetShowIndex({before + 49})");
        _world.Frames(5);
        AssertColumn();
        // The view is 500 high, so the last line must end exactly at its lower edge.
        Assert.Equal((before + 49, _content.AnchoredPosition.Y + 500), (Number(Shown[^1]), BottomOf(Shown[^1])));
        ScrollToTop();
    }

    [Fact]
    public void A_line_whose_height_has_changed_leaves_no_gap()
    {
        _world.Lua("Open(ListBoxVHeight) Fill(30, Uneven) list:SetShowIndex(29)");
        ScrollToTop();
        // The way up has already shown these lines with their old heights. The data change without
        // notice, so the list must correct positions as the lines come into view again.
        _world.Lua("for n = 12, 29 do elements:getItem(n).height = 160 end");
        for (int step = 0; step < 100; step++)
            Wheel(-1);
        Assert.Equal((29, _content.Rect.Height), (Number(Shown[^1]), BottomOf(Shown[^1])));
        ScrollToTop();
    }

    [Fact]
    public void Older_lines_that_are_measured_during_a_drag_do_not_move_the_line_under_the_finger()
    {
        _world.Lua("Open(ListBoxVHeight) Fill(60, function() return 150 end) list:SetShowIndex(59)");
        _world.Frames(2);
        var finger = new PointerEventData();
        _view.OnBeginDrag(finger);
        List<float> steps = [];
        for (int step = 0; step < 40; step++)
        {
            // Chosen anew for each step, because the lines in view change during the drag.
            Transform line = Shown[1];
            float before = line.Position.Y;
            finger.Position -= new Vector2(0, 20);
            _view.OnDrag(finger);
            _world.Frames(1);
            steps.Add(before - line.Position.Y);
        }
        // The finger moves 20 each time, 800 in all, and so reaches several lines not shown
        // before. A correction that leaked into the position would make one step longer or shorter
        // than the rest.
        Assert.InRange(steps.Max() / steps.Min(), 1, 1.01f);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(12)]
    public void A_scrolled_list_of_measured_items_shows_shorter_data(int count)
    {
        _world.Lua("Open(ListBoxUnequalHeight) Fill(60, Uneven) list:SetShowIndex(50)");
        _world.Frames(2);
        // The old position lies beyond the end of the new data. One element is 30 high and fits
        // into the view; twelve are 1002 high, so the list must stop at their end.
        _world.Lua($"Fill({count}, Uneven)");
        _world.Frames(3);
        Assert.Equal(count - 1, Number(Shown[^1]));
        AssertColumn();
    }

    [Fact]
    public void A_row_whose_view_has_no_room_for_the_gap_still_shows_its_items()
    {
        _world.Lua("Open(LuaListBox) list:SetHorizontalDire() list:SetGap(10, 10) list:SetItemSize(100, 500) Fill(50)");
        _world.Frames(3);
        _world.Lua("list:SetShowIndex(20)");
        _world.Frames(1);
        // The view is 500 high and an item with its gap 510, so a plain division would give no
        // items per column. Element 20 stands at 20 * (100 + 10) = 2200.
        Assert.Equal(new Vector2(2200, 0), Shown.Single(item => Number(item) == 20).AnchoredPosition);
    }

    [Theory]
    [InlineData("SetHorizontalDire()")]
    [InlineData("SetInCenter(true)")]
    [InlineData("SetInCenter(true) list:SetHorizontalDire()")]
    public void A_short_list_stays_where_it_rests_when_it_gets_new_data(string setUp)
    {
        _world.Lua($"Open(LuaListBox) list:{setUp} list:SetGap(10, 10) list:SetItemSize(150, 80)");
        // Covers first data, the same count again and a longer list. Two items of 150 and a gap
        // make 310, which still fits into 430, so the content must not move even for a frame.
        foreach (int count in (int[])[1, 1, 2])
        {
            _world.Lua($"Fill({count})");
            for (int frame = 0; frame < 6; frame++)
            {
                _world.Frames(1);
                Assert.Equal(Vector2.Zero, _content.AnchoredPosition);
            }
        }
    }

    [Theory]
    [InlineData(0, 1500)]
    [InlineData(59, -1500)]
    public void A_flung_list_glides_on_while_it_measures_new_lines(int from, float speed)
    {
        _world.Lua($"Open(ListBoxVHeight) Fill(60, Uneven) list:SetShowIndex({from})");
        _world.Frames(3);
        _view.Velocity = new Vector2(0, speed);
        List<float> steps = [];
        for (int frame = 0; frame < 40; frame++)
        {
            Transform line = Shown[2];
            float before = line.Position.Y;
            _world.Frames(1);
            // Divided by the sign of the speed, a step in the direction of the fling is positive
            // either way. Zero or less would mean that measuring a line had stopped the list or
            // thrown it back.
            steps.Add((line.Position.Y - before) / MathF.Sign(speed));
        }
        Assert.True(steps.Min() > 0, string.Join(' ', steps));
    }

    [Theory]
    [InlineData("", 0, 30, 0, 270)]
    [InlineData("", 0, -30, 0, 90)]
    [InlineData("list:SetHorizontalDire()", -30, 0, -630, 0)]
    [InlineData("list:SetHorizontalDire()", 30, 0, -210, 0)]
    public void A_paged_list_snaps_to_the_next_cell_in_the_direction_of_the_drag(string setUp, float dragX, float dragY, float x, float y)
    {
        _world.Lua($"Open(LuaListBox) {setUp} list:SetGap(10, 10) list:SetItemSize(200, 80) list:SetScrollPage() Fill(200)");
        _world.Frames(3);
        _world.Lua("list:setFirstRowIndex(2)");
        EventTriggerListener.Get(_view.SceneObject, UiEventKind.BeginDrag)!.Invoke(new PointerEventData());
        // Row 2 starts at 2 * 90 = 180, or at 2 * 210 = 420 sideways. A drag of 30 is less than
        // half a cell, so snapping to the nearest one would go back; expected is the next cell, as
        // in 180 + 90 = 270.
        _content.AnchoredPosition += new Vector2(dragX, dragY);
        EventTriggerListener.Get(_view.SceneObject, UiEventKind.EndDrag)!.Invoke(new PointerEventData());
        _world.Frames(3);
        Assert.Equal(new Vector2(x, y), _content.AnchoredPosition);
    }

    /// <summary>
    /// The distance from the top of the content to the item's lower edge: an item 80 high at Y =
    /// -90 ends at 170.
    /// </summary>
    private static float BottomOf(Transform item) => item.Rect.Height - item.AnchoredPosition.Y;

    private static int Number(Transform item) => int.Parse(item.Name, System.Globalization.CultureInfo.InvariantCulture);

    private void Click(Vector3 world)
    {
        Vector3 screen = UiRoots.Instance.UiCamera!.WorldToScreen(world);
        // Calls the list directly with a screen position, so the list has to find the element from
        // the coordinates.
        _content.GetComponent<ListBox>()!.OnPointerClick(new PointerEventData { Position = new Vector2(screen.X, screen.Y) });
    }

    private void Wheel(int notches)
    {
        _view.OnScroll(new PointerEventData { ScrollDelta = new Vector2(0, notches) });
        _world.Frames(1);
        // Checks after each turn of the wheel, so a test that scrolls far covers the positions on
        // its way too.
        AssertColumn();
    }

    private void ScrollToTop()
    {
        // Turns of one to four notches bring the list to rest at varied offsets. Element 0 must
        // end at exactly 0, which fails if corrections of measured heights have added up to an
        // error.
        for (int step = 0; step < 200 && _content.AnchoredPosition.Y > 0; step++)
            Wheel(1 + (step % 4));
        Assert.Equal((0, 0f), (Number(Shown[0]), Shown[0].AnchoredPosition.Y));
    }

    private void AssertGrid()
    {
        // Two columns 210 apart and rows 90 apart. Element 35 is in column 1 and row 35 / 2 = 17,
        // hence at (210, -1530).
        Assert.All(Shown, item => Assert.Equal(new Vector2(Number(item) % 2 * 210, Number(item) / 2 * -90), item.AnchoredPosition));
        AssertCovered(gap: 10);
    }

    private void AssertColumn()
    {
        // Neighbours must have consecutive numbers, and each must begin exactly where the one
        // above ends.
        foreach ((Transform above, Transform below) in Shown.Zip(Shown.Skip(1)))
            Assert.Equal((Number(above) + 1, above.AnchoredPosition.Y - above.Rect.Height), (Number(below), below.AnchoredPosition.Y));
        AssertCovered(gap: 0);
    }

    private void AssertCovered(float gap)
    {
        // Only the part of the view that the content can fill counts: nothing above its top when
        // it is pulled too far, and nothing below its end when the list is short.
        float top = Math.Max(0, _content.AnchoredPosition.Y), bottom = Math.Min(top + 500, _content.Rect.Height);
        Assert.Equal(Shown.Length - 1, Number(Shown[^1]) - Number(Shown[0]));
        Assert.True(-Shown[0].AnchoredPosition.Y <= top, $"a gap above, at {top}");
        // The gap is added because the view may end in the space between two rows, where no item
        // is due.
        Assert.True(BottomOf(Shown[^1]) + gap >= bottom, $"a gap below, at {top}");
    }
}
