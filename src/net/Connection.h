#pragma once

#include "engine/base/FunctionRef.h"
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
  EndReason endReason{};          // once it has ended

  bool IsLocalClient() const { return address == "localClient"; }

  bool Send(const Message& message, Channel channel = Reliable);
  // The type's id first. What is sent so on the unreliable channel arrives even late: streams drop old ones themselves.
  bool SendBytes(RentedArray<uint8_t>* bytes, bool release, Channel channel = Reliable);
  void Disconnect(EndReason reason);  // what was sent before still arrives; nothing from it is handled any more
  void Expel(std::string_view why);   // with a line in the log; what is still to be sent to it is dropped

  // Asked before a line that the peer could cause again and again: true once for each trouble.
  bool IsFirst(std::string_view trouble);
  void Blame();  // it sent what no honest peer does; a few times end it
  // For what it has sent: one that can't be read is an offence, and the same fault is logged once.
  void GuardReading(std::string_view what, FunctionRef<void()> read);

  // In seconds. After it somebody else may have a player's place, or he himself on a new line.
  static constexpr double kLongSilence = 10;
  static inline PerWorld<int> MostOffences{5};  // more for tests of what comes after the first few

 private:
  friend class NetworkClient;
  friend class NetworkIdentity;
  friend class NetworkServer;
  friend class RemoteCall;

  static constexpr double kMostSilence = 20;  // s

  bool HasEnded() const { return m_EndFrame >= 0; }
  double Silence() const;  // in seconds of real time
  void EndIfLost(double mostSilence);
  bool Post(std::span<const uint8_t> message, Transport::Delivery delivery = Transport::Delivery::Reliable);
  void Flush();  // what was posted in this frame leaves, all of one kind as one packet
  void Flush(Writer& waiting, Transport::Delivery delivery);
  void SendPacket(std::span<const uint8_t> bytes, Transport::Delivery delivery);
  void Receive(Handlers& handlers, const Transport::Incoming& packet);
  void ReceiveLocal(Handlers& handlers);
  void HandleAll(Handlers& handlers, std::span<const uint8_t> messages);
  void Handle(Handlers& handlers, std::span<const uint8_t> message);
  bool Afford(size_t bytes);
  bool IsStrangeHost() const { return m_IsToHost && !m_IsUnderstood && !m_Other.WasSet(); }
  void Refuse(bool isAtOnce);  // for what it sent
  void End(EndReason reason, bool isAtOnce);
  bool NoteEnd(EndReason reason);  // false when it had ended: the first reason counts

  Ref<Transport> m_Transport;
  Transport::Link m_Link = nullptr;
  Ref<Connection> m_Other;     // the other end, when it is in this world
  Writer m_Out, m_Streams;     // reliable ones, and those that may be lost or late: each message with its length
  Writer m_In;                 // from the other end in this world
  uint32_t m_SceneNumber = 0;  // that a client has to know of the one that it was told to load
  bool m_IsToHost = false;
  bool m_IsUnderstood = false;  // anything that it has sent: else it speaks another version
  double m_Heard = 0;           // real time
  bool m_IsSilent = false;      // for long, when all that had come was handled
  int m_EndFrame = -1;
  double m_Spent = 0;  // of its allowance, when it was heard last
  int m_Offences = 0;
  std::vector<std::string> m_Troubles;  // that were told
};

}  // namespace net
