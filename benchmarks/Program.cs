using Corelay.Bench;

// One measurement beside what people would use instead, in the same run.
var benchmarks = new Dictionary<string, Action>
{
    ["tables"] = Tables.Run,
};

if (args is [string name] && benchmarks.TryGetValue(name, out Action? run))
{
    run();
    return 0;
}
Console.WriteLine("./bench NAME, one of: " + string.Join(", ", benchmarks.Keys.Order()));
return args.Length == 0 ? 0 : 1;
