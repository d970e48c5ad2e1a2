/*
 * Checks the SDK adapter, the receivers of platform messages and the helpers that call the phone.
 * Calls go out through the runtime's bridge, where CallsOf records them as text; messages come in
 * through Sends, which then runs one frame so that they are delivered. Answers and failures of the
 * phone have to be set up before the code that asks for them runs. Each test has its own TestRun,
 * but Runtime.Current is static, so the class shares the Runtime collection with the other tests
 * that use it.
 */
using Engine;
using static Client.Tests.Platform.StandIn;

namespace Client.Tests.Platform;

/// <summary>The generic adapter, the receivers and the calls to the phone.</summary>
[Collection("Runtime")]
public sealed class SdkTests : IDisposable
{
    private const string Results = "(ulvosdk_callback)";
    private const string OwnLayer = "(from_android_callback)";
    private const string Taiwan = "zorv_gt_android_callback";
    private const string Korea = "zorv_ko_android_callback";
    private const string AdVendor = "com.qtx.zandle.ZandleManagerAlias";

    private readonly TestRun _run = new();

    /// <summary>
    /// Read anew at each use, because the first test assigns the instance itself.
    /// </summary>
    private static UlvoSDKInterface Sdk => UlvoSDKInterface.Instance;

    public void Dispose() => _run.Dispose();

    [Fact]
    public void The_first_adapter_stays_and_one_without_an_SDK_only_logs()
    {
        UlvoSDKInterface.Instance = new SDKInterfaceDefault();
        // This second assignment has to be ignored: the log entry below still names
        // SDKInterfaceDefault, and the phone gets no call.
        UlvoSDKInterface.Instance = new SDKInterfaceAndroid();
        Assert.Empty(CallsOf(() => Assert.True(Sdk.SDKExit())));
        Assert.Equal("SDKInterfaceDefault Do Function: SDKExit", Assert.Single(_run.Entries).Text);
    }

    /// <summary>
    /// The last argument lists what the handlers heard, then the calls made to the phone, joined by
    /// commas; an empty one means that the message is dropped. The user id 9007199254740993 is 2^53
    /// + 1, which a double cannot hold, so it shows that the number is not rounded. An unreadable
    /// age gives -1, a missing username gives an empty one, and "TRUE" as text counts as a switch,
    /// while the number 1 drops the whole login.
    /// </summary>
    [Theory]
    [InlineData(Results, "OnInitSuc", "", "init")]
    [InlineData(Results, "OnLoginSuc", """{"userId":9007199254740993,"username":"梅","age":"17","idCard":null}""",
        "login 9007199254740993 梅 17")]
    [InlineData(Results, "OnLoginSuc", """{"userId":"a","age":"old","isSwitchAccount":false}""", "login a  -1")]
    [InlineData(Results, "OnLoginSuc", """{"userId":"b","isSwitchAccount":"TRUE"}""", "switch b True")]
    [InlineData(Results, "OnLoginSuc", """{"userId":"c","isSwitchAccount":1}""", "")]
    [InlineData(Results, "OnLoginSuc", "[1]", "")]
    [InlineData(Results, "OnLoginSuc", "{", "")]
    [InlineData(Results, "OnSwitchLogin", "", "logout")]
    [InlineData(Results, "OnRequestPermissionSuc", "3", "permission 3")]
    [InlineData(Results, "OnRequestPermissionSuc", "three", "")]
    [InlineData(Results, "OnGetNotchScreenSuc", "1", "notch 1,setNotchScreen()")]
    [InlineData(Results, "OnGetNotchScreenSuc", "0", "notch 0")]
    [InlineData(OwnLayer, "OnLoginSuc", "d", "login d d 0")]
    [InlineData(OwnLayer, "OnSwitchSuc", "d", "logout")]
    [InlineData(OwnLayer, "OnPaySuc", "", "paid")]
    [InlineData(OwnLayer, "OnLogoutSuc", "", "logout")]
    [InlineData(Taiwan, "OnInitSuccess", "", "init")]
    [InlineData(Taiwan, "OnLogoutSuccess", "", "logout")]
    [InlineData(Taiwan, "PhoneBound", "", "bound")]
    [InlineData(Taiwan, "PhoneUnbound", "", "unbound")]
    [InlineData(Taiwan, "OnLoginSuccess", "e", "login e e 0")]
    [InlineData(Taiwan, "OnShareSuccess", "share_pic_line", "picture,link")]
    [InlineData(Taiwan, "PhoneBindSuccess", "", "bound")]
    [InlineData(Taiwan, "PhoneBindFailed", "", "unbound")]
    [InlineData(Taiwan, "OnRequestAudioPermissionSuccess", "", "permission 0")]
    [InlineData(Korea, "OnSwitchAccountSuccess", "f", "switch f True")]
    [InlineData(Korea, "onLogoutSuccess", "", "logout")]
    [InlineData(Korea, "OnRequestExternalStoragePermissionSuccess", "", "permission 3")]
    public void A_message_of_the_platform_reaches_its_handlers_and_no_others(string receiver, string method, string text, string expected)
    {
        List<string> heard = [];
        // All four receivers exist in every case, because OnLoginSuc is a method of two of them
        // and only the addressed one may react.
        _ = (UlvoSDKCallback.InitCallback(), FromAndroidCallback.InitCallback(), TaiWanAndroidCallback.InitCallback());
        HanGuoAndroidCallback.InitCallback();
        Sdk.OnInitSuc += () => heard.Add("init");
        Sdk.OnLoginSuc += login => heard.Add($"login {login.userId} {login.username} {login.age}");
        Sdk.OnSwitchSuc += login => heard.Add($"switch {login.userId} {login.isSwitchAccount}");
        Sdk.OnLogout += () => heard.Add("logout");
        Sdk.OnPaySuc += () => heard.Add("paid");
        // Assigned rather than added, unlike the events around it, so this handler replaces an
        // earlier one.
        Sdk.OnRequestPermissionSuc = code => heard.Add($"permission {code}");
        Sdk.OnGetNotchScreenSuc += state => heard.Add($"notch {state}");
        PlimmSDK_ExtTaiWan.Instance.OnLocalShareSuc += () => heard.Add("picture");
        PlimmSDK_ExtTaiWan.Instance.OnLinkUrlShareSuc += () => heard.Add("link");
        PlimmSDK_ExtTaiWan.Instance.OnHadBindPhone += () => heard.Add("bound");
        PlimmSDK_ExtTaiWan.Instance.OnUnBindPhone += () => heard.Add("unbound");

        // Handlers are attached before this point and the calls are recorded only from here, so
        // calls made while the receivers were set up do not count.
        string[] calls = CallsOf(() => _run.Sends(receiver, method, text));

        Assert.Equal(expected, string.Join(',', heard.Concat(calls)));
        // Only OnInitSuc sets the flag. The Taiwan receiver's OnInitSuccess raises the same event
        // but leaves the flag false.
        Assert.Equal(method == "OnInitSuc", UlvoSDKCallback.bInitComplete);
        // This covers the malformed messages too: they may be logged, but not above the
        // information level.
        Assert.DoesNotContain(_run.Entries, entry => entry.Kind > LogKind.Information);
    }

    [Fact]
    public void An_object_with_the_receivers_name_gets_the_component_and_is_shared()
    {
        // The object exists before the receiver does, so InitCallback has to find it by name and
        // add its component there. The Korean iOS receiver ends up on the same object, next to the
        // first component.
        var existing = new SceneObject(Results);
        UlvoSDKCallback receiver = UlvoSDKCallback.InitCallback();
        Assert.Same(existing, receiver.SceneObject);
        Assert.Same(receiver, UlvoSDKCallback.InitCallback());
        Assert.Same(existing, HanGuoIosCallback.InitCallback().SceneObject);
    }

    [Fact]
    public void Personal_values_reach_their_handlers_but_not_the_log()
    {
        string? checkedName = null;
        _ = (UlvoSDKCallback.InitCallback(), FromAndroidCallback.InitCallback(), AndroidExtraUtil.InitCallback());
        AndroidExtraUtil.fAndroidLuaCallBackRealNameCall += text => checkedName = text;
        _run.Sends("(AndroidExtraUtil)", "OnrealNameCallBack", "private name");
        _run.Sends(OwnLayer, "OnGetOaidSuc", "private id");
        // Not valid JSON, because the value has no quotes, so the parse error has to be logged
        // without the text that caused it. Each of the three messages contains the word "private",
        // so one search of the log covers them all.
        _run.Sends(Results, "OnLoginSuc", """{"loginSign": private}""");
        Assert.Equal(("private name", "private id"), (checkedName, AndroidTool.sOAID));
        Assert.True(_run.Logged("The login result parse error."));
        Assert.False(_run.Logged("private"));
    }

    [Theory]
    [InlineData(true, "isSupportExit(),exit()")]
    [InlineData(false, "isSupportExit()")]
    [InlineData(null, "isSupportExit()")]
    public void The_SDK_takes_the_exit_over_only_when_it_says_so(bool? supports, string calls)
    {
        // A null case makes the phone throw instead of answering. SDKExit then returns false,
        // exit() is not called and an error is logged.
        Phone.Answer(Activity, "isSupportExit", _ => supports ?? throw new IOException("the phone says no"));
        Assert.Equal(calls, string.Join(',', CallsOf(() => Assert.Equal(supports == true, Sdk.SDKExit()))));
        Assert.Equal(supports is null, _run.Errors.Any());
    }

    [Fact]
    public void Failing_helper_classes_do_not_stop_the_start()
    {
        // Has to be set before AndroidTool is first used, because the helper classes start along
        // with it.
        Fails(DeviceUtil, "InitOAID");
        Fails(AdVendor, "getInstance");
        Phone.Answer(Activity, "getGameCustomParam", _ => "ad-key");
        NewAdManager.init();
        // One error for each failing helper; neither exception reaches the caller of init.
        Assert.Equal(2, _run.Errors.Count());
        Assert.False(NewAdManager.bUseFunc || _run.Logged("ad-key"));
        // AndroidTool still answers calls after its helper has failed to start.
        Assert.Equal(100, AndroidTool.SDKCall<int>("GetCurBatteryVal"));
    }

    /// <summary>
    /// The type picks the method and which of the arguments it gets. For type 6, level 35 and
    /// server 1001 are sent as the texts '35' and '1001', whereas the amounts of type 7 stay
    /// numbers. Type 2 has no report, and an empty key turns them off, as type 3 shows.
    /// </summary>
    [Theory]
    [InlineData("key", 3, "uploadRegister(activity,'user',1700000000)")]
    [InlineData("key", 4, "uploadLogin(activity,'user','role',1700000000)")]
    [InlineData("key", 5, "uploadRoleCreate(activity,'user','role','Mei','1001',1700000000)")]
    [InlineData("key", 6, "uploadRoleUpgrade(activity,'user','role','35','1001',1700000000)")]
    [InlineData("key", 7, "uploadCharge(activity,'user','role','order',600,77)")]
    [InlineData("key", 8, "uploadEvent(activity,'feast',1700000000)")]
    [InlineData("key", 9, "uploadOnline(activity,'user','role','1001',88)")]
    [InlineData("key", 2, "")]
    [InlineData("", 3, "")]
    public void Ad_reports_need_the_editions_key(string key, int type, string expected)
    {
        // A fixed clock makes the Unix time in the expected calls exactly 1700000000.
        _run.Runtime.Clock.UtcNow = DateTime.UnixEpoch.AddSeconds(1_700_000_000);
        // Answers with the key only when asked for exactly this one parameter; another request
        // gets an empty text.
        Phone.Answer(Activity, "getGameCustomParam", asked => asked is ["QTX_NewAd_AppKey"] ? key : "");
        NewAdManager.init();
        // init has run before the recording starts, so its own calls are not among these.
        string[] calls = CallsOf(() => NewAdManager.NewAdSDKLog(type, "user", "role", "Mei", 35, 1001, "order", 600, 77, 88, "feast"));
        Assert.Equal(expected, string.Concat(calls));
    }

    /// <summary>
    /// GetPingVal returns the outcome of the previous ping and starts a new one to the given
    /// address. The first call therefore gives 0, the second the time of the first ping, and the
    /// third -1 for the failed second.
    /// </summary>
    [Fact]
    public void A_ping_is_answered_by_the_next_call()
    {
        PhoneState phone = PhoneState.instance;
        Assert.Equal(0, phone.GetPingVal("127.0.0.1"));
        _run.Until(() => phone.ping!.IsCompleted);
        // The lower bound of 1 keeps a very fast local ping apart from the 0 that means no result
        // yet. The new address has 300 characters, too many for a host name, so its ping fails
        // without depending on the network.
        Assert.InRange(phone.GetPingVal(new string('x', 300)), 1, 5000);
        _run.Until(() => phone.ping!.IsCompleted);
        Assert.Equal(-1, phone.GetPingVal("127.0.0.1"));
    }

    [Theory]
    [InlineData("87\n", 87)]
    [InlineData("full", -1)]
    [InlineData(null, -1)]
    public void The_battery_is_read_from_the_systems_file(string? text, int level)
    {
        PhoneState.instance.BatteryFile = Path.Combine(_run.Runtime.Folders.Temporary, "capacity");
        // With null no file is written, which tests a path that does not exist; the "87" case also
        // needs its line break to be ignored.
        if (text is not null)
            File.WriteAllText(PhoneState.instance.BatteryFile, text);
        Assert.Equal(level, PhoneState.instance.GetBatteryLevel());
    }
}
