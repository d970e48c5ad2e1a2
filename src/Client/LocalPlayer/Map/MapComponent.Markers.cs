using System.Numerics;
using Engine;

// Names and icons on the map. Fixed ones are drawn with each new picture; the flag, the team and the player's arrow in every frame.
public partial class MapComponent
{
    private const string IconArchive = "UI/Textures/Shared2";
    private const string FlagIcon = "0153";
    private const string TeamMemberIcon = "0396";

    /// <summary>The arrow's pictures point down to the left.</summary>
    private const float ArrowPictureAngle = 135;

    /// <summary>The flag's pole stands on the spot.</summary>
    private static readonly Vector2 s_flagOffset = new(0, 13);

    private readonly List<(Vector2 Place, string Text)> _extraTexts = [];
    private readonly List<(Vector2 Place, string Icon)> _extraIcons = [];
    private MarkerPool<Text> _names = null!;
    private MarkerPool<Image> _fixedIcons = null!;
    private MarkerPool<Image> _movingIcons = null!;
    private Transform _arrow = null!;
    private LocalPlayer.ForEachWayPointDelegate _drawWayPoint = null!;
    private LocalPlayer.ForEachTeamMemPointDelegate _drawTeamMember = null!;
    private bool _hidesNames;

    /// <summary>Leaves the names of monsters, NPCs and gates out from the next picture on.</summary>
    public void SetNameObjHide(bool hide) => _hidesNames = hide;

    /// <summary>Notes a text at a point of the scene, for <see cref="LoadExtStaticText"/>.</summary>
    public void AddExtStaticText(float nPosX, float nPosY, string sText) => _extraTexts.Add((new Vector2(nPosX, nPosY), sText));

    /// <summary>Notes an icon of "UI/Textures/Shared2" at a point of the scene, for <see cref="LoadExtStaticActor"/>.</summary>
    public void AddExtStaticActor(float nPosX, float nPosY, string sIcon) => _extraIcons.Add((new Vector2(nPosX, nPosY), sIcon));

    public void ClearExtStaticText() => _extraTexts.Clear();

    public void ClearExtStaticActor() => _extraIcons.Clear();

    /// <summary>Draws the noted texts, in addition to what is there.</summary>
    public void LoadExtStaticText()
    {
        if (_map.IsAlive())
            _extraTexts.ForEach(note => LoadNameAtPos(note.Text, note.Place.X, note.Place.Y));
    }

    /// <summary>Draws the noted icons, in addition to what is there.</summary>
    public void LoadExtStaticActor()
    {
        if (_map.IsAlive())
            _extraIcons.ForEach(note => LoadIconAtPos(_fixedIcons, note.Icon, Projection.ToMap(note.Place)));
    }

    private static Text? CreateLabel(Transform parent, string name)
    {
        if (Managers.Game.GetPrefabObject("UI/Builds/Common", "NameText") is not { } label)
            return null;
        label.Name = name;
        return PutInMiddle(label, parent).GetComponent<Text>();
    }

    private static Image CreateImageIcon(Transform parent, string name) => CreateRectForm(parent, name).SceneObject.AddComponent<Image>();

    private static void LoadIconAtPos(MarkerPool<Image> pool, string icon, Vector2 place) => ShowIcon(pool.Take()!, icon, place);

    private static void ShowIcon(Image image, string icon, Vector2 place)
    {
        image.Sprite = Managers.Game.GetSprite(IconArchive, icon);
        image.Transform.SizeDelta = image.Sprite is { Rect: var rect } ? new Vector2(rect.Width, rect.Height) : Vector2.Zero;
        image.Transform.AnchoredPosition = place;
    }

    private void CreateMarkerLayers()
    {
        Transform fixedLayer = CreateRectForm(_map, "staticObject");
        _arrow = CreateRectForm(_map, "oPlayArrow");
        _arrow.SizeDelta = new Vector2(10);
        Transform movingLayer = CreateRectForm(_map, "dynamicObject");
        _names = new MarkerPool<Text>(name => CreateLabel(fixedLayer, name));
        _fixedIcons = new MarkerPool<Image>(name => CreateImageIcon(fixedLayer, name));
        _movingIcons = new MarkerPool<Image>(name => CreateImageIcon(movingLayer, name));
        (_drawWayPoint, _drawTeamMember) = (LoadWayPoint, LoadTeamMemberPoint);
    }

    private void LoadNameAtPos(string name, float x, float z)
    {
        if (_names.Take() is { } label)
            (label.Value, label.Transform.AnchoredPosition) = (name, OnMap(x, z));
    }

    private void LoadStaticActor()
    {
        if (_hidesNames)
            return;
        _names.HideAll();
        _fixedIcons.HideAll();
        foreach (MonsterSpawnInfo spawn in DataManager.monsterDataProvider.GetMonsterRespawnInfo(_sceneId) ?? [])
        {
            if (spawn is { nIdType: 0, bHideInMap: false }
                && DataManager.monsterDataProvider.GetMonsterInfo((uint)spawn.nMonsterId) is { } monster)
                LoadNameAtPos(monster.Name, spawn.nPosX, spawn.nPosZ);
        }
        foreach (NPCInfo npc in DataManager.npcDataProvider.GetSceneNpcInfo(_sceneId)?.Where(npc => !npc.bHideInMap) ?? [])
            LoadNameAtPos(npc.sName, npc.nPosX, npc.nPosZ);
        foreach (GateInfo gate in DataManager.gateDataProvider.GetSceneGateInfo(_sceneId)?.Where(gate => !gate.bHideInMap) ?? [])
            LoadNameAtPos(gate.sName, gate.nPosX, gate.nPosZ);
    }

    private void LoadDynamicActor(LocalPlayer player)
    {
        _movingIcons.HideAll();
        player.ForEachWayPoint(_drawWayPoint);
        player.ForEachTeamMemPoint(_drawTeamMember);
        ForEachTeamMemSync(player);
        // On the last leg the goal is no longer among the way points.
        if (player.GetWayPointsCount() == 0 && player.GetNextWayPoint() is var goal && goal != Vector3.Zero)
            LoadIconAtPos(_movingIcons, FlagIcon, OnMap(goal) + s_flagOffset);
        DrawArrow(player.TF);
    }

    private void LoadWayPoint(Vector2 point, bool isLast)
    {
        if (isLast)
            LoadIconAtPos(_movingIcons, FlagIcon, Projection.ToMap(point) + s_flagOffset);
    }

    /// <summary>A member who is in view stands where his actor is, whatever the server has reported.</summary>
    private void LoadTeamMemberPoint(uint globalId, float x, float z)
    {
        foreach (TeamMemPos member in ActorMgr.localPlayer!.GetTeamMemPos())
        {
            if (member.nGlobalId <= 0 || member.nGlobalId != globalId)
                continue;
            (member.nPosX, member.nPosY, member.bSet) = (x, z, true);
            break;
        }
        LoadIconAtPos(_movingIcons, TeamMemberIcon, OnMap(x, z));
    }

    private void ForEachTeamMemSync(LocalPlayer player)
    {
        foreach (TeamMemPos member in player.GetTeamMemPos())
        {
            if (member is { nGlobalId: > 0, bSet: false })
                LoadIconAtPos(_movingIcons, TeamMemberIcon, OnMap(member.nPosX, member.nPosY));
            member.bSet = false;
        }
    }

    private void DrawArrow(Transform hero)
    {
        if (_arrow.ChildCount == 0)
        {
            ShowIcon(CreateImageIcon(_arrow, "oArrBg2"), "0395", new Vector2(-27, -22));
            ShowIcon(CreateImageIcon(_arrow, "oArrBg1"), "0394", new Vector2(-6, -4));
        }
        _arrow.AnchoredPosition = OnMap(hero.Position);
        _arrow.LocalEulerAngles = new Vector3(0, 0, Projection.Degrees - hero.EulerAngles.Y - ArrowPictureAngle);
    }

    /// <summary>Markers of one kind. Idle ones lie out of view, which costs the canvas less than switching them off.</summary>
    private sealed class MarkerPool<T>(Func<string, T?> create) where T : Graphic
    {
        private readonly List<T> _markers = [];
        private int _used;

        /// <summary>Null when a new one is needed and can't be made.</summary>
        public T? Take()
        {
            if (_used == _markers.Count && create($"{_used + 1}") is { } made)
                _markers.Add(made);
            return _used < _markers.Count ? _markers[_used++] : null;
        }

        public void HideAll()
        {
            for (; _used > 0; _used--)
                _markers[_used - 1].Transform.SetInvalidPos();
        }
    }
}
