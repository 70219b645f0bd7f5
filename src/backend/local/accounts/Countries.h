#pragma once

#include "models/CountryCode.h"

namespace game::tessel {

CountryCode CountryNamed(std::string_view letters);  // "de" or "DE"; unknown for anything else
CountryCode CountryOfDevice();                       // the region of its locale

}  // namespace game::tessel
