#pragma once

#include "net/Transport.h"
#include "net/Writer.h"

namespace net {

class Handlers;

// One peer: on a host a client, on a client the host.
class Connection : public Tracked {
 public:
  int connectionId = 0;           // own client 0, others from 1, never used again while the server runs
  bool isReady = false;           // its scene is loaded: it gets objects, states and calls
  Text address;                   // "localClient" for the host's own
  double lastMessageTime = 0;     // game time of the last message that was handled
  Ref<NetworkIdentity> identity;  // its player object

  bool IsLocalClient() const { return address == "localClient"; }

  bool Send(const Message& message, Channel channel = Reliable);
  // The type's id first. What is sent so on the unreliable channel arrives even late: streams drop old ones themselves.
  bool SendBytes(RentedArray<uint8_t>* bytes, bool release, Channel channel = Reliable);
  void Disconnect();  // what was sent before still arrives; nothing from it is handled any more

 private:
  friend class NetworkClient;
  friend class NetworkServer;
  friend class RemoteCall;

  static constexpr double kMostSilence = 20;  // s

  bool HasEnded() const { return m_EndFrame >= 0; }
  double Silence() const;  // in seconds of real time
  bool IsLost(double mostSilence) const;
  bool Post(std::span<const uint8_t> message, Transport::Delivery delivery = Transport::Delivery::Reliable);
  void Flush();  // what was posted in this frame leaves as one packet
  void SendPacket(std::span<const uint8_t> bytes, Transport::Delivery delivery);
  void Receive(Handlers& handlers, const Transport::Incoming& packet);
  void ReceiveLocal(Handlers& handlers);
  void HandleAll(Handlers& handlers, std::span<const uint8_t> messages);
  void Handle(Handlers& handlers, std::span<const uint8_t> message);

  Ref<Transport> m_Transport;
  Transport::Link m_Link = nullptr;
  Ref<Connection> m_Other;  // the other end, when it is in this world
  Writer m_Out;             // each message with its length
  Writer m_In;              // from the other end in this world
  bool m_IsToHost = false;
  double m_Heard = 0;  // real time
  int m_EndFrame = -1;
};

}  // namespace net
