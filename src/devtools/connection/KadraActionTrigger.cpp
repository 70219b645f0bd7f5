/*
 * Checks at creation, on the first frame and on later frames whether the chosen moment and the
 * network's state allow the event, then raises it at once, delayed or repeatedly.
 */
#include "devtools/connection/KadraActionTrigger.h"

#include "foundation/time/TaskMaster.h"
#include "net/NetworkClient.h"
#include "net/NetworkServer.h"

namespace game {

REGISTER(KadraActionTrigger);

void KadraActionTrigger::CheckAt(NetworkActionTrigger::Method moment) {
  if (method & moment) Check();
}

bool KadraActionTrigger::Holds() const {
  // A flag that isn't set asks for nothing; those set must hold together.
  return (!(statement & NetworkActionTrigger::IsHeadless) || net::NetworkServer::IsHeadless()) &&
         (!(statement & NetworkActionTrigger::IsServer) || net::NetworkServer::IsActive()) &&
         (!(statement & NetworkActionTrigger::IsClient) || net::NetworkClient::IsActive());
}

void KadraActionTrigger::Check() {
  if (IsFinished || !Holds()) return;
  // Set before scheduling, so that the next frame can't schedule it twice.
  IsFinished = true;
  Callback<> invoke{this, &KadraActionTrigger::Invoke};
  if (repeat)
    TaskMaster::Inst()->Actions.AddRepeating(invoke, repeatIntervalSeconds, repeatCount, useDelay ? delaySeconds : 0);
  else if (useDelay)
    TaskMaster::AddDelayed(invoke, delaySeconds);
  else
    Invoke();
}

}  // namespace game
