#pragma once

#include <optional>

namespace game {

// As the guest of this device, or by an account that he has elsewhere.
enum class LogInWay { Guest = 1, SocialNetwork, GamesServices };

// A service that is signed in may know somebody else than who plays here: what counts is how he came in last.
namespace LogInWays {

std::optional<LogInWay> Last();    // none before the first log-in, and once he has signed out
std::optional<LogInWay> Former();  // that, or the one by which he came before he signed out
void Remember(LogInWay way);       // of the player whose id is kept
bool IsOpen(LogInWay way);         // its service has a user

}  // namespace LogInWays

}  // namespace game
