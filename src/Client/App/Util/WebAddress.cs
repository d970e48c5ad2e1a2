namespace Corelay.App;

/// <summary>What may be done with an address that scripts or settings give.</summary>
public static class WebAddress
{
    /// <summary>An absolute HTTP or HTTPS address: not a file, and nothing that starts a program.</summary>
    public static bool IsHttp(string? address) => Read(address) is not null;

    /// <summary>Fit for secrets and personal data: they travel encrypted or stay within this machine.</summary>
    public static bool IsConfidential(string? address) => Read(address) is { Scheme: "https" } or { IsLoopback: true };

    private static Uri? Read(string? address) =>
        Uri.TryCreate(address, UriKind.Absolute, out Uri? uri) && uri.Scheme is "http" or "https" ? uri : null;
}
