#pragma once

// What a match server signs its log-in with. Whoever starts it makes up the secret, for this one log-in.
namespace game::tessel::ServerSecret {

inline constexpr const char* kVariable = "MATCH_SERVER_SECRET";  // of its environment
inline constexpr const char* kAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";

}  // namespace game::tessel::ServerSecret
