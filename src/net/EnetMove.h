#pragma once

struct _ENetHost;

namespace net {

// A player's address may change in the middle of a match: his VPN comes out elsewhere, or his laptop leaves the Wi-Fi.
// ENet would take him for a stranger. So a client that gets no receipts tells the host who it is, and the host goes on
// with it there, once it has shown that it can be reached there, too.
struct EnetMove {
  static void Heed(_ENetHost& host, bool isClient);
  static void Announce(_ENetHost& client);  // by the way that the system takes now
};

}  // namespace net
