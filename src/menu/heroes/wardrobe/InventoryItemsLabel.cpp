/*
 * Writes a tab's name and an owned/total count into the label. The skin and emote managers both
 * trigger Refresh when their visuals update. Refresh shows the emote list while the emote
 * manager's object is active, and otherwise the skin list under the name of the open tab.
 */
#include "menu/heroes/wardrobe/InventoryItemsLabel.h"

#include "menu/heroes/EmoteManager.h"
#include "menu/heroes/SkinManager.h"
#include "menu/shell/MenuManager.h"
#include "ui/core/UIToggle.h"
#include "ui/localization/LocalizationOrder.h"

namespace game {

REGISTER(InventoryItemsLabel);

namespace {

template <class Cells>
Text Caption(const LocalizedKey& name, const Cells& cells) {
  int owned = 0, total = 0;
  for (const auto& cell : cells) {
    // Inactive cells are left out of both counts: 3 unlocked and 2 locked ones in sight read 3/5,
    // however many are hidden.
    if (!cell->GetObject()->IsActive()) continue;
    ++total;
    owned += cell->Item()->IsUnlocked();
  }
  return "<color=#B9FDFF>" + name.Value() + "</color> " + LocalizationOrder::FixOrder(Format("{0}/{1}", owned, total));
}

// The toggles are asked in turn and the first that is on wins; when none of them is, the name is
// Other.
const LocalizedKey& NameOfOpenTab(const SkinManager& skins) {
  if (skins.hatsAndHelmetsToggle->IsOn()) return InventoryItemsLabel::hatsKey;
  if (skins.maskToggle->IsOn()) return InventoryItemsLabel::masksKey;
  if (skins.glassesToggle->IsOn()) return InventoryItemsLabel::glassesKey;
  return skins.mustacheToggle->IsOn() ? InventoryItemsLabel::mustachesKey : InventoryItemsLabel::otherKey;
}

}  // namespace

void InventoryItemsLabel::OnCreate() {
  MenuManager::Inst()->skinManager->OnVisualUpdate.Add(this, &InventoryItemsLabel::Refresh);
  MenuManager::Inst()->emoteManager->OnVisualUpdate.Add(this, &InventoryItemsLabel::Refresh);
}

void InventoryItemsLabel::Refresh() {
  const SkinManager& skins = *MenuManager::Inst()->skinManager;
  const EmoteManager& emotes = *MenuManager::Inst()->emoteManager;
  Get<LocalizedText>()->SetTextValue(emotes.GetObject()->IsActive() ? Caption(emotesKey, emotes.List)
                                                                    : Caption(NameOfOpenTab(skins), skins.List));
}

}  // namespace game
