public class TimerManager : Manager;
