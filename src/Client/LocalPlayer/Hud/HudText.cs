namespace Corelay.LocalPlay;

/// <summary>How the HUD writes and draws its values.</summary>
internal static class HudText
{
    /// <summary>Who is alive has a bar that can be seen.</summary>
    private const float MinShare = 0.03f;

    /// <summary>A numbered text of the language tables; empty when it is missing.</summary>
    public static string Get(uint file, uint item) => DataManager.langDataProvider.GetLangFile(file)?[item] ?? "";

    public static string Fraction(long current, long max) => $"{current}/{max}";

    public static float BarShare(long current, long max) => current <= 0 || max <= 0 ? 0 : MathF.Max((float)current / max, MinShare);

    public static int WholeSeconds(float seconds) => (int)MathF.Ceiling(seconds);
}
