namespace Sarvil;

/// <summary>What a script passes in the place of an out argument: <c>Tolk.out</c>.</summary>
public sealed class LuaOut;

/// <summary>Stands for the static side of a type that has no bindings.</summary>
public sealed class LuaClassObject(Type cls)
{
    public Type GetClsType() => cls;
}
