#pragma once

#include "backend/client/messaging/MessageBatch.h"
#include "backend/client/messaging/MessageHandler.h"
#include "backend/client/messaging/NetworkConnection.h"
#include "foundation/core/Owned.h"

namespace game::tessel {

struct ErrorMessage;
class NetworkKeepAlive;
class NetworkQueries;

// One end of the message connections between games and their backend. Everything happens inside `Update`; only `Send`
// is for other threads, too.
class NetworkBase : public Tracked {
 public:
  NetworkBase();
  NetworkBase(const NetworkBase&) = delete;
  ~NetworkBase() override;

  MessageHandler<int> Messages;  // by the id of their connection
  Owned<NetworkKeepAlive> KeepAlive;
  Owned<NetworkQueries> Queries;

  virtual void Update();
  virtual NetworkConnection& GetConnection(int connectionId) = 0;
  virtual bool TransportSend(int connectionId, std::span<const uint8_t> data) = 0;
  virtual bool TransportDisconnect(int connectionId) = 0;

  // Whether the connection took it, not whether it arrives.
  template <std::derived_from<Message> T>
  bool Send(int connectionId, const T& message) {
    return Send(connectionId, ClassOf<T>(), message);
  }
  bool Send(int connectionId, const ClassInfo& type, const Message& message);
  bool Send(int connectionId, const MessageBatch& batch);

 protected:
  static constexpr int kEventsPerUpdate = 200;  // what else has arrived waits for the next one

 private:
  void LogErrorMessage(int connectionId, const ErrorMessage& message);
};

}  // namespace game::tessel
