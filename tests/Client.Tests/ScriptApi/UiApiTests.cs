/*
 * Calls the Export2Lua functions for screens on a small tree of nodes: text, search, geometry,
 * clicks, tweens and the cursor. The constructor builds the tree in Lua and keeps nodes,
 * shorthands and the listen helper as globals, so each case is only a line of script. Its results
 * come back through describe as one text.
 */
using Engine;

namespace Client.Tests.ScriptApi;

/// <summary>A panel of 200 by 100 in the middle of the screen, with a child "a" whose hidden child "b" has a child "c".</summary>
[Collection("Runtime")]
public sealed class UiApiTests : IDisposable
{
    private readonly TestWorld _world = new();

    /// <summary>
    /// Every node is centred in its parent and has the same size, so positions in the cases are
    /// offsets from the middle of the panel. listen puts a handler on a that writes its kind into
    /// heard, which shows which handlers ran and in what order.
    /// </summary>
    public UiApiTests() => _world.Lua(LuaText.Describe + """
        E, V2, V3 = Export2Lua, Engine.Vector2, Engine.Vector3
        function node(name, parent)
          local made = Engine.SceneObject(name)
          made.Transform:SetParent(parent.Transform, false)
          made.Transform:Center()
          made.Transform.SizeDelta = V2(200, 100)
          return made
        end
        panel = node("panel", Engine.SceneObject.Find("TopLayer"))
        a = node("a", panel) b = node("b", a) c = node("c", b)
        b:SetActive(false)
        heard = {}
        function listen(kind) LuaHandle():AddEventListener(a, kind, function() heard[#heard + 1] = kind end) end
        """);

    public void Dispose() => _world.Dispose();

    /// <summary>
    /// The panel reaches 100 to each side and 50 up and down. Moved by -150, -90, a still covers a
    /// corner of it; moved up by 110, it starts at 60 and is out of sight. The panel's middle is at
    /// 667, 375 on the screen, so 677, 355 is 10, -20. Half of a surrogate pair is refused with 0.
    /// Of two listeners only one hears the click: 4 or 3 goes before 2. A tween killed with true
    /// jumps to its end, 9. A second Export leaves a replaced function alone.
    /// </summary>
    [Theory]
    [InlineData("return E.CopyText('河'), E.systemCopyBuffer", "true 河")]
    [InlineData("E.systemCopyBuffer = 'x' E.CopyTxtInClipBoard('y') return E.systemCopyBuffer", "y")]
    [InlineData("return E.RegexReplace('a😀河')", "a河")]
    [InlineData("return E.ValidateInput('', 0, 0xD83D), E.ValidateInput('', 0, 0xDE00), E.ValidateInput('', 0, 65)", "0 0 65")]
    [InlineData("return E.FindIncludeInactive(panel, 'c') == c, E.FindIncludeInactive(a, 'a') == a, E.FindIncludeInactive(a, 'x')",
        "true true nil")]
    [InlineData("local near = node('c', panel) return E.DeepFindChild(panel, 'c') == near, E.DeepFindChild(panel, 'b/c') == c",
        "true true")]
    [InlineData("a.Transform.Pivot = V2(0, 1) return E.GetRectTransformWidth(a), E.GetRectTransformHeight(a)", "200 100")]
    [InlineData("E.SetPosByRectTranform(a.Transform, -150, -90) return E.ChildIsVisibleForRectTransform(panel, a)", "true")]
    [InlineData("E.SetPosByRectTranform(a.Transform, 0, 110) return E.ChildIsVisibleForRectTransform(panel, a)", "false")]
    [InlineData("local p = E.UiWorldToScreen(E.UiScreenToWorld(V3(10, 20, 5))) return p.x, p.y, p.z", "10 20 5")]
    [InlineData("local p = E.UIScrenPointToLocalPointInRectangle(panel.Transform, V2(677, 355)) return p.x, p.y", "10 -20")]
    [InlineData("listen(2) listen(4) E.OnPointerClickRayTargetButton(V3(0, 0, 0), a) return heard", "{1=4}")]
    [InlineData("listen(2) listen(3) E.OnPointerClickRayTargetButton(V3(0, 0, 0), a) return heard", "{1=3}")]
    [InlineData("E.OnPointerClickRayTargetButton(V3(0, 0, 0), a) return heard", "{}")]
    [InlineData("local t = Engine.Tween.Position(a.Transform, V3(9, 0, 0), 5) E.SetTweenEase(t, 4) E.KillTween(t, true) "
        + "return t.Ease, a.Transform.LocalPosition.x", "4 9")]
    [InlineData("E.SetCommonPanelVisible(true) E.SetMainPanelOrder(7) E.UpdateTargetHeadIcon('1', 1) E.SetArenaTopHead(a, 5) "
        + "E.DelArenaTopHead() return LogicManager.nMainPanelOrder", "7")]
    [InlineData("GlobalExport.LoadCSV = 'mine' E.Export(12345) ActorShowImageUtil.Export(a) return GlobalExport.LoadCSV", "mine")]
    [InlineData("return E.PushCSVValue(12345, GlobalExport.LoadCSVObject('configs/player/actor_model.csv', 'Id').KeyCol, 0)", "2")]
    public void Screens_get_their_answers(string script, string expected) =>
        Assert.Equal(expected, _world.Lua($"return describe((function() {script} end)())"));

    [Fact]
    public void The_cursor_is_the_built_in_one_whatever_the_path()
    {
        // The second call only hides the cursor: its nil path and zero hot spot must not replace
        // what the first call set.
        _world.Lua("E.SetCursor('icons/other.png', 3, 4, 0, true) E.SetCursor(nil, 0, 0, 0, false)");
        Cursor cursor = _world.Runtime.Cursor;
        // The texture is the built-in one although the script named another picture, but the
        // script's hot spot of 3, 4 is used.
        Assert.Equal(("cursor", 3, 4), (Path.GetFileName(cursor.Texture!.Name), cursor.HotX, cursor.HotY));
        Assert.False(_world.Runtime.IsCursorShown);
    }

    [Fact]
    public void Listening_to_an_event_without_listeners_is_logged()
    {
        // Kind 6 is an event that nothing would ever raise for a, so the script goes on and one
        // error names it as Drop.
        _world.Lua("listen(6)");
        Assert.Contains("Drop", Assert.Single(_world.TakeErrors()), StringComparison.Ordinal);
    }
}
