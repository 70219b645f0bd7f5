/*
 * Keeps the player's id and choices in the device's preferences and answers what he may use. The
 * setters for hero and skins store first and then raise their event, so a listener that reads back
 * finds the new choice. What he owns or has unlocked comes from the session, and the methods that
 * need it also have an answer without one.
 */
#include "online/LocalPlayerInfo.h"

#include "engine/world/Device.h"
#include "foundation/prefs/PersistentSecureObject.h"
#include "models/OwnedItems.h"
#include "models/TrophyRoad.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"
#include "ui/localization/Localization.h"

namespace game {
namespace {

constexpr const char *kPlayerId = "player_id", *kCharacter = "selected_character", *kEmotes = "disabled_emotes";
const PersistentSecureObject<List<Text>> s_Skins{"selected_skins", List<Text>::Empty()};

}  // namespace

Text LocalPlayerInfo::PlayerID() {
  // An empty cache counts as not loaded, so without an account each call reads the preferences
  // again.
  if (s_PlayerId->IsEmpty()) *s_PlayerId = Preferences::GetText(kPlayerId);
  return *s_PlayerId;
}

void LocalPlayerInfo::SetPlayerID(const Text& id) {
  *s_PlayerId = id;
  Preferences::SetText(kPlayerId, id);
}

Text LocalPlayerInfo::GetSelectedCharacter(const Text& defaultHeroId) {
  return SecurePlayerPrefs::GetString(kCharacter, defaultHeroId);
}

void LocalPlayerInfo::SetSelectedCharacter(const Shared<InventoryHero>& hero) {
  // Choosing the same hero again stores nothing and raises no event.
  if (!hero->IsUnlocked() || hero->id == GetSelectedCharacter("")) return;
  SecurePlayerPrefs::SetString(kCharacter, hero->id);
  OnCharacterSelected->RaiseGuarded(hero);
}

List<Text> LocalPlayerInfo::SelectedSkins() {
  List<Text> skins = s_Skins;
  return skins.IsAbsent() ? List<Text>::Empty() : skins;
}

void LocalPlayerInfo::SetSelectedSkins(const List<Text>& skins) {
  if (skins == SelectedSkins()) return;
  s_Skins.SetValue(skins);
  OnSkinsSelected->RaiseGuarded(skins);
}

List<Text> LocalPlayerInfo::SelectedRagdollActions() {
  auto unlocked = List<Text>::Empty();
  if (!TesselManager::HasInstanceCheck()) return unlocked;
  const Shared<UserDataModel>& user = TesselManager::Inst()->User->Data.Value;
  // If any link of the chain is missing, he counts as having claimed nothing.
  int trophies = user && user->playerInfo && user->playerInfo->trophyRoad
                     ? user->playerInfo->trophyRoad->maxRewardClaimedTrophies
                     : 0;
  for (const Text& action : GD::RagdollActions::ALL) {
    Shared<TrophyRoadRewardItem> gate = Title::TrophyRoad->Value->FindItem(GD::Prefix::ABILITY, action);
    // What counts is the reward claimed on the road, not the trophies he has now. After claiming
    // the one at 300, a gate of 300 is open and one of 301 is closed; an action without a gate is
    // open to everybody.
    if (!gate || trophies >= gate->requiredTrophies) unlocked.Add(action);
  }
  return unlocked;
}

void LocalPlayerInfo::LoadDisabledEmotes() {
  // If the stored text can't be parsed, the assignment isn't reached and the set stays as it was.
  Guard(kEmotes, [] { *DisabledEmotes = FromJson<Set<Text>>(Preferences::GetText(kEmotes, "[]")); });
  DisabledEmotes->SetPresent();
}

void LocalPlayerInfo::SaveDisabledEmotes() { Preferences::SetText(kEmotes, ToJson(*DisabledEmotes)); }

bool LocalPlayerInfo::OffersEmote(const Text& itemId) {
  if (DisabledEmotes->Contains(itemId)) return false;
  // Without a session there is no inventory to ask, so whatever he hasn't switched off is offered.
  return !TesselManager::HasInstanceCheck() ||
         TesselManager::Inst()->Inventory->GetItemAmount(itemId, GD::ItemClass::EMOTE) >= 1;
}

Map<Text, Text> LocalPlayerInfo::GetPlayerVariables() {
  const Text& platform = Device::Facts->platform;
  Localization::Init();
  Ref<LanguagePreset> language = Localization::Language();
  // Two platform names are translated, and any other goes out as it is. Without a language preset
  // the language is sent empty.
  return {{"platform", platform == "Android"        ? "android"
                       : platform == "IPhonePlayer" ? "ios"
                                                    : platform},
          {"version", Device::Facts->version},
          {"language", language ? language->Iso() : ""}};
}

}  // namespace game
