#pragma once

#include <vector>

#include "net/Transport.h"

struct _ENetEvent;
struct _ENetHost;
struct _ENetPacket;
struct _ENetPeer;

namespace net {

// Datagrams with a reliable and an unreliable channel. IPv4 only.
class EnetTransport : public Transport {
  DESCRIBED(EnetTransport, Transport)

 public:
  ~EnetTransport() override;
  _ENetHost* Host() const { return m_Host; }  // null while closed

  bool Listen(uint16_t port, int mostClients) override;
  void Connect(const Text& address, uint16_t port) override;
  bool Poll(Incoming& incoming) override;
  void Send(Link link, Delivery delivery, std::span<const uint8_t> bytes) override;
  void Flush() override;
  void Disconnect(Link link, bool isSilent, EndReason reason) override;
  void Close(EndReason reason) override;
  Text ToText() const override { return "ENet"; }
  static bool IsForOthers();  // whether other devices reach a host here

 private:
  bool Open(const void* address, int mostPeers);
  void Dial(uint32_t host, uint16_t port);
  bool Next(_ENetEvent& event);
  void AnnounceMove();
  void ClearTheDoor();
  void OnHeard(_ENetPeer& peer);
  void ReleasePacket();

  _ENetHost* m_Host = nullptr;
  _ENetPacket* m_Packet = nullptr;  // the one that is being handled
  std::vector<uint32_t> m_Heard;    // when, by peer; 0: nobody has it
  uint32_t m_Looked = 0;            // after the door, when last
  uint32_t m_Announced = 0;         // a move, when last
  int m_Opened = 0;                 // how often: an address may be found too late
  bool m_HasFailed = false;         // there is nobody to connect to
  bool m_IsReadOut = false;         // nothing was left on the line when it was read last
};

}  // namespace net
