using System.Numerics;

namespace Engine;

/// <summary>The transform's position in the tree.</summary>
public sealed partial class Transform
{
    private SiblingList _children;
    private Transform? _parent;

    [NotStored]
    public Transform? Parent { get => _parent; set => SetParent(value); }

    public int ChildCount => _children.Count;

    /// <summary>The place among the parent's children or the level's roots; a number too high means the end.</summary>
    [NotStored]
    public int SiblingIndex
    {
        get => HasSiblings ? Siblings.IndexOf(this) : 0;
        set
        {
            if (IsDestroyed || !HasSiblings)
                return;
            ref SiblingList siblings = ref Siblings;
            siblings.Remove(this);
            siblings.Insert(value, this);
        }
    }

    /// <summary>Grows whenever a node joins or leaves the tree below, or gets a renderer.</summary>
    internal int TreeVersion { get; private set; }

    internal Transform? FirstChild => _children.First;

    internal Transform? NextSibling { get; set; }

    internal Transform? PreviousSibling { get; set; }

    /// <summary>False for the root of a template.</summary>
    private bool HasSiblings => _parent is not null || SceneObject.Level is not null;

    private ref SiblingList Siblings
    {
        get
        {
            if (_parent is not null)
                return ref _parent._children;
            return ref SceneObject.Level!.Objects;
        }
    }

    /// <summary>Keeps place, rotation and scale in the world, or else the local ones. Null makes it a root of its level.</summary>
    public void SetParent(Transform? parent, bool keepWorldPlacement = true)
    {
        if (parent == _parent || IsDestroyed || parent is { IsDestroyed: true } || (parent?.IsChildOf(this) ?? false))
            return;
        (Vector3 position, Quaternion rotation, Vector3 scale) = keepWorldPlacement ? (Position, Rotation, Scale) : default;

        if (HasSiblings)
            Siblings.Remove(this);
        _parent?.CountTreeChange();
        parent?.CountTreeChange();
        _parent = parent;
        if (parent is not null)
        {
            parent._children.Add(this);
            SceneObject.SetLevel(parent.SceneObject.Level);
        }
        else
        {
            SceneObject.Level?.Objects.Add(this);
        }

        MarkStale();
        FollowParent();
        if (keepWorldPlacement)
        {
            Rotation = rotation;
            LocalScale = parent is null ? scale : Maths.DivideOrZero(scale, parent.Scale);
            Position = position;
        }

        SceneObject.RefreshActivity();
    }

    public Transform GetChild(int index) => _children[index];

    public void SetAsFirstSibling() => SiblingIndex = 0;

    public void SetAsLastSibling() => SiblingIndex = int.MaxValue;

    public Transform? Find(string path) => SceneObject.FindChild(path)?.Transform;

    /// <summary>True for itself as well.</summary>
    public bool IsChildOf(Transform ancestor)
    {
        Transform? node = this;
        while (node is not null && node != ancestor)
            node = node._parent;
        return node is not null;
    }

    /// <summary>Joins a parent's children while both are still in the making.</summary>
    internal void JoinNew(Transform parent)
    {
        _parent = parent;
        parent._children.Add(this);
    }

    /// <summary>
    /// Leaves the parent or the level. A second call changes nothing: a hook may close the level of an object that is just ending.
    /// </summary>
    internal void Leave()
    {
        if (!HasSiblings || (PreviousSibling is null && Siblings.First != this))
            return;
        Siblings.Remove(this);
        _parent?.CountTreeChange();
        _parent = null;
    }

    internal void CountTreeChange()
    {
        for (Transform? node = this; node is not null; node = node._parent)
            node.TreeVersion++;
    }
}
