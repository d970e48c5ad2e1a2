namespace Corelay.Platform;

/// <summary>An order. Each edition sends the members that its store wants.</summary>
public class PayParams
{
    public string? currencyType = "";

    /// <summary>How many items are bought.</summary>
    public int buyNum { get; set; }

    /// <summary>The game's currency that they grant.</summary>
    public int coinNum { get; set; }

    /// <summary>The store hands this back to the game's server unread.</summary>
    public string? extData { get; set; }
    public int price { get; set; }
    public string? productId { get; set; }
    public string? productName { get; set; }
    public string? productDesc { get; set; }
    public string? roleId { get; set; }
    public string? roleName { get; set; }
    public int roleLevel { get; set; }
    public string? serverId { get; set; }
    public string? serverName { get; set; }
    public int vip { get; set; }
    public string? orderNo { get; set; }
    public string? orderName { get; set; }
    public string? notifyUrl { get; set; }

    /// <summary>The account as the game knows it, which may carry the channel's prefix.</summary>
    public string? userId { get; set; }

    /// <summary>The premium currency that the order grants.</summary>
    public int payStone { get; set; }
}
