using Engine;

namespace Corelay.Ui;

/// <summary>Gives a list its frames, also while the list's own object is hidden.</summary>
public sealed class ListBoxUpdate : Component
{
    internal ListBox? listBox;

    protected override void OnFrame()
    {
        if (listBox.IsAlive())
            listBox.UpdateList();
    }
}
