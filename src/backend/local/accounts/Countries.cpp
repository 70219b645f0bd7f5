/*
 * Finds a country by its letters, or by the locale that the environment names.
 */
#include "backend/local/accounts/Countries.h"

#include "engine/base/Environment.h"

namespace game::tessel {

CountryCode CountryNamed(std::string_view letters) {
  auto found = EnumNames_(static_cast<const CountryCode*>(nullptr)).Find(letters);
  return found ? CountryCode(found->value) : CountryCode::Unknown;
}

CountryCode CountryOfDevice() {
  // The first variable that is set decides, even without a region: with LC_ALL as "C", LANG isn't
  // asked.
  for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
    if (Text locale = Environment(name); !locale.IsEmpty()) {  // "de_AT.UTF-8"
      // In "de_AT.UTF-8" it is at 2, so the two letters from 3 on are "AT".
      size_t region = locale.View().find('_');
      return region == std::string_view::npos ? CountryCode::Unknown
                                              : CountryNamed(locale.View().substr(region + 1, 2));
    }
  return CountryCode::Unknown;
}

}  // namespace game::tessel
