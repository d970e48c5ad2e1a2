// What scripts see of the engine: all its public classes, the number types under the engine's name, and the events of its controls.

using System.Numerics;
using Engine;
using Sarvil;

[assembly: LuaBindList("BindEngine", 0)]
[assembly: ExposeNamespaceToLua(typeof(EngineObject))]

// The run and its frames are the host's.
[assembly: ExposeToLua(typeof(Runtime), Except = [".ctor", nameof(Runtime.Run), nameof(Runtime.Frame), nameof(Runtime.Dispose)])]
[assembly: ExposeToLua(typeof(Clock), Except = [nameof(Clock.ManualStep), nameof(Clock.BudgetClock)])]

// Scripts calculate with values of their own (ValueTypes.lua). From the host they take what only the engine knows.
[assembly: ExposeToLua(typeof(Vector2), "Engine.Vector2", ExtensionsOnly = true)]
[assembly: ExposeToLua(typeof(Vector3), "Engine.Vector3", ExtensionsOnly = true)]
[assembly: ExposeToLua(typeof(Vector4), "Engine.Vector4", ExtensionsOnly = true)]
[assembly: ExposeToLua(typeof(Quaternion), "Engine.Quaternion", ExtensionsOnly = true)]
[assembly: OverloadLuaClass(typeof(Vector2), typeof(Maths))]
[assembly: OverloadLuaClass(typeof(Vector3), typeof(Maths))]
[assembly: OverloadLuaClass(typeof(Quaternion), typeof(Maths))]

[assembly: ExposeToLua(typeof(UiEvent<BaseEventData>), "LuaEngineEvent_BaseEventData")]
[assembly: ExposeToLua(typeof(UiEvent<Vector2>), "LuaEngineEvent_Vector2")]
[assembly: ExposeToLua(typeof(UiEvent<bool>), "LuaEngineEvent_bool")]
[assembly: ExposeToLua(typeof(UiEvent<float>), "LuaEngineEvent_float")]
[assembly: ExposeToLua(typeof(UiEvent<int>), "LuaEngineEvent_int")]
[assembly: ExposeToLua(typeof(UiEvent<string>), "LuaEngineEvent_string")]
