namespace Corelay.TestSupport;

/// <summary>Tests that try chance after chance run few rounds, and all of them with CORELAY_ENDURANCE=full in the environment.</summary>
public static class Endurance
{
    public static int Rounds(int few, int full) => Environment.GetEnvironmentVariable("CORELAY_ENDURANCE") == "full" ? full : few;
}
