using System.Text;

namespace Sarvil;

/// <summary>Gives scripts their own vectors, rotations and colours in the place of the bound ones.</summary>
public class SarvilValueType : SarvilObject
{
    /// <summary>Runs once, after all classes were bound.</summary>
    public static void reg(nint l)
    {
        SarvilState.Of(l).doString(Encoding.UTF8.GetString(ScriptText.Bytes("ValueTypes.lua")), "ValueTypeScript");
        foreach (ValueType type in Enum.GetValues<ValueType>())
        {
            LuaDLL.lua_getglobal(l, $"Engine.{type}.Instance");
            if (LuaDLL.lua_istable(l, -1)) LuaDLL.SetValueMetatable(l, type);
            else LuaDLL.lua_pop(l, 1);
        }
    }
}
