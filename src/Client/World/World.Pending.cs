/*
 * Declares a static class without members, so it holds no state.
 */
namespace Corelay.World;

internal static class WorldPending;
