#pragma once

#include "foundation/fastio/RentedArray.h"
#include "match/net/CommunicationChannel.h"
#include "net/Message.h"

namespace game {

enum class DeveloperMessageType : uint16_t {
  None = 0,
  ServerBooleanResponse = 5,  // to a client: whether it was admitted or let go; one byte
  ServerRegisterDeveloper = 20,
  ServerUnregisterDeveloper = 21,
  ClientReceiveTelemetry = 41,
};
ENUM_NAMES(DeveloperMessageType, None, ServerBooleanResponse, ServerRegisterDeveloper, ServerUnregisterDeveloper,
           ClientReceiveTelemetry)

struct DeveloperMessage : net::Message {
  NET_MESSAGE("Match.DeveloperMessage")
  explicit DeveloperMessage(DeveloperMessageType type = DeveloperMessageType::None, std::span<const uint8_t> args = {});

  DeveloperMessageType type;
  RentedArray<uint8_t>::Holder args;

  void Serialize(net::Writer& writer) const override;
  void Deserialize(net::Reader& reader) override;
  void Reset() override;
};

// Clients that developers watch a dedicated server from: it sends them its log and its figures. The server's settings
// say whether they are let in; from its own machine they always are. Each world has one from its start on.
class DeveloperChannel : public CommunicationChannel<DeveloperMessage>,
                         public ISereverListener<DeveloperMessage>,
                         public Tracked {
 public:
  DeveloperChannel();

  static inline PerWorld<Registry<net::Connection>> DeveloperClients;  // on the server

  static void ClientSendRegisterMessage() {
    ClientSend(DeveloperMessage(DeveloperMessageType::ServerRegisterDeveloper));
  }
  static void ClientSendUnregisterMessage() {
    ClientSend(DeveloperMessage(DeveloperMessageType::ServerUnregisterDeveloper));
  }

  void OnServerReceive(net::Connection& connection, const DeveloperMessage& message) override;

 private:
  static bool IsAdmitted(const net::Connection& connection);
};

}  // namespace game
