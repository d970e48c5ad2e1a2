/*
 * Runs short Lua scripts against the functions exported to them and checks both directions: what a
 * script asks for must reach the phone, as CallsOf records it, and what the phone reports must
 * reach the Lua handler. Sends delivers a report by the name of a scene object and of its method,
 * so the receiving object must have been created first. Ear makes Lua handlers that write their
 * name and arguments into one list, and Heard returns that list and empties it.
 */
using Engine;
using static Client.Tests.Platform.StandIn;

namespace Client.Tests.Platform;

/// <summary>The platform, the device and voices as scripts reach them.</summary>
[Collection("Runtime")]
public sealed class PlatformScriptTests : IDisposable
{
    private readonly TestWorld _world = new();

    public PlatformScriptTests()
    {
        SystemDefine.usingSdk = true;
        UlvoSDKCallback.InitCallback();
        FromAndroidCallback.InitCallback();
        // Ear counts its arguments with select('#'), so a nil in the middle or at the end still
        // shows up, as the word nil.
        _world.Lua("""
            E, G, heard = Export2Lua, GlobalExport, {}
            function Ear(name)
              return function(...)
                local words = { name }
                for i = 1, select('#', ...) do words[i + 1] = tostring((select(i, ...))) end
                heard[#heard + 1] = table.concat(words, ' ')
              end
            end
            """);
    }

    private string Heard => (string)_world.Lua("local all = table.concat(heard, ', '); heard = {}; return all")!;

    public void Dispose() => _world.Dispose();

    [Fact]
    public void Handlers_add_up_but_for_that_of_permissions()
    {
        // A nil handler is passed over, and f and g are both called, in order. The second
        // permission handler takes the place of the first.
        _world.Lua("""
            E.SDKAddLoginSucHandle(Ear 'f'); E.SDKAddLoginSucHandle(nil); E.SDKAddLoginSucHandle(Ear 'g')
            E.SDKAddOnPermissionSucHandle(Ear 'replaced'); E.SDKAddOnPermissionSucHandle(Ear 'granted')
            E.SDKAddLogoutHandle(Ear 'out'); E.SDKAddPaySucHandle(Ear 'paid')
            E.requestPermission(0, 'android.permission.RECORD_AUDIO'); G.Pay {}; E.SDKLogout(); E.SDKLogin()
            """);
        _world.Frames(1);
        string login = $"test {_world.Runtime.Device.UniqueId} {Environment.UserName} 18 nil nil";
        Assert.Equal($"granted 0, paid, out, f {login}, g {login}", Heard);
    }

    /// <summary>
    /// Pay converts what Lua gives: the number 42 becomes a text, '30' a number. extData joins
    /// server, role id and role name, which is empty here. Missing texts arrive as null, missing
    /// numbers as 0. A call with no table or with one argument too many returns false and reaches
    /// nothing. In extraData the entry with a name is kept, as text, and the old reminder is
    /// cleared before the new one is set.
    /// </summary>
    [Theory]
    [InlineData("assert(G.Pay { price = 6, productId = 'robe', roleId = 42, roleLevel = '30', serverId = '7', userId = 'u' })", """
        pay('{"buyNum":0,"coinNum":0,"extData":"7|42|","price":6,"productId":"robe","productName":null,"productDesc":null,"roleId":"42",
        "roleName":null,"roleLevel":30,"serverId":"7","serverName":null,"vip":0,"orderNo":null,"orderName":null,"notifyUrl":null}')
        """)]
    [InlineData("assert(G.Pay() == false and G.Pay({}, 1) == false and G.RegisterLocalPushNotification() == false and G.IOSPay())", "")]
    [InlineData("E.SDKLog(4, '42', '梅', '30', 7, 'River', 99, 't1', nil, 1)", """
        submitExtraData('{"dataType":4,"roleId":"42","roleName":"梅","roleLevel":"30","serverId":7,"serverName":"River","coinNum":99,
        "roleCreateTime":"t1","roleLevelUpTime":null,"vip":1}')
        """)]
    [InlineData("G.RegisterLocalPushNotification { notifyId = 5, title = 'T', content = 'C', timeInterval = 1, extraData = { 9, at = 3 } }",
        """clearNotificationById(5)addLocalNotification(0,'C','T',5,1,'{"at":"3"}')""")]
    [InlineData("G.RegisterLocalPushNotification { notifyId = 5, builderId = 2, year = 2030, month = 1, day = 2, hour = 3, minute = 4 }",
        "clearNotificationById(5)addLocalNotificationByDate(0,null,null,5,2030,1,2,3,4,0,'{}')")]
    [InlineData("E.OpenUrl('https://news.example/a')", "LaunchAppDetail(activity,'https://news.example/a','')")]
    [InlineData("E.MarkScoreAppInAZ('com.game', 'com.store')", "LaunchAppDetail(activity,'com.game','com.store')")]
    [InlineData("E.OpenAndroidApp('com.any', '')", "")]
    [InlineData("assert(E.CallAndroidToolsInt('format') == 0 and E.GetBatteryLevel() == 100)", "format()GetCurBatteryVal()")]
    [InlineData("BrisaLogger.LogWarning('creak')", "w('Corelay','creak')")]
    [InlineData("E.setAdjustEvent('t'); E.setAdjustEvent('o', 't', 0.5, 'EUR'); E.CheckChatContent('hi', error)", "")]
    public void The_phone_gets_what_scripts_ask_for(string script, string calls) =>
        Assert.Equal(calls.ReplaceLineEndings(""), string.Concat(CallsOf(() => _world.Lua(script))));

    [Fact]
    public void An_edition_without_a_platform_pays_and_reports_nothing()
    {
        SystemDefine.usingSdk = false;
        Assert.Empty(CallsOf(() => _world.Lua("assert(G.Pay {} == false); E.SDKLogSelectServer(7, 'River')")));
    }

    /// <summary>
    /// The scheme decides: file, a bare path, javascript and intent are refused with one error
    /// each, while http and https addresses are passed on in the other tests.
    /// </summary>
    [Theory]
    [InlineData("E.OpenUrl('file:///etc/passwd')")]
    [InlineData("E.OpenUrl('/bin/sh')")]
    [InlineData("E.OpenUrlWindw(1, 1, 'javascript:pay()', 'News', nil)")]
    [InlineData("E.MarkScoreAppInAZ('intent://pay', '')")]
    public void Only_web_addresses_are_opened(string script)
    {
        Assert.Empty(CallsOf(() => _world.Lua(script)));
        Assert.Single(_world.TakeErrors());
    }

    [Fact]
    public void Late_answers_of_the_phone_reach_the_scripts()
    {
        // The message further down is addressed to Push, so the object must have just this name.
        new SceneObject("Push").AddComponent<NotifyPushMono>();
        _world.Lua("""
            E.OpenUrlWindw(0.5, 0.5, 'https://news.example', 'News', Ear 'first')
            E.OpenUrlWindw(1, 1, 'http://a.example', '', Ear 'second')
            E.PlayerSelectPicCallBack(Ear 'picked'); SDKInterfaceHanGuoSDKExtra.SetOnSwitchAccountSuccessHandle(Ear 'switched')
            PlimmSDK_ExtTaiWan.SetOUnBindAccountHandle(Ear 'unbound'); assert(G.GetOAID() == nil)
            HanGuoAndroidCallback.InitCallback():OnSwitchAccountSuccess('7')
            """);
        // One closing message answers both windows, in the order they were opened.
        _world.Sends("(AndroidExtraUtil)", "OpenUrlWindwCallBack", "closed");
        _world.Sends("(from_android_callback)", "OnGetAvatarSuc", "me.png");
        _world.Sends("(from_android_callback)", "OnGetOaidSuc", "ad7");
        _world.Sends("(ulvosdk_callback)", "UnBindAccount");
        _world.Sends("Push", "OnOpenNotification", """{"title":"T","extras":{"at":3}}""");
        // Lua evaluates arguments from left to right: the first GetNotifyOpenAct takes the data
        // out, so the second returns no value at all and select counts 0. GetOAID gave nil before
        // the phone had answered.
        _world.Lua("Ear 'then' (G.GetOAID(), G.GetNotifyOpenAct().at, select('#', G.GetNotifyOpenAct()))");
        Assert.Equal("switched, first closed, second closed, picked me.png, unbound, then ad7 3 0", Heard);
        Assert.Equal("me.png", PhotoControl.Instance.sSelectAvatrPath);
    }

    [Theory]
    [InlineData("PlimmSDK_ExtTaiWan.SetOnHadBindPhoneHandle", "(ulvosdk_callback)", "HadBindPhone")]
    [InlineData("PlimmSDK_ExtTaiWan.SetOnUnBindPhoneHandle", "(ulvosdk_callback)", "UnBindPhone")]
    [InlineData("PlimmSDK_ExtTaiWan.SetOnHadBindAccountHandle", "(ulvosdk_callback)", "HadBindAccount")]
    [InlineData("PlimmSDK_ExtTaiWan.SetOnLocalShareSucHandle", "(ulvosdk_callback)", "OnLocalShareSuc")]
    [InlineData("PlimmSDK_ExtTaiWan.SetOnLinkUrlShareSucHandle", "(ulvosdk_callback)", "OnLinkUrlShareSuc")]
    [InlineData("PlimmSDK_ExtTaiWan.SetOnRequestExternalStoragePermissionSuccess", "zorv_gt_android_callback",
        "OnRequestExternalStoragePermissionSuccess")]
    [InlineData("SDKInterfaceHanGuoSDKExtra.SetOnLogoutSuccessHandle", "zorv_ko_android_callback", "onLogoutSuccess")]
    [InlineData("SDKInterfaceHanGuoSDKExtra.SetOnGuestBindSuccessHandle", "zorv_ko_android_callback", "OnGuestBindSuccess")]
    public void The_results_of_an_overseas_edition_reach_the_function_that_was_set_for_them(string setter, string receiver, string message)
    {
        // The constructor doesn't set up these two receivers, and without them their messages
        // would find no object.
        _ = (TaiWanAndroidCallback.InitCallback(), HanGuoAndroidCallback.InitCallback());
        _world.Lua($"{setter}(Ear 'heard')");
        _world.Sends(receiver, message);
        Assert.Equal("heard", Heard);
    }

    [Fact]
    public void A_memory_warning_of_the_phone_frees_what_the_scripts_have_dropped()
    {
        IOSCallBackController.InitCallback();
        // With the collector stopped, even a weak table keeps its entry, so only a collection
        // started by the message can empty it.
        _world.Lua("collectgarbage('stop') dropped = setmetatable({ {} }, { __mode = 'v' })");
        _world.Sends("IOSCallBackController", "OnDidReceiveMemoryWarning");
        Assert.Null(_world.Lua("return dropped[1]"));
        Assert.Single(_world.TakeErrors());
    }

    [Fact]
    public void A_picture_is_saved_whole_and_once_and_the_script_always_gets_an_answer()
    {
        Sarvil.SarvilState.main!["code"] = new Texture(4, 2, readable: true);
        string Save(string name) =>
            string.Concat(CallsOf(() => _world.Lua($"E.SaveQRcode(code, '{name}', Ear 'saved', Ear 'failed')")).Skip(1));
        string folder = _world.Runtime.Folders.Pictures;

        // The scanner is created by the first save and used again by the second.
        Assert.Equal("new(activity,null)scanFile(activity,[a.png],null,null)", Save("a"));
        Assert.Equal("scanFile(activity,[b.png],null,null)", Save("b"));
        Assert.Equal(4, Texture.FromBytes(File.ReadAllBytes(Path.Combine(folder, "a.png")), "a")!.Width);
        // A picture that is already there isn't scanned again, but the script hears saved all the
        // same.
        Assert.Equal("", Save("a"));
        Assert.Equal("saved, saved, saved", Heard);

        Save("../c");
        // A folder in the place of the partial file makes writing fail.
        Directory.CreateDirectory(Path.Combine(folder, "d.png.part"));
        Save("d");
        Phone.Answer(Activity, "checkSelfPermission", _ => -1);
        // Without the permission the save asks for it and reports failure at once, without waiting
        // for the answer.
        Assert.Equal("requestPermissions([android.permission.WRITE_EXTERNAL_STORAGE],3)", Save("e"));
        Assert.Equal(("failed, failed, failed", 2), (Heard, _world.TakeErrors().Count));
        // The search takes in subfolders, so a failed save that left a picture in one of them
        // would add to the two files of a and b.
        Assert.Equal(2, Directory.GetFiles(_world.Runtime.Folders.Persistent, "*.png", SearchOption.AllDirectories).Length);
    }

    /// <summary>
    /// Only the first result counts, and it must be true itself: 1 passes for true in a Lua
    /// condition but not here.
    /// </summary>
    [Theory]
    [InlineData("return true", "state 4, state 1")]
    [InlineData("return true, 'more'", "state 4, state 1")]
    [InlineData("return 1", "")]
    [InlineData("", "")]
    public void Only_true_keeps_a_recording(string answer, string states)
    {
        // The id has 36 characters, the length of a GUID with hyphens, and 1.5 is exact in binary,
        // so it can be compared with ==. The nil handler must not displace the first.
        _world.Lua($"""
            E.RegisteVoiceRecordEnd(function(id, seconds) assert(#id == 36 and seconds == 1.5); {answer} end)
            E.RegisteVoiceRecordEnd(nil)
            E.RegisteVoiceStateChanged(function(id, state) Ear 'state' (state) end)
            """);
        LogicManager.SpeechManager.OnVoiceRecordComplete([1], 1, 1.5f);
        _world.Frames(3);
        Assert.Equal(states, Heard);
    }

    [Fact]
    public void The_small_helpers_answer()
    {
        // The result of OrOperation lies above 2^31 and must not turn negative. The default is for
        // a key that was never set, so a stored empty string comes back as itself. EscapeURL
        // writes UTF-8 bytes, and %20 for a space.
        _world.Lua("""
            assert(E.AndOperation(12, 10) == 8 and E.OrOperation(0x80000000, 1) == 0x80000001)
            assert(E.GetLocalData('tune', 'none') == 'none' and E.GetLocalData('tune', nil) == nil)
            E.SetLocalData('tune', '')
            assert(E.GetLocalData('tune', 'none') == '')
            assert(E.EscapeURL('梅 &') == '%E6%A2%85%20%26' and E.IsNull(nil) and not E.IsNull(PlimmSDK_ExtTaiWan.Instance))
            assert(not pcall(E.SetLogType, 9))
            E.SetLogType(2)
            """);
        Assert.Equal(LogKind.Error, _world.Runtime.Log.LowestKind);
    }
}
