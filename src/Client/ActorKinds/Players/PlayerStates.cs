/*
 * Adds stateless tests that are called on the type itself, as in PlayerState.HasDig(state).
 */
using Corelay.Formats;

namespace Corelay.ActorKinds;

/// <summary>Questions to a player's state word.</summary>
public static class PlayerStates
{
    extension(PlayerState)
    {
        public static bool HasSitdown(PlayerState state) => state.HasFlag(PlayerState.eSitdown);

        public static bool HasDig(PlayerState state) => state.HasFlag(PlayerState.eDig);

        public static bool HasCollect(PlayerState state) => state.HasFlag(PlayerState.eCollect);

        public static bool HasFish(PlayerState state) => state.HasFlag(PlayerState.eFish);

        // XOR keeps the bits that differ, so setting and clearing both count: 0b01 to 0b11 leaves
        // 0b10. A mask of several bits needs just one to differ.
        public static bool HasStateChanged(PlayerState before, PlayerState after, PlayerState bit) => ((before ^ after) & bit) != 0;
    }
}
