#pragma once

#include "engine/base/Text.h"

namespace engine {

// Whether this address, in digits, is a host of the open internet: neither this device nor one of its own network.
bool IsPublicAddress(const Text& address);

}  // namespace engine
