/*
 * Finds objects by name or slash path, and components across all levels. Each SceneObject holds
 * the NameList of its name, which chains the namesakes that live in a level through links in the
 * objects themselves; SetLevel, renaming and MarkDestroyed keep it up to date. NameTable leads
 * from a text to its list but holds it weakly, so a list lasts only as long as something else
 * refers to it. Find starts from these lists, while FindChild and FindInTree walk the children.
 */
namespace Engine;

public sealed partial class SceneObject
{
    /// <summary>The oldest active object of that name, or the one at a slash path from any root.</summary>
    public static SceneObject? Find(string nameOrPath)
    {
        NameTable names = Runtime.Current.Scenes.Names;
        // The whole text is tried as a name first, so an active object really named "A/B" wins
        // over the path A, then B.
        if (names.Oldest(nameOrPath) is { } named)
            return named;
        // "/Menu/Play" becomes root "Menu" and rest "Play". "/Menu" has no slash left, and the
        // root itself is the result.
        ReadOnlySpan<char> path = nameOrPath.AsSpan().TrimStart('/');
        int slash = path.IndexOf('/');
        ReadOnlySpan<char> root = slash < 0 ? path : path[..slash];
        for (SceneObject? o = names.First(root); o is not null; o = o.YoungerNamesake)
        {
            if (o.Transform.Parent is not null || !o.IsActiveInHierarchy)
                continue;
            SceneObject? found = slash < 0 ? o : o.FindChild(path[(slash + 1)..]);
            // FindChild also returns inactive objects. If its match is inactive, the search goes
            // on with the next root of that name.
            if (found is { IsActiveInHierarchy: true })
                return found;
        }

        return null;
    }

    public static T[] FindComponents<T>(bool inactiveToo = false) where T : class
    {
        var found = new List<T>();
        foreach (Level level in Runtime.Current.Scenes.AllLevels)
        {
            for (Transform? root = level.Objects.First; root is not null; root = root.NextSibling)
                root.SceneObject.CollectInTree(found, typeof(T), inactiveToo);
        }

        return [.. found];
    }

    /// <summary>A direct child by name, or a descendant by slash path; inactive ones too.</summary>
    public SceneObject? FindChild(string path) => FindChild(path.AsSpan());

    /// <summary>This object or a descendant of that name, depth first; inactive ones too.</summary>
    public SceneObject? FindInTree(string name)
    {
        if (_names.Text == name)
            return this;
        for (Transform? child = Transform.FirstChild; child is not null; child = child.NextSibling)
        {
            if (!child.IsDestroyed && child.SceneObject.FindInTree(name) is { } found)
                return found;
        }

        return null;
    }

    /// <summary>
    /// Works on slices of the path, so no level of the descent needs a new string. An empty part,
    /// as in "A//B", matches only a child with an empty name.
    /// </summary>
    private SceneObject? FindChild(ReadOnlySpan<char> path)
    {
        int slash = path.IndexOf('/');
        ReadOnlySpan<char> name = slash < 0 ? path : path[..slash];
        for (Transform? child = Transform.FirstChild; child is not null; child = child.NextSibling)
        {
            SceneObject o = child.SceneObject;
            if (o.IsDestroyed || !name.SequenceEqual(o._names.Text))
                continue;
            if (slash < 0)
                return o;
            // A failure below one child doesn't end the search: with two children "A", "A/B" is
            // also looked for under the second.
            if (o.FindChild(path[(slash + 1)..]) is { } found)
                return found;
        }

        return null;
    }
}

/// <summary>The objects of one name that live in a level, the oldest first.</summary>
internal sealed class NameList(string text)
{
    private SceneObject? _last;

    public string Text { get; } = text;

    public SceneObject? First { get; private set; }

    /// <summary>
    /// Keeps the list sorted by Id, as an object may join late through a rename or a change of
    /// level. Adding 5 to 3, 7 steps back from 7 to 3 and links 5 between them; adding 9 stops at
    /// once. The object must be in no other list, since it has just one pair of links.
    /// </summary>
    public void Add(SceneObject o)
    {
        SceneObject? older = _last;
        while (older is not null && older.Id > o.Id)
            older = older.OlderNamesake;
        SceneObject? younger = older is null ? First : older.YoungerNamesake;
        (o.OlderNamesake, o.YoungerNamesake) = (older, younger);
        if (older is null)
            First = o;
        else
            older.YoungerNamesake = o;
        if (younger is null)
            _last = o;
        else
            younger.OlderNamesake = o;
    }

    public void Remove(SceneObject o)
    {
        if (o.OlderNamesake is null)
            First = o.YoungerNamesake;
        else
            o.OlderNamesake.YoungerNamesake = o.YoungerNamesake;
        if (o.YoungerNamesake is null)
            _last = o.OlderNamesake;
        else
            o.YoungerNamesake.OlderNamesake = o.OlderNamesake;
        (o.OlderNamesake, o.YoungerNamesake) = (null, null);
    }
}

/// <summary>Finds objects by name without a search. Lists that nobody refers to any more are dropped now and then.</summary>
internal sealed class NameTable
{
    /// <summary>
    /// Weak, so that names no longer in use don't pile up with their lists.
    /// </summary>
    private readonly Dictionary<string, WeakReference<NameList>> _lists = [];
    private int _sweepAt = 4096;

    public NameList Of(string name)
    {
        // An entry whose list has been collected counts as missing and is overwritten below.
        if (_lists.TryGetValue(name, out WeakReference<NameList>? known) && known.TryGetTarget(out NameList? list))
            return list;
        if (_lists.Count >= _sweepAt)
            Sweep();
        list = new NameList(name);
        _lists[name] = new WeakReference<NameList>(list);
        return list;
    }

    /// <summary>
    /// Looks up by span without making a string and, unlike Of, adds no entry for an unknown name.
    /// </summary>
    public SceneObject? First(ReadOnlySpan<char> name) =>
        _lists.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(name, out WeakReference<NameList>? known)
            && known.TryGetTarget(out NameList? list)
            ? list.First
            : null;

    public SceneObject? Oldest(string name)
    {
        SceneObject? o = First(name);
        while (o is { IsActiveInHierarchy: false })
            o = o.YoungerNamesake;
        return o;
    }

    private void Sweep()
    {
        // Removing entries during this loop is allowed: Dictionary.Remove doesn't invalidate its
        // enumerators.
        foreach ((string name, WeakReference<NameList> list) in _lists)
        {
            if (!list.TryGetTarget(out _))
                _lists.Remove(name);
        }

        // Waiting until the table doubles keeps sweeps rare: 5000 survivors put the next one at
        // 10000, 1000 at 4096.
        _sweepAt = Math.Max(4096, _lists.Count * 2);
    }
}
