#include "menu/shared/items/VisualizerChildNameText.h"

#include "menu/shared/items/BasicUniversalVisualizer.h"
#include "models/SharedCatalog.h"

namespace game {

REGISTER(VisualizerChildNameText);

namespace {

Text NameOfCurrency(const Text& id) { return id == "CO" ? "Coins" : id == "GE" ? "Gems" : id == "KE" ? "Keys" : ""; }

}  // namespace

void VisualizerChildNameText::OnCreate() {
  GetInParents<BasicUniversalVisualizer>()->OnVisualizationUpdated.Add(this, &VisualizerChildNameText::Refresh);
  Refresh();
}

void VisualizerChildNameText::Refresh() {
  Text id = GetInParents<BasicUniversalVisualizer>()->ItemId();
  Get<LocalizedText>()->SetTextValue("");
  if (id.IsEmpty()) return;
  auto item = SharedCatalog::GetProperties(id, GD::ItemClass::ExtractFromId(id));
  Get<LocalizedText>()->SetKey(!item ? NameOfCurrency(id) : describes ? item->description : item->displayName);
}

}  // namespace game
