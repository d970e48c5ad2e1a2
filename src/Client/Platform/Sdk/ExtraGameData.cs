namespace Corelay.Platform;

/// <summary>An event in a role's life, as the platform SDK is told of it.</summary>
public class ExtraGameData
{
    public const int TYPE_SELECT_SERVER = 1;
    public const int TYPE_CREATE_ROLE = 2;
    public const int TYPE_ENTER_GAME = 3;
    public const int TYPE_LEVEL_UP = 4;
    public const int TYPE_EXIT_GAME = 5;
    public const int TYPE_CHANGE_NAME = 6;
    public const int TYPE_FINISHGUIDE = 7;
    public const int TYPE_RECHARGED = 8;
    public const int TYPE_SDKLOGIN = 9;
    public const int TYPE_CHANGE_ACTOR = 10;
    public const int TYPE_CREATE_GAME = 11;

    /// <summary>One of the kinds above.</summary>
    public int dataType { get; set; }
    public string? roleId { get; set; }
    public string? roleName { get; set; }
    public string? roleLevel { get; set; }
    public int serverId { get; set; }
    public string? serverName { get; set; }
    public int coinNum { get; set; }
    public string? roleCreateTime { get; set; }
    public string? roleLevelUpTime { get; set; }
    public int vip { get; set; }

    /// <summary>A JSON object of more role data; see <see cref="ExExtraGameData"/>.</summary>
    public string extension = "";
    public string userId = "";
}

/// <summary>The role data that some editions read from <see cref="ExtraGameData.extension"/>.</summary>
public class ExExtraGameData
{
    public string? power { get; set; }
    public string? roleGender { get; set; }
    public string? partyId { get; set; }
    public string? partyName { get; set; }
    public string? jobId { get; set; } = "2";
    public string? jobName { get; set; } = "";
    public string? onlineTime { get; set; }

    /// <summary>Null for what is no JSON object. Members that it lacks keep their defaults, and numbers become texts.</summary>
    public static ExExtraGameData? Read(string text)
    {
        if (PlatformJson.ReadObject(text) is not { } json)
            return null;
        var data = new ExExtraGameData
        {
            power = json.Text("power"), roleGender = json.Text("roleGender"), partyId = json.Text("partyId"),
            partyName = json.Text("partyName"), onlineTime = json.Text("onlineTime"),
        };
        (data.jobId, data.jobName) = (json.Text("jobId") ?? data.jobId, json.Text("jobName") ?? data.jobName);
        return data;
    }
}
