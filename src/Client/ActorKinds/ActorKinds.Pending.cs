namespace Corelay.ActorKinds;

// Holds the namespace open: delete with the first real type of it.
internal static class ActorKindsPending;
