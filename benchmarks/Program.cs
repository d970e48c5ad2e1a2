using System.Reflection;
using Corelay.Bench;

// A benchmark is one class with [Benchmark("name", "what it measures")] and a static method Run.
Dictionary<string, Type> benchmarks = Assembly.GetExecutingAssembly().GetTypes()
    .Where(type => type.IsDefined(typeof(BenchmarkAttribute)))
    .ToDictionary(type => type.GetCustomAttribute<BenchmarkAttribute>()!.Name);

if (args.Length == 1 && benchmarks.TryGetValue(args[0], out Type? chosen))
{
    chosen.GetMethod("Run", BindingFlags.Public | BindingFlags.Static)!.CreateDelegate<Action>()();
    return 0;
}

foreach ((string name, Type type) in benchmarks.OrderBy(entry => entry.Key))
    Console.WriteLine($"{name,-10} {type.GetCustomAttribute<BenchmarkAttribute>()!.Purpose}");
return args.Length == 0 ? 0 : 1;
