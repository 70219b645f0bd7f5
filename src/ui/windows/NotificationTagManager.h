/*
 * Stores a number for each tag and tells listeners when it changes. UpdateValue writes the number
 * and then raises the event, while GetValue serves those who come later and missed it. Values,
 * listeners and clicks belong to one world, and ForgetAll takes the values back to nothing.
 */
#pragma once

#include "engine/base/Event.h"
#include "engine/base/Map.h"
#include "engine/base/Names.h"
#include "engine/base/PerWorld.h"
#include "foundation/core/Engine.h"

namespace game {

// Tags without a number continue from the one above: NewlyUnlocked_Masks is 10402 and
// NewlyUnlocked_Emotes 10406. A tag put in between would shift those that follow it.
enum class NotificationTag {
  None = 0,
  FreeShopItem = 5500,
  HeroesUpgrade = 5504,
  KeyChest = 6502,
  FriendRequests = 10201,
  NewlyUnlocked_Hats = 10401,
  NewlyUnlocked_Masks,
  NewlyUnlocked_Glasses,
  NewlyUnlocked_Mustaches,
  NewlyUnlocked_OtherSkins,
  NewlyUnlocked_Emotes,
  CompletedMissions_Daily = 10805,
  CompletedMissions_Weekly,
  Leaderboard_Daily_Reward = 10905,
  Leaderboard_MVP_Reward = 10916,
  Wheelspin = 11254,
  RoomSearchFilters = 11388,
  TeamChatMessage = 12101,
  RoomChatMessage,
  UnlockedBattlePassItems = 80101,
};
ENUM_NAMES(NotificationTag, None, FreeShopItem, HeroesUpgrade, KeyChest, FriendRequests, NewlyUnlocked_Hats,
           NewlyUnlocked_Masks, NewlyUnlocked_Glasses, NewlyUnlocked_Mustaches, NewlyUnlocked_OtherSkins,
           NewlyUnlocked_Emotes, CompletedMissions_Daily, CompletedMissions_Weekly, Leaderboard_Daily_Reward,
           Leaderboard_MVP_Reward, Wheelspin, RoomSearchFilters, TeamChatMessage, RoomChatMessage,
           UnlockedBattlePassItems)

// Counts the news that badges show.
//   NotificationTagManager::UpdateValue(NotificationTag::FriendRequests, requests.Count());
class NotificationTagManager {
 public:
  static inline PerWorld<Event<NotificationTag, int>> OnNotificationTagUpdated;
  static inline PerWorld<Event<NotificationTag>> OnClicked;  // the player looks at them

  // The default stands in only for a tag that was never set or was forgotten; a stored 0 comes
  // back as 0.
  static int GetValue(NotificationTag notificationTag, int defaultValue = 0) {
    const int* value = NotificationTagValues->Find(notificationTag);
    return value ? *value : defaultValue;
  }
  static void UpdateValue(NotificationTag notificationTag, int value, bool forceRaiseEvent = false) {
    const int* old = NotificationTagValues->Find(notificationTag);
    // A first value is announced even if it is 0. The same value again is silent unless forced.
    if (old && *old == value && !forceRaiseEvent) return;
    // Stored before the event, so a listener that calls GetValue already reads the new number.
    NotificationTagValues->Set(notificationTag, value);
    OnNotificationTagUpdated->Raise(notificationTag, value);
  }
  static void ForgetAll() {  // they are one account's
    // The map is emptied first, so listeners find no old values, and one that sets a value doesn't
    // disturb the loop.
    for (const auto& [tag, value] : std::exchange(*NotificationTagValues, {})) OnNotificationTagUpdated->Raise(tag, 0);
  }
  static void RaiseOnClicked(NotificationTag notificationTag) { OnClicked->Raise(notificationTag); }

 private:
  static inline PerWorld<Map<NotificationTag, int>> NotificationTagValues;
};

}  // namespace game
