namespace Corelay.Resources;

/// <summary>What the loading of the tables shows of itself on the loading screen.</summary>
public interface ILoadingProgress
{
    /// <summary>The share of the bar that one step of the start-up moves.</summary>
    float PreProcessStep { get; }

    /// <summary>Where the bar stands, 0 to 1.</summary>
    float GetCurrentProgress();

    void SetProgress(float progress);

    void SetProcessStepText(float progress, string text);
}
