/*
 * Carries a server's frame rates and traffic figures in one message, and declares the component
 * with the switches for sending and receiving it. On a client OnClientReceive overwrites Message,
 * so readers find the last values there and no history.
 */
#pragma once

#include "engine/world/Component.h"
#include "match/net/CommunicationChannel.h"
#include "net/Message.h"

namespace game {

class FPSTracker;

struct TelemtryMessage : net::Message {
  NET_MESSAGE("Match.TelemtryMessage")

  uint8_t minFps = 0, avgFps = 0, maxFps = 0;
  int packetsSentPerSecond = 0;
  float upSpeedPerSecond = 0;  // bytes, as downSpeedPerSecond
  int packetsReceivedPerSecond = 0;
  float downSpeedPerSecond = 0;

  void Serialize(net::Writer& writer) const override;
  void Deserialize(net::Reader& reader) override;
  // Assigning a fresh value brings back the initializers above, so a new field with one is reset
  // without a change here.
  void Reset() override { *this = {}; }
};

using TelemetryChannel = CommunicationChannel<TelemtryMessage>;

// Shows developers how a dedicated server fares.
class ServerTelemetry : public Component, public IClientListener<TelemtryMessage> {
  DESCRIBED(ServerTelemetry, Component)

 public:
  TelemtryMessage Message;  // on a client: what came last

  bool ReceiveServerTelemetry() const { return m_receiveServerTelemetry; }
  void SetReceiveServerTelemetry(bool value);

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnEachFrame() override;
  // Goes through the setter, not the field, so that whatever switching off entails also happens
  // when the component dies.
  void OnDestroying() override { SetReceiveServerTelemetry(false); }
  void OnClientReceive(net::Connection&, const TelemtryMessage& message) override { Message = message; }

 private:
  void OnConnected(net::Connection* connection);

  FIELD(m_sendServerTelemetry, bool) = false;
  // A period despite its name: 0.1 means about ten messages a second, and a larger value means
  // fewer.
  FIELD(m_sendRate, float) = 0.1f;  // s from one to the next
  FIELD(m_receiveServerTelemetry, bool) = false;

  Ref<FPSTracker> m_FpsTracker;  // the scene's
  double m_LastSent = 0;         // game time
};

}  // namespace game
