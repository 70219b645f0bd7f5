#pragma once

#include <limits>
#include <map>

#include "backend/client/Module.h"

namespace game::tessel {

struct NetworkConnection;
class NetworkBase;
struct PingMessage;
struct PongMessage;
struct PasueKeepAliveMessage;

// Ends connections that say too much, or nothing any more.
class NetworkKeepAlive : public Module<NetworkBase> {
 public:
  explicit NetworkKeepAlive(NetworkBase& manager);

  int MaxMessageCountPerPeriod = 300;
  // In seconds.
  double KeepAliveInterval = 10;                         // of silence, then pings go out
  double RetryInterval = 2;                              // between them
  int MaxRetry = 5;                                      // pings without an answer
  double MaxPause = std::numeric_limits<double>::max();  // that the other side may ask for

  void KeepAlive(NetworkConnection& conn);
  void KeepAlive(std::map<int, NetworkConnection>& connections);
  void Ping(NetworkConnection& conn);
  void Pause(NetworkConnection& conn, double seconds);  // both sides then expect no word for so long

 private:
  void OnPingMessage(int conn, const PingMessage& msg);
  void OnPongMessage(int conn, const PongMessage& msg);
  void OnPasueKeepAlive(int conn, const PasueKeepAliveMessage& msg);

  double m_LastBulkKeepAlive = 0;
};

}  // namespace game::tessel
