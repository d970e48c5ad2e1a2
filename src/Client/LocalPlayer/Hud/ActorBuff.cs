using System.Numerics;
using Engine;

namespace Corelay.LocalPlay;

/// <summary>The row of the player's buff icons. It follows his buffs about once a second.</summary>
public sealed class ActorBuff : IDisposable
{
    public const int MAX_BUFF_ICON = 8;
    public const int ICON_SIZE = 22;
    public const int ICON_GAP = 1;

    private const float SecondsBetweenUpdates = 1.11f;

    /// <summary>In the order of the row.</summary>
    private readonly List<BuffComp> iconComps = [];

    private readonly Stack<BuffComp> _spare = [];
    private CustomActor? owner;
    private Transform parentTF = null!;
    private float nUpdateBuffTick;

    public bool Inited => owner != null;

    /// <param name="parent">The battle panel.</param>
    public void Init(CustomActor actor, SceneObject parent) => (owner, parentTF) = (actor, parent.Part("oHeadPanel/oBuffGroup").Transform);

    public void UpdateBuffs()
    {
        if (owner == null || GameTime.Now <= nUpdateBuffTick)
            return;
        nUpdateBuffTick = GameTime.Now + SecondsBetweenUpdates;

        // Buffs keep their order, so an icon that isn't the next buff's has lost its buff.
        var buffs = owner.battleModule.GetBuffList();
        bool hasChanged = false;
        for (int slot = 0; slot < iconComps.Count;)
        {
            if (slot < buffs.Count && iconComps[slot].Shows(buffs[slot]))
            {
                iconComps[slot].MoveTo(slot++);
                continue;
            }
            Remove(slot);
            hasChanged = true;
        }
        for (int slot = iconComps.Count; slot < Math.Min(buffs.Count, MAX_BUFF_ICON); slot++)
        {
            iconComps.Add(_spare.TryPop(out BuffComp? spare) ? spare : new BuffComp(parentTF));
            iconComps[slot].Show(buffs[slot].globalId, buffs[slot].Id, slot);
            hasChanged = true;
        }
        if (hasChanged)
            ScriptCall.Run("OnBufferUpdate");
    }

    public void Dispose()
    {
        while (iconComps.Count > 0)
            Remove(0);
        owner = null;
    }

    private void Remove(int slot)
    {
        iconComps[slot].Hide();
        _spare.Push(iconComps[slot]);
        iconComps.RemoveAt(slot);
    }
}

/// <summary>One icon of the row.</summary>
public sealed class BuffComp
{
    private readonly IconSlot _icon;

    public BuffComp(Transform row)
    {
        Icon = GO.AddComponent<Image>();
        (Icon.TakesHits, Icon.Enabled, GO.Layer) = (false, false, row.SceneObject.Layer);
        RectTF.SetParent(row, keepWorldPlacement: false);
        RectTF.SizeDelta = new Vector2(ActorBuff.ICON_SIZE);
        _icon = new IconSlot(icon => (Icon.Sprite, Icon.Enabled) = (Sprite.Whole(icon), icon != null));
    }

    public SceneObject GO { get; } = new("oBuffIcon");

    public Transform RectTF => GO.Transform;

    public Image Icon { get; }

    public string? IconPath => _icon.Path;

    /// <summary>The server's id of this one buff.</summary>
    public uint GlobalId { get; private set; }

    /// <summary>Its row in the table.</summary>
    public uint BuffId { get; private set; }

    /// <summary>-1 while it is hidden.</summary>
    public int Slot { get; private set; } = -1;

    /// <summary>The server's id alone doesn't tell: it may stand for another buff by now.</summary>
    public bool Shows(FightBuff buff) => (GlobalId, BuffId) == (buff.globalId, buff.Id);

    public void Show(uint globalId, uint buffId, int slot)
    {
        (GlobalId, BuffId) = (globalId, buffId);
        GO.SetActive(true);
        MoveTo(slot);
        if (DataManager.skillDataProvider.GetBuffData(buffId) is { } buff)
            _icon.Load($"icons/buff/{buff.Icon}.png");
    }

    public void MoveTo(int slot)
    {
        Slot = slot;
        RectTF.LeftCenter(slot * (ActorBuff.ICON_SIZE + ActorBuff.ICON_GAP));
    }

    public void Hide()
    {
        Slot = -1;
        GO.SetActive(false);
        _icon.Clear();
    }
}
