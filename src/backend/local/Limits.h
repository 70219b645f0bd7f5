#pragma once

// The bounds that several areas share. Sizes are in bytes.
namespace game::tessel::limits {

inline constexpr int kRequestFrame = 64 * 1'024;
inline constexpr int kRequestEntries = kRequestFrame / 12;  // in its lists: more names than that don't fit into it
inline constexpr int kAnswerFrame = 1'048'000;              // a game hangs up above it
inline constexpr int kPayload = 1'024;                      // what one player has passed on to others
inline constexpr int kName = 64;                            // of a key, a board, a mode, an event
inline constexpr int kPlayersAtOnce = 300;                  // that one request asks about
inline constexpr int kLogInCost = 20;                       // of a connection's allowance: signatures are dear

}  // namespace game::tessel::limits
