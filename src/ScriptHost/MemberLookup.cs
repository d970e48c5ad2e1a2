using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Sarvil;

/// <summary>
/// Reads and writes members of host objects: the "__index" and "__newindex" of every registered type. A type's metatables form a chain
/// of parents, so each type remembers the members that scripts found so far in one flat table. A method is handed to the script; a
/// getter or setter is called on the spot.
/// </summary>
/// <remarks>
/// The machine keeps every text once, so a member's name is known by its address. The names that are remembered stay referenced
/// (<see cref="Known"/>), which keeps their addresses theirs. All memory here belongs to the script state and ends with it.
/// </remarks>
internal static unsafe class MemberLookup
{
    private const int Table = LuaIndexes.LUA_GLOBALSINDEX - 1;
    private const int Known = LuaIndexes.LUA_GLOBALSINDEX - 2;

    // A property is a table { getter, setter, address of the getter, address of the setter }; the addresses are those of host functions.
    internal const int Getter = 1;
    internal const int Setter = 2;
    internal const int GetterAddress = 3;
    internal const int SetterAddress = 4;

    private struct Member
    {
        public nint Name;

        /// <summary>The getter or setter; null for a method.</summary>
        public delegate*<nint, int> Access;

        /// <summary>Where the method stands in <see cref="Known"/>.</summary>
        public int Method;
    }

    private struct Members
    {
        public Member* First;
        public int Mask;
        public int Count;
    }

    internal static void PushReader(nint l) => Push(l, &Read);

    internal static void PushWriter(nint l) => Push(l, &Write);

    private static void Push(nint l, delegate* unmanaged[Cdecl]<nint, int> lookup)
    {
        Members* members = (Members*)LuaNative.lua_newuserdata(l, (nuint)sizeof(Members));
        *members = default;
        LuaNative.lua_createtable(l, 1, 0);
        Resize(l, members, 8);
        LuaNative.lua_pushcclosure(l, lookup, 2);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Read(nint l)
    {
        if (!LuaDLL.HasRoom(l)) return ScriptError.RaiseTooDeep(l);
        try
        {
            Members* members = (Members*)LuaNative.lua_touserdata(l, Table);
            Member* member = LuaNative.lua_type(l, 2) == (int)LuaTypes.LUA_TSTRING ? Find(members, NameAt(l, 2)) : null;
            if (member == null || member->Name == 0) member = Learn(l, members, GetterAddress);
            if (member == null) return Ask(l, SarvilState.Of(l).index_func, 1);
            if (member->Access != null) return member->Access(l);
            LuaNative.lua_rawgeti(l, Known, member->Method);
            return 1;
        }
        catch (Exception failure)
        {
            return ScriptError.Raise(l, failure);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Write(nint l)
    {
        if (!LuaDLL.HasRoom(l)) return ScriptError.RaiseTooDeep(l);
        try
        {
            Members* members = (Members*)LuaNative.lua_touserdata(l, Table);
            Member* member = LuaNative.lua_type(l, 2) == (int)LuaTypes.LUA_TSTRING ? Find(members, NameAt(l, 2)) : null;
            if (member == null || member->Name == 0) member = Learn(l, members, SetterAddress);
            if (member == null) return Ask(l, SarvilState.Of(l).newindex_func, 0);
            LuaNative.lua_remove(l, 2);
            member->Access(l);
            return 0;
        }
        catch (Exception failure)
        {
            return ScriptError.Raise(l, failure);
        }
    }

    private static nint NameAt(nint l, int index) => (nint)LuaNative.StringAt(l, index, null);

    /// <summary>The entry of a name, or the free one that it would take.</summary>
    private static Member* Find(Members* members, nint name)
    {
        int i = (int)((name >> 4) ^ (name >> 12)) & members->Mask;
        while (members->First[i].Name != name && members->First[i].Name != 0) i = (i + 1) & members->Mask;
        return members->First + i;
    }

    /// <summary>
    /// Searches the object's metatables. Null when there is nothing to remember: no such member, or one that script code answers.
    /// </summary>
    private static Member* Learn(nint l, Members* members, int addressKey)
    {
        int top = LuaNative.lua_gettop(l);
        try
        {
            if (LuaNative.lua_type(l, 2) != (int)LuaTypes.LUA_TSTRING || LuaNative.lua_getmetatable(l, 1) == 0) return null;
            while (LuaNative.lua_type(l, -1) == (int)LuaTypes.LUA_TTABLE)
            {
                LuaNative.lua_pushvalue(l, 2);
                LuaNative.lua_rawget(l, -2);
                switch ((LuaTypes)LuaNative.lua_type(l, -1))
                {
                    case LuaTypes.LUA_TFUNCTION when addressKey == GetterAddress:
                        return Remember(l, members, null);
                    case LuaTypes.LUA_TTABLE:
                        LuaNative.lua_rawgeti(l, -1, addressKey);
                        nint address = LuaNative.lua_touserdata(l, -1);
                        return address == 0 ? null : Remember(l, members, (delegate*<nint, int>)address);
                    case LuaTypes.LUA_TNIL:
                        break;
                    default:
                        return null;
                }
                LuaNative.lua_settop(l, -2);
                LuaDLL.lua_pushstring(l, "__parent");
                LuaNative.lua_rawget(l, -2);
                LuaNative.lua_remove(l, -2);
            }
            return null;
        }
        finally
        {
            LuaNative.lua_settop(l, top);
        }
    }

    /// <summary>Adds the member on the stack top under the name at position 2.</summary>
    private static Member* Remember(nint l, Members* members, delegate*<nint, int> access)
    {
        int place = (int)LuaNative.lua_objlen(l, Known);
        LuaNative.lua_rawseti(l, Known, place + 1);
        LuaNative.lua_pushvalue(l, 2);
        LuaNative.lua_rawseti(l, Known, place + 2);
        if (members->Count * 2 > members->Mask)
        {
            LuaNative.lua_pushvalue(l, Known);
            Resize(l, members, (members->Mask + 1) * 2);
            LuaNative.lua_settop(l, -2);
        }
        nint name = NameAt(l, 2);
        Member* member = Find(members, name);
        *member = new Member { Name = name, Access = access, Method = place + 1 };
        members->Count++;
        return member;
    }

    /// <summary>Moves the members to a larger block, which the table on the stack top keeps alive as its first value.</summary>
    private static void Resize(nint l, Members* members, int size)
    {
        Span<Member> old = members->Count == 0 ? default : new Span<Member>(members->First, members->Mask + 1);
        Member* block = (Member*)LuaNative.lua_newuserdata(l, (nuint)(size * sizeof(Member)));
        new Span<Member>(block, size).Clear();
        members->First = block;
        members->Mask = size - 1;
        foreach (Member member in old)
            if (member.Name != 0) *Find(members, member.Name) = member;
        LuaNative.lua_rawseti(l, -2, 1);
    }

    /// <summary>Leaves the access to the prelude's lookup function, which knows every kind of member and reports what is missing.</summary>
    private static int Ask(nint l, LuaFunction lookup, int resultCount)
    {
        int argumentCount = LuaNative.lua_gettop(l);
        lookup.push(l);
        LuaNative.lua_insert(l, 1);
        return LuaNative.lua_pcall(l, argumentCount, resultCount, 0) == 0 ? resultCount : ScriptError.Raise(l, LuaDLL.lua_tostring(l, -1));
    }
}
