/*
 * Picks the actor that the local player's next cast goes to and writes it to two places, the
 * player's skill target and the selected target. Slot skills and the normal attack come in through
 * Aim, which leaves a locked target alone; the rush searches around a point that its caller gives.
 * Both paths end in Select, fed by one reused search over the actors. LockOn runs later, while the
 * cast is being checked, and may replace that target with the one that the target setting yields.
 */
using System.Numerics;
using Engine;

namespace Corelay.Battle;

// Whom the local player's cast is aimed at.
public sealed partial class SkillModule
{
    private const uint MessageTable = 3;
    private const uint NoTargetText = 48;
    private const float SecondsBetweenNoTargetMessages = 1;

    private readonly AimSearch _aim = new();
    private uint _lastNoTargetSkillId;
    /// <summary>
    /// Infinitely long ago, so the first message is never taken for a repeat.
    /// </summary>
    private float _lastNoTargetTime = float.NegativeInfinity;

    /// <summary>How far the player looks for targets and drops; his job decides.</summary>
    public static float MAX_SEARCH_TARGET_DISTANCE
    {
        get => Runtime.Current.Get<SearchRange>().Distance;
        set => Runtime.Current.Get<SearchRange>().Distance = value;
    }

    public void setDirSkillTarget(uint skillId, bool isNormalAttack) =>
        Select(getDirSkillTarget(skillId, _player.GetPositon()), tracedSkillId: isNormalAttack ? 0 : skillId);

    public void SetFixPosSkillTarget(uint skillId, Vector3 position) => Select(getDirSkillTarget(skillId, position), skillId);

    /// <summary>The nearest enemy ahead within twice the skill's reach, else the nearest all around within its reach, else 0.</summary>
    public uint getDirSkillTarget(uint skillId, Vector3 position) =>
        FindCastable(skillId)?.GetPostureByIndex(0)?.GetLevel(1) is { } posture ? _aim.Find(_player, position, posture.Distance) : 0;

    /// <summary>The server found nobody for the skill.</summary>
    public void showNoTargetMessage(uint skillId)
    {
        // The time is stored only when a message shows, so steady pressing doesn't mute it for
        // good: with a press every 0.4 seconds, the text shows at 0, 1.2 and 2.4.
        bool isRepeat = skillId == _lastNoTargetSkillId && GameTime.Now - _lastNoTargetTime < SecondsBetweenNoTargetMessages;
        if (isRepeat || _player.m_bIsOnAutoFight)
            return;
        (_lastNoTargetSkillId, _lastNoTargetTime) = (skillId, GameTime.Now);
        ScriptCall.Run("ScrollMsgForHost", DataManager.langDataProvider.GetLangFile(MessageTable)?[NoTargetText]);
    }

    private void Aim(uint skillId, bool isNormalAttack)
    {
        // Without a controller there is no lock either, and the search runs.
        if (_player.actorController is not { IsLockTarget: true })
            setDirSkillTarget(skillId, isNormalAttack);
    }

    /// <summary>Answers false for an empty slot.</summary>
    private bool AimSlot(uint slot)
    {
        uint skillId = GetSkillId(slot);
        if (skillId != 0)
            Aim(skillId, isNormalAttack: false);
        return skillId != 0;
    }

    private void Select(uint targetId, uint tracedSkillId)
    {
        // A search that found nobody writes 0 here, so the target of an earlier cast doesn't carry
        // over.
        _player.SetSkillTarget(targetId, (int)tracedSkillId, false);
        ActorMgr.SetCurrentSelectTarget(targetId == 0 ? null : ActorMgr.GetActor(targetId), false);
    }

    /// <summary>A target out of reach stays set, so that the player walks up to it.</summary>
    private SkillError LockOn(uint skillId, float reach)
    {
        // Nobody to lock on to is no error: the cast goes on with the skill target that is already
        // set.
        if (ActorMgr.GetSkillTarget(Managers.Settings.target_select) is not { } target)
            return SkillError.eOK;
        _player.SetSkillTarget(target.globalId, (int)skillId, false);
        return Vector3.Distance(target.GetPositon(), _player.GetPositon()) > reach ? SkillError.eTargetTooFar : SkillError.eOK;
    }

    /// <summary>The direction to the target, or else the player's own. The server expects it 100 long, height included.</summary>
    private Vector3 DirectionTo(uint targetId)
    {
        const float Length = 100;
        CustomActor? target = targetId == 0 ? null : ActorMgr.GetActor(targetId);
        // From (0, 0, 0) to a target at (3, 0, 4) this gives (60, 0, 80). A target on the same
        // spot, or straight above or below, leaves X and Z at zero, and then the player's facing
        // is used.
        Vector3 dir = target == null ? Vector3.Zero : (target.GetPositon() - _player.GetPositon()).normalized * Length;
        return Util.IsZero(dir.X) && Util.IsZero(dir.Z) ? _player.GetDir().normalized * Length : dir;
    }

    private sealed class SearchRange
    {
        public float Distance { get; set; } = 10;
    }

    /// <summary>
    /// Finds both candidates in one pass. The state sits in fields so that one delegate serves each
    /// search; a search must therefore end before the next begins.
    /// </summary>
    private sealed class AimSearch
    {
        private const float AheadDegrees = 30;

        private readonly ActorMgr.ForEachActorDelegate _visit;
        private LocalPlayer _player = null!;
        private Vector3 _center;
        private float _reach;
        private (uint Id, float Distance) _ahead;
        private (uint Id, float Distance) _around;

        public AimSearch() => _visit = Visit;

        public uint Find(LocalPlayer player, Vector3 center, float reach)
        {
            (_player, _center, _reach) = (player, center, reach);
            _ahead = _around = (0, float.PositiveInfinity);
            ActorMgr.ForEachActor(_visit, ActorMgr.CheckOption.eAll);
            // With a reach of 5, an enemy ahead at 9 wins over one behind at 2. With nobody ahead,
            // only enemies up to 5 away count.
            return _ahead.Id != 0 ? _ahead.Id : _around.Id;
        }

        private bool Visit(CustomActor other)
        {
            Vector3 way = other.GetPositon() - _center;
            float distance = way.Length();
            // The wider of the two limits; the narrower one is tested below, for the all-round
            // candidate only.
            if (distance > 2 * _reach || !_player.CanAttack(other, true))
                return false;
            // At equal distances the actor visited first stays.
            if (distance < _ahead.Distance && Vector3.Angle(_player.GetDir(), way) <= AheadDegrees)
                _ahead = (other.globalId, distance);
            if (distance < _around.Distance && distance <= _reach)
                _around = (other.globalId, distance);
            return false;
        }
    }
}
