public class PlotManager : Manager;
