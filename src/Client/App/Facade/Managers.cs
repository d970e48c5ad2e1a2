/*
 * Finds managers by name for code that has no Base to inherit from. Nothing is cached: each read
 * asks the facade again and so sees a manager that was removed or registered anew. Reading one
 * before StartUpCommand has added it throws.
 */
namespace Corelay.App;

/// <summary>Short ways to the managers for classes that aren't components. The managers exist from the client's start to its end.</summary>
public static class Managers
{
    public static GameManager Game => Get<GameManager>(ManagerName.Game);

    public static EventManager Events => Get<EventManager>(ManagerName.Event);

    public static SettingManager Settings => Get<SettingManager>(ManagerName.Setting);

    public static EffectManager Effect => Get<EffectManager>(ManagerName.Effect);

    public static SoundManager Sound => Get<SoundManager>(ManagerName.Sound);

    public static ShaderManager Shader => Get<ShaderManager>(ManagerName.Shader);

    public static QualityManager Quality => Get<QualityManager>(ManagerName.Quality);

    public static UIEffectManager UIEffect => Get<UIEffectManager>(ManagerName.UIEffect);

    public static UISoundManager UISound => Get<UISoundManager>(ManagerName.UISound);

    /// <summary>
    /// The manager registered as Scene, which Base offers as CustomSceneManager.
    /// </summary>
    public static CustomSceneManager Tiles => Get<CustomSceneManager>(ManagerName.Scene);

    public static ResourceManager Resources => Get<ResourceManager>(ManagerName.Resource);

    public static PlotManager Plot => Get<PlotManager>(ManagerName.Plot);

    /// <summary>
    /// Turns the facade's null for an unknown name into an exception that carries the name; a
    /// manager of another type already fails in the facade's cast.
    /// </summary>
    private static T Get<T>(string name)
        where T : class => AppFacade.Instance.GetManager<T>(name) ?? throw new InvalidOperationException($"There is no {name} yet.");
}
