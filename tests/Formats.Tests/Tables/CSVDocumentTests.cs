/*
 * Tests how typed CSV text becomes columns, rows and records. The heading names each column and
 * its type, and cells are checked against that type while loading, so a mistake makes the load
 * fail with a problem that names the line. Most tests load through Parse, which demands success;
 * those about mistakes call the document directly and look at Problem. Animal and Catch are the
 * targets for reading rows into objects by field name.
 */
using System.Text;
using Corelay.Formats;

namespace Formats.Tests.Tables;

public class CSVDocumentTests
{
    [Fact]
    public void Cells_of_every_type_come_back_as_written()
    {
        CSVDocument table = Parse(
            """
            f:float,i8:i8,u8:u8,i16:i16,u16:u16,i32:i32,u32:u32,i64:i64,u64:u64,s:string,b:bool
            -1.5e2,-128,255,-32768,65535,-2147483648,4294967295,-9223372036854775808,18446744073709551615,河边村,true
            ,,,,,,,,,,0
            """);

        object?[] Row(int row) => [.. Enumerable.Range(0, table.ColumnCount).Select(i => table.GetColumn(i)!.GetValue(row))];
        Assert.Equal(
            [-150f, sbyte.MinValue, byte.MaxValue, short.MinValue, ushort.MaxValue, int.MinValue, uint.MaxValue,
                long.MinValue, ulong.MaxValue, "河边村", true],
            Row(0));
        // Empty cells give the default of their type, and text gives "", not null. The last cell
        // says 0 because a line of commas only would not count as a row.
        Assert.Equal([0f, (sbyte)0, (byte)0, (short)0, (ushort)0, 0, 0u, 0L, 0ul, "", false], Row(1));
    }

    /// <summary>
    /// The cases also cover a byte order mark, a last line without a line break and an empty line
    /// at the end, which adds no row.
    /// </summary>
    [Theory]
    [InlineData("s:string\r\n\"a,b\"\r\n", "a,b")]
    [InlineData("s:string\n\"say \"\"hi\"\"\"", "say \"hi\"")]
    [InlineData("\uFEFFs:string\n\"two\nlines\"\n\n", "two\nlines")]
    public void Quotes_hold_commas_quotes_and_line_breaks(string text, string cell)
    {
        CSVDocument table = Parse(text);
        Assert.Equal(1, table.RowCount);
        Assert.Equal(cell, table.GetColumn("s")!.GetString(0));
    }

    [Theory]
    [InlineData("id:u8,name:string\n1,a\n256,b", "line 3, column id: \"256\" is no u8")]
    [InlineData("id:u8,name:string\n1", "line 2, fewer cells than the 2 columns of the heading")]
    [InlineData("id:u8\n1,2", "line 2, more cells than the 1 columns of the heading")]
    [InlineData("id:u8\n\"1", "line 2, a quoted cell has no end")]
    [InlineData("id:byte\n1", "line 1, heading \"id:byte\" doesn't end in a colon and one of float, i8")]
    [InlineData("id:i32\n1.5", "\"1.5\" is no i32")]
    [InlineData("id:float\nNaN", "\"NaN\" is no float")]
    [InlineData("id:u8\r1\r2", "line 1, the line ends in a carriage return without a line feed")]
    public void A_mistake_is_named_with_its_line(string text, string problem)
    {
        var table = new CSVDocument();
        Assert.False(table.LoadFromString(text));
        Assert.Contains(problem, table.Problem);
        // Nothing is kept of a failed load, not even the rows before the mistake, such as 1,a in
        // the first case.
        Assert.Equal(0, table.RowCount);
    }

    [Fact]
    public void A_table_in_another_encoding_is_refused()
    {
        var table = new CSVDocument();
        Assert.False(table.LoadFromBytes([.. "name:string\nok\n"u8, 0xBA, 0xD3, 0xB1, 0xDF]));
        Assert.Equal("line 3, the text isn't UTF-8", table.Problem);
    }

    [Fact]
    public void Lines_of_commas_only_are_no_rows()
    {
        // The line with one comma is too short for three columns, yet it is skipped like the
        // others and not refused.
        CSVDocument table = Parse("a:u8,b:u8,c:u8\r\n,,\r\n,,3\r\n,\r\n,,");
        Assert.Equal((1, 3), (table.RowCount, table.GetColumn("c")!.GetUInteger8(0)));
    }

    [Fact]
    public void Many_columns_over_many_empty_lines_take_little_memory()
    {
        // Room for a row per line would take 1,000 × 20,000 × 8 bytes, 160 MB; the limit is 2 MiB.
        // The text is built before the count starts.
        string text = string.Join(',', Enumerable.Repeat("a:i64", 1000)) + new string('\n', 20_000);
        long before = GC.GetAllocatedBytesForCurrentThread();
        Assert.Equal(0, Parse(text).RowCount);
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 2 << 20);
    }

    [Fact]
    public void A_table_without_rows_has_its_columns()
    {
        CSVDocument table = Parse("id:u8,#note:string");
        Assert.Equal((2, 0), (table.ColumnCount, table.RowCount));
        // The # in the heading marks the column as commented and is not part of its name.
        Assert.True(table.GetColumn("note")!.Commented);
        Assert.Null(table.GetColumn("#note"));
        Assert.Equal(-1, table.GetColumnIndex("missing"));
    }

    [Fact]
    public void A_getter_of_another_type_is_refused()
    {
        CSVDocument.Column column = Parse("id:u8\n1").GetColumn("id")!;
        Assert.Equal("Invalid Requested Value Type", Assert.Throws<InvalidOperationException>(() => column.GetInteger32(0)).Message);
        // The width is the same, but the sign differs, so this is refused too.
        Assert.Throws<InvalidOperationException>(() => column.GetInteger8(0));
        // GetString doesn't throw on a column of another type; it gives "".
        Assert.Equal("", column.GetString(0));
    }

    [Fact]
    public void An_integer_column_finds_rows_by_key()
    {
        CSVDocument table = Parse("id:i16,name:string,size:float\n-5,a,1\n7,b,2\n7,c,3");
        CSVDocument.CSVKeyIndexer index = table.GetColumn("id")!.CreateIndexer()!;
        // Of the two rows with key 7 the later one is found, and a missing key gives -1.
        Assert.Equal((0, 2, -1), (index.FindIndex(-5), index.FindIndex(7), index.FindIndex(8)));
        Assert.Null(table.GetColumn("name")!.CreateIndexer());
        Assert.Null(table.GetColumn("size")!.CreateIndexer());
    }

    [Fact]
    public void Records_take_the_columns_that_fit_their_fields()
    {
        // Extra has no field and is ignored; Height has no column and keeps its initial value.
        // Numbers widen, as u16 to uint, and 3 becomes Wednesday.
        CSVDocument table = Parse("Name:string,Weight:float,Day:u8,Count:u16,Extra:i32,Inherited:bool\n鱼,0.1,3,9,1,1");
        Catch fish = Assert.Single(table.Read<Catch>());
        Assert.Equal(("鱼", (double)0.1f, DayOfWeek.Wednesday, 9u, 2.2f, true),
            (fish.Name, fish.Weight, fish.Day, fish.Count, fish.Height, fish.Inherited));
    }

    [Fact]
    public void A_column_that_does_not_fit_its_field_is_an_error()
    {
        // An i32 can be negative and doesn't fit a uint. Count() walks through the records, so the
        // error comes up here even if Read puts its work off.
        ArgumentException error = Assert.Throws<ArgumentException>(() => Parse("Count:i32\n1").Read<Catch>().Count());
        Assert.Contains("Count", error.Message);
    }

    private static CSVDocument Parse(string text)
    {
        var table = new CSVDocument();
        // On failure the assertion shows the parser's own problem.
        Assert.True(table.LoadFromBytes(Encoding.UTF8.GetBytes(text)), table.Problem);
        return table;
    }

    public class Animal
    {
        public bool Inherited;
    }

    public sealed class Catch : Animal
    {
        public string Name = "";
        public double Weight;
        public DayOfWeek Day;
        public uint Count;
        public float Height = 2.2f;
    }
}
