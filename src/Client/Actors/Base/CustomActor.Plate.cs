using System.Numerics;
using Corelay.Formats;
using Engine;

namespace Corelay.Actors;

// The name plate and the speech bubble over an actor's head. He borrows both from pools; without them these calls do nothing.
public abstract partial class CustomActor
{
    public HeadTitleController? headTitleComp { get; set; }

    public TalkController? talkController { get; private set; }

    public string actorName { get; set; } = "";

    /// <summary>The line above the name.</summary>
    public string? title { get; set; }

    public float HeaderHeight => headTitleComp?.Height ?? 2;

    /// <summary>What his plate can show.</summary>
    public virtual HeadTitleShowType headTitleShowType() => HeadTitleShowType.eNameHpMask;

    public virtual bool headInitVisible() => true;

    public virtual bool HideHeadTitle() => false;

    /// <summary>He has another body.</summary>
    public virtual void updateHeadInfo() { }

    /// <summary>A part of the plate has come or gone.</summary>
    public virtual void updateCompoentsLayout() { }

    public virtual void SetName(string name) => SetName(name, null, null);

    public void SetName(string name, string? title, string? celebrityname = null)
    {
        (actorName, this.title) = (name, title);
        SetHeaderName(name, title, celebrityname);
    }

    /// <summary>Changes only what the plate says.</summary>
    public virtual void SetHeaderName(string name, string? title = null, string? celebrityname = null) =>
        headTitleComp?.UpdateName(name, title, celebrityname);

    public void SetNameColor(string color) => headTitleComp?.UpdateNameColor(color);

    public virtual void ShowName(bool show)
    {
        headTitleComp?.ShowName(show);
        updateCompoentsLayout();
    }

    public virtual void ShowHp(bool show)
    {
        headTitleComp?.ShowHp(show);
        updateCompoentsLayout();
    }

    /// <summary>The whole plate.</summary>
    public virtual void ShowHeadInfo(bool show)
    {
        headTitleComp?.SetVisible(show);
        updateCompoentsLayout();
    }

    public virtual void SetShowGroupAlpha(float a) => headTitleComp?.SetShowCanvasGroupAlpha(a);

    public Transform? GetHeadTransform() => headTitleComp?.GetUITransform();

    public virtual void SetHpBarColor() => headTitleComp?.SetHpBarColor(HpBarType.eRed);

    public void InitHpInfo(float nHp, float nMaxHp)
    {
        SetHpBarColor();
        UpdateHpInfo(nHp, nMaxHp);
    }

    public void UpdateHpInfo(float nHp, float nMaxHp) => headTitleComp?.updateHp(nHp, nMaxHp);

    /// <summary>The shield.</summary>
    public void UpdateHuDunInfo(float nHuDun, float nMaxHuDun) => headTitleComp?.updateHuDun(nHuDun, nMaxHuDun);

    public void ShowCastProgress(float time, float value) => headTitleComp?.ShowCastProgress(time, value);

    /// <summary>Hangs the plate so high over his feet. A player's hangs a little higher.</summary>
    public void RefreshHeadTitleOffsetPos(float nHeight)
    {
        if (actorType == ActorType.ePlayer)
            nHeight += (float)(DataManager.globalDataProvider.GetGlobalInfo("fPlayNameAddHeight")?.DoubleValue ?? 0);
        headTitleComp?.adjustPosition(new Vector3(0, nHeight, 0));
    }

    public void Say(string content, float time, float interval, uint count, uint soundId) =>
        GetTalkController(true)!.Say(content, time, interval, count, soundId);

    public TalkController? GetTalkController(bool autoCreate)
    {
        if (talkController is null && autoCreate)
        {
            talkController = TalkControllerPool.singleton.Get()!;
            talkController.Init(this);
            ConnectHeadAndTalkPos();
        }
        return talkController;
    }

    /// <summary>The bubble stays on top of the plate, however tall that grows.</summary>
    public void ConnectHeadAndTalkPos()
    {
        if (talkController is null)
            return;
        headTitleComp?.TopChangeHandle = talkController.HeadTopChange;
        talkController.RefreshPos(headTitleComp);
    }

    /// <summary>Over his head, wherever that is now.</summary>
    internal virtual void HangPlate() => RefreshHeadTitleOffsetPos(GetBodyHeight());

    private void TakePlate()
    {
        if (headTitleComp is not null)
            return;
        headTitleComp = HeadTitleControllerPool.singleton.Get()!;
        headTitleComp.Init(this, headTitleShowType(), headInitVisible());
    }

    private void ReturnPlateAndBubble()
    {
        if (talkController is { } bubble)
        {
            bubble.OnDestroy();
            TalkControllerPool.singleton.Put(bubble);
        }
        if (headTitleComp is { } plate)
        {
            plate.OnDestroy();
            HeadTitleControllerPool.singleton.Put(plate);
        }
        (talkController, headTitleComp) = (null, null);
    }
}
