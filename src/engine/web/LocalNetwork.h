#pragma once

#include "engine/base/Text.h"

// This machine as others on its network find it.
namespace engine::LocalNetwork {

Text FirstAddress();  // IPv4, in digits; the loopback address only where there is no other
bool IsUdpPortFree(uint16_t port);

}  // namespace engine::LocalNetwork
