using System.Diagnostics;
using System.Reflection;
using Engine;

namespace Corelay.DLL.QNT;

/// <summary>
/// Remembers where each traced engine object was made until it is destroyed, for hunting leaks. It is off unless a developer gives
/// the run one: <c>Runtime.Current.Set(new ProfilerTracer())</c>.
/// </summary>
public sealed class ProfilerTracer
{
    private const int MaxFrames = 32;

    private readonly Dictionary<EngineObject, Allocation> _living = new(ReferenceEqualityComparer.Instance);

    /// <param name="Frames">The host's call stack, innermost first.</param>
    public sealed record Allocation(string Category, string Name, IReadOnlyList<string> Frames);

    public static ProfilerTracer? MainTracer => Runtime.Current.Find<ProfilerTracer>();

    public IReadOnlyCollection<Allocation> Living => _living.Values;

    public void RecordCustomAlloc(EngineObject made, string category, int skipFrames)
    {
        IEnumerable<StackFrame> frames = new StackTrace(skipFrames + 1).GetFrames().Take(MaxFrames);
        _living[made] = new Allocation(category, made.Name, [.. frames.Select(frame => Describe(frame.GetMethod()))]);
    }

    public void RecordCustomFree(EngineObject destroyed) => _living.Remove(destroyed);

    /// <summary>As in "Outer.Inner.Load[Sprite](String name, Int32 size)".</summary>
    public static string Describe(MethodBase? method)
    {
        if (method is null) return "";
        string typeArguments =
            method.IsGenericMethod ? $"[{string.Join(',', method.GetGenericArguments().Select(type => type.Name))}]" : "";
        IEnumerable<string> parameters = method.GetParameters().Select(parameter => $"{parameter.ParameterType.Name} {parameter.Name}");
        return $"{method.DeclaringType?.FullName?.Replace('+', '.')}.{method.Name}{typeArguments}({string.Join(", ", parameters)})";
    }
}
