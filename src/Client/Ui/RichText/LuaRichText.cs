using Sarvil;

/// <summary>The rich text that scripts use: its clicks go to script functions.</summary>
[CustomLuaClass]
public class LuaRichText : QyvRichText
{
    private ScriptSlot func, clickFunc, longPressFunc;

    public LuaRichText()
    {
        onLinkClick = link => func.Call(link);
        onClick = () => clickFunc.Call();
        onLongPress = () => longPressFunc.Call();
    }

    /// <summary>function(parameter), for a click on a link.</summary>
    public void SetLinkHandle(LuaFunction? handle) => func.Set(handle);

    /// <summary>function(), for a click beside the links.</summary>
    public void SetClickHandle(LuaFunction? handle) => clickFunc.Set(handle);

    /// <summary>function(), once when a press has lasted a second.</summary>
    public void SetLongPressHandle(LuaFunction? handle) => longPressFunc.Set(handle);

    protected override void ForgetListeners()
    {
        base.ForgetListeners();
        func.Clear();
        clickFunc.Clear();
        longPressFunc.Clear();
    }
}
