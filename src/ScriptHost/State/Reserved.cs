namespace Sarvil;

/// <summary>
/// Registry references that every state keeps for the bridge itself. They are taken before anything else asks for a reference,
/// so they are the same numbers in every state and reading one costs a single array access.
/// </summary>
internal static class Reserved
{
    // In the order in which Access.lua returns them.
    internal const int Read = 1;
    internal const int Write = 2;
    internal const int Equal = 3;
    internal const int Next = 4;
    internal const int Text = 5;
    internal const int Traceback = 6;
    internal const int Room = 7;
    internal const int TooDeep = 8;
    internal const int Collect = 9;
    internal const int Allocate = 10;
    internal const int TimerOwners = 11;
    internal const int AccessCount = 11;

    /// <summary>The state's own pointer, for finding the state from one of its coroutines.</summary>
    internal const int MainState = AccessCount + 1;

    /// <summary>The first of the instance metatables of the value types, in the order of <see cref="ValueType"/>.</summary>
    internal const int ValueTypes = MainState + 1;

    /// <summary>
    /// The hook that raises a host function's error, and the debug library's table of hooks; see <see cref="ScriptError"/>.
    /// </summary>
    internal const int Raise = ValueTypes + ValueTypeCount;
    internal const int Hooks = Raise + 1;
    internal const int Last = Hooks;

    internal const int ValueTypeCount = 5;
}

/// <summary>The value types that live in the scripts as plain tables.</summary>
internal enum ValueType
{
    Vector2,
    Vector3,
    Vector4,
    Quaternion,
    Color,
}
