/*
 * Answers questions about a single mission or generator: how far it has come, what number a
 * parameter holds, whether it asks for something locked, and whether its tracker can advance right
 * now. Nothing is kept between calls. The last answer comes from the player's shop, heroes and
 * connection as they are at that moment, so it can change while the game runs.
 */
#include "missions/MissionExtensions.h"

#include "engine/base/Log.h"
#include "models/ShopStorefront.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "online/data/CloudExtensions.h"
#include "online/records/MissionBucket.h"

namespace game::MissionExtensions {
namespace {

constexpr std::string_view kWithFriends[] = {"add_x_friends", "invite_x_friends", "play_x_matches_in_team",
                                             "send_team_message"};

// With the game's own backend.
bool PlaysAlone() { return !TesselAuth::IsAtFriends() && TesselConnectionSettings::URIs().IsEmpty(); }

bool IsGiftWaiting() {
  const Shared<ShopStorefront>& shop = TesselManager::Inst()->User->ShopStorefront.Value;
  return shop && shop->dailyItems && std::ranges::any_of(shop->dailyItems->item, [](const auto& item) {
           return item && CloudExtensions::IsFreeToClaim(*item);
         });
}

bool HasHeroBelowTop() {
  return std::ranges::any_of(TesselManager::Inst()->Inventory->Heroes.Value,
                             [](const auto& hero) { return hero->IsUpgradeable(); });
}

}  // namespace

float ProgressNormalized(const tessel::Mission& mission) {
  // A target of zero or less counts as complete, which also avoids a division by zero. Nothing
  // clamps the result: 6 of 4 gives 1.5.
  return mission.target > 0 ? float(mission.progress) / float(mission.target) : 1;
}

bool TryGetNumberParameter(const tessel::Mission& mission, int& value, const Text& key, bool printErrors) {
  const Text* text = mission.parameters.Find(key);
  std::optional<int> number = text ? Tools::ParseNumber<int>(*text) : std::nullopt;
  // A missing or unreadable entry leaves 0 here, so only the returned bool tells it from a real 0.
  value = number.value_or(0);
  if (!number && printErrors)
    Log::Error(text ? "Unable to parse: " + *text + " to integer"
                    : "Key: " + key + " does not exist in mission parameters");
  return number.has_value();
}

bool IsImpossible(const MissionGenerator& generator) {
  using enum MissionGenerator::SelectionFilter;
  auto wantsLocked = [](auto filter) { return filter == AllLocked || filter == RandomLocked || filter == FirstLocked; };
  return wantsLocked(generator.selectHero) || wantsLocked(generator.selectMode);
}

bool CanBeDoneNow(const Text& tracker) {
  if (tracker == "claim_free_daily_item") return IsGiftWaiting();
  if (tracker == "upgrade_hero") return HasHeroBelowTop();
  // Trackers without a rule of their own pass; just those for friends depend on the connection.
  return !std::ranges::count(kWithFriends, tracker.View()) || !PlaysAlone();
}

}  // namespace game::MissionExtensions
