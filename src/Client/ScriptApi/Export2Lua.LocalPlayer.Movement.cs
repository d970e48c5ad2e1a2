using System.Numerics;
using Engine;
using Sarvil;

// Where the player goes and looks. Places on the ground are x and z of the world.
public partial class Export2Lua
{
    private const float AlreadyThereSquared = 0.1f;

    /// <summary>Walks to a place of any scene at once; the function is called if he gets within the tolerance of it.</summary>
    public static void PathTo(int sceneId, float x, float y, float tolerance, LuaFunction? callback) =>
        Hero?.PathTo(sceneId, x, y, tolerance, () => callback?.call(), cancelSkillTarget: true, equipMount: true, stopAutoFight: true);

    /// <summary>Ends his path; its function is not called.</summary>
    public static void StopPathing() => Hero?.StopPathing();

    /// <summary>The reason that his path was started with; 0 for none.</summary>
    public static byte GetPathReason() => Hero?.pathReason ?? 0;

    /// <summary>Walks to a place of any scene as soon as he is free, with the badge; the function is called there.</summary>
    public static void TrackScene(int sceneId, int x, int z, LuaFunction? callback) => TrackScene(sceneId, x, z, callback, 0);

    /// <summary>The same with a reason: while that errand runs, a second call for it changes nothing.</summary>
    public static void TrackScene(int sceneId, int x, int z, LuaFunction? callback, uint reason) =>
        TrackScene(sceneId, x, z, callback, reason, (int)PathReasonValue.eCommon);

    /// <summary>The same with a purpose: 1 leads into a fight, and he rushes the last stretch.</summary>
    public static void TrackScene(int sceneId, int x, int z, LuaFunction? callback, uint reason, int reasonValue)
    {
        if (Hero is not { } hero)
            return;
        hero.SetAutoDoActionWait((byte)reason);
        Vector3 here = hero.GetPositon();
        if (sceneId == LogicManager.sceneId && Vector3.DistanceSquared(here, new Vector3(x, here.Y, z)) <= AlreadyThereSquared)
        {
            callback?.call();
            return;
        }

        LocalPlayer.PathCallBack arrived = () => callback?.call();
        LocalPlayer.WaitAction? setOff = null;
        hero.InputWaitAction = setOff = () =>
        {
            int answer = hero.PathTo(
                sceneId, x, z, 0, arrived, cancelSkillTarget: true, equipMount: true, showEffect: true, stopAutoFight: true,
                pathReason: reason, pathReasonValue: (PathReasonValue)reasonValue);
            if (answer == LocalPlayer.PathRefused)
            {
                hero.SetAutoDoActionWait((byte)reason);
                hero.InputWaitAction = setOff;
            }
            return answer == LocalPlayer.PathStarted;
        };
    }

    /// <summary>Follows the player of that name; QueryFollowPlayer gets name and type while he is out of view. Needs him.</summary>
    public static void SetFollowPlayer(string? name, uint type) => RequiredHero.SetFollowPlayer(name, type);

    /// <summary>Follows an actor; 0 stops. QueryFollowActor gets the id while it is out of view. Needs him.</summary>
    public static void SetFollowActor(uint globalId) => RequiredHero.SetFollowActor(globalId);

    /// <summary>Answers a query: says where the followed one is. Needs him.</summary>
    public static void SetFollowPlayerPos(uint sceneId, float x, float y) => RequiredHero.SetFollowPlayPos(sceneId, Finite(x), Finite(y));

    /// <summary>Ends both kinds of following.</summary>
    public static void CancelFollowPlayer() => Hero?.StopFollowing();

    /// <summary>The name of the followed player; nil when he follows none.</summary>
    public static string? GetCurrentFollowPlayerName() => Hero is { } hero ? hero.followPlayerName : "";

    /// <summary>Puts him on a place; the server is not told.</summary>
    public static void SetPlayerPos(float x, float y)
    {
        if (Hero is not { } hero)
            return;
        hero.SetPosition(Finite(x), Finite(y));

        // A path that leads on is planned anew from there. Any other move would take him back to its own line.
        if (hero.GetWayPointsCount() == 0)
            hero.StopMove(false);
    }

    /// <summary>Walls him in, so many units to each side of where he stands. 0 lets him out.</summary>
    public static void SetPlayerMoveLimit(float width, float height)
    {
        if (Hero is not { } hero)
            return;
        hero.SetPlayerMoveLimit(width, height);
        SceneAreaAloneBlock.LoadLimitArea(hero.GetPositon(), (int)width, (int)height);
    }

    /// <summary>Turns him at once: 0 degrees is along z, 90 along x.</summary>
    public static void SetPlayerAngle(float degrees) =>
        Hero?.SetDirection(Vector3.Transform(Vector3.UnitZ, Quaternion.AngleAxis(Finite(degrees), Vector3.UnitY)), true);

    /// <summary>The direction in which he looks.</summary>
    public static Vector3 GetLocalPlayerDir() => Hero?.GetDir() ?? Vector3.Zero;

    /// <summary>Degrees between his line of sight and an actor ahead; 0 for one beside or behind him. Needs both.</summary>
    public static float GetAngle(uint globalId)
    {
        CustomActor actor = ActorMgr.GetActor(globalId) ?? throw new ArgumentException($"There is no actor {globalId}.");
        float cosine = Vector3.Dot(RequiredHero.GetDir().normalized, (actor.GetPositon() - RequiredHero.GetPositon()).normalized);
        return cosine <= 0 ? 0 : MathF.Acos(MathF.Min(cosine, 1)) * Maths.DegreesPerRadian;
    }

    /// <summary>Ends his jump where he is.</summary>
    public static void StopBigJump() => Hero?.StopBigJump();

    /// <summary>Takes the controls from the player or gives them back. Two takings need two givings.</summary>
    public static void SetControlEnabled(bool enable) => Hero?.SetControlEnabled(enable);

    /// <summary>The same for the attack keys alone.</summary>
    public static void SetAttackControlEnabled(bool enable) => Hero?.SetAttackControlEnabled(enable);

    /// <summary>A place or a heading that is no number would stay with the player, and spread to the camera.</summary>
    private static float Finite(float value) =>
        float.IsFinite(value * value) ? value : throw new ArgumentOutOfRangeException(nameof(value), $"{value} is out of range.");
}
