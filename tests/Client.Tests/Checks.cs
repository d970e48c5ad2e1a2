using System.Numerics;

namespace Client.Tests;

/// <summary>What tests of all folders ask about places.</summary>
internal static class Checks
{
    public static void AssertNear(Vector3 expected, Vector3 actual, float tolerance = 0.001f) =>
        Assert.True(Vector3.Distance(expected, actual) <= tolerance, $"{actual} isn't within {tolerance} of {expected}");
}
