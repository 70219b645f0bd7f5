/*
 * Puts a text asset into the label at the first frame and again whenever the language changes.
 */
#include "telemetry/consent/SetTextValueFromAsset.h"

#include "engine/world/Object.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationEvents.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(SetTextValueFromAsset);

void SetTextValueFromAsset::OnFirstFrame() {
  LocalizationEvents::OnLanguageChanged->Add({this, [this](LanguagePreset*) { Fill(); }});
  Fill();
}

void SetTextValueFromAsset::Fill() {
  // Without a folder or a text found there, asset is shown, so it must be set.
  Ref<TextAsset> translated = translations.IsEmpty() ? nullptr : Localization::TextIn(translations);
  Get<LocalizedText>()->SetTextValue((translated ? translated : asset)->text);
}

}  // namespace game
