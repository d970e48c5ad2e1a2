namespace Corelay.Resources;

// Stands in for what other parts of the client will offer. Each member goes when its owner arrives.
internal static class NotYetHere
{
    public static string GetSpeRes() => "";

    public static object? PCallMethod(string module, string function, params object[] arguments) => null;

    public static byte[]? GetPkgFileData(string path) => null;
}
