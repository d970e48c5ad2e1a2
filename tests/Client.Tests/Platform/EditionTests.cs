/*
 * Checks the adapters between the game and the Android activity of each edition. A test creates an
 * adapter, CallsOf runs its methods and returns the calls that arrived as text, and errors are
 * read from the run's log. The constructor switches the platform on and sets the channel names;
 * answers given with Phone.Answer have to be in place before the adapter asks for them. Calls are
 * compared in order and with their arguments, so a changed name or argument shows up.
 */
using static Client.Tests.Platform.StandIn;

namespace Client.Tests.Platform;

[Collection("Runtime")]
public sealed class EditionTests : IDisposable
{
    private readonly TestRun _run = new();

    public EditionTests()
    {
        SystemDefine.usingSdk = true;
        // These settings and usingSdk are static, so they are set anew for each test. The channel
        // also makes the prefix of user ids: X gives X_, and K gives K_.
        DeploymentSettings.Current = new DeploymentSettings
        {
            Channels = new()
            {
                Taiwan = "X", Korea = "K", GoogleStore = "first", OneStore = "second", SamsungStore = "third", Hall = "hall",
            },
        };
    }

    /// <summary>
    /// The prefix stands twice in this user id: X_12X_3 has to arrive as 123, so it is removed
    /// wherever it occurs and not just at the start.
    /// </summary>
    private static PayParams Order => new()
    {
        currencyType = "TWD", userId = "X_12X_3", serverId = "7", serverName = "River", roleId = "42", roleName = "Mei", roleLevel = 30,
        orderNo = "o1", productId = "robe", productName = "Robe", productDesc = "Red", payStone = 60, price = 6, extData = "7|42|Mei",
    };

    public void Dispose() => _run.Dispose();

    [Fact]
    public void Taiwan_sends_ids_without_the_prefix_and_nothing_without_an_id()
    {
        var sdk = new SDKInterfaceTaiWanAndroid();
        string[] calls = CallsOf(() =>
        {
            sdk.Login();
            sdk.Pay(Order);
            // Without a user id there is one error and no call.
            sdk.Pay(new PayParams());
            sdk.bindPhoneWithVerifyCode("X_5", "555", "0000", "7", "42");
            // Asking for storage makes no call here, while asking for the microphone does.
            sdk.RequestPermission(AndroidPermissionCode.READ_WRITE_EXTERNAL_STORAGE, "");
            sdk.RequestPermission(AndroidPermissionCode.RECORD_AUDIO, "");
        });
        Assert.Equal(
        [
            "login()", "pay('TWD','123','7','42','Mei','30','o1','robe','60','6')", "bindPhoneWithVerifyCode('5','555','0000','7','42')",
            "requestAudioPermission()",
        ], calls);
        Assert.Contains("user id", Assert.Single(_run.Errors));
        Assert.Equal(("first", "zh-TW"), (sdk.GetSpId(), sdk.GetGameCustomParam("SPERES")));
    }

    [Fact]
    public void Taiwan_reports_a_milestone_once_for_each_role_even_when_the_call_fails()
    {
        Fails(Activity, "trackEvent");
        var sdk = new SDKInterfaceTaiWanAndroid();
        // Of these levels 30 is the milestone. The repeat for role 1 is held back although the
        // first call failed, so a failure doesn't open the way for another try. 31 and 'high' make
        // no call, and a missing role id is sent as 0.
        List<(string? Role, string Level)> levelUps = [("1", "30"), ("1", "30"), ("1", "31"), ("1", "high"), (null, "30")];
        string[] calls = CallsOf(() => levelUps.ForEach(up => sdk.SubmitExtraData(
            new ExtraGameData { dataType = ExtraGameData.TYPE_LEVEL_UP, roleId = up.Role, roleLevel = up.Level, serverId = 7 })));
        Assert.Equal(["trackEvent('upgradeRole_l30','','7','','1','','30')", "trackEvent('upgradeRole_l30','','7','','0','','30')"], calls);
        Assert.Equal(3, _run.Errors.Count());
    }

    [Fact]
    public void Taiwan_schedules_the_nearest_reminder_and_again_at_its_next_start()
    {
        _run.Runtime.Clock.UtcNow = new DateTime(2030, 1, 10, 12, 0, 0, DateTimeKind.Utc);
        var sdk = new SDKInterfaceTaiWanAndroid();
        // Both reminders have id 5 and both are kept. Soon is due in 60 s and Late in 600, so
        // adding Late schedules Soon again.
        sdk.AddLocalPushNotification(new LocalPushParams { notifyId = 5, title = "Soon", content = "a", timeInterval = 60 });
        Assert.Equal(["pushScheduleLocal('5','Soon','a',60)"],
            CallsOf(() => sdk.AddLocalPushNotification(new() { notifyId = 5, title = "Late", content = "b", timeInterval = 600 })));

        // After 100 s Soon has passed. A new adapter still knows of Late and schedules it with the
        // time that is left, 600 - 100 = 500.
        _run.Runtime.Clock.UtcNow = _run.Runtime.Clock.UtcNow.AddSeconds(100);
        Assert.Equal(["pushScheduleLocal('5','Late','b',500)"], CallsOf(() => _ = new SDKInterfaceTaiWanAndroid()));
    }

    /// <summary>
    /// The comparison minds the case, and the other answers here, null included, fall back to TW.
    /// </summary>
    [Theory]
    [InlineData("HK", "HK")]
    [InlineData("hk", "TW")]
    [InlineData(null, "TW")]
    public void Taiwan_knows_two_countries(string? answer, string country)
    {
        Phone.Answer(Activity, "getCountryCode", _ => answer);
        Assert.Equal(country, new SDKInterfaceTaiWanAndroid().GetCountryCode());
    }

    [Theory]
    [InlineData("1", "first", "10007", null)]
    [InlineData("2", "second", "10010", null)]
    [InlineData("3", "third", "10011", null)]
    [InlineData("4", "", "", "sdk type error 1 :4")]
    [InlineData("x", "", "", "sdk type error 2 :x")]
    public void Koreas_store_decides_channel_and_payments(string store, string channel, string payAppId, string? error)
    {
        Phone.Answer(Activity, "getSdkType", _ => store);
        var sdk = new SDKInterfaceHanGuoAndroid();
        Assert.Equal(channel, sdk.GetSpId());
        Assert.Equal([$"pay('o1','42','Mei','30','7','River','robe','Robe','Red','{payAppId}','','')"], CallsOf(() => sdk.Pay(Order)));
        // An unknown store, 4, and an answer that is no number, x, both end as type 0. Channel and
        // payment id are then empty with an error for each, but the payment is still passed on.
        Assert.Equal(error is null ? [] : [error, "__GetSpId__Error  0", "__GetPayAppId__Error  0"], _run.Errors);
    }

    /// <summary>
    /// The extension supplies online time, power and party, and the creation time has to be there
    /// too. A refused role leaves one error.
    /// </summary>
    [Theory]
    [InlineData("""{"power":900,"partyName":"Ducks","onlineTime":"5"}""", "t1", true)]
    [InlineData("", "t1", false)]
    [InlineData("{}", null, false)]
    public void Korea_reports_only_complete_roles(string extension, string? created, bool isSent)
    {
        Phone.Answer(Activity, "getSdkType", _ => "1");
        var sdk = new SDKInterfaceHanGuoAndroid();
        string[] calls = CallsOf(() => sdk.SubmitExtraData(new ExtraGameData
        {
            dataType = 3, roleId = "42", roleName = "Mei", roleLevel = "30", serverId = 7, serverName = "River", coinNum = 99, vip = 1,
            roleCreateTime = created, roleLevelUpTime = "t2", extension = extension,
        }));
        const string Report = "submitExtraData('3','42','Mei','30','7','River','t2','t1','5','1','900',null,null,'Ducks','2','','99')";
        Assert.Equal(isSent ? [Report] : [], calls);
        Assert.Equal(isSent ? 0 : 1, _run.Errors.Count());
    }

    [Fact]
    public void Taiwans_own_operations_reach_the_activity_under_its_names()
    {
        var sdk = new SDKInterfaceTaiWanAndroid();
        string[] calls = CallsOf(() =>
        {
            // The activity is called by name, so the spelling counts, as in destoryPlatform. It
            // can differ from that of the C# method: requestExternalstoragePermission calls
            // requestExternalStoragePermission.
            sdk.onRoleLogin("X_5", "7", "River", "42", "Mei", "30");
            sdk.showPlatform("X_5", "7", "42", "Mei", "30", "more");
            sdk.destoryPlatform();
            sdk.checkPhoneBindingState("X_5");
            sdk.showBindPhone("X_5");
            sdk.getVerifyCodeOfBind("X_5", "555", "7", "42");
            sdk.shareLocalPic(SharePlatformType.sharePicToLine, "Look", "a.png", "link");
            sdk.shareLinkUrl(SharePlatformType.shareUrlToLine, "Feast", "Come", "link");
            sdk.rateTheApp("game");
            sdk.requestExternalstoragePermission();
            sdk.insertPicIntoAlbum("a.png");
            sdk.onRoleLogout();
            sdk.Logout();
        });
        Assert.Equal(
        [
            "onRoleLogin('5','7','River','42','Mei','30')", "showPlatform('5','7','42','Mei','30','more')", "destoryPlatform()",
            "checkPhoneBindingState('5')", "showBindPhone('5')", "getVerifyCodeOfBind('5','555','7','42')",
            "shareLocalPic('share_pic_line','Look','a.png','link')", "shareLinkUrl('share_link_line','Feast','Come','link')",
            "rateTheApp('game')", "requestExternalStoragePermission()", "insertPicIntoAlbum('a.png')", "onRoleLogout()", "logout()",
        ], calls);
    }

    [Fact]
    public void Koreas_own_operations_reach_the_activity_under_its_names_but_for_reminders()
    {
        Phone.Answer(Activity, "getSdkType", _ => "1");
        Phone.Answer(Activity, "isGuest", _ => true);
        var sdk = new SDKInterfaceHanGuoAndroid();
        // The operations run one after another, so their calls join up in this order. The three
        // permission codes lead to two calls, and the reminder is only logged.
        Action[] operations =
        [
            sdk.GuestBind, sdk.ShowCustomer, sdk.Review, sdk.ShowHistoryAccount, sdk.SwitchAccount, sdk.ShowNeverCafe, sdk.Exit,
            () => Array.ForEach([0, 1, 3], code => sdk.RequestPermission(code, "")),
            () => sdk.AddLocalPushNotification(new LocalPushParams { notifyId = 5, title = "Soon", content = "a", timeInterval = 60 }),
        ];
        Assert.Equal(
            "guestBind()showCustomer()review()showHistoryAccount()switchAccount()showForum()exit()"
            + "requestAudioPermission()requestExternalStoragePermission()",
            string.Concat(operations.SelectMany(CallsOf)));
        Assert.True(_run.Logged("pushScheduleLocal__: notifyId:5 title:Soon content:a timeInterval:"));
        Assert.Equal((true, "K_"), (sdk.IsBandPhone(), sdk.userIdPrefix));
    }

    [Fact]
    public void Without_an_SDK_the_overseas_editions_call_nothing()
    {
        SystemDefine.usingSdk = false;
        Assert.Empty(CallsOf(() =>
        {
            new SDKInterfaceHanGuoAndroid().Login();
            // With the platform on, this payment would be an error for its missing user id. The
            // switch is tested first, so nothing is logged either.
            new SDKInterfaceTaiWanAndroid().Pay(new PayParams());
        }));
        Assert.Empty(_run.Errors);
    }

    [Fact]
    public void The_hall_edition_knows_its_channel_and_logs_all_but_the_login()
    {
        var sdk = new SDKInterfaceDovra();
        Assert.Empty(CallsOf(() =>
        {
            sdk.Login();
            sdk.Pay(Order);
            sdk.SubmitExtraData(new ExtraGameData());
        }));
        Assert.Equal("hall", sdk.GetSpId());
        SystemDefine.usingSdk = false;
        Assert.Equal("test", sdk.GetSpId());
        // Login leaves no entry. The callback is set up during Pay and not when the adapter is
        // created, hence its place in the log.
        Assert.Equal(["SDKInterfaceDovra Do Function: Pay", "Callback->InitCallback", "SDKInterfaceDovra Do Function: SubmitExtraData"],
            _run.Entries.Select(entry => entry.Text));
    }
}
