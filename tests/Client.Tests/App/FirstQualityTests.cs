/*
 * Checks how memory in megabytes and processor speed in megahertz give the device level, with the
 * table's limit for a high processor replaced in each case.
 */
namespace Client.Tests.App;

[Collection("Runtime")]
public sealed class FirstQualityTests
{
    private const string Table = "configs/global.csv";

    [Theory]
    [InlineData(2200, 8000, 0, QualityLevels.High)]
    [InlineData(2200, 1000, 0, QualityLevels.Low)]
    [InlineData(2200, 8000, 1, QualityLevels.Low)]
    [InlineData(99_999, 8000, 0, QualityLevels.Medium)]
    public void An_unknown_processor_speed_leaves_the_quality_to_the_memory_unless_no_processor_would_do(
        int megahertzForHigh, int megabytes, int megahertz, QualityLevels expected)
    {
        // Replace leaves the text alone when it finds no exact match, and then every case would
        // run with the limit 99999.
        using var world = new TestWorld(content =>
            content[Table] = content[Table]!.Replace("nHighProcessor,99999", $"nHighProcessor,{megahertzForHigh}"));
        Assert.Equal((int)expected, SettingManager.DeviceLevel(megabytes, megahertz));
    }
}
