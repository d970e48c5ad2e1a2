// Scripts find the functions of Util that work on an object also as methods of that object: transform:SetInvalidPos().

using Engine;
using Sarvil;

[assembly: ExposeToLua(typeof(SceneObject))]
[assembly: ExposeToLua(typeof(Transform))]
[assembly: OverloadLuaClass(typeof(SceneObject), typeof(Util))]
[assembly: OverloadLuaClass(typeof(Transform), typeof(Util))]
