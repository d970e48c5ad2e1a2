/*
 * Starts a script server and compares what it has bound with a table of the names, host classes
 * and parents that scripts count on. The table is plain text with one class to a line, which the
 * first test takes apart and checks through IsBound. It gathers all mismatches before it fails, so
 * one run shows the whole list. The second test calls helpers from Lua as methods of the objects
 * that they work on.
 */
using System.Reflection;
using Engine;
using Sarvil;

namespace Client.Tests.ScriptApi;

/// <summary>The game's own classes that scripts rely on, by the names and parents that they have there.</summary>
[Collection("Runtime")]
public sealed class BoundClassesTests : IDisposable
{
    // Script name, host class if it is called otherwise, and parent.
    private const string Classes = """
        ListInt              System.Collections.Generic.List`1[System.Int32]
        String               System.String
        Export2Lua
        LuaHelper
        LuaHandle
        LuaCSVObject
        ResourceManager      : Manager
        EventManager         : Manager
        GameManager          : Manager
        LogicManager         : Manager
        LuaManager           : Manager
        NetworkManager       : Manager
        ObjectPoolManager    : Manager
        SoundManager         : Manager
        TimerManager         : Manager
        QualityLevels
        ActorShowImageUtil
        CharCreateShow       : Component
        EffectFade           : Component
        Util
        SettingManager       : Manager
        QualityManager       : Manager
        ListBox              : Component
        ListItem             : Component
        LuaListBox           : ListBox
        LuaListItem          : ListItem
        ListData             System.Collections.Generic.List`1[[Sarvil.LuaTable, ScriptHost]]
        ListBoxUnequalHeight : LuaListBox
        ListBoxVHeight       : LuaListBox
        UpdateComponent      : Component
        LateUpdateComponent  : Component
        UISpriteAnimation    : Component
        ListSprite           System.Collections.Generic.List`1[[Engine.Sprite, Engine]]
        FPSCounter           : Component
        FloatTipType
        FloatTip             PanelFloatTip
        NumTextType
        NumText
        EffectInstance
        UIEffectInstance
        MapComponent         : Component
        UIParticleMask       : RectMask
        ImageFocus           : Component
        CommonModelType
        QyvRichText          : Graphic
        LuaRichText          : QyvRichText
        WordArt              : Shadow
        FullscreenImageScaler : Component
        UIPassEvent          : Component
        LuaAnimationCallBack : Component
        MoveObject2Object    : Component
        MoveCamera           : Component
        UIAudioSession
        AudioSession         SoundManager+AudioSession
        ActorShowImage       : Component
        UIGradient           : MeshEffect
        PhotoComponent       : Component
        UISceneModelUitl
        UISceneModel         : Component
        ListString           System.Collections.Generic.List`1[System.String]
        ShadowUISceneCamera  : Component
        PlimmSDK_ExtTaiWan   : Component
        BrisaLogger
        CrashReports         Corelay.Platform.CrashReports
        HanGuoAndroidCallback : Component
        SDKInterfaceHanGuoSDKExtra
        """;

    private readonly TestRun _run = new();

    public void Dispose()
    {
        _run.Dispose();
    }

    [Fact]
    public void Every_class_is_bound_under_its_name_and_parent()
    {
        SarvilSvr server = new();
        // Binding happens in here, so the tables of the classes can be looked up only afterwards.
        server.init(null, null);
        List<string> wrong = [];
        foreach (string line in Classes.Split('\n'))
        {
            // The parent follows the colon. "ListBox : Component" gives two parts, while "Util"
            // gives one and its parent is not checked.
            string[] parts = line.Split(':', StringSplitOptions.TrimEntries);
            // The limit of two keeps a host name whole that has a space of its own, as in
            // "[[Engine.Sprite, Engine]]".
            string[] names = parts[0].Split(' ', 2, StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries);
            // With no separate host name the array has one entry, so the last one is the script
            // name itself.
            string hostName = names[^1];
            // Names without an assembly are first sought among the game's classes. Type.GetType
            // then finds those of the core library and those that name their assembly, such as the
            // lists.
            Type? type = typeof(Main).Assembly.GetType(hostName) ?? Type.GetType(hostName);
            // The checks build on one another, so a line reports only its first mismatch. The
            // message for an unbound class spells out the attribute to add, with the script name
            // in it only where that differs from the class name: PanelFloatTip needs ("FloatTip"),
            // ListBox needs none.
            if (type == null)
                wrong.Add($"{names[0]}: there is no class {hostName}");
            else if (!IsBound(server.luaState!, names[0], type))
                wrong.Add($"{names[0]}: mark {type} with [CustomLuaClass{(type.Name == names[0] ? "" : $"(\"{names[0]}\")")}]");
            else if (parts.Length > 1 && type.BaseType!.Name != parts[1])
                wrong.Add($"{names[0]}: derives from {type.BaseType}, not from {parts[1]}");
        }
        Assert.True(wrong.Count == 0, string.Join('\n', wrong));
    }

    [Fact]
    public void Helpers_are_also_methods_of_the_objects_they_work_on()
    {
        SarvilSvr server = new();
        server.init(null, null);
        // The colon looks the helper up on the object and passes the object as first argument, so
        // a helper bound only to its own static class would not be found. The answer joins the
        // invalid position's "false" and the new layer 7.
        Assert.Equal("false 7", server.luaState!.doString("""
            local stone = Engine.SceneObject("stone")
            stone:SetLayerRecursively(7)
            stone.Transform:SetInvalidPos()
            return tostring(stone.Transform:IsValidPos()) .. " " .. stone.Layer
            """));
    }

    private static bool IsBound(SarvilState state, string scriptName, Type type)
    {
        using LuaTable? table = state[scriptName] as LuaTable;
        // For an enum it is enough that a table exists under the name; the type behind it is not
        // compared.
        if (table is null || type.IsEnum)
            return table is not null;
        // Comparing the full name catches another class that is bound under the same script name.
        return type.AssemblyQualifiedName!.Equals(table["__fullname"]);
    }
}
