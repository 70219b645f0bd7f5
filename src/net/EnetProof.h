#pragma once

struct _ENetHost;

namespace net {

// ENet takes a sender's word for his address. Where it matters, a host sends a proof there, which his game sends back.
//
// It matters when a player's address changes in the middle of a match: his VPN comes out elsewhere, or his laptop
// leaves the Wi-Fi. ENet would take him for a stranger. So a client that gets no receipts tells the host who it is, and
// the host goes on with it there.
//
// And it matters when many ask to come in at once. Somebody may ask again and again, in the name of others, too: his
// questions take no places from friends, who hear.
struct EnetProof {
  static void Heed(_ENetHost& host, bool isClient);
  static void AnnounceMove(_ENetHost& client);  // by the way that the system takes now
};

}  // namespace net
