/*
 * Passes a new language or font on in a fixed order: LocalizedScene, then LocalizedMultiScene,
 * each only if it exists, and last the listeners of the matching event. OnWordsChanged is raised
 * elsewhere, by LocalizationPreset after both.
 */
#include "ui/localization/LocalizationEvents.h"

#include "ui/localization/LocalizedScene.h"

namespace game {

void LocalizationEvents::RaiseOnLanguageChanged(LanguagePreset* language) {
  if (LocalizedScene::HasInstance()) LocalizedScene::Inst()->OnLanguageChanged(language);
  if (LocalizedMultiScene::HasInstance()) LocalizedMultiScene::Inst()->OnLanguageChanged(language);
  OnLanguageChanged->RaiseGuarded(language);
}

void LocalizationEvents::RaiseOnFontChanged(FontPreset* font) {
  if (LocalizedScene::HasInstance()) LocalizedScene::Inst()->OnFontChanged(font);
  if (LocalizedMultiScene::HasInstance()) LocalizedMultiScene::Inst()->OnFontChanged(font);
  OnFontChanged->RaiseGuarded(font);
}

}  // namespace game
