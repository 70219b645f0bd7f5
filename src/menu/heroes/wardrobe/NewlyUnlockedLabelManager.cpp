/*
 * Tracks newly gained skins and emotes in a stored list and keeps the number on each tab's tag in
 * step with it. A first gain adds an id. A clicked tag only notes its kind as seen; the ids of
 * seen kinds are dropped when the wardrobe hides. Load and Save both end by updating the tags, so
 * a change to the list has to be followed by Save.
 */
#include "menu/heroes/wardrobe/NewlyUnlockedLabelManager.h"

#include "engine/storage/Preferences.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "ui/core/UIElement.h"
#include "ui/core/UIToggle.h"
#include "ui/windows/UINotificationTag.h"

namespace game {

REGISTER(NewlyUnlockedLabelManager);

namespace {

constexpr const char* kKey = "newly_unlocked_items";
// The eleventh new item pushes out the oldest.
constexpr int kMostItems = 10;

// Holds pointers to the id lists and not copies, so their content is read at each use.
const std::pair<NotificationTag, const List<Text>*> kKinds[] = {
    {NotificationTag::NewlyUnlocked_Hats, &GD::IDs::SKIN_HATS_IDS},
    {NotificationTag::NewlyUnlocked_Masks, &GD::IDs::SKIN_MASKS_IDS},
    {NotificationTag::NewlyUnlocked_Glasses, &GD::IDs::SKIN_GLASSES_IDS},
    {NotificationTag::NewlyUnlocked_Mustaches, &GD::IDs::SKIN_MUSTACHE_IDS},
    {NotificationTag::NewlyUnlocked_OtherSkins, &GD::IDs::SKIN_OTHER_IDS},
    {NotificationTag::NewlyUnlocked_Emotes, &GD::IDs::EMOTE_IDS},
};

}  // namespace

void NewlyUnlockedLabelManager::OnSceneAwake() {
  inventoryUI->onShowKadraEvents.Add(this, &NewlyUnlockedLabelManager::OnShow);
  inventoryUI->onHideKadraEvents.Add(this, &NewlyUnlockedLabelManager::OnHide);
  NotificationTagManager::OnClicked->Add(this, &NewlyUnlockedLabelManager::OnClicked);
  TesselManager::Inst()->Inventory->OnLocalItemAmountChanged.Add(this,
                                                                 &NewlyUnlockedLabelManager::OnLocalItemAmountChanged);
  Load();
}

void NewlyUnlockedLabelManager::Load() {
  // A missing key reads as an empty array.
  Guard(kKey, [this] { NewlyUnlockedItems = FromJson<List<Text>>(Preferences::GetText(kKey, "[]")); });
  UpdateNotificationTags();
}

void NewlyUnlockedLabelManager::Save() {
  Preferences::SetText(kKey, ToJson(NewlyUnlockedItems));
  UpdateNotificationTags();
}

void NewlyUnlockedLabelManager::UpdateNotificationTags() {
  for (const auto& [tag, ids] : kKinds) {
    auto count = std::ranges::count_if(NewlyUnlockedItems, [&](const Text& id) { return ids->Contains(id); });
    NotificationTagManager::UpdateValue(tag, int(count));
  }
}

void NewlyUnlockedLabelManager::OnLocalItemAmountChanged(const Text& itemId, const Text& itemClass, int amount) {
  if (amount <= 0 || (itemClass != GD::ItemClass::EMOTE && itemClass != GD::ItemClass::SKIN)) return;
  // What is held equals what was just gained only if there was none before: a gain of 1 that
  // leaves 2 is not a first.
  bool isFirst = TesselManager::Inst()->Inventory->GetItemAmount(itemId, itemClass) == amount;
  if (!isFirst || NewlyUnlockedItems.Contains(itemId)) return;
  NewlyUnlockedItems.Add(itemId);
  while (NewlyUnlockedItems.Count() > kMostItems) NewlyUnlockedItems.RemoveAt(0);
  Save();
}

void NewlyUnlockedLabelManager::OnClicked(NotificationTag tag) {
  // Clicking the same tag twice adds its list twice; the second pass in OnHide then finds nothing
  // left to remove.
  for (const auto& [kind, ids] : kKinds)
    if (kind == tag) m_SeenKinds.Add(ids);
}

// The tab that is open already can't be tapped, but it is seen.
void NewlyUnlockedLabelManager::OnShow() {
  for (const Ref<UINotificationTag>& badge : inventoryUI->GetAllInChildren<UINotificationTag>())
    if (badge->uiToggle && badge->uiToggle->IsOn()) badge->OnClick();
}

void NewlyUnlockedLabelManager::OnHide() {
  // With no tab seen the list stays as it is and needs no saving.
  if (m_SeenKinds.IsEmpty()) return;
  // The exchange empties m_SeenKinds, so the next visit starts with nothing seen.
  for (const List<Text>* ids : std::exchange(m_SeenKinds, {}))
    NewlyUnlockedItems.RemoveIf([&](const Text& id) { return ids->Contains(id); });
  Save();
}

}  // namespace game
