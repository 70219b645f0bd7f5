#include "ui/localization/LocalizationEvents.h"

namespace game {

void LocalizationEvents::RaiseOnLanguageChanged(LanguagePreset* language) { OnLanguageChanged->RaiseGuarded(language); }

}  // namespace game
