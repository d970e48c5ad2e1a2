using System.Numerics;
using Engine;

namespace Corelay.Battle;

/// <summary>
/// The HUD's nine skill buttons: six for the player's own shape, three for the transformed one. Button i shows slot i + 1.
/// A button is hidden by moving it far away.
/// </summary>
public sealed class ActorSkill
{
    public const uint MAX_SKILL_BUTTON = 9;

    /// <summary>So many buttons show a lock before their skill opens; the others are hidden until then.</summary>
    public const uint MAX_ALWAYSSHOW_BUTTON = 4;

    private readonly Place[] _places = new Place[MAX_SKILL_BUTTON];
    private bool _isTransformed;

    public bool Inited { get; private set; }

    public CustomActor? owner { get; private set; }

    public void Init(CustomActor player, Transform battlePanel)
    {
        Release();
        owner = player;
        for (int i = 0; i < _places.Length; i++)
        {
            string path = $"oSkillPanel/oSkillMain/oImgSill{i + 1}";
            SceneObject root = battlePanel.SceneObject.FindChild(path)
                ?? throw new InvalidOperationException($"The battle panel has no {path}");
            _places[i] = new Place(root, $"{i + 1}");
        }
        Inited = true;
    }

    /// <summary>Gives the icons back. The owner calls it when the panel goes.</summary>
    public void Release()
    {
        for (uint i = 0; i < _places.Length; i++)
            At(i)?.Button.Dispose();
        Inited = false;
    }

    public void SetSkill(uint index, uint skillId)
    {
        if (At(index) is not { Button: var button } place)
            return;
        button.SkillId = skillId;
        if (DataManager.skillDataProvider.GetSkillData(skillId) is { Icon: not 0 } skill)
        {
            button.ShowIcon($"icons/skill/{skill.Icon}.png");
            button.txtTips.Value = skill.SkillTip;
            button.GO.SetActive(true);
            button.bHasOpen = true;
            place.Show(IsInShownSet(index));
        }
        else
        {
            button.ShowIcon(null);
        }
        button.bPreOpen = false;
        button.oLock.SetActive(false);
    }

    /// <summary>A skill that the player has yet to open.</summary>
    public void SetPreOpenSkill(uint index, uint skillId)
    {
        if (At(index) is not { Button: var button } place)
            return;
        SetSkill(index, skillId);
        if (index >= MAX_ALWAYSSHOW_BUTTON)
        {
            place.Show(false);
            button.bHasOpen = false;
        }
        else if (DataManager.skillDataProvider.GetSkillData(skillId) is { } skill)
        {
            button.txtOpenLv.Value = skill.OpenDesc1;
            button.oLock.SetActive(true);
            button.bPreOpen = true;
        }
    }

    public void UpdateSkillIcon(uint slot, uint skillId)
    {
        At(slot - 1)?.Button.ClearCD();
        SetSkill(slot - 1, skillId);
    }

    public void UpdateFightReadyInfo(uint slot, uint skillId)
    {
        At(slot - 1)?.Button.ClearCD();
        SetPreOpenSkill(slot - 1, skillId);
    }

    public void SetShowState(bool isTransformed)
    {
        _isTransformed = isTransformed;
        for (uint i = 0; i < _places.Length; i++)
            At(i)?.Show(IsInShownSet(i) && _places[i].Button.bHasOpen);
    }

    public void updateSkillCDState(float time, SkillModule skills)
    {
        for (uint i = 0; i < _places.Length; i++)
        {
            SkillInfo? slot = skills.GetSkillInfo(i + 1);
            At(i)?.Button.UpdateCD(slot, slot?.cdEndTime > time ? skills.GetSkillCD(slot.skillId) : 0);
        }
    }

    /// <summary>Where the button stands while it is shown.</summary>
    public Vector3 GetBtnOrgPos(uint index) => At(index)?.Home ?? Vector3.Zero;

    public bool CheckSkillBtIsOpenByIndex(uint index) => At(index)?.Button.bHasOpen == true;

    private Place? At(uint index) => Inited && index < _places.Length ? _places[index] : null;

    private bool IsInShownSet(uint index) => index >= ActorChangeSkillConst.ChangeShow_Skill_Start == _isTransformed;

    /// <summary>A button with its home.</summary>
    private sealed class Place
    {
        private readonly Transform _root;

        public Place(SceneObject root, string number)
        {
            (_root, Home) = (root.Transform, root.Transform.LocalPosition);
            Button.InitUI(root, number);
            if (root.IsActive)
                return;
            root.SetActive(true);
            Show(false);
        }

        public SkillButton Button { get; } = new();

        public Vector3 Home { get; }

        /// <summary>During a store's review the scripts lay out the buttons.</summary>
        public void Show(bool isShown)
        {
            if (!isShown)
                _root.SetInvalidLocalPos();
            else if (!SystemDefine.bPingIOS)
                _root.LocalPosition = Home;
        }
    }
}
