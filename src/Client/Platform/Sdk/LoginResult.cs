namespace Corelay.Platform;

/// <summary>An account that has logged in. It holds personal data: keep it out of the log.</summary>
public class LoginResult
{
    /// <summary>It takes the place of the account that was logged in.</summary>
    public bool isSwitchAccount { get; set; }
    public string? userId { get; set; }
    public string? username { get; set; }
    public string? rawData { get; set; }

    /// <summary>For the game's server to check.</summary>
    public string? loginSign { get; set; }

    /// <summary>-1 when the SDK's JSON tells none, 0 from the receivers that get only an id.</summary>
    public int age { get; set; }
    public string? realName { get; set; }
    public string? idCard { get; set; }

    internal static LoginResult OfUser(string? id, bool isSwitch = false) =>
        new() { userId = id, username = id, isSwitchAccount = isSwitch };

    /// <summary>Null for a text that is no JSON object, or whose switch flag is no boolean.</summary>
    internal static LoginResult? Parse(string? text)
    {
        if (PlatformJson.ReadObject(text) is not { } json || !bool.TryParse(json.Text("isSwitchAccount") ?? "false", out bool isSwitch))
            return null;
        return new LoginResult
        {
            isSwitchAccount = isSwitch,
            userId = json.Text("userId"),
            username = json.Text("username"),
            loginSign = json.Text("loginSign"),
            age = int.TryParse(json.Text("age"), out int years) ? years : -1,
            rawData = json.Text("rawData"),
            realName = json.Text("realName"),
            idCard = json.Text("idCard"),
        };
    }
}
