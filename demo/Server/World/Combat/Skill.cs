using System.Numerics;

namespace Corelay.Demo.Server;

/// <summary>A row of rules/skills.csv: who has a skill, and what its hits do.</summary>
public sealed class SkillRule
{
    /// <summary>The level 0 is for skills that no hero casts himself; the slot -1 for those without a button of their own.</summary>
    public int SkillId, Slot, Level, Percent, Buff, Shield;
    public float BuffSeconds, KnockBack;
    public string Needs = "";
}

/// <param name="OneKey">One key plays all postures; otherwise each key plays one.</param>
/// <param name="Groups">The bits by which it can be forbidden.</param>
public sealed record Skill(SkillRule Rule, bool OneKey, float Cooldown, uint Groups, Posture[] Postures)
{
    public int Id => Rule.SkillId;

    public float Reach => Postures[0].Reach;
}

/// <param name="FreeAfter">Seconds after which the next cast may begin.</param>
public sealed record Posture(float Seconds, float FreeAfter, float Reach, bool NeedsTarget, Dash? Dash, Strike[] Strikes);

public sealed record Dash(float Distance, float Speed, float StopBefore);

public sealed record Bullet(bool Bursts, float Seconds, float Degrees, float Speed);

public enum StrikeShape
{
    Rectangle = 1,
    Circle,
    Fan,
}

public enum StrikeCentre
{
    Caster,
    Target,
    Launch,
}

/// <summary>A moment of a time line at which all who stand in a shape are hit, or a bullet leaves that carries the shape.</summary>
/// <param name="Offset">Of the shape's centre: to the right, and forward.</param>
/// <param name="Size">Radius, or half the rectangle's width.</param>
/// <param name="Length">Half the rectangle's length, or the fan's degrees.</param>
public sealed record Strike(float Time, StrikeShape Shape, StrikeCentre Centre, Vector2 Offset, float Size, float Length, int MaxTargets)
{
    /// <summary>What the time line plays on those whom it hits.</summary>
    public short Effect { get; init; }

    public short Sound { get; init; }

    public float StunSeconds { get; init; }

    public Bullet? Bullet { get; init; }

    /// <summary>The red fan that announces a bullet. Whoever has left it is safe, though the bullet may pass close by.</summary>
    public Strike? Warning { get; init; }

    public bool NeedsTalent { get; init; }

    /// <param name="margin">How far outside the shape still counts.</param>
    public bool Covers(Vector2 centre, Vector2 forward, Vector2 point, float margin)
    {
        var right = new Vector2(forward.Y, -forward.X);
        Vector2 away = point - centre - (right * Offset.X) - (forward * Offset.Y);
        float ahead = Vector2.Dot(away, forward), distance = away.Length();
        return Shape switch
        {
            StrikeShape.Rectangle => MathF.Abs(ahead) <= Length + margin && MathF.Abs(Vector2.Dot(away, right)) <= Size + margin,
            StrikeShape.Fan => distance <= Size + margin && ahead + margin >= distance * MathF.Cos(float.DegreesToRadians(Length / 2)),
            _ => distance <= Size + margin,
        };
    }
}
