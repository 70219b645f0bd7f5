/*
 * Measures how a server is doing and shows it to developers' clients. While the server is active
 * and somebody is registered, OnEachFrame gathers frame rates and transport figures at intervals
 * and sends them in one reused message. Clients that want them listen on the channel and register
 * as developers on connecting.
 */
#include "match/session/ServerTelemetry.h"

#include "engine/world/Clock.h"
#include "engine/world/Scenes.h"
#include "match/net/sync/NetworkCompression.h"
#include "match/session/DeveloperChannel.h"
#include "match/session/FPSTracker.h"
#include "match/session/TransportTelemetry.h"
#include "net/NetworkManager.h"

namespace game {

REGISTER(ServerTelemetry);

namespace {

// Writer and reader share these bounds; a speed packed with one range can't be read back with
// another.
const CompressionSettings kSpeed(CompressionMethod::ToShort, 0, 51200);

// Clamped before the cast, as a float outside the byte's range has no defined result. So 300
// becomes 255, and 62.5 goes to the even 62.
uint8_t ToByte(float rate) { return uint8_t(RoundEven(std::clamp(rate, 0.0f, 255.0f))); }

}  // namespace

void TelemtryMessage::Serialize(net::Writer& writer) const {
  writer.Write(minFps);
  writer.Write(avgFps);
  writer.Write(maxFps);
  writer.Write(packetsSentPerSecond);
  NetworkCompression::WriteCompressed(writer, kSpeed, upSpeedPerSecond);
  writer.Write(packetsReceivedPerSecond);
  NetworkCompression::WriteCompressed(writer, kSpeed, downSpeedPerSecond);
}
// Order and types must mirror Serialize, including which two fields are compressed.
void TelemtryMessage::Deserialize(net::Reader& reader) {
  minFps = reader.Read<uint8_t>();
  avgFps = reader.Read<uint8_t>();
  maxFps = reader.Read<uint8_t>();
  packetsSentPerSecond = reader.Read<int>();
  upSpeedPerSecond = NetworkCompression::ReadCompressedSingle(reader, kSpeed);
  packetsReceivedPerSecond = reader.Read<int>();
  downSpeedPerSecond = NetworkCompression::ReadCompressedSingle(reader, kSpeed);
}

void ServerTelemetry::OnCreate() {
  // May find none; the frame rates then stay as Reset leaves them.
  m_FpsTracker = Scenes::Find<FPSTracker>();
  if (m_receiveServerTelemetry) TelemetryChannel::Register(this);
}
void ServerTelemetry::OnFirstFrame() {
  net::NetworkManager::OnClientConnected->Add(this, &ServerTelemetry::OnConnected);
}

void ServerTelemetry::SetReceiveServerTelemetry(bool value) {
  if (std::exchange(m_receiveServerTelemetry, value) == value) return;
  value ? TelemetryChannel::Register(this) : TelemetryChannel::Unregister(this);
}

void ServerTelemetry::OnConnected(net::Connection*) {
  if (m_receiveServerTelemetry) DeveloperChannel::ClientSendRegisterMessage();
}

void ServerTelemetry::OnEachFrame() {
  if (!m_sendServerTelemetry || !net::NetworkServer::IsActive() || DeveloperChannel::DeveloperClients->IsEmpty())
    return;
  // Despite its name m_sendRate is an interval: with 0.5 and a last sending at 10, the next goes
  // out in the first frame after 10.5.
  if (Clock::Now() <= m_LastSent + m_sendRate) return;
  m_LastSent = Clock::Now();
  Message.Reset();
  if (m_FpsTracker) {
    Message.minFps = ToByte(m_FpsTracker->MinFPS());
    Message.avgFps = ToByte(m_FpsTracker->AverageFPS());
    Message.maxFps = ToByte(m_FpsTracker->MaxFPS());
  }
  Message.packetsSentPerSecond = TransportTelemetry::PacketsSentPerSecond();
  Message.upSpeedPerSecond = TransportTelemetry::UpSpeedPerSecond();
  Message.packetsReceivedPerSecond = TransportTelemetry::PacketsReceivedPerSecond();
  Message.downSpeedPerSecond = TransportTelemetry::DownSpeedPerSecond();
  TelemetryChannel::ServerSend(Message, *DeveloperChannel::DeveloperClients);
}

}  // namespace game
