/*
 * Checks that deployment settings reach the Util queries with and without a platform, and that
 * reading a settings file reports unknown keys by name only.
 */
using Engine;

namespace Client.Tests.Platform;

[Collection("Runtime")]
public class DeploymentTests
{
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_settings_name_channel_and_custom_parameters(bool withPlatform)
    {
        var settings = new DeploymentSettings { SpId = "shop9", GameCustomParam = new Dictionary<string, string> { ["SPERES"] = "zh-TW" } };
        using var run = new TestRun(() => GameClient.Start(new RuntimeOptions(), settings));
        SystemDefine.usingSdk = withPlatform;
        Assert.Equal(("shop9", "zh-TW", ""), (Util.GetChannel(), Util.GetSpeRes(), Util.GetGameCustomParam("other")));
    }

    [Fact]
    public void Misspelt_keys_are_named_without_their_values()
    {
        using var run = new TestRun();
        string path = Path.Combine(run.Runtime.Folders.Temporary, DeploymentSettings.FileName);
        // Keys are matched by case, so signingkey is unknown, while the names inside
        // gameCustomParam are free. The comma at the end is accepted.
        File.WriteAllText(path, """
            { "signingkey": "hush", "spId": "shop9", "gameCustomParam": { "ANY": "a" }, "hall": { "checkConstant": 7, "key": "hush" }, }
            """);
        DeploymentSettings settings = DeploymentSettings.Read(path);
        Assert.Equal(("shop9", 7u), (settings.SpId, settings.Hall.CheckConstant));
        // Each message has the key in quotes, so the piece after the first quote is its path.
        Assert.Equal(["signingkey", "hall.key"], run.Errors.Select(text => text.Split('"')[1]));
        Assert.False(run.Logged("hush"));
    }
}
