public class LuaManager : Manager;
