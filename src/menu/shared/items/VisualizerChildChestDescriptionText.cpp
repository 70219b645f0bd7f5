/*
 * Looks up the shown item among the chests and writes its catalogue text on the label, with the
 * known words translated. It does so at creation, whenever the view updates and whenever the
 * language changes.
 */
#include "menu/shared/items/VisualizerChildChestDescriptionText.h"

#include "models/SharedCatalog.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationEvents.h"

namespace game {

REGISTER(VisualizerChildChestDescriptionText);

namespace {

// The words of the catalogue's text that are translated.
constexpr const char* ReplaceKeys[] = {"Coins",     "Gems",     "Keys",  "Common", "Rare", "Epic",
                                       "Legendary", "New Hero", "Emote", "Skin",   ", "};

}  // namespace

void VisualizerChildChestDescriptionText::OnCreate() {
  if (!visualizer) visualizer = GetInParents<BasicUniversalVisualizer>();
  visualizer->OnVisualizationUpdated.Add(this, &VisualizerChildChestDescriptionText::Refresh);
  LocalizationEvents::OnLanguageChanged->Add(this, [this](LanguagePreset*) { Refresh(); });
  Refresh();
}

void VisualizerChildChestDescriptionText::Refresh() {
  // Without an item the label keeps its former text, while an item that is no chest empties it.
  if (visualizer->ItemId().IsEmpty()) return;
  const Shared<ChestProperties>* chest = SharedCatalog::Chests->Find(visualizer->ItemId());
  Text text = chest ? (*chest)->customData->descriptionText : "";
  // Works key by key, each on the result of the one before.
  for (const char* key : ReplaceKeys) text = text.Replace(key, Localization::Translate(key));
  Get<LocalizedText>()->SetTextValue(text);
}

}  // namespace game
