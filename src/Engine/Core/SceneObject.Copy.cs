/*
 * Copies a tree in three passes over the original. CopyNodes builds the new objects and components
 * and notes each one as the Twin of its source, CopyValues fills them, and ForgetTwins clears the
 * notes. The nodes come first because a value may link to a part that lies later in the tree,
 * whose twin must exist by then.
 */
namespace Engine;

public sealed partial class SceneObject
{
    /// <summary>Copies an object or template with its tree. The copy keeps the name; links inside the tree point into the copy.</summary>
    /// <remarks>With a parent, the copy keeps its local layout, or else its place in the world.</remarks>
    public static SceneObject Copy(SceneObject template, Transform? parent = null, bool keepWorldPlacement = false)
    {
        SceneObject copy = template.CopyNodes(null);
        template.CopyValues();
        // CopyValues takes a component with a Twin as part of the present copy, so no twin may
        // outlive it. This also comes before the hooks, which might copy the same template again.
        template.ForgetTwins();
        if (parent is null)
        {
            Runtime.Current.Scenes.ActiveLevel.Take(copy);
        }
        else
        {
            if (keepWorldPlacement)
                copy.Transform.SetLocalPlacement(template.Transform);
            copy.Transform.SetParent(parent, keepWorldPlacement);
        }

        // The copy was inactive until here, so its components first refresh with values, parent
        // and level in place.
        copy.RefreshActivity();
        return copy;
    }

    /// <summary>A copy that lives in no level: a part of a template in the making.</summary>
    internal static SceneObject CopyIntoTemplate(SceneObject template, Transform? parent)
    {
        SceneObject copy = template.CopyNodes(parent);
        template.CopyValues();
        template.ForgetTwins();
        return copy;
    }

    private SceneObject CopyNodes(Transform? parent)
    {
        // Shares the source's NameList without joining it; SetLevel does that once the copy enters
        // a level.
        var copy = new SceneObject(_names) { IsActive = IsActive, Layer = Layer, Tag = Tag };
        (Twin, Transform.Twin) = (copy, copy.Transform);
        copy.Transform.CopyPlacement(Transform);
        if (parent is not null)
            copy.Transform.JoinNew(parent);
        for (Component? component = _firstComponent; component is not null; component = component.Next)
        {
            if (!component.IsDestroyed)
                component.Twin = copy.Attach(component.ComponentKind);
        }

        for (Transform? child = Transform.FirstChild; child is not null; child = child.NextSibling)
        {
            if (!child.IsDestroyed)
                child.SceneObject.CopyNodes(copy.Transform);
        }

        return copy;
    }

    private void CopyValues()
    {
        for (Component? component = _firstComponent; component is not null; component = component.Next)
        {
            // Components that were destroyed when CopyNodes passed have no twin.
            if (component.Twin is not Component copy)
                continue;
            copy.Enabled = component.Enabled;
            StoredValues.Of(component.GetType()).Copy(component, copy);
            // Only this component's values are sure to be there; those later in the tree are still
            // to come.
            copy.OnCopied(component);
        }

        for (Transform? child = Transform.FirstChild; child is not null; child = child.NextSibling)
            child.SceneObject.CopyValues();
    }

    private void ForgetTwins()
    {
        (Twin, Transform.Twin) = (null, null);
        for (Component? component = _firstComponent; component is not null; component = component.Next)
            component.Twin = null;
        for (Transform? child = Transform.FirstChild; child is not null; child = child.NextSibling)
            child.SceneObject.ForgetTwins();
    }
}
