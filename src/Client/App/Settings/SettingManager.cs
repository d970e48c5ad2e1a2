public class SettingManager : Manager;
