#pragma once

#include <span>

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Text.h"
#include "engine/world/Component.h"
#include "net/EndReason.h"
#include "net/Forward.h"

namespace net {

// The largest packets. A host believes less of what strangers announce.
inline constexpr int kMostToClient = 4 << 20;
inline constexpr int kMostToHost = 64 << 10;

// Carries packets between one host and its clients. It sits beside the manager.
class Transport : public Component {
  DESCRIBED(Transport, Component)

 public:
  // What managers take; ENet's by default.
  static inline PerWorld<const ClassInfo*> Kind;

  // Bytes of each packet, for whoever counts them.
  static inline PerWorld<Event<int>> OnPacketSent;
  static inline PerWorld<Event<int>> OnPacketReceived;

  using Link = void*;  // the way to one peer
  enum class Delivery {
    Reliable,     // in order
    Sequenced,    // may be lost; dropped when a later one has come
    Unsequenced,  // may be lost or late
  };
  struct Incoming {
    enum Kind { Connected, Disconnected, Packet };
    Kind kind;
    Link link;
    Text address = {};  // of a new peer
    Delivery delivery = Delivery::Reliable;
    std::span<const uint8_t> bytes = {};  // valid until the next Poll
    EndReason reason = EndReason::Lost;   // of a Disconnected one, as the peer gave it
    bool hasOurVersion = true;            // of the messages; only a host hears it, from a new client
  };

  virtual bool Listen(uint16_t port, int mostClients) = 0;       // false when the port is taken
  virtual void Connect(const Text& address, uint16_t port) = 0;  // returns at once; Connected or Disconnected follows
  virtual bool Poll(Incoming& incoming) = 0;                     // the next of what has come
  virtual void Send(Link link, Delivery delivery, std::span<const uint8_t> bytes) = 0;
  virtual void Flush() = 0;                                                 // what was sent leaves
  virtual void Disconnect(Link link, bool isSilent, EndReason reason) = 0;  // what was sent before still arrives
  virtual void Close(EndReason reason) = 0;                                 // disconnects all
  virtual Text ToText() const = 0;
};

}  // namespace net
