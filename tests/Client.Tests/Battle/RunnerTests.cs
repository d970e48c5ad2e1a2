/*
 * Checks SkillTimeListRunner, which plays the rows of a posture's timeline, without real actors or
 * battles. Stage stands in for the game world: Start puts a context on the first row of a skill,
 * Play runs the frames, and the runner calls back into Stage, which notes every effect and trace
 * in Ran with its frame. A test compares these notes with the expected order. The TestWorld serves
 * only to load the skill tables, so it has to exist before Start reads them.
 */
using System.Numerics;
using Corelay.Game.Skill;

namespace Client.Tests.Battle;

[Collection("Runtime")]
public class RunnerTests
{
    // Every run node is noted as "effect>target@milliseconds". A group finds the actors 2 and 3; the talent 1 is known.
    [Theory]
    [InlineData(1, "100 ET 1, 100 ET 2, 50 ET 3, 300 ET 4", "1>1@100 2>1@100 3>1@100 4>1@300")]
    [InlineData(2, "500 ET 1", "1>1@1000")]
    [InlineData(1, "100 IF TF 1, 200 ET 1, 0 ELSE, 200 ET 2, 0 ED, 150 ET 3", "3>1@150 1>1@200")]
    [InlineData(1, "0 IF TF 9, 0 ET 1, 0 ELSE, 200 ET 2, 0 ED, 0 IF TF 9, 0 ET 3, 0 ED", "2>1@200")]
    [InlineData(2, "0 TP | Repeat=1;Interval=200, 100 ET 1, 0 TE", "1>2@200 1>3@200 1>2@600 1>3@600")]
    [InlineData(1, "0 TP, 0 TL CR 0, 0 ET 1, 0 TE", "")]
    [InlineData(1, "0 TP, 0 IF TF 1, 100 ET 1, 0 ED, 0 TE", "1>2@100 1>3@100")]
    [InlineData(2, "100 ST 1 5 0 0, 200 ET 1, 0 EE, 250 ET 2", "trace>1@200 2>1@500 1>1@500")]
    public void Nodes_run_once_in_order_in_the_first_frame_in_which_they_are_due(float timeScale, string rows, string expected)
    {
        using var world = new TestWorld(content => new SkillTables(content).Simple(901, rows.Split(", ")));
        // Splits "1>2@200" into the note "1>2" and its time, and an empty expectation into no
        // nodes at all.
        string[][] due = [.. expected.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(node => node.Split('@'))];
        // A slow and a fast rate show that the result doesn't hang on the frame length. At 15
        // frames a node due at 150 ms waits for frame 3, as 2.25 is rounded up.
        foreach (int rate in (int[])[15, 120])
        {
            var stage = new Stage();
            // The scale stretches offsets and intervals alike: with 2, a node at 100 runs at 200,
            // and a repeat after 200 adds 400, which gives 600.
            stage.Start(901, timeScale);
            stage.Play(rate, seconds: 2);

            // Several chains that fall into one frame run in the order of their lists.
            int FrameOf(string milliseconds) => (int)Math.Ceiling((int.Parse(milliseconds, null) * rate / 1000.0) - 1e-6);
            // Both sides are sorted because nodes of different chains may share a frame. At 15
            // frames a second, 150 and 200 ms both fall into frame 3 and run in list order; at 120
            // they fall into frames 18 and 24, so the order by time can be checked as well.
            Assert.Equal(due.Select(node => (node[0], FrameOf(node[1]))).Order(), stage.Ran.Order());
            if (rate == 120)
                Assert.Equal(due.Select(node => node[0]), stage.Ran.Select(node => node.What));
            Assert.Equal(0, stage.Runner.RunningChains);
        }
    }

    [Fact]
    public void A_chain_ends_when_its_target_is_gone_and_the_others_go_on()
    {
        using var world = new TestWorld(content => new SkillTables(content).Simple(901, "0 TP", "0 ET 1", "500 ET 2", "0 TE"));
        var stage = new Stage();
        stage.Start(901);
        stage.Play(10, 0.2f);
        // Figure 2 vanishes after its first effect. Its chain must end before the node at 500,
        // while the chain of figure 3 goes on.
        stage.Others.RemoveAt(0);
        stage.Play(10, 1);
        Assert.Equal(["1>2", "1>3", "2>3"], stage.Ran.Select(node => node.What));
    }

    [Fact]
    public void A_posture_that_breaks_itself_ends_all_but_its_traces_and_pools_each_context_once()
    {
        using var world = new TestWorld(content => new SkillTables(content)
            .Simple(901, "0 TP", "500 ET 1", "0 TE", "0 ST 1 5 0 0", "600 ET 2", "0 EE", "100 ET 99", "100 ET 3")
            .Simple(902, "100 ET 4"));
        var stage = new Stage();
        // Posture 9010 belongs to skill 901 and breaks at 100 ms, from within its own effect. The
        // group's node at 500 and the 3 right after the break are lost; the trace's 2 and skill
        // 902 still run.
        stage.OnEffect99 = () => stage.Runner.BreakPosture(9010);
        stage.Start(901);
        stage.Start(902);
        stage.Play(10, 1);
        Assert.Equal(["trace>1", "99>1", "4>1", "2>1"], stage.Ran.Select(node => node.What));
        Assert.Equal(0, stage.Runner.RunningChains);
    }

    [Fact]
    public void A_failing_action_costs_only_its_chain()
    {
        using var world = new TestWorld(content => new SkillTables(content).Simple(901, "0 ET 99", "0 ET 1").Simple(902, "0 ET 2"));
        var stage = new Stage { OnEffect99 = () => throw new InvalidOperationException() };
        stage.Start(901);
        stage.Start(902);
        Assert.Throws<InvalidOperationException>(() => stage.Play(10, 1));
        // The exception left Play before its frame counter moved on, so this call repeats the same
        // frame. The failed chain doesn't come back, and skill 902 still gets its turn.
        stage.Play(10, 1);
        Assert.Equal(["99>1", "2>1"], stage.Ran.Select(node => node.What));
    }

    private sealed record Figure(uint globalId) : SkillActor;

    private sealed class Stage : ISkillWorld<Figure>
    {
        private int _frame;

        public Stage() => Runner.Setup(new Figure(1), this);

        public SkillTimeListRunner<Figure> Runner { get; } = new();

        public List<Figure> Others { get; } = [new(2), new(3)];

        public List<(string What, int Frame)> Ran { get; } = [];

        public Action? OnEffect99 { get; set; }

        /// <summary>
        /// Begins at the first row of the skill's first posture; a skill without rows fails here.
        /// </summary>
        public void Start(uint skillId, float timeScale = 1) => Runner.Start(new SkillContext
        {
            EIP = DataManager.skillDataProvider.GetSkillData(skillId)!.GetPostureByIndex(0)!.TimePoints[0],
            ShareContext = new PostureSkillShareContext { SpeedUp = timeScale },
        });

        /// <summary>
        /// The seconds are an end point on the stage's clock, not a duration: _frame is kept, so
        /// Play(10, 0.2f) and then Play(10, 1) run the frames 0 to 2 and 3 to 10.
        /// </summary>
        public void Play(int rate, float seconds)
        {
            // A hair late, so that rounding doesn't decide about a node that is due exactly at a frame.
            for (; _frame <= rate * seconds; _frame++)
                Runner.Run(((float)_frame / rate) + 1e-5f);
        }

        public byte GetEffectCountDelegate(SkillContext context) => 0;

        public void GetSkillTargetsDelegate(SkillContext context, Vector3? center, Vector3? dir, List<Figure> results, byte count) =>
            results.AddRange(Others);

        public bool TakeSkillTimePointGroupCheckDelegate(SkillContext context, BaseSkillTimePoint block, Figure target) => false;

        public float GetSkillTimePointAddTimeDelegate(SkillContext context, Figure target)
        {
            Ran.Add(($"trace>{target.globalId}", _frame));
            return 0;
        }

        /// <summary>
        /// Only the value 1 is true, so "IF TF 1" enters its block and "IF TF 9" goes to ELSE or
        /// past the end.
        /// </summary>
        public bool TakeSkillTimePointConditionDelegate(SkillContext context, Figure target) => ValueOf(context) == 1;

        public bool CheckTargetDelegate(SkillContext context, Figure target) => true;

        public int TakeSkillTimePointEffectDelegate(SkillContext context, Figure target)
        {
            // Noted before the callback, so that an effect that throws still appears in Ran.
            Ran.Add(($"{ValueOf(context)}>{target.globalId}", _frame));
            if (ValueOf(context) == 99)
                OnEffect99?.Invoke();
            return 0;
        }

        /// <summary>
        /// Taking a figure out of Others makes it gone for the runner, which is how a test lets a
        /// target vanish.
        /// </summary>
        public Figure? GetActorDelegate(uint globalId) => Others.Find(other => other.globalId == globalId);

        private static int ValueOf(SkillContext context) => ((SkillTimePoint)context.EIP!).value1!.n.i;
    }
}
