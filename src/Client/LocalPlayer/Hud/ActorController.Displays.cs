/*
 * Feeds the battle panel with the player's values and forwards those of target, arena and map to
 * the objects that draw them. InitDisplays looks up the widgets and writes their first values, so
 * it has to run before the setters, whose widget fields are null until then. Optional parts, such
 * as the shield's bar or the arena frame, are nullable, and values for one that is absent are
 * dropped. DisposeDisplays ends the effect and the frames, after which calls for the target do
 * nothing.
 */
using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.LocalPlay;

// The player's own values on the battle panel, and the way to the frames of target and arena.
public partial class ActorController
{
    private const uint AutoFightButtonEffect = 613;
    private const float SecondsBetweenCoordinates = 0.5f;

    /// <summary>Null once the controller is destroyed.</summary>
    public TargetHead? targetHead;

    /// <summary>
    /// Gates new target values only: clearing the frame and asking whether it is visible go past
    /// this flag.
    /// </summary>
    public bool bShowTargetHead = true;
    public bool _isOnBattle;

    private readonly ActorBuff actorBuff = new();
    private ArenaTopHead? arenaTopHead;
    private Slider _hpProgress = null!;
    private Slider? oHuDunSlider;
    private Text _hpProgressText = null!;
    private Text _name = null!;
    private Text _mapName = null!;
    private Text _posText = null!;
    private readonly NumText _powerNumText = NumTextPool.Get();
    private readonly NumText _vipNumText = NumTextPool.Get();
    private SceneObject _autoButton = null!;
    private SceneObject _autoImg = null!;
    private SceneObject _manualImg = null!;
    private UIEffectInstance? autoFightEffect;
    /// <summary>
    /// Starts at a pair other than 0,0, so that a player who stands at the origin still gets the
    /// text written.
    /// </summary>
    private (int X, int Y) _shownCoordinates = (-1, -1);
    private float updateMapPosTime;

    /// <summary>Where the level is written. The battle panel has no such text of its own.</summary>
    public Text? LevelText { get; set; }

    /// <summary>A map that is told when the scene is ready. The scripts' maps look after themselves.</summary>
    public MapComponent? Map { get; set; }

    /// <summary>
    /// Null while the flag is off, so target values that arrive then are dropped, not kept. After
    /// the flag is turned on again the frame waits for the next values.
    /// </summary>
    private TargetHead? OpenTargetHead => bShowTargetHead ? targetHead : null;

    /// <summary>
    /// Bar and text can differ for low health: 1 of 1000 writes 1/1000, but BarShare lifts the bar
    /// from 0.001 to 0.03. With no health or no maximum the bar is 0.
    /// </summary>
    public void SetHp(long current, long max) =>
        (_hpProgress.Value, _hpProgressText.Value) = (HudText.BarShare(current, max), HudText.Fraction(current, max));

    /// <summary>The shield's bar looks out a little from behind that of the health.</summary>
    public void SetHuDun(long current, long max) =>
        oHuDunSlider?.Value = HudText.BarShare(current, max) is > 0 and var share ? share + 0.01f : 0;

    /// <summary>
    /// Asks the scripts for the number at the moment of the call, so the panel keeps the old one
    /// until somebody calls this again.
    /// </summary>
    public void UpdatePower() => _powerNumText.setNumber((long)ScriptCall.AskNumber("GetFightPower", 0));

    public void SetName(string name) => _name.Value = name;

    public void SetLevel(uint level) => LevelText?.Value = $"{level}";

    public void SetVipLvl(int level) => _vipNumText.setNumber(level);

    public void SetMapName(string name) => _mapName.Value = name;

    /// <summary>
    /// A scene without an entry blanks the name instead of leaving that of the scene before.
    /// </summary>
    public void SetMapNameById(int sceneId) => SetMapName(DataManager.sceneDataProvider.GetSceneInfo(sceneId)?.sName ?? "");

    public void SetMapPos(int x, int y)
    {
        // The text is built only when the pair changes, which spares a new string while the player
        // stands still.
        if ((x, y) != _shownCoordinates)
            (_shownCoordinates, _posText.Value) = ((x, y), $"{x},{y}");
    }

    public void updateMapPos(float time)
    {
        // At most one update in half a second: after one at 10.0 the next can come at 10.5.
        if (time < updateMapPosTime + SecondsBetweenCoordinates)
            return;
        updateMapPosTime = time;
        Vector3 place = _player.GetPositon();
        // The map's two axes are X and Z; the height Y is left out. The casts cut towards zero, so
        // 12.9 becomes 12 and -0.5 becomes 0.
        SetMapPos((int)place.X, (int)place.Z);
    }

    /// <summary>Shows or hides the skills.</summary>
    public void SetOnBattle(bool on, bool force)
    {
        // With force the panel and the scripts are told again even if the state is the same.
        if (on == _isOnBattle && !force)
            return;
        // Set before the scripts are called, so that whatever reads the flag during that call
        // finds the new state.
        _isOnBattle = on;
        _panels.Skills.SetActive(on);
        ScriptCall.Run("ChangeBattleMode", on);
    }

    public bool IsOnBattle() => _isOnBattle;

    /// <summary>The button shows what a click on it would do.</summary>
    public void OnAutoFightChange(bool on)
    {
        _autoImg.SetActive(!on);
        _manualImg.SetActive(on);
        if (on)
            addAutoFightEffect();
        else
            removeAutoFightEffect();
    }

    public void addAutoFightEffect()
    {
        // An effect that already plays is kept, so repeated calls don't stack a second one on the
        // button.
        autoFightEffect ??= Managers.UIEffect.PlayEffect(AutoFightButtonEffect, _autoButton.Transform, Vector3.Zero, effect =>
        {
            effect.SetUIParent(_autoButton.Transform);
            effect.GetTransform()?.SetAsFirstSibling();
        });
        // Without automatic destruction the effect stays until removeAutoFightEffect ends it.
        autoFightEffect?.SetAutoDestroy(false);
    }

    public void removeAutoFightEffect()
    {
        autoFightEffect?.Destroy();
        // The field must be emptied, or the ??= in addAutoFightEffect would keep the destroyed
        // effect and play no new one.
        autoFightEffect = null;
    }

    public void SetShowTargetHead(bool show) => bShowTargetHead = show;

    public TargetHead? GetTargetHead() => targetHead;

    public bool IsTargetHeadVisible() => targetHead?.IsTargetHeadVisible() ?? false;

    public void SetTargetInfo(
        uint globalId, ActorType actorType, string name, int level, string? assetPath, string? assetName, int job, uint actorId) =>
        OpenTargetHead?.SetTargetInfo(globalId, actorType, name, level, assetPath, assetName, job, false, actorId);

    public void SetTargetHp(long current, long max) => OpenTargetHead?.SetTargetHp(current, max);

    public void SetTargetHuDun(long current, long max) => OpenTargetHead?.SetTargetHuDun(current, max);

    /// <summary>
    /// Doesn't ask the flag, so a frame filled before the flag was turned off can still be cleared.
    /// </summary>
    public void ClearTargetInfo(bool isDie) => targetHead?.ClearTargetInfoEx(isDie);

    /// <summary>
    /// Made on first demand, and again after DelArenaTopHeadUIObj. A new one ignores health until
    /// its Init has bound it to a frame.
    /// </summary>
    public ArenaTopHead GetArenaTopHead() => arenaTopHead ??= new ArenaTopHead();

    /// <summary>Binds a frame of the scripts to a duel.</summary>
    public void SetArenaTopHeadUIObj(SceneObject obj, uint nDstGlobalId) => GetArenaTopHead().Init(obj, nDstGlobalId);

    public void SetArenaTopHeadHp(uint globalId, long current, long max)
    {
        // Health of anyone but the two fighters is ignored. Without an arena frame the second
        // comparison is with null and fails, so no frame is created here.
        if (globalId == _player.globalId)
            arenaTopHead?.SetSrcHp(current, max);
        else if (globalId == arenaTopHead?.GetDstGlobalId())
            arenaTopHead.SetDstHp(current, max);
    }

    public void DelArenaTopHeadUIObj()
    {
        arenaTopHead?.Dispose();
        arenaTopHead = null;
    }

    public MapComponent? GetBaseMapComponet() => Map;

    public void OnReadyForRun() => Map?.SetSceneId(LogicManager.sceneId);

    public void OnRenderForRun() => Map?.OnRenderForRun();

    /// <summary>Lets a map draw into the scene's own little map, if the scene has one.</summary>
    public void SetLittleMap(MapComponent map)
    {
        if (SceneObject.Find("LittleMap") is not { } littleMap)
            return;
        // The map information is optional; the background is loaded without it too.
        if (SceneObject.Find("MapInfo") is { } info)
            map.SetMapInfo(info.GetComponent<MapInfo>());
        map.LoadBg(littleMap.GetComponent<Image>());
    }

    private void InitDisplays()
    {
        (SceneObject root, SceneObject head) = (_panels.Root, _panels.Head);
        targetHead = new TargetHead();
        targetHead.Init(root.Part("oTargetHeadPane"));
        actorBuff.Init(_player, root);

        _hpProgress = head.Bar("Slider");
        // Some panels may lack a shield bar; the null then turns SetHuDun into a call without
        // effect.
        oHuDunSlider = head.FindChild("HuDunSlider") != null ? head.Bar("HuDunSlider") : null;
        (_hpProgressText, _name) = (head.Part<Text>("oHPProgressText"), head.Part<Text>("oTextName"));
        SetHp(_player.battleModule.CurrentHP, _player.battleModule.MaxHP);

        // The number texts are given their type and parent before a value is written to them.
        _powerNumText.init(NumTextType.ePowerChange, head.Part("oFightPowerContent").Transform, 5, 1);
        _powerNumText.setScale(0.5f);
        _powerNumText.setSpacing(-17);
        UpdatePower();
        _vipNumText.init(NumTextType.eVip2, head.Part("oImgVip/oVipNumGrp").Transform, 0, 0);
        _vipNumText.layoutToCenter(0, -16);

        (_posText, _mapName) = (_panels.RightTop.Part<Text>("oPosText"), _panels.RightTop.Part<Text>("oMapName"));
        SetMapNameById(LogicManager.sceneId);

        _autoButton = root.Part("oImgAutoBg");
        (_autoImg, _manualImg) = (_autoButton.Part("oImgAuto"), _autoButton.Part("oImgManual"));
        // Brings both pictures into a defined state, which needs the button's parts looked up just
        // above. No effect plays yet, so there is none to remove.
        OnAutoFightChange(false);
    }

    /// <summary>
    /// Emptying targetHead is what silences later target calls. The number texts are taken from the
    /// pool when the controller is constructed, and InitDisplays takes no new ones.
    /// </summary>
    private void DisposeDisplays()
    {
        removeAutoFightEffect();
        targetHead?.Dispose();
        targetHead = null;
        DelArenaTopHeadUIObj();
        actorBuff.Dispose();
        _powerNumText.onDestory();
        _vipNumText.onDestory();
    }
}
