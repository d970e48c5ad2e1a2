// The lists and texts of the class library that scripts work with.

using Engine;
using Sarvil;

[assembly: ExposeToLua(typeof(List<int>), "ListInt")]
[assembly: ExposeToLua(typeof(List<string>), "ListString")]
[assembly: ExposeToLua(typeof(List<LuaTable>), "ListData")]
[assembly: ExposeToLua(typeof(List<Sprite>), "ListSprite")]
[assembly: ExposeToLua(typeof(string), "String")]
