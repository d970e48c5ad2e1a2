public class TaskMgr : Manager;
