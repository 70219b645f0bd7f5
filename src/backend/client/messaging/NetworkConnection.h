#pragma once

#include "engine/base/ExponentialMovingAverage.h"
#include "foundation/time/Time.h"

namespace game::tessel {

// What an endpoint knows of the other one. Times are those of Time::time().
struct NetworkConnection {
  static constexpr double MESSAGES_TRACKING_PERIOUD = 5;  // seconds

  explicit NetworkConnection(int connectionId) : ConnectionId(connectionId) {}

  const int ConnectionId;
  ExponentialMovingAverage Ping{20};  // seconds there and back
  int ReceivedMessagesInPeriod = 0;   // in the last whole period
  double LastInboundTimestamp = Time::time();
  double currentPingTimestamp = 0;
  int currentPingAttempts = 0;  // since it last answered

  void OnMessageReceived();
  Text ToText() const { return Format("Connection : {0}", ConnectionId); }

 private:
  int currentReceivedMessagesInPeriod = 0;
  double lastPeriodResetTime = 0;
};

}  // namespace game::tessel
