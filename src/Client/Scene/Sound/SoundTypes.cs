namespace Corelay.Scene;

/// <summary>Decides where a sound's file lies. The player's "effect" settings cover all types but music.</summary>
public enum SoundType
{
    Music = 0,
    Scene = 1,
    UI = 2,
    Fight = 3,
    NPC = 4,
    Plot = 5,
    Other = 6,
    Mon = 7,
}

public enum SoundFuncType
{
    eCommon = 0,

    /// <summary>Counts towards the limit on hurt sounds.</summary>
    eHurt = 1,
}
