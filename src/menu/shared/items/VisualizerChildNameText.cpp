/*
 * Gives the label a key rather than finished words: the display name or description from the
 * catalogue, or a fixed key for a few ids when the catalogue has no entry.
 */
#include "menu/shared/items/VisualizerChildNameText.h"

#include "menu/shared/items/BasicUniversalVisualizer.h"
#include "models/SharedCatalog.h"

namespace game {

REGISTER(VisualizerChildNameText);

void VisualizerChildNameText::OnCreate() {
  GetInParents<BasicUniversalVisualizer>()->OnVisualizationUpdated.Add(this, &VisualizerChildNameText::Refresh);
  Refresh();
}

void VisualizerChildNameText::Refresh() {
  Text id = GetInParents<BasicUniversalVisualizer>()->ItemId();
  // Cleared first, so that an empty id leaves the label blank and not with the last item's name.
  Get<LocalizedText>()->SetTextValue("");
  if (id.IsEmpty()) return;
  auto item = SharedCatalog::GetProperties(id, GD::ItemClass::ExtractFromId(id));
  // Without a catalogue entry the name is used even if a description was wanted, so "GE" gives
  // "Gems".
  Get<LocalizedText>()->SetKey(item && describes ? item->description : NameKeyOf(id));
}

Text VisualizerChildNameText::NameKeyOf(const Text& id) {
  if (auto item = SharedCatalog::GetProperties(id, GD::ItemClass::ExtractFromId(id))) return item->displayName;
  return id == "CO" ? "Coins" : id == "GE" ? "Gems" : id == "KE" ? "Keys" : "";
}

}  // namespace game
