/*
 * Makes the clips for fighting, from the guard to death and birth. Named poses come first, each a
 * base pose plus text in which a later entry for a bone replaces the earlier one. The clips then
 * either pass through such poses at given seconds or compute a pose from t, the share of the clip
 * that has passed. Several clips share a pose, so a change to one pose shows in each of them.
 */
using static Corelay.Demo.Recipes.Noise;

namespace Corelay.Demo.Recipes;

internal static partial class PersonClips
{
    /// <summary>Each blow has a wind-up, a strike of two or three frames, and a follow-through that the eye can rest on.</summary>
    private static Clip[] Fighting()
    {
        // Left, across, wide, struck, thrust and thrown build on this and leave its leg and knee
        // angles alone, so the stance is set here for all of them.
        Pose lunge = Planted(s_guard
            + "leg_l -58 0 -6, knee_l 62 0 0, leg_r 34 0 8, knee_r 14 0 0, scarf 55 0 0, scarf_end 25 0 0, tail 35 0 0", 0.16f);
        // The head turns against the body to keep the eyes ahead: hips 40 and chest 34 are met by
        // -55, which leaves 19 degrees. The other twisted poses do the same.
        Pose right = s_guard
            + "hips 0 40 0, chest -4 34 0, head 0 -55 0, arm_r -100 70 0, elbow_r -35 0 0, hand_r 50 0 0, arm_l -70 30 0, scarf 25 0 -25";
        Pose left = lunge
            + "hips 0 -24 0, chest 16 -38 0, head -10 42 0, arm_r -78 -48 0, elbow_r -8 0 0, hand_r 84 0 0, arm_l 40 0 -45, scarf 55 0 45";
        // Sets the hips back to 0 because Attack6 spins the root instead.
        Pose across = lunge + "hips 0 0 0, chest 14 0 0, head -12 0 0, arm_r -86 8 0, elbow_r -4 0 0, hand_r 84 0 0, arm_l 20 0 -50";
        Pose wide = lunge
            + "hips 0 30 0, chest 8 32 0, head -8 -48 0, arm_r -92 66 0, elbow_r -4 0 0, hand_r 84 0 0, arm_l -30 0 -70, scarf 55 0 -45";
        // Lifts the hips by 0.42 for the leap in Attack3, between the crouch and struck.
        Pose raised = s_rising
            + "hips move 0 0.42 0, chest -18 0 0, arm_r -172 0 -8, elbow_r -40 0 0, hand_r 40 0 0, arm_l -165 0 8, elbow_l -40 0 0";
        Pose struck = lunge
            + "hips 0 0 0, chest 42 0 0, head -28 0 0, arm_r -92 -14 0, elbow_r 0 0 0, hand_r 68 0 0, arm_l -85 22 0, scarf 95 0 0";
        // The wind-up of both Attack4 and Attack7.
        Pose coiled = Planted(s_crouch + "hips 0 35 0, head -16 -35 0, arm_r 45 0 25, elbow_r -95 0 0, hand_r 25 0 0, arm_l -70 0 0");
        Pose thrust = lunge
            + "hips 14 -28 0, chest 22 -14 0, head -28 38 0, arm_r -122 36 0, elbow_r 0 0 0, hand_r 88 0 0, arm_l 60 0 -25, scarf 70 0 0";
        Pose drawn = s_guard + "hips 0 -25 0, chest -8 -35 0, head 0 50 0, arm_l -130 -70 0, elbow_l -75 0 0";
        Pose thrown = lunge + "hips 0 30 0, chest 16 24 0, head -12 -48 0, arm_l -104 -48 0, elbow_l -4 0 0, arm_r 35 0 40";
        // Attack7 ends in this pose, Attack8 starts from it and Attack9 holds it. The first two
        // use the same hips move of 0.25, so the height doesn't jump between them.
        Pose skyward = s_stand
            + "chest -12 0 0, head -24 0 0, arm_r -8 0 160, elbow_r 0 0 0, hand_r 88 0 0, arm_l -45 30 0, elbow_l -85 0 0, scarf 60 0 0";
        // Also the base of lying, which keeps its spread legs but replaces the arms and
        // straightens the chest.
        Pose spread = s_stand
            + "chest -14 0 0, head -18 0 0, arm_l -20 0 -105, arm_r -20 0 105, hand_r 80 0 0, leg_l 0 0 -16, leg_r 0 0 16, scarf 85 0 0";
        // Shared by Hurt, HurtBack and the first blow of Die.
        Pose hurt = s_guard
            + "hips move 0 -0.05 -0.1, chest -24 0 6, head -20 0 0, arm_l -45 0 -45, arm_r -35 0 50, scarf -4 0 0, tail -15 0 0";
        Pose lying = spread
            + "hips move 0 -0.5 -0.45, hips -86 0 0, chest 0 0 0, head 14 28 0, arm_l 0 0 -70, arm_r 0 0 60, knee_l 20 0 0, scarf -14 0 50";
        // Keyed times are seconds from the start. Holding a pose while only the scarf or chest
        // changes gives the follow-through: Attack3 hits at 0.34 and keeps struck until 0.54,
        // while the scarf sinks from 95 to 30. Attack1 ends 0.6 of the way from left to the guard
        // and Attack2 starts 0.4 of the way, so the two join closely. Attack6 makes 1440 / 360 = 4
        // whole turns in 1.6 seconds, so it ends facing as it began. In Die the hips rise from
        // -0.5 to -0.42 and fall back, a small bounce.
        return
        [
            new("FightIdle", 1, t => Breathing(Planted(s_guard + $"knee_l {40 + (6 * Wave(t))} 0 0, knee_r {32 + (6 * Wave(t))} 0 0"), t)
                + "head -6 -16 0"),
            Cycle("FightRun", s_run, t => Running(t) + $"arm_r {48 - (8 * Wave(t))} 0 38, elbow_r -10 0 0, hand_r 100 0 0"),
            Clip.Keyed("ToFight", (0, s_stand), (0.25f, s_guard)),
            Clip.Keyed("ToIdle", (0, s_guard), (0.2f, s_guard + "arm_r -40 0 60, hand_r 100 0 0"), (0.55f, s_stand)),
            Clip.Keyed("Attack1", (0, s_guard), (0.12f, right), (0.24f, left), (0.38f, left + "chest 18 -44 0"),
                (0.5f, Pose.Lerp(left, s_guard, 0.6f))),
            Clip.Keyed("Attack2", (0, Pose.Lerp(left, s_guard, 0.4f)), (0.12f, left + "arm_r -100 -70 0, elbow_r -50 0 0"), (0.24f, wide),
                (0.38f, wide + "chest 6 40 0"), (0.5f, Pose.Lerp(wide, s_guard, 0.7f))),
            Clip.Keyed("Attack3", (0, s_guard), (0.07f, s_crouch), (0.24f, raised), (0.34f, struck), (0.54f, struck + "scarf 30 0 0"),
                (0.7f, s_guard)),
            Clip.Keyed("Attack4", (0, s_guard), (0.08f, coiled), (0.17f, thrust), (0.38f, thrust + "scarf_end -20 0 0"), (0.5f, s_guard)),
            Clip.Keyed("Attack5", (0, s_guard), (0.16f, drawn), (0.27f, thrown), (0.44f, thrown + "chest 18 30 0"), (0.6f, s_guard)),
            new("Attack6", 1.6f,
                t => across + $"root 0 {-1440 * t} 0, chest 4 0 0, arm_r -88 85 0, arm_l -80 -85 0, scarf 75 0 -30, hips move 0 -0.06 0"),
            Clip.Keyed("Attack7", (0, s_guard), (0.25f, coiled), (0.6f, skyward),
                (1.4f, skyward + "hips move 0 0.25 0, knee_l 50 0 0, leg_l -30 0 0")),
            Clip.Keyed("Attack8", (0, skyward + "hips move 0 0.25 0"), (0.12f, spread), (0.6f, spread + "scarf 40 0 0"), (1, s_guard)),
            new("Attack9", 1, t => Streaming(skyward, t) + $"hips move 0 {0.2f + (0.04f * Wave(t))} 0"),
            Clip.Keyed("Hurt", (0, s_guard), (0.07f, hurt), (0.35f, s_guard)),
            Clip.Keyed("HurtBack", (0, s_guard), (0.08f, hurt + "hips -25 0 0, hips move 0 0.1 -0.2"), (0.35f, s_crouch), (0.55f, s_guard)),
            Clip.Keyed("Die", (0, s_guard), (0.15f, hurt), (0.5f, lying), (0.62f, lying + "hips move 0 -0.42 -0.48"), (0.8f, lying)),
            Clip.Keyed("Born1", (0, s_crouch), (0.35f, s_crouch + "head 20 0 0"), (0.6f, spread), (1, s_stand)),
        ];
    }
}
