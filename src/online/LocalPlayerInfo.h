#pragma once

#include "engine/base/Event.h"
#include "foundation/prefs/PersistentValue.h"

namespace game {

class InventoryHero;

// Who plays on this device, and what he has chosen. A match gets it when he joins.
class LocalPlayerInfo {
 public:
  static Text PlayerID();  // of his backend account; empty without one
  static void SetPlayerID(const Text& id);
  static inline const PersistentString Email{"email", ""};
  // With which he joins: a match's pass, his side in a room, with a pass or without one, or nothing. Not kept.
  static inline PerWorld<Text> TicketID;

  static Text GetSelectedCharacter(const Text& defaultHeroId);
  static void SetSelectedCharacter(const Shared<InventoryHero>& hero);  // a locked one changes nothing
  static List<Text> SelectedSkins();                                    // ids; never absent
  static void SetSelectedSkins(const List<Text>& skins);
  static inline PerWorld<Event<Shared<InventoryHero>>> OnCharacterSelected;
  static inline PerWorld<Event<List<Text>>> OnSkinsSelected;

  static List<Text> SelectedRagdollActions();  // all that the trophy road has unlocked

  static inline PerWorld<Set<Text>> DisabledEmotes{Set<Text>::Empty()};
  static void LoadDisabledEmotes();
  static void SaveDisabledEmotes();
  static bool OffersEmote(const Text& itemId);  // he has it, and has not switched it off

  static Map<Text, Text> GetPlayerVariables();  // the device, for the backend

 private:
  static inline PerWorld<Text> s_PlayerId;
};

}  // namespace game
