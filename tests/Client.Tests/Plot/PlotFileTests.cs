/*
 * Checks how plot text is turned into a PlotScript and written out again. Each test hands a string
 * to Load, which encodes it as UTF-8, gives it to a PlotReader that knows a single event type,
 * number 6, and returns the script. The tests then look at the values read, at the error with its
 * file name and line, or at the listing that WriteText makes. Reading is lenient unless a test
 * asks for the strict mode.
 */
using System.Text;
using Corelay.Formats;

namespace Client.Tests.Plot;

public sealed class PlotFileTests
{
    private const string OneEvent = "1\r\nevent count:1\n";

    [Fact]
    public void Settings_and_parameters_are_read_and_an_end_is_appended()
    {
        // A lone \r ends a line as \n does. The lines of an event are taken by position, so the
        // keys a, b and c stand for type, time and parameter count.
        PlotScript script = Load(
            "1\r\nid: 7 \rname: a:b\r\nhide actors:TRUE\nskip fadein: false\nNot Skip:True\nid:8\nevent count:2\n"
            + "a: 6 \nb:1.5\nc:3\nx:7\ny:abc\nz:3  x -1 5\ntype:CharacterMoveReal\ntime:-1\nn:0");
        // The second id replaces the first, and the name is all that follows the first colon, its
        // leading space included.
        Assert.Equal((8, 8, " a:b", -1), (script.GetId(), script.GetFileId(), script.GetName(), script.GetSceneId()));
        // Values may be in any case, as TRUE shows, but keys may not: "Not Skip" leaves not_skip
        // at false.
        Assert.Equal((true, false, false), (script.hide_actors, script.not_skip, script.SkipFadeIn()));
        Assert.Equal([(0, 1.5f), (1, -1), (2, 0)], script.GetEvents().Select(e => (e.index, e.GetTime())));
        Assert.Equal(PlotEventType.End, script.GetEvents()[2].Type);

        PlotEvent first = script.GetEvents()[0];
        Assert.Equal((7, 0f, null), (first.GetInt("char_id"), first.GetFloat("absent"), first.GetString("pos_x")));
        // Of "3  x -1 5" just 3 and 5 are left. The script's indexes end at 2, and event 0 still
        // counts as done waiting.
        Assert.Equal([3, 5], first.GetWaitEvents());
        Assert.True(script.IsWaitEventsComplete(0));
        Assert.Throws<InvalidOperationException>(() => first.GetFloat("pos_x"));
        Assert.Throws<InvalidOperationException>(() => first.GetFloat("char_id"));
        Assert.Throws<InvalidOperationException>(() => script.IsWaitEventsComplete(1));
    }

    [Theory]
    [InlineData("")]
    [InlineData("0\r\nevent count:0")]
    public void A_file_without_the_preamble_has_no_events(string text) => Assert.Empty(Load(text).GetEvents());

    [Theory]
    [InlineData(false, "1\r\nid:1\n\nevent count:0", "3: the line has no ':'")]
    [InlineData(false, "1\r\nid:one", "2: \"one\" is no whole number")]
    [InlineData(false, "1\r\nnot skip:1", "2: \"1\" is neither True nor False")]
    [InlineData(false, OneEvent + "type:charactermovereal", "3: there is no event type")]
    [InlineData(false, OneEvent + "type:End", "3: configs/plot/plotEventTyprInfo.csv has no row for End")]
    [InlineData(false, OneEvent + "type:6\ntime:NaN", "4: \"NaN\" is no number")]
    [InlineData(false, OneEvent + "type:6\ntime:0\nparam count:4", "5: CharacterMoveReal doesn't have 4 parameters")]
    [InlineData(false, OneEvent + "type:6\ntime:0\nparam count:1\n", "6: the file ends too early")]
    [InlineData(true, "1\nid:1\nevent count:0", "1: a plot begins with")]
    [InlineData(true, "1\r\nhide actor:True\nevent count:0", "2: there is no setting")]
    [InlineData(true, "1\r\nevent count:0\ntype:6", "2: the last of 0 events ends here")]
    [InlineData(true, OneEvent + "type:6\ntime:0\nparam count:1\npos_x:1", "6: \"char_id\" is due here")]
    [InlineData(true, OneEvent + "type:6\ntime:0\nparam count:1\nchar_id:1.5", "6: \"1.5\" is no whole number")]
    [InlineData(true, OneEvent + "type:6\ntime:0\nparam count:1\nchar_id:1", "6: CharacterMoveReal needs \"wait_event\"")]
    public void A_mistake_names_file_and_line(bool onlyForTools, string text, string message)
    {
        Assert.StartsWith("p.txt:" + message, Assert.Throws<PlotFormatException>(() => Load(text, onlyForTools)).Message);
        // What is refused in the strict mode alone has to load in the lenient one, so an exception
        // from this call fails the test.
        if (onlyForTools)
            Load(text);
    }

    [Fact]
    public void A_sorted_script_is_listed_for_tools()
    {
        // The move is at 0.5 and the appended end at 0, so sorting puts the end first.
        PlotScript script = Load(OneEvent + "t:6\nt:0.5\nn:1\nc:7");
        // The file already gave char_id the value 7, and the listing shows that this call leaves
        // it and its empty description alone.
        script.GetEvents()[0].SetParam("char_id", "kept", 8);
        script.SortEvents();
        using var listing = new StringWriter();
        script.WriteText(listing);
        Assert.Equal(
            "id:0|name:Name|scene id:-1|hide actors:False|not skip:False|event count:2|event:|type:End|time:0|param count:0|event:|"
            + "type:CharacterMoveReal|time:0.5|param count:1|param:|key:char_id|desc:|value:7|type:System.Int32|",
            listing.ToString().Replace("\r\n", "|"));
    }

    private static PlotScript Load(string text, bool isStrict = false)
    {
        // Names and type letters pair up by position, so pos_x is the F and wait_event the s.
        var walk = new PlotEventDef { sParamNames = "char_id;pos_x;wait_event", sParamTypes = "I;F;s" };
        walk.Build();
        byte[] bytes = Encoding.UTF8.GetBytes(text);
        // Null for a type other than 6 is what leads to the message about the missing row.
        return PlotScript.Load(new PlotReader(bytes, "p.txt", type => type == 6 ? walk : null) { IsStrict = isStrict });
    }
}
