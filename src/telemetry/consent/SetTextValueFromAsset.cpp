#include "telemetry/consent/SetTextValueFromAsset.h"

#include "engine/world/Object.h"
#include "engine/world/Resources.h"
#include "ui/localization/LocalizationEvents.h"
#include "ui/localization/LocalizationPreset.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(SetTextValueFromAsset);

void SetTextValueFromAsset::OnFirstFrame() {
  LocalizationEvents::OnLanguageChanged->Add({this, [this](LanguagePreset*) { Fill(); }});
  Fill();
}

void SetTextValueFromAsset::Fill() {
  Ref<TextAsset> translated;
  if (!translations.IsEmpty())
    translated = Resources::Load<TextAsset>(translations + "/" + LocalizationPreset::GetLanguage());
  Get<LocalizedText>()->SetTextValue((translated ? translated : asset)->text);
}

}  // namespace game
