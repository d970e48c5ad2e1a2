/*
 * Checks plain arithmetic, so it passes whenever the test runner itself works.
 */
namespace Engine.Tests;

public class Smoke
{
    [Fact]
    public void Runs() => Assert.Equal(4, 2 + 2);
}
