#pragma once

#include "engine/base/Format.h"
#include "engine/world/Object.h"
#include "engine/world/World.h"
#include "foundation/core/Engine.h"
#include "match/net/InputMessage.h"
#include "match/net/sync/NetworkTransform.h"
#include "net/Message.h"
#include "net/Transport.h"
#include "net/Wire.h"

namespace game {

// Somebody who knows the wire and has no game: a bare transport in a world of his own.
class Stranger {
 public:
  enum class Stage { Connected, Ready, Joined };  // how far he behaves
  struct Attack {
    const char* what;
    Stage stage;
    void (*strike)(Stranger&);  // in each frame from then on
    const char* line;           // that the host logs
    bool isError = false;
  };
  static std::vector<Attack> Attacks();

  Stranger(const Attack& attack, const ClassInfo& transport, uint16_t port) : m_Attack(attack) {
    m_Transport = static_cast<net::Transport*>(NewObject("Stranger")->AddComponent(transport));
    m_Transport->Connect("127.0.0.1", port);
  }
  ~Stranger() { DestroyNow(Ref(m_Transport->GetObject())); }

  bool isEnded = false;
  size_t received = 0;  // bytes, since his first strike

  void Play() {
    for (net::Transport::Incoming incoming; m_Transport->Poll(incoming);) Hear(incoming);
    if (!m_Link || isEnded) return;
    if (m_Frames++ % 25 == 0) Ping();
    if (m_Frames == kFirstStrike) received = 0;
    if (m_Frames >= kFirstStrike) m_Attack.strike(*this);
    Flush();
    m_Transport->Flush();
  }

 private:
  static constexpr int kFirstStrike = 25;            // frames: by then he has what he needs
  enum Call : uint8_t { Assign, Chat, ResetInput };  // of the player object

  void Hear(const net::Transport::Incoming& incoming) {
    if (incoming.kind == incoming.Connected) m_Link = incoming.link;
    if (incoming.kind == incoming.Disconnected) isEnded = true;
    received += incoming.bytes.size();
    if (incoming.delivery == net::Transport::Delivery::Sequenced) return Read(net::Reader(incoming.bytes));
    for (net::Reader all(incoming.bytes); all.Remaining() > 0;) Read(net::Reader(all.ReadRaw(all.ReadCount())));
  }
  void Read(net::Reader&& message) {
    auto type = message.Read<uint16_t>();
    if (type == net::WireId(net::wire::kScene) && m_Attack.stage != Stage::Connected) {
      Begin(net::wire::kReady).Write(message.Read<uint32_t>());
      Post();
    } else if (type == net::WireId(net::wire::kSpawn)) {
      constexpr uint8_t kIsHisPlayer = 4;
      auto id = message.Read<uint32_t>();
      if (!(message.Read<uint8_t>() & kIsHisPlayer)) return;
      m_Player = id;
      if (m_Attack.stage == Stage::Joined) JoinAs("eve");
    } else if (type == net::WireId(NetworkTransform::kWireName)) {
      m_Stream = message.Read<uint16_t>();
    }
  }

  net::Writer& Begin(uint16_t type) {
    m_Message.Clear();
    m_Message.Write(type);
    return m_Message;
  }
  net::Writer& Begin(const char* name) { return Begin(net::WireId(name)); }
  net::Writer& BeginCall(Call call) {
    Begin(net::wire::kCall).Write(m_Player);
    m_Message.Write<uint32_t>(0);
    m_Message.Write(call);
    return m_Message;
  }
  void Post(int times = 1) {
    while (times-- > 0) {
      if (m_Packet.Length() + m_Message.Length() > 63'000) Flush();
      m_Packet.WritePacked(uint64_t(m_Message.Length()));
      m_Packet.WriteRaw(m_Message.Bytes());
    }
  }
  void Flush() {
    if (m_Packet.Length() > 0) m_Transport->Send(m_Link, net::Transport::Delivery::Reliable, m_Packet.Bytes());
    m_Packet.Clear();
  }

  void Ping(int times = 1) {
    Begin(net::wire::kPing).Write(0.0);
    Post(times);
  }
  void JoinAs(const Text& playerId) {
    BeginCall(Assign).Write(playerId);
    for (int i = 0; i < 4; ++i) m_Message.Write(Text(""));
    Post();
  }
  void AskForEverything(int times) {
    Begin(NetworkTransform::kWireName).Write(m_Stream);
    m_Message.Write(MessageEvent::SendInitial);
    Post(times);
  }

  Attack m_Attack;
  Ref<net::Transport> m_Transport;
  net::Transport::Link m_Link = nullptr;
  net::Writer m_Message, m_Packet;
  uint32_t m_Player = 0;
  uint16_t m_Stream = 0;  // of something that moves
  int m_Frames = 0;
};

inline std::vector<Stranger::Attack> Stranger::Attacks() {
  using enum Stage;
  return {
      {"inputs without a body", Connected, [](Stranger& he) { he.Begin(InputMessage::kWireId), he.Post(21'000); },
       "can't be read", true},
      {"no header", Connected, [](Stranger& he) { he.m_Message.Clear(), he.Post(21'000); }, "Invalid message header",
       true},
      {"empty packets", Connected,
       [](Stranger& he) { he.m_Transport->Send(he.m_Link, net::Transport::Delivery::Unsequenced, {}); },
       "Invalid message header", true},
      {"pings", Connected, [](Stranger& he) { he.Ping(5'000); }, "sends too much"},
      {"large messages", Connected,
       [](Stranger& he) { he.Begin(net::wire::kPing).WriteRaw(std::vector<uint8_t>(60'000)), he.Post(); },
       "sends too much"},
      {"calls that only a host may make", Ready, [](Stranger& he) { he.BeginCall(ResetInput), he.Post(5'000); },
       "called on server", true},
      {"one player id after the other", Joined,
       [](Stranger& he) {
         for (int i = 0; i < 1'500; ++i) he.JoinAs("eve " + ToText(i));
       },
       "Kicking player", true},
      {"chat", Joined, [](Stranger& he) { he.BeginCall(Chat).Write<uint16_t>(1), he.Post(1'500); }, "sends too much"},
      {"requests for everything", Joined, [](Stranger& he) { he.AskForEverything(5'000); }, "sends too much"},
      {"keeping a place", Connected, [](Stranger&) {}, "has not joined"},
      {"looking on, and asking as much as he may", Ready, [](Stranger& he) { he.AskForEverything(9); },
       "has not joined"},
  };
}

}  // namespace game
