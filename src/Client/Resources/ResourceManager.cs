public class ResourceManager : Manager;
