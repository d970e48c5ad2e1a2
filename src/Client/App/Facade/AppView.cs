using Engine;

namespace Corelay.App;

/// <summary>Shows the last word of the update notifications to developers, on the text of the object "GlobalGenerator".</summary>
public class AppView : View
{
    private static readonly List<string> s_messages =
        [NotiConst.UPDATE_MESSAGE, NotiConst.UPDATE_EXTRACT, NotiConst.UPDATE_DOWNLOAD, NotiConst.UPDATE_PROGRESS];

    public string message { get; private set; } = "";

    protected override void OnCreated()
    {
        RemoveMessage(this, s_messages);
        RegisterMessage(this, s_messages);
    }

    public override void OnMessage(IMessage message)
    {
        this.message = message.Body?.ToString() ?? "";
        if (GetComponent<Text>() is { } text)
            text.Value = this.message;
    }
}
