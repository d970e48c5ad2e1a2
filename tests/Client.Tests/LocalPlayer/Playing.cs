using System.Numerics;
using Engine;

namespace Client.Tests.LocalPlay;

/// <summary>A player's hands and eyes in a test world.</summary>
internal static class Playing
{
    public const ushort Toad = 900;
    public const ushort Boss = 901;

    /// <summary>A small monster, and a boss of ten layers who hides his numbers.</summary>
    public static void AddMonsters(TestContent content) => content.AddRows(
        "configs/monster/monster.csv",
        $"Id={Toad};Name=Toad;Level=2;ModelId=20;Scale=1000;bShowTargetInfo=1",
        $"Id={Boss};Name=King;Level=9;ModelId=20;Scale=1000;bShowTargetInfo=1;F6=1;nPerHpValue=10;nAngerValue=3;bHideHpVal=1");

    /// <summary>A flat ground of 40 by 40 whose cells are signs: '.' free, '#' blocked, 'a' free and of area 1.</summary>
    public static string Ground(Func<int, int, char> cell) =>
        ". 0 free\n# 0 blocked\na 0 free 1\n\n"
        + string.Join('\n', Enumerable.Range(0, 40).Select(row => string.Concat(Enumerable.Range(0, 40).Select(x => cell(x, 39 - row)))));

    public static SceneObject Hud(string path) => ActorController.battlePanel!.FindChild(path)!;

    public static string HudText(string path) => Hud(path).GetComponent<Text>()!.Value;

    public static float HudBar(string path) => Hud(path).GetComponent<Slider>()!.Value;

    public static Vector2 OnScreen(string path)
    {
        Transform rect = Hud(path).Transform;
        return LogicManager.UiCamera!.WorldToScreen(rect.TransformPoint(new Vector3(rect.Rect.Center, 0))).AsVector2();
    }

    public static Vector2 Place(this CustomActor actor) => new(actor.GetPositon().X, actor.GetPositon().Z);

    extension(TestWorld world)
    {
        public InputQueue Hands => world.Runtime.Input.Queue;

        /// <summary>The hero with his HUD shown, and the camera looking north.</summary>
        public LocalPlayer Play(float x = 20, float z = 20)
        {
            LocalPlayer hero = world.SpawnHero(x, z);
            ActorController.battlePanel!.SetActive(true);
            world.Frames(1);
            world.ForgetSent();
            return hero;
        }

        public void Hold(Key key, float seconds)
        {
            world.Hands.KeyChange(key, true);
            world.Advance(seconds);
            world.Hands.KeyChange(key, false);
            world.Frames(3);
        }

        public void Finger(TouchPhase phase, Vector2 at, int finger = 0)
        {
            world.Hands.Touch(finger, phase, at);
            world.Frames(1);
        }

        public void Click(string path)
        {
            world.Finger(TouchPhase.Began, OnScreen(path));
            world.Finger(TouchPhase.Ended, OnScreen(path));
        }

        /// <summary>From now on the calls of a script function are noted; the answer gives their arguments as texts.</summary>
        public Func<string[]> Spy(string function, string answer = "nil")
        {
            string notes = "Calls" + function.Replace(".", "", StringComparison.Ordinal);
            string module = function.Split('.') is [var name, _] ? $"{name} = {name} or {{}}" : "";
            world.Lua($$"""
                {{module}} {{notes}} = ""
                function {{function}}(...)
                  local texts = {}
                  for i = 1, select("#", ...) do texts[i] = tostring((select(i, ...))) end
                  {{notes}} = {{notes}} .. table.concat(texts, ",") .. ";"
                  return {{answer}}
                end
                """);
            return () => ((string)world.Lua($"return {notes}")!).Split(';')[..^1];
        }

        /// <summary>The three events of a change of scene, as the scripts and the loader fire them.</summary>
        public void ChangeScene(int sceneId, int x, int z, string? ground = null)
        {
            var change = new SceneEventArgs(LogicManager.sceneId, sceneId, x, z);
            Managers.Events.FireEvent(EventName.OnSwitchScene, null, change);
            world.Frames(2);
            if (ground != null)
                world.LayGround(ground);
            Managers.Events.FireEvent(EventName.OnMateReady, null, change);
            world.Frames(2);
            Managers.Events.FireEvent(EventName.OnSceneReady, null, change);
        }
    }
}
