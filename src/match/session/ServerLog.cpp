/*
 * Carries log lines from a server to the developers' clients. On the server OnLine filters and
 * translates what the program logs, and Send passes it to the registered developer clients. A
 * client that wants the log listens on the channel, registers as a developer when it connects, and
 * writes what arrives into its own log.
 */
#include "match/session/ServerLog.h"

#include "engine/base/LogSieve.h"
#include "match/session/DeveloperChannel.h"
#include "net/NetworkManager.h"

namespace game {

REGISTER(ServerLog);

using net::LogLevel;

void LogMessage::Serialize(net::Writer& writer) const {
  writer.Write(type);
  writer.Write(message);
}
// Must read in the order in which Serialize writes.
void LogMessage::Deserialize(net::Reader& reader) {
  type = reader.Read<LogLevel>();
  message = reader.Read<Text>();
}

void ServerLog::OnCreate() {
  Log::OnLine->Add(this, &ServerLog::OnLine);
  if (m_receiveLog) LogChannel::Register(this);
}
void ServerLog::OnFirstFrame() { net::NetworkManager::OnClientConnected->Add(this, &ServerLog::OnConnected); }

void ServerLog::SetReceiveLog(bool value) {
  // An unchanged value ends here, so the listener isn't registered twice.
  if (std::exchange(m_receiveLog, value) == value) return;
  value ? LogChannel::Register(this) : LogChannel::Unregister(this);
}

void ServerLog::OnConnected(net::Connection*) {
  if (m_receiveLog) DeveloperChannel::ClientSendRegisterMessage();
}

// ---- The server

void ServerLog::OnLine(const Text& text, const Text& stack, Log::Kind kind) {
  if (!m_sendKadraLog || !net::LogExtension::Has(*net::Log::Level, kind)) return;
  // Info travels as Debug; whatever is neither Warning nor Info counts as Error.
  LogLevel level = kind == Log::Kind::Warning ? LogLevel::Warning
                   : kind == Log::Kind::Info  ? LogLevel::Debug
                                              : LogLevel::Error;
  Send(level, m_sendStackTrace ? text + "\n" + stack : text);
}

void ServerLog::Send(LogLevel level, const Text& text) {
  bool isWatched =
      net::NetworkManager::Peer() == net::PeerType::Server && !DeveloperChannel::DeveloperClients->IsEmpty();
  if (m_sendLog && isWatched) LogChannel::ServerSend(LogMessage(level, text), *DeveloperChannel::DeveloperClients);
}

// ---- The client

void ServerLog::OnClientReceive(net::Connection&, const LogMessage& message) {
  LogSieve all([](std::string_view) { return true; });  // also what the server says twice
  Text line = "[SERVER] " + message.message;
  switch (message.type) {
    case LogLevel::Error:
      return Log::Error(line);
    case LogLevel::Warning:
      return Log::Warning(line);
    case LogLevel::None:
    case LogLevel::Debug:
      return Log::Info(line);
  }
}

}  // namespace game
