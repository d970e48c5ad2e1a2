/*
 * Checks the vector, rotation and colour values that scripts calculate with, and their exchange
 * with the host. The constructor defines short names for the types and the script function show,
 * which the expressions rely on. Results are compared as text, through show where rounding matters
 * and through a value's own text elsewhere.
 */
using System.Numerics;

namespace ScriptHost.Tests.Marshalling;

[Collection("Runtime")]
public sealed class ValueTypeTests : ScriptFixture
{
    /// <summary>
    /// show works for values of any length because it goes by #v. It adds 0.00001 before formatting
    /// so that results just under a rounding limit do not tip downwards, and turns "-0.00" into
    /// "0.00" so that the sign of a tiny error does not show.
    /// </summary>
    public ValueTypeTests() => Run("""
        V2, V3, V4, Q, C = Engine.Vector2, Engine.Vector3, Engine.Vector4, Engine.Quaternion, Engine.Color
        -- Components with two decimals.
        function show(v)
          local texts = {}
          for i = 1, #v do texts[i] = ("%.2f"):format(v[i] + 0.00001):gsub("^%-0.00$", "0.00") end
          return table.concat(texts, " ")
        end
        """);

    /// <summary>
    /// Slerp blends length as well as direction: halfway between lengths 1 and 3 the length is 2,
    /// or 1.41 along both axes. RotateTowards may turn by a right angle and grow by 1, which gives
    /// length 2 straight up. Lerp stops at its end, so a factor of 2 gives V2.one. Vectors compare
    /// with a small tolerance, colours exactly.
    /// </summary>
    [Theory]
    [InlineData("show(V3(1, 2)), show(C(1, 0, 0)), show(V3.up)", "1.00 2.00 0.00 1.00 0.00 0.00 1.00 0.00 1.00 0.00")]
    [InlineData("V3(1, 2, 3), V2(1, 2), Q.identity",
        "Vector3(1.000000,2.000000,3.000000) Vector2(1.000000,2.000000) Quaternion(0.000000,0.000000,0.000000,1.000000)")]
    [InlineData("show(V3(0, 0, 0.000001).normalized), V2(0, 0).normalized.x ~= 0", "0.00 0.00 0.00 true")]
    [InlineData("V3(1, 1, 1) == V3(1.000001, 1, 1), C(1, 1, 1) == C(1.000001, 1, 1)", "true false")]
    [InlineData("show(2 * V3.one * 3 - V3.right / 2), show(-V3.up)", "5.50 6.00 6.00 0.00 -1.00 0.00")]
    [InlineData("show(V3.Slerp(V3.right, V3.up * 3, 0.5)), show(V3.Slerp(V3.forward, V3.back, 0.5))", "1.41 1.41 0.00 -1.00 0.00 0.00")]
    [InlineData("show(V3.RotateTowards(V3.right, V3.up * 3, math.pi / 2, 1)), show(V3.MoveTowards(V3.zero, V3.up * 3, 2))",
        "0.00 2.00 0.00 0.00 2.00 0.00")]
    [InlineData("show(V3.Reflect(V3(1, -1, 0), V3.up)), show(V3.ProjectOnPlane(V3(1, 2, 3), V3.up)), V3.Angle(V3.up, V3.up * 2)",
        "1.00 1.00 0.00 1.00 0.00 3.00 0")]
    [InlineData("show(Q.Normalize(Q(0, 0, 0, 2))), show(Q.Euler(0, 90, 0) * V3.forward)", "0.00 0.00 0.00 1.00 1.00 0.00 0.00")]
    [InlineData("show(Q.Euler(10, 20, 30).eulerAngles), show(Q.Euler(V3(0, 90, 0)) * Q.Euler(0, 90, 0))",
        "10.00 20.00 30.00 0.00 1.00 0.00 0.00")]
    [InlineData("show(C.Lerp(C.black, C.white, 0.25)), show(C.white.linear), C.grey.grayscale",
        "0.25 0.25 0.25 1.00 1.00 1.00 1.00 1.00 0.5")]
    [InlineData("V2.Distance(V2(1, 1), V2(4, 5)), V2.Dot(V2(1, 2), V2(3, 4)), show(V2.Lerp(V2.zero, V2.one, 2))", "5 11 1.00 1.00")]
    [InlineData("show(V2.ClampMagnitude(V2(3, 4), 1)), show(V4.MoveTowards(V4.zero, V4(0, 0, 0, 4), 1))", "0.60 0.80 0.00 0.00 0.00 1.00")]
    [InlineData("show(V4.Project(V4.one, V4(0, 2))), show(V4.Normalize(V4(0, 0, 3, 4)))", "0.00 1.00 0.00 0.00 0.00 0.00 0.60 0.80")]
    [InlineData("show(Q.Inverse(Q.Euler(10, 20, 30)) * Q.Euler(10, 20, 30))", "0.00 0.00 0.00 1.00")]
    [InlineData("V3.one.w", "[string \"temp buffer\"]:1: Not found w")]
    [InlineData("V3.one * V3.one", "[string \"temp buffer\"]:1: unexpect type of arguments, got table,table")]
    public void Values_calculate_in_the_script(string expression, string values) => Assert.Equal(values, Text(expression));

    [Fact]
    public void A_damped_movement_comes_to_rest_at_its_target()
    {
        // SmoothDamp changes the velocity table that it is given, and the next call goes on from
        // there. Without that, the second step would cover 0.08 again instead of reaching 0.29.
        Run("""
            x, velocity, way = V3(0, 0, 0), V3(0, 0, 0), {}
            for i = 1, 4 do x = V3.SmoothDamp(x, V3(10, 0, 0), velocity, 0.3, nil, 0.02) way[i] = x.x end
            """);
        Assert.Equal("0.08 0.29 0.61 1.00", Text("show(way)"));
        Frames(1);
        // This time the step length is left out, and after 200 calls both the distance and the
        // velocity must have died down.
        Run("for i = 1, 200 do x = V3.SmoothDamp(x, V3(10, 0, 0), velocity, 0.3) end");
        Assert.Equal("10.00 0.00 0.00 0.00 0.00 0.00", Text("show(x), show(velocity)"));
    }

    [Fact]
    public void Blending_rotations_leaves_them_as_they_were()
    {
        // Dividing by -1 flips all components of b but describes the same rotation. Slerp has to
        // allow for the sign to reach 55 degrees, halfway between 10 and 100, and must do so
        // without changing b, whose y stays negative.
        Run("a, b = Q.Euler(0, 10, 0), Q.Euler(0, 100, 0) / -1  c = Q.Slerp(a, b, 0.5)");
        Assert.Equal("0.00 55.00 0.00 true true", Text("show(c.eulerAngles), a == Q.Euler(0, 10, 0), b.y < 0"));
    }

    [Fact]
    public void A_rotation_is_set_by_the_host()
    {
        // All three ways change the rotation in place. Forward ends up at right, up and right
        // again, the last by a quarter turn about the y axis.
        Run("""
            q = Q.identity q:SetLookRotation(V3.right)
            p = Q.identity p:SetFromToRotation(V3.forward, V3.up)
            r = Q.identity r.eulerAngles = V3(0, 90, 0)
            """);
        Assert.Equal("1.00 0.00 0.00 0.00 1.00 0.00 1.00 0.00 0.00",
            Text("show(q * V3.forward), show(p * V3.forward), show(r * V3.forward)"));
    }

    [Fact]
    public void The_host_reads_a_value_however_its_table_was_built()
    {
        // grown receives its components from the last to the first and past its metatable, so it
        // grows differently from plain. The host must read both alike.
        Run("plain = V3(1, 2, 3)  grown = setmetatable({}, getmetatable(plain))  for i = 3, 1, -1 do rawset(grown, i, i) end");
        Assert.Equal(new Vector3(1, 2, 3), State["plain"]);
        Assert.Equal(new Vector3(1, 2, 3), State["grown"]);
        State["back"] = new Quaternion(1, 2, 3, 4);
        Assert.Equal("1.00 2.00 3.00 4.00", Text("show(back)"));
    }
}
