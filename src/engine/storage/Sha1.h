#pragma once

#include "engine/base/Text.h"

namespace engine {

// As 40 upper-case hexadecimal digits.
Text Sha1(std::string_view data);

}  // namespace engine
