#pragma once

#include "engine/world/WiredEvent.h"
#include "match/net/NetworkActionTrigger.h"

namespace game {

// Raises its event as soon as this process is all that `statement` names; NetworkActionTrigger needs only one of them.
class KadraActionTrigger : public Component {
  DESCRIBED(KadraActionTrigger, Component)

 public:
  FIELD(method, NetworkActionTrigger::Method) = NetworkActionTrigger::OnStart;
  FIELD(statement, NetworkActionTrigger::Statement) = NetworkActionTrigger::AlwaysTrue;
  FIELD(useDelay, bool) = false;
  FIELD(delaySeconds, float) = 0;
  FIELD(repeat, bool) = false;
  FIELD(repeatIntervalSeconds, float) = 0;
  FIELD(repeatCount, int) = 0;
  FIELD(target, WiredEvent);
  bool IsFinished = false;  // it has fired, or will

  void Check();
  void Invoke() { target.RaiseGuarded(); }

  void OnCreate() override { CheckAt(NetworkActionTrigger::OnAwake); }
  void OnFirstFrame() override { CheckAt(NetworkActionTrigger::OnStart); }
  void OnEachFrame() override { CheckAt(NetworkActionTrigger::OnUpdate); }

 private:
  void CheckAt(NetworkActionTrigger::Method moment);
  bool Holds() const;
};

}  // namespace game
