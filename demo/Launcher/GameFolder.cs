/*
 * Writes the four files through which a client reaches servers on this machine: the settings, two
 * texts with the HTTP address and one with the gate's address. Its single method overwrites them
 * on every call, so a folder that was used before gets the ports and photo keys of the world now
 * running.
 */
using System.Security.Cryptography;
using System.Text.Json;
using Corelay.Demo.Server;

namespace Corelay.Demo.Launcher;

/// <summary>The files by which a client finds the demo's servers.</summary>
public static class GameFolder
{
    private static readonly JsonSerializerOptions s_readable = new() { WriteIndented = true };

    public static void Prepare(string folder, int filesPort, int gatePort, PhotoKeys photoKeys)
    {
        string files = $"http://127.0.0.1:{filesPort}";
        // The photo keys have to be those the running server printed; the two random values are
        // drawn anew on each call.
        var settings = new
        {
            photoServer = files,
            photoKey = photoKeys.Key,
            photoDownloadSalt = photoKeys.DownloadSalt,
            versionServer = files,
            telemetryServer = files,
            bugLogServer = files,
            recognitionServer = files,
            recognitionSecret = RandomNumberGenerator.GetHexString(32, lowercase: true),
            signingKey = RandomNumberGenerator.GetHexString(32, lowercase: true),
            withPlatform = true,
        };
        // Creates the game folder too, so it has to come before the first write.
        Directory.CreateDirectory(Path.Combine(folder, "data"));
        File.WriteAllText(Path.Combine(folder, "settings.json"), JsonSerializer.Serialize(settings, s_readable));
        File.WriteAllText(Path.Combine(folder, "AssetBundleServerURL.txt"), $"|{files}");
        File.WriteAllText(Path.Combine(folder, "data", "web.txt"), files);
        File.WriteAllText(Path.Combine(folder, "data", "gate.txt"), $"127.0.0.1 {gatePort}");
    }
}
