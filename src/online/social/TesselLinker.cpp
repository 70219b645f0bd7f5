/*
 * Carries the player's choices from the menu into the statuses that his team and room see, and
 * reacts to what the session and inventory report. OnCreate subscribes to the selection first and
 * to the heroes after it, so a selection made by OnHeroesUpdated is heard by OnCharacterSelected.
 * OnFirstFrame waits for the session, and OnTesselReady then makes one attempt to return to the
 * last team or room. Expired items take a separate path that ends in a popup.
 */
#include "online/social/TesselLinker.h"

#include "backend/client/TesselClient.h"
#include "backend/protocol/Groups.h"
#include "backend/protocol/Statuses.h"
#include "models/SharedCatalog.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/data/ExitPoint.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(TesselLinker);

namespace {

constexpr double kRejoinTime = 120;  // s

// An item that the catalog does not know is shown by its raw id.
Text NameOf(const InventoryItem& item) {
  auto properties = SharedCatalog::GetProperties(item.id, GD::ItemClass::ExtractFromId(item.id));
  return properties ? Localization::Translate(properties->displayName) : item.id;
}

}  // namespace

void TesselLinker::OnCreate() {
  TesselUserInventory& inventory = *TesselManager::Inst()->Inventory;
  // Before the heroes are looked at: that may select another.
  LocalPlayerInfo::OnCharacterSelected->Add(this, &TesselLinker::OnCharacterSelected);
  LocalPlayerInfo::OnSkinsSelected->Add(this, &TesselLinker::OnSkinsSelected);
  inventory.Heroes.AddListener({this, &TesselLinker::OnHeroesUpdated}, true);
  inventory.ExpiredItems.AddListener({this, &TesselLinker::OnExpiredItemsUpdated}, true);
}

void TesselLinker::OnFirstFrame() {
  TesselManager::Inst()->IsReady.AddListener({this, &TesselLinker::OnTesselReady}, true);
}

void TesselLinker::OnTesselReady(bool isReady) {
  // While the session is not ready, the short-circuit leaves tryRejoin untouched; the first ready
  // signal uses it up, so later reconnections do not try again.
  if (!isReady || !std::exchange(tryRejoin, false)) return;
  TesselManager& session = *TesselManager::Inst();
  if (session.Teams->Current || session.Rooms->Current) return;
  Shared<ExitPoint> last = ExitPoint::Last;
  // An exit 90 s ago is still followed up, one of 120 s or more is not.
  if (!last || Time::ElapsedSinceUTC(last->utc) >= kRejoinTime) return;
  // Where he still is a member, the log-in brings him back by itself.
  auto rejoin = [last, &session](const tessel::FetchUserMembershipsResponse& reply) {
    bool isMember = reply.groups.Contains(last->teamId) || reply.groups.Contains(last->roomId);
    // Looked at again because he may have entered a group while the reply was on its way.
    if (isMember || session.Teams->Current || session.Rooms->Current) return;
    // The team goes first; the room is tried only if no team was recorded.
    if (!last->teamId.IsEmpty())
      session.Teams->Join(last->teamId);
    else if (!last->roomId.IsEmpty())
      session.Rooms->Join(last->roomId);
  };
  session.Client->Request(tessel::FetchUserMembershipsRequest(), {this, rejoin}, session.Error->Unasked());
}

void TesselLinker::OnHeroesUpdated(const List<Shared<InventoryHero>>& heroes) {
  Text selected = LocalPlayerInfo::GetSelectedCharacter("");
  // The selected hero is published again even if the choice is the same, as his level or trophies
  // may have changed. If he is not unlocked, the first unlocked one is selected instead; with
  // none, nothing happens.
  if (auto* own = heroes.Find([&](const auto& hero) { return hero->IsUnlocked() && hero->id == selected; }))
    OnCharacterSelected(*own);
  else if (auto* first = heroes.Find([](const auto& hero) { return hero->IsUnlocked(); }))
    LocalPlayerInfo::SetSelectedCharacter(*first);
}

void TesselLinker::OnCharacterSelected(const Shared<InventoryHero>& hero) {
  auto publish = [&](auto& group) {
    group.MyStatus->SetCharacterId(hero->id).SetCharacterLevel(hero->lvl).SetCharacterTrophies(hero->trophy);
    group.PublishMyStatus();
  };
  TesselManager& session = *TesselManager::Inst();
  // Set before the team's status is published, so that hero and skins go out together.
  session.Teams->MyStatus->SetSkinIds(LocalPlayerInfo::SelectedSkins());
  publish(*session.Teams);
  publish(*session.Rooms);
}

void TesselLinker::OnSkinsSelected(const List<Text>& skinIds) {
  TesselTeams& teams = *TesselManager::Inst()->Teams;
  teams.MyStatus->SetSkinIds(skinIds);
  teams.PublishMyStatus();
}

void TesselLinker::OnExpiredItemsUpdated(const List<Shared<InventoryItem>>& expiredItems) {
  Text names;
  for (const Shared<InventoryItem>& item : expiredItems) {
    // Add fails for an instance id that is already in the set, so an item is named once however
    // often the list is updated.
    if (!item || !PreviouslyExpiredItems->Add(item->instanceId)) continue;
    if (!names.IsEmpty()) names += ", ";
    names += "<color=#E00300>" + NameOf(*item) + "</color>";
  }
  Ref<UIPopup> popup = UIPopup::Main();
  if (names.IsEmpty() || !popup || popup->IsOpen()) return;
  popup->Clear().AddTextValue(Localization::Translate("Expired Items: ") + names).AddButton(LoKeys::Ok).Open();
}

}  // namespace game
