public class EffectManager : Manager;
