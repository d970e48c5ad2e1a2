/*
 * Answers a client's calls by their name, at once and through the same client. The player's name,
 * kept on the client, is the one thing remembered between calls; villagers are computed from their
 * index. A name without a case gets no answer, and the link stays open.
 */
using Corelay.Formats;

namespace Corelay.Demo.Server;

/// <summary>The little that the village's server does so far: it lets players in, echoes, and names the villagers.</summary>
public sealed class VillageRules(CallList calls) : IGateRules
{
    private const int Villagers = 100;

    private static readonly string[] s_families = ["渡", "柳", "石", "灯", "苇", "桥", "茶", "舟", "荷", "松"];
    private static readonly string[] s_names = ["小满", "阿青", "老陈", "明月", "秋生", "晚舟", "云娘", "大山", "春禾", "知夏"];

    public void OnCall(GateClient client, string name, object?[] arguments)
    {
        switch (name)
        {
            case "Enter":
                // Numbers arrive as doubles, which hold any uint exactly, so the checksums can be
                // compared with ==.
                bool sameCalls = (uint)(double)arguments[0]! == calls.PackKey && (uint)(double)arguments[1]! == calls.UnpackKey;
                client.Player = (string)arguments[2]!;
                client.Call("Entered", sameCalls, sameCalls ? $"{client.Player}，欢迎来到河边的村庄" : "客户端与服务器的协议不一致");
                break;
            case "Echo":
                client.Call("Echoed", arguments[0]);
                break;
            case "AskRoster":
                int count = Math.Min((int)(double)arguments[0]!, Villagers);
                // The outer brackets make the list one argument; without them its villagers would
                // be spread over the parameters.
                client.Call("Roster", [Enumerable.Range(0, count).Select(Villager).ToArray()]);
                break;
            default:
                break;
        }
    }

    public void OnMessage(GateClient client, Clt2LogicProtocol message, ByteBuffer body)
    {
        // Nobody walks the village yet.
    }

    /// <summary>
    /// Index 23 gives id 24, family 2 with name 3, and 1 + 161 % 60 = 42 as the last value. 100
    /// villagers use each pair of names once.
    /// </summary>
    private static object?[] Villager(int i) => [i + 1, s_families[i / 10 % 10] + s_names[i % 10], 1 + (i * 7 % 60)];
}
