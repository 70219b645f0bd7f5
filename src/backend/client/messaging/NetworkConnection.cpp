/*
 * Counts messages in periods that only an arriving message can close: after more than 5 seconds it
 * publishes the old total and counts as the first of the new period.
 */
#include "backend/client/messaging/NetworkConnection.h"

namespace game::tessel {

void NetworkConnection::OnMessageReceived() {
  LastInboundTimestamp = Time::time();
  if (LastInboundTimestamp - lastPeriodResetTime > MESSAGES_TRACKING_PERIOUD) {
    ReceivedMessagesInPeriod = std::exchange(currentReceivedMessagesInPeriod, 0);
    lastPeriodResetTime = LastInboundTimestamp;
  }
  ++currentReceivedMessagesInPeriod;
}

}  // namespace game::tessel
