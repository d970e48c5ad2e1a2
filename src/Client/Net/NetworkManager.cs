public class NetworkManager : Manager;
