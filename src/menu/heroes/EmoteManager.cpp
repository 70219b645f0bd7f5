/*
 * Keeps a cell with a toggle for each emote in the inventory and lets the player switch the
 * unlocked ones. A tap leads through EnableEmote or DisableEmote to Switch, which changes the
 * shared set of disabled ids, saves it and has the cells filled anew. Only disabled ids are
 * stored, so an unlocked emote that was never touched counts as on.
 */
#include "menu/heroes/EmoteManager.h"

#include "menu/shell/MenuManager.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "ui/core/UIToggleGroup.h"

namespace game {

REGISTER(EmoteManager);
REGISTER(EmoteVisualizer);

namespace {

InventoryContainer<InventoryEmote>& Emotes() { return TesselManager::Inst()->Inventory->Emotes; }

std::tuple<int, Rarity, std::string_view> Rank(const Ref<EmoteVisualizer>& cell) {
  const InventoryEmote& emote = *cell->Item();
  // The count is negated so that bigger counts come first: 3 and 0 give -3 and 0. The id settles
  // ties.
  return {-emote.count, SharedCatalog::GetRarity(emote.id), emote.id.View()};
}

}  // namespace

void EmoteManager::OnInitialize() {
  Base::OnInitialize();
  LocalPlayerInfo::LoadDisabledEmotes();
  Emotes().AddListener(Callback<>{this, &EmoteManager::Refreshtems}, true);
  emoteToggle->toggleGroup->onGroupValueChanged.Add(this, &EmoteManager::CheckActivity);
  etalonEmote->GetObject()->SetActive(false);
  CheckActivity();
}

void EmoteManager::CheckActivity() {
  GetObject()->SetActive(emoteToggle->IsOn());
  OnVisualUpdate.RaiseGuarded();
}

void EmoteManager::Refreshtems() {
  if (SharedCatalog::Emotes->IsEmpty()) return;
  for (const Shared<InventoryEmote>& emote : Emotes()) {
    Ref<EmoteVisualizer> cell = Find(emote->id);
    if (cell)
      cell->Visualize(emote);
    else
      cell = AddSwitch(emote);
    UIToggle& toggle = *cell->Get<UIToggle>();
    toggle.SetState(emote->IsUnlocked() && !LocalPlayerInfo::DisabledEmotes->Contains(emote->id));
    toggle.SetInteractable(emote->IsUnlocked());
  }
  std::ranges::sort(List, {}, Rank);
  Arrange(List);
  OnVisualUpdate.RaiseGuarded();
}

Ref<EmoteVisualizer> EmoteManager::AddSwitch(const Shared<InventoryEmote>& emote) {
  Ref<EmoteVisualizer> cell = AddCell(etalonEmote, emote);
  UIToggle& toggle = *cell->Get<UIToggle>();
  // Added once, when the cell is made; Refreshtems only refills it later, and a second listener
  // would call Switch twice for one tap.
  toggle.onSelectedKadraEvent.Add(this, [this, id = emote->id] { EnableEmote(id); });
  toggle.onDeselectKadraEvent.Add(this, [this, id = emote->id] { DisableEmote(id); });
  return cell;
}

void EmoteManager::Switch(const Text& emoteId, bool isOn) {
  Shared<InventoryEmote> emote = Emotes().Find(emoteId);
  Set<Text>& disabled = *LocalPlayerInfo::DisabledEmotes;
  // Remove and Add tell whether the set has changed. If not, nothing is saved or sounded, and the
  // refresh below can't call itself without end through the toggles it sets.
  if (!emote || !emote->IsUnlocked() || !(isOn ? disabled.Remove(emoteId) : disabled.Add(emoteId))) return;
  LocalPlayerInfo::SaveDisabledEmotes();
  switchSound.Invoke();
  Refreshtems();
}

}  // namespace game
