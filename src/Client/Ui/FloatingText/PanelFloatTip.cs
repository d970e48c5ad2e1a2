using System.Numerics;
using Engine;
using Sarvil;

/// <summary>A number or a word that floats away from a point of the world and fades. It goes back to its pool by itself.</summary>
[CustomLuaClass("FloatTip")]
public class PanelFloatTip : IPoolExObject
{
    private const float FloatDistance = 2;

    private FloatTipView? _view = FloatTipView.Create();
    private FloatTipLook _look;
    private int _slot = -1;
    private Vector3 _start;
    private Vector3 _dir;
    private Vector2 _offset;
    private float _beginTime;
    private float _clipLength;
    private float _endTime;

    internal bool IsAlive => _view is { IsAlive: true };

    public static PanelFloatTip Show(FloatTipType eType, Vector3 vWorldPos, Vector3 vDir, long num, NumTextType numTextType) =>
        Show(eType, vWorldPos, vDir, num, numTextType, false, 1);

    public static PanelFloatTip Show(
        FloatTipType eType, Vector3 vWorldPos, Vector3 vDir, long num, NumTextType numTextType, bool showSign, float scale)
    {
        PanelFloatTip tip = PoolOf(FloatTipLook.Of(eType, num)).Take();
        tip.init(eType, vWorldPos, vDir, num, numTextType, showSign, scale);
        return tip;
    }

    /// <summary>Looks up the sprites of the words. They must be preloaded by then.</summary>
    public static void InitFloatTipInfo() => FloatTipView.LoadWords();

    /// <summary>An object that outlives scene changes, for scripts to keep tips of their own under.</summary>
    public static Transform GetRootTransform()
    {
        Root root = Runtime.Current.Get<Root>();
        if (!root.Holder.IsAlive())
        {
            root.Holder = new SceneObject("FloatTipAll");
            root.Holder.KeepAcrossLevels();
        }
        return root.Holder.Transform;
    }

    public void init(FloatTipType eType, Vector3 vWorldPos, Vector3 vDir, long num, NumTextType numTextType, bool showSign, float scale)
    {
        LeaveSlot();
        _slot = CameraRelatedMgr.Instance().AddFloatTipComp(this);
        (_look, _start, _dir, _offset) = (FloatTipLook.Of(eType, num), Scattered(eType, vWorldPos, vDir), vDir, Vector2.Zero);
        _beginTime = _endTime = GameTime.Now;
        if (_view is not { IsAlive: true } view || !Fill(view, eType, num, numTextType, showSign, scale))
            return;
        _clipLength = view.Play(_look.Clip);

        // Tips that came together don't all end in one frame.
        _endTime += _clipLength + 0.1f + (Util.Random(1, 100) / 500f);
        Place(view, _beginTime);
    }

    /// <summary>Pixels added to the tip's place. Showing a tip resets them.</summary>
    public void SetOffset(float x, float y) => _offset = new Vector2(x, y);

    /// <summary>The time 0 means now.</summary>
    public void onUpdate(float time)
    {
        if (time == 0)
            time = GameTime.Now;
        if (_view is { IsAlive: true } view && time < _endTime)
            Place(view, time);
        else
            onDestroy();
    }

    /// <summary>Ends the tip. A second call does nothing.</summary>
    public void onDestroy()
    {
        if (!LeaveSlot())
            return;
        if (_view is { IsAlive: true } view)
        {
            view.Park();
            PoolOf(_look).Put(this);
        }
        else
        {
            Destroy();
        }
    }

    /// <summary>Frees the tip's objects for good.</summary>
    public void Destroy()
    {
        _view?.Destroy();
        _view = null;
    }

    public void OnCreateFromPool() { }

    public void OnDestroyFromPool() => Destroy();

    private static PanelFloatTipPool PoolOf(FloatTipLook look) => look.HasIcon ? PanelFloatTipPool.withIcon : PanelFloatTipPool.noIcon;

    /// <summary>So that quick hits don't cover each other.</summary>
    private static Vector3 Scattered(FloatTipType type, Vector3 place, Vector3 dir) => type switch
    {
        FloatTipType.eExp or FloatTipType.eFireSkill => place,
        FloatTipType.eRecover => place + (Vector3.UnitY * Util.Random(2f, 2.5f)),
        _ => place + (dir * Util.Random(0.5f, 1f)) + (Vector3.UnitY * Util.Random(1f, 1.5f)),
    };

    private bool LeaveSlot() => CameraRelatedMgr.Instance().RemoveFloatTipComp(_slot, this);

    /// <summary>Answers false when there is nothing to show.</summary>
    private bool Fill(FloatTipView view, FloatTipType type, long number, NumTextType style, bool showSign, float scale)
    {
        switch (_look.Layout)
        {
            case FloatTipLayout.Number:
                view.ShowNumber(number, style, showSign, scale);
                return true;
            case FloatTipLayout.Word:
                view.ShowWord(_look.Word!);
                return true;
            case FloatTipLayout.WordAndNumber when type == FloatTipType.eExp:
                view.ShowExperience(_look.Word!, number);
                return true;
            case FloatTipLayout.WordAndNumber:
                view.ShowWordAndNumber(_look.Word!, number, style);
                return true;
            case FloatTipLayout.Banner when DataManager.skillDataProvider.GetPassiveSkillData((uint)number) is { } skill:
                view.ShowBanner(skill);
                return true;
            default:
                return false;
        }
    }

    private void Place(FloatTipView view, float time)
    {
        float age = time - _beginTime;
        if (_look.Layout == FloatTipLayout.Banner)
        {
            view.MoveTo(Vector2.Zero);
            view.Frame.LocalPosition = _start + (_dir * (age / (_endTime - _beginTime)));
            view.Frame.AnchoredPosition += _offset;
            return;
        }

        // Past the clip's end the sine falls again, and the tip sinks back a little.
        Vector3 place = _start + (_dir * (FloatDistance * MathF.Sin(age / _clipLength * MathF.PI / 2)));
        view.MoveTo(WorldAnchor.TryGet(place, out Vector2 anchored) ? anchored + _offset : null);
    }

    private sealed class Root
    {
        public SceneObject? Holder { get; set; }
    }
}
