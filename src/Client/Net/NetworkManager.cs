/// <summary>The link to the game servers.</summary>
public class NetworkManager : Manager
{
    // What one frame may spend on received packets; 0 is no limit.
    public static int MaxProcessTime;
    public static int MaxActorCount;
    public static int MaxPacketCount;
}
