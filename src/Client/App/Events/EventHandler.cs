using Sarvil;

namespace Corelay.App;

/// <summary>Answers an event of the <see cref="EventManager"/>.</summary>
public delegate void EventHandler(object? sender, EventArgs? args);
