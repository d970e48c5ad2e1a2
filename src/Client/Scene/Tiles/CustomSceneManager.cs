using Corelay.Game.ResourceLoader;
using Engine;

namespace Corelay.Scene;

/// <summary>
/// Streams the scenery: keeps the 3 × 3 tiles around a point loaded, under the roots "Map" and "Effect" of the world's level. A tile
/// that has left this window stays for a while, so that walking to and fro over a border loads nothing.
/// </summary>
public sealed class CustomSceneManager : Manager
{
    /// <summary>World units along the side of a tile.</summary>
    public const int GridSize = 30;

    /// <summary>No scene has more columns or rows.</summary>
    public const int MaxGrid = 50;

    public const float ReleaseTime = 10;

    private const double PlacingMilliseconds = 5;

    private readonly List<Tile> _tiles = [];
    private readonly List<TilePiece> _arrivals = [];
    private (int X, int Y)? _centre;
    private Level? _level;
    private SceneObject? _mapRoot;
    private SceneObject? _effectRoot;
    private (int Columns, int Rows) _size;

    /// <summary>The scene whose tiles are streamed; null outside the world.</summary>
    public string? sceneName { get; private set; }

    /// <summary>The first object of that name in a tree, inactive ones and the root itself included.</summary>
    public static SceneObject? FindIncludeInactive(SceneObject parent, string name) => parent.FindInTree(name);

    /// <summary>The level that belongs to a scene.</summary>
    public static string LevelName(string? sceneName) => sceneName + "_s";

    public string? GetSceneName() => sceneName;

    /// <summary>Another name than the present one releases all tiles and the navigation mesh.</summary>
    public void SetSceneName(string? name)
    {
        if (name != sceneName)
            Release();
        sceneName = name;
    }

    /// <summary>Moves the window to the tile under a point of the world.</summary>
    /// <param name="notify">Changes nothing: tiles report no progress.</param>
    public void SetPosition(float x, float z, DownloadNotify? notify = null)
    {
        (int X, int Y) centre = TileAt(x, z);
        if (!FindLevel() || centre == _centre)
            return;
        _centre = centre;
        double releaseAt = Runtime.Current.Clock.Time + ReleaseTime;
        foreach (Tile tile in _tiles)
            tile.ReleaseAt = tile.IsAround(centre) ? null : tile.ReleaseAt ?? releaseAt;
        for (int i = 0; i < 9; i++)
        {
            (int column, int row) = WindowTile(centre, i);
            if (IsInGrid(column, row) && FindTile(column, row) == null)
                Load(column, row);
        }
    }

    /// <summary>Whether the tiles around a point are in place. One that can't be loaded is not waited for.</summary>
    public bool CheckNodesReady(float x, float z)
    {
        if (!FindLevel())
            return sceneName == null;
        for (int i = 0; i < 9; i++)
        {
            (int column, int row) = WindowTile(TileAt(x, z), i);
            if (IsInGrid(column, row) && FindTile(column, row) is not { IsSettled: true })
                return false;
        }
        return true;
    }

    /// <summary>Lets go of the scene: its tiles, its navigation mesh and its name.</summary>
    public void Release()
    {
        ReleaseTiles();
        NavMesh.ReleaseNav();
        (sceneName, _level) = (null, null);
    }

    /// <summary>A root object of the world's level, which is not the active one while a UI scene is shown.</summary>
    public SceneObject? FindRoot(string name) =>
        (FindLevel() ? _level! : Runtime.Current.Scenes.ActiveLevel).Roots.FirstOrDefault(root => root.Name == name && root.IsAlive());

    public override void Initialize() => Util.AddClearMemoryAction(ReleaseLeftTilesNow);

    public override void Uninitialize() => Util.RemoveClearMemoryAction(ReleaseLeftTilesNow);

    protected override void OnFrame()
    {
        // A cut-scene neither stutters nor loses its scenery.
        if (PlotManager.IsPlaying())
            return;
        PlaceArrivals();
        ReleaseLeftTiles(Runtime.Current.Clock.Time);
    }

    protected override void OnDestroyed() => Release();

    private static (int X, int Y) TileAt(float x, float z) => ((int)MathF.Floor(x / GridSize), (int)MathF.Floor(z / GridSize));

    private static (int Column, int Row) WindowTile((int X, int Y) centre, int index) =>
        (centre.X + (index % 3) - 1, centre.Y + (index / 3) - 1);

    private bool IsInGrid(int column, int row) => column >= 0 && row >= 0 && column < _size.Columns && row < _size.Rows;

    private Tile? FindTile(int column, int row)
    {
        foreach (Tile tile in _tiles)
        {
            if (tile.Column == column && tile.Row == row)
                return tile;
        }
        return null;
    }

    /// <summary>
    /// False while the scene's level is not loaded. When it was loaded anew, as after a reconnect, the old tiles went with it.
    /// </summary>
    private bool FindLevel()
    {
        if (sceneName == null)
            return false;
        Level? oldest = Runtime.Current.Scenes.Levels[0];
        if (oldest == _level)
            return true;
        if (_level != null)
            ReleaseTiles();
        _level = oldest.Name == LevelName(sceneName) ? oldest : null;
        if (_level == null)
            return false;

        (_mapRoot, _effectRoot) = (FindRoot("Map"), FindRoot("Effect"));
        if (_mapRoot == null)
            Log.Error("Map not found");
        _size = _mapRoot?.GetComponent<SceneGridInfo>() is { } grid
            ? (Math.Min(grid.MaxGridX, MaxGrid), Math.Min(grid.MaxGridY, MaxGrid)) : default;
        return true;
    }

    private void Load(int column, int row)
    {
        var tile = new Tile(column, row, [new TilePiece(sceneName!, column, row, _mapRoot!, isGeometry: true)]);
        if (_effectRoot != null)
            tile.Pieces.Add(new TilePiece(sceneName!, column, row, _effectRoot, isGeometry: false));
        _tiles.Add(tile);
        foreach (TilePiece piece in tile.Pieces)
            piece.Load(_arrivals);
    }

    /// <summary>The newest first, and at least one in a frame however long it takes.</summary>
    private void PlaceArrivals()
    {
        var budget = new FrameBudget(PlacingMilliseconds);
        while (_arrivals is [.., var newest])
        {
            _arrivals.RemoveAt(_arrivals.Count - 1);
            using (budget.Time(BudgetedStep.Tiles))
                newest.Place();
            if (budget.IsSpent)
                return;
        }
    }

    private void ReleaseLeftTilesNow() => ReleaseLeftTiles(double.PositiveInfinity);

    private void ReleaseLeftTiles(double now)
    {
        for (int i = _tiles.Count - 1; i >= 0; i--)
        {
            if (now >= _tiles[i].ReleaseAt)
                ReleaseTile(i);
        }
    }

    private void ReleaseTiles()
    {
        while (_tiles.Count > 0)
            ReleaseTile(_tiles.Count - 1);
        (_centre, _mapRoot, _effectRoot) = (null, null, null);
    }

    private void ReleaseTile(int index)
    {
        foreach (TilePiece piece in _tiles[index].Pieces)
        {
            _arrivals.Remove(piece);
            piece.Release();
        }
        _tiles.RemoveAt(index);
    }

    private sealed record Tile(int Column, int Row, List<TilePiece> Pieces)
    {
        /// <summary>The game time at which it goes; null while it lies in the window.</summary>
        public double? ReleaseAt { get; set; }

        public bool IsSettled => Pieces.TrueForAll(piece => piece.IsSettled);

        public bool IsAround((int X, int Y) centre) => Math.Abs((long)Column - centre.X) <= 1 && Math.Abs((long)Row - centre.Y) <= 1;
    }
}
