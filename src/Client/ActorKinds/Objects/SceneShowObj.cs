/*
 * Shows a boss's tombstone with a countdown on its name plate. Init asks the scripts which boss it
 * stands for and takes name and level from the monster table. SetDiAppearTime starts the
 * countdown, and OnUpdate rewrites the plate about once a second until the time is up.
 */
using Corelay.Formats;

namespace Corelay.ActorKinds;

/// <summary>The tombstone of a boss. It counts down to his return, under his name.</summary>
public class SceneShowObj : SceneObj
{
    private MonsterInfo _boss = new();
    private float _height;

    /// <summary>0 while no countdown runs.</summary>
    private int _seconds;
    private float _startTime;
    private float _nextTickTime;

    public override bool Init(ActorType actorType, uint globalId, ushort configId, uint configType)
    {
        uint bossId = (uint)ScriptCall.AskNumber("GetSceneShowName", 0, (byte)configType, configId);
        if (DataManager.monsterDataProvider.GetMonsterInfo(bossId) is not { } boss)
            return MissingRow.Refuse("monster.csv", bossId);
        (_boss, _height) = (boss, GlobalValues.Real("nBossTombStoneHeight"));
        if (!base.Init(actorType, globalId, configId, configType))
            return false;
        BecomeThing(SceneObjType.eShowModel, "SceneShowObj", showsName: true);
        setModelId((ushort)GlobalValues.Integer("nBossTombStoneId"), true);
        actorName = boss.Name;
        SetLevel(boss.Level);
        return true;
    }

    public override float GetOriBodyHeight() => _height;

    public void SetDiAppearTime(int nLeftTime)
    {
        (_seconds, _startTime) = (nLeftTime, Now);
        ShowName(true);
    }

    public override void OnUpdate(float time)
    {
        base.OnUpdate(time);
        // A countdown set to 0 or less never writes to the plate.
        if (_seconds <= 0 || time < _nextTickTime)
            return;
        _nextTickTime = time + 1;
        // Counted from the start time, so late ticks add no drift. With 10 seconds set, 3.4
        // seconds later gives 6.6, cut to 6; from just over 9 seconds on it gives 0.
        int left = (int)(_seconds - (time - _startTime));
        // Stops further ticks, so the closing text is written once and stays.
        if (left <= 0)
            _seconds = 0;
        SetName(left > 0 ? PlateText.Countdown(left) : PlateText.CountdownOver, PlateText.NameAndLevel(_boss), null);
    }
}
