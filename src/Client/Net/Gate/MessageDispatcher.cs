using Corelay.Formats;
using Engine;

namespace Corelay.Net;

/// <summary>Takes one message of the scene server. It must not keep the buffer.</summary>
public delegate void MessageHandle(ByteBuffer buffer);

/// <summary>Finds the handlers of a scene server message by its first byte.</summary>
public sealed class MessageDispatcher
{
    // A list is replaced, never changed: handlers may come and go while one of them runs.
    private readonly Dictionary<uint, MessageHandle[]> m_lstHandlers = [];

    public static MessageDispatcher CltLogicDispatcher => Runtime.Current.Get<MessageDispatcher>();

    public void RegisterHandler(uint protoId, MessageHandle handler) =>
        m_lstHandlers[protoId] = [.. m_lstHandlers.GetValueOrDefault(protoId, []), handler];

    public void UnregisterHandler(uint protoId, MessageHandle handler)
    {
        List<MessageHandle> handlers = [.. m_lstHandlers.GetValueOrDefault(protoId, [])];
        handlers.Remove(handler);
        m_lstHandlers[protoId] = [.. handlers];
    }

    internal int CountHandlers(uint protoId) => m_lstHandlers.GetValueOrDefault(protoId, []).Length;

    /// <summary>Calls every handler in the order of registration with the same buffer. An id without handler is ignored.</summary>
    public void Dispatch(ByteBuffer buffer)
    {
        if (!m_lstHandlers.TryGetValue(buffer.ReadByte(), out MessageHandle[]? handlers))
            return;
        foreach (MessageHandle handler in handlers)
            handler(buffer);
    }
}
