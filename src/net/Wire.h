#pragma once

#include <cstdint>

// The messages by which host and clients keep their world in step.
namespace net::wire {

// Raise it with every change after which a host and a client of the version before would misread each other: in these
// messages and the game's, in replicated values and remote calls, their order, or how content numbers them.
inline constexpr uint32_t kVersion = 1;

inline constexpr const char* kScene = "Net.Scene";  // to a client: which one, and the host's clock
inline constexpr const char* kReady = "Net.Ready";  // to the host: the scene is loaded
inline constexpr const char* kSpawn = "Net.Spawn";
inline constexpr const char* kState = "Net.State";  // what has changed
inline constexpr const char* kEnd = "Net.End";
inline constexpr const char* kCall = "Net.Call";  // both ways
inline constexpr const char* kPing = "Net.Ping";
inline constexpr const char* kPong = "Net.Pong";

}  // namespace net::wire
