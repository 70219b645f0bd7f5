#pragma once

#include <functional>
#include <list>
#include <random>

#include "engine/world/World.h"
#include "net/Transport.h"

namespace net {

// Joins driven worlds instead of sockets. Times count on the receiver's real clock; the same seed gives the same run.
//   TestLine line(seed);  line.Join(hostWorld);  line.Join(clientWorld);
//   line.Way(clientWorld) = {.loss = 0.2f, .delay = 0.05f, .jitter = 0.1f};
class TestLine : public Tracked {
 public:
  // Each direction of a client's way. Packets overtake each other. On the reliable channel a lost one comes later and
  // holds back those behind it.
  struct Faults {
    float loss = 0;    // share of the packets
    float delay = 0;   // s
    float jitter = 0;  // s, at most, on top
    bool cut = false;  // nothing passes
  };

  explicit TestLine(uint64_t seed) : m_Random(seed) {}
  void Join(World& world);  // before its manager is made
  Faults& Way(World& client) { return StationOf(client).faults; }

  // Sees each message that is sent, its type first.
  std::function<void(World& from, World& to, Channel channel, std::span<const uint8_t> message)> tap;

 private:
  friend class LineTransport;

  struct Station {
    World* world;
    Faults faults;
    double now = 0;
    uint16_t port = 0;  // where it listens
  };
  struct End {  // of a connection
    Station* station;
    End* other = nullptr;
    Faults* faults = nullptr;
    bool isClosed = false;
    double lastReliable = 0;  // when the last one arrives
    uint64_t lastSequenced = 0;
  };
  struct Parcel {
    double due;
    uint64_t number;
    End* to;
    Transport::Incoming::Kind kind;
    Transport::Delivery delivery;
    std::vector<uint8_t> bytes;
  };

  Station& StationOf(World& world);
  void Connect(Station& client, uint16_t port);
  bool Poll(Station& station, Transport::Incoming& incoming);
  void Send(End& from, Transport::Incoming::Kind kind, Transport::Delivery delivery, std::span<const uint8_t> bytes);
  void Disconnect(End& end, EndReason reason);
  void Close(Station& station, EndReason reason);
  void Tap(const End& from, Transport::Delivery delivery, std::span<const uint8_t> bytes);
  float Random() { return std::uniform_real_distribution<float>()(m_Random); }

  std::mt19937_64 m_Random;
  std::list<Station> m_Stations;
  std::list<End> m_Ends;
  std::list<Parcel> m_Parcels;
  std::vector<uint8_t> m_Bytes;  // of the last one that was handed out
  uint64_t m_Sent = 0;
};

}  // namespace net
