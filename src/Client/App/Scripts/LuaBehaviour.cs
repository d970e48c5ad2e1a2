using Engine;
using Sarvil;

namespace Corelay.App;

/// <summary>
/// Ties a panel of the package to the script module that has its name: the module hears of the panel's life and of its clicks.
/// </summary>
public class LuaBehaviour : View
{
    private readonly Dictionary<string, (LuaFunction Function, Button? Button, Action Listener)> _clicks = [];

    protected override void OnCreated() => Util.CallMethod(Name, "Awake", SceneObject);

    protected override void OnFirstFrame() => Util.CallMethod(Name, "Start");

    public void OnClick() => Util.CallMethod(Name, "OnClick");

    public void OnClickEvent(SceneObject go) => Util.CallMethod(Name, "OnClick", go);

    /// <summary>Calls the function when the button is clicked. A name can only have one function.</summary>
    public void AddClick(SceneObject? go, LuaFunction? luafunc)
    {
        if (!go.IsAlive() || luafunc == null)
            return;
        Action listener = () => luafunc.call(go);
        Button? button = go.GetComponent<Button>();
        _clicks.Add(go.Name, (luafunc, button, listener));
        button?.Clicked.AddListener(listener);
    }

    public void RemoveClick(SceneObject? go)
    {
        if (go != null && _clicks.Remove(go.Name, out var click))
            Release(click);
    }

    public void ClearClick()
    {
        foreach (var click in _clicks.Values)
            Release(click);
        _clicks.Clear();
    }

    protected override void OnDestroyed()
    {
        string archive = Name.ToLowerInvariant().Replace("panel", "", StringComparison.Ordinal);
        ResManager?.UnloadAssetBundle($"ui/{archive}.ab", false);
        Util.ClearMemory();
        Log.Info($"~{Name} was destroy!");
    }

    protected override void ForgetListeners() => ClearClick();

    private static void Release((LuaFunction Function, Button? Button, Action Listener) click)
    {
        click.Button?.Clicked.RemoveListener(click.Listener);
        click.Function.Dispose();
    }
}
