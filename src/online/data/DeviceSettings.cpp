#include "online/data/DeviceSettings.h"

#include "engine/storage/Preferences.h"
#include "foundation/prefs/PersistentValue.h"
#include "foundation/prefs/PlayerPrefsExtension.h"

namespace game {
namespace {

const PersistentString kTexts[] = {PersistentString("language"), PersistentString("device_id"),
                                   PersistentString("screen_default"), PersistentString("tessel_connection"),
                                   PersistentString("ftue_unwanted_by")};
const PersistentInt kNumbers[] = {PersistentInt("local_language_set"), PersistentInt("vibrations"),
                                  PersistentInt("quality_level"), PersistentInt("quality_chosen")};
const PersistentFloat kVolumes[] = {PersistentFloat("Master Volume"), PersistentFloat("Music Volume"),
                                    PersistentFloat("SFX Volume")};

}  // namespace

void DeviceSettings::ForgetAllOthers() {
  std::vector<std::function<void()>> restore;
  auto keep = [&](const auto& settings) {
    for (const auto& setting : settings)
      if (Preferences::Has(setting.Key))
        restore.push_back([&setting, value = setting.Value()] { setting.SetValue(value); });
  };
  keep(kTexts), keep(kNumbers), keep(kVolumes);
  PlayerPrefsExtension::DeleteAll();
  for (const auto& setting : restore) setting();
}

}  // namespace game
