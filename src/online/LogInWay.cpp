/*
 * Notes by which way the player logged in last, and tells whether a way's service has a user now.
 * Last builds on Former: it gives an answer only while a player id is kept, whereas Former reads
 * the note regardless.
 */
#include "online/LogInWay.h"

#include "online/GooglePlayServices.h"
#include "online/LocalPlayerInfo.h"
#include "services/SocialLogin.h"

namespace game {
namespace {

const PersistentInt kWay{"log_in_way"};
const PersistentString kGuest{"guest_player_id", ""};  // all that earlier versions noted

}  // namespace

std::optional<LogInWay> LogInWays::Last() {
  const Text player = LocalPlayerInfo::PlayerID();
  if (player.IsEmpty()) return {};
  const std::optional<LogInWay> former = Former();
  // The note wins. Only when there is none does a player id equal to the stored guest id mean
  // Guest.
  return !former && player == kGuest.Value() ? LogInWay::Guest : former;
}

std::optional<LogInWay> LogInWays::Former() {
  const int way = kWay;
  // The stored number is checked before the cast: 1 to 3 are ways, and anything else, such as 0,
  // is none. A way added after the last one must move this bound.
  const bool isKnown = way >= int(LogInWay::Guest) && way <= int(LogInWay::GamesServices);
  return isKnown ? std::optional(LogInWay(way)) : std::nullopt;
}

void LogInWays::Remember(LogInWay way) { kWay.SetValue(int(way)); }

bool LogInWays::IsOpen(LogInWay way) {
  switch (way) {
    case LogInWay::Guest:
      return true;
    case LogInWay::SocialNetwork:
      return services::SocialLogin::Inst().IsLoggedIn();
    case LogInWay::GamesServices:
      return GooglePlayServices::IsAuthenticated();
  }
  return false;
}

}  // namespace game
