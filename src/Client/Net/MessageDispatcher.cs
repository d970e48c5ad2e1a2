using Corelay.Formats;

/// <summary>Takes one message of the scene server. It must not keep the buffer.</summary>
public delegate void MessageHandle(ByteBuffer buffer);

/// <summary>Finds the handlers of a scene server message by its first byte.</summary>
public sealed class MessageDispatcher
{
    private readonly Dictionary<uint, List<MessageHandle>> m_lstHandlers = [];

    public static MessageDispatcher CltLogicDispatcher { get; } = new();

    public void RegisterHandler(uint protoId, MessageHandle handler)
    {
        if (!m_lstHandlers.TryGetValue(protoId, out List<MessageHandle>? handlers))
            m_lstHandlers.Add(protoId, handlers = []);
        handlers.Add(handler);
    }

    public void UnregisterHandler(uint protoId, MessageHandle handler)
    {
        if (m_lstHandlers.TryGetValue(protoId, out List<MessageHandle>? handlers) && handlers.Remove(handler) && handlers.Count == 0)
            m_lstHandlers.Remove(protoId);
    }

    /// <summary>Calls every handler in the order of registration with the same buffer. An id without handler is ignored.</summary>
    public void Dispatch(ByteBuffer buffer)
    {
        if (!m_lstHandlers.TryGetValue(buffer.ReadByte(), out List<MessageHandle>? handlers))
            return;

        // A handler may take itself off the list.
        for (int i = 0; i < handlers.Count; i++)
            handlers[i](buffer);
    }
}
