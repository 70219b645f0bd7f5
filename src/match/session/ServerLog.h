/*
 * Declares the message for one log line and the component that works at both ends of the
 * connection. The same component sends on a server and listens on a client; its flags decide which
 * of the two it does.
 */
#pragma once

#include "engine/base/Log.h"
#include "engine/world/Component.h"
#include "match/net/CommunicationChannel.h"
#include "net/Message.h"

namespace game {

struct LogMessage : net::Message {
  NET_MESSAGE("Match.LogMessage")
  explicit LogMessage(net::LogLevel type = net::LogLevel::None, Text message = {}) : type(type), message(message) {}

  net::LogLevel type;
  Text message;

  void Serialize(net::Writer& writer) const override;
  void Deserialize(net::Reader& reader) override;
  // Back to level None and an empty text, the constructor's defaults.
  void Reset() override { *this = LogMessage(); }
};

using LogChannel = CommunicationChannel<LogMessage>;

// Shows developers the log of a dedicated server in their client's own.
class ServerLog : public Component, public IClientListener<LogMessage> {
  DESCRIBED(ServerLog, Component)

 public:
  // On the server.
  bool SendLog() const { return m_sendLog; }
  bool SendKadraLog() const { return m_sendKadraLog; }
  // These three go straight to Send, so they need m_sendLog but not m_sendKadraLog.
  void OnError(const Text& message) { Send(net::LogLevel::Error, message); }
  void OnWarning(const Text& message) { Send(net::LogLevel::Warning, message); }
  void OnDebug(const Text& message) { Send(net::LogLevel::Debug, message); }

  // On a client.
  bool ReceiveLog() const { return m_receiveLog; }
  void SetReceiveLog(bool value);

  void OnCreate() override;
  void OnFirstFrame() override;
  // Takes the listener off the channel if it was receiving, so the channel keeps no pointer to a
  // destroyed component.
  void OnDestroying() override { SetReceiveLog(false); }
  void OnClientReceive(net::Connection& connection, const LogMessage& message) override;

 private:
  void OnConnected(net::Connection* connection);
  void OnLine(const Text& text, const Text& stack, Log::Kind kind);
  void Send(net::LogLevel level, const Text& text);

  // The main switch: without it Send drops everything, the program's own lines included.
  FIELD(m_sendLog, bool) = false;
  FIELD(m_sendKadraLog, bool) = false;  // all that the program logs, too
  FIELD(m_sendStackTrace, bool) = false;
  // OnCreate reads it once; later changes must go through SetReceiveLog to reach the channel.
  FIELD(m_receiveLog, bool) = false;
};

}  // namespace game
