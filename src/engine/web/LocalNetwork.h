#pragma once

#include "engine/base/Text.h"

// This machine as others on its network find it.
namespace engine::LocalNetwork {

// IPv4, in digits: the one by which this machine goes outside or, without the internet, has neighbours, rather than
// that of a VPN or of a container's network. The loopback address only where nobody else reaches it.
Text FirstAddress();
bool IsUdpPortFree(uint16_t port);
// Whether an IPv4 address, in digits, is this machine's usual loopback one or of a private network. No stranger comes
// from there. The rest of 127.0.0.0/8 isn't: nothing but a test calls from it.
bool IsNear(const Text& address);
bool IsThisMachine(uint32_t address);  // IPv4, as in an `in_addr`: one of its own

}  // namespace engine::LocalNetwork
