/*
 * Checks what the settings manager stores, repairs and derives, and how the deployment file is
 * read. Start builds a new manager over the store of the current runtime, so calling it twice in
 * one test stands for a restart of the client. Values that must be present at the start are
 * therefore written to the store or the device before Start is called. The tests of the deployment
 * file need no manager and only look at the result and the logged errors.
 */
using Engine;

namespace Client.Tests.App;

[Collection("Runtime")]
public sealed class SettingTests : IDisposable
{
    private readonly TestRun _world = new();

    public void Dispose() => _world.Dispose();

    /// <summary>
    /// Seven switches are wanted. "01" keeps its two and gets the missing five, 00111, from the
    /// default, while nine are cut to seven.
    /// </summary>
    [Theory]
    [InlineData("01", "0100111")]
    [InlineData("111111111", "1111111")]
    [InlineData("0000111", "0000111")]
    public void Stored_switches_of_another_length_are_repaired(string stored, string repaired)
    {
        Runtime.Current.Settings.SetText(SettingManager.SETTING_PRIVATE_TOGGLE_OTHER, stored);
        SettingManager settings = Start();
        Assert.Equal(repaired, settings.private_toggle_other);
        Assert.Equal(repaired, Runtime.Current.Settings.GetText(SettingManager.SETTING_PRIVATE_TOGGLE_OTHER));
        // Index 5 is '1' in all three repaired texts, so this shows the switch on, and the
        // assignment below turns it off.
        Assert.Equal(repaired[5] == '1', ActorMgr.autoChangeShow);

        settings.private_toggle_other = "0011000";
        Assert.True(ActorMgr.bHidePet);
        Assert.False(ActorMgr.autoChangeShow);
    }

    [Fact]
    public void A_new_installation_begins_with_music_and_finds_everything_again()
    {
        SettingManager settings = Start();
        Assert.Equal((true, 40, true, 90), (settings.music_on, settings.music_amount, settings.effect_on, settings.effect_amount));
        Assert.Equal((1, "111111", -1, false, false),
            (settings.target_select, settings.pick_color, settings.mingren_mopup_toggle, settings.HasQualityLevel, settings.HasPlayerNum));

        settings.stick_dynamic = true;
        settings.target_select = 2;
        settings.SetCustomStringValue("abc", "河边");
        SettingManager again = Start();
        // The custom value was stored under "abc" but is read with the prefix SETTING_, which the
        // setter adds to the key.
        Assert.Equal((true, 2, "河边"), (again.stick_dynamic, again.target_select, again.GetStringValue("SETTING_abc")));
    }

    [Theory]
    [InlineData("*", 3)]
    [InlineData("no such device", 1)]
    public void The_first_rule_that_knows_the_device_decides_its_quality(string pattern, int level)
    {
        SettingManager settings = Start();
        // Rules are tried in their order. "*" matches at once and gives 3, while an unknown name
        // falls through to "?*", which gives 1.
        settings.BuildQualityLevel([new QualityData { Name = pattern, Quality = 3 }, new QualityData { Name = "?*", Quality = 1 }]);
        Assert.Equal((level, level), (settings.quality_level, settings.check_device_level));
        Assert.Contains(level == 3 ? "_*_" : "_?*_", settings.GetStringValue("QualityRule"));
    }

    [Fact]
    public void A_rule_knows_a_phone_by_its_chipset()
    {
        Runtime.Current.Device.Hardware = "river8";
        SettingManager settings = Start();
        settings.BuildQualityLevel([new QualityData { Name = "lake*", Quality = 1 }, new QualityData { Name = "river*", Quality = 2 }]);
        Assert.EndsWith("_river*_unknownCpuName_river8_Medium", settings.GetStringValue("QualityRule"));
    }

    /// <summary>
    /// A comment in the file is accepted. A broken file costs one logged error and a missing one
    /// none, and both leave the address empty.
    /// </summary>
    [Theory]
    [InlineData("""{ "telemetryServer": "https://t.example/", "signingKey": "k" } // ours""", "https://t.example/report", 0)]
    [InlineData("""{ "telemetryServer": """, "", 1)]
    [InlineData(null, "", 0)]
    public void A_deployment_without_readable_settings_has_its_features_off(string? file, string address, int errors)
    {
        // GetTempFileName also creates the file, so the case without a file has to delete it
        // first.
        string path = Path.GetTempFileName();
        if (file == null)
            File.Delete(path);
        else
            File.WriteAllText(path, file);
        DeploymentSettings.Current = DeploymentSettings.Read(path);
        File.Delete(path);
        Assert.Equal(address, SystemDefine.uploadPath);
        Assert.Equal(errors, _world.Errors.Count());
    }

    /// <summary>
    /// Positions count bytes from 1. The character 河 takes three, which makes the "l" of "flase",
    /// the first wrong letter, byte 37. In the second case 29 is the byte just behind the closing
    /// quote of a string that stands where a truth value belongs.
    /// </summary>
    [Theory]
    [InlineData("{\n  \"spId\": \"河\", \"allowPlainHttp\": flase, \"signingKey\": \"secret\" }", "line 2, position 37")]
    [InlineData("// Ours\n{\n  \"allowPlainHttp\": \"secret\" }", "line 3, position 29")]
    public void A_mistake_in_the_settings_is_named_by_its_place_and_nothing_is_quoted(string file, string place)
    {
        string path = Path.Combine(_world.Runtime.Folders.Temporary, "settings.json");
        File.WriteAllText(path, file);
        DeploymentSettings.Read(path);
        string error = Assert.Single(_world.Errors);
        Assert.EndsWith(place, error, StringComparison.Ordinal);
        Assert.DoesNotContain("secret", error, StringComparison.Ordinal);
    }

    private static SettingManager Start()
    {
        // The old object must be gone at once, or two objects would bear the name GameManager. The
        // settings manager is added last, when the managers for quality and sound already exist.
        EngineObject.DestroyNow(SceneObject.Find("GameManager"));
        _ = new SceneObject("GameManager");
        AppFacade.Instance.AddManager<QualityManager>(ManagerName.Quality);
        AppFacade.Instance.AddManager<SoundManager>(ManagerName.Sound);
        return AppFacade.Instance.AddManager<SettingManager>(ManagerName.Setting);
    }
}
