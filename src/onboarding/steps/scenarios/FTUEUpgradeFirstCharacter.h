#pragma once

#include "onboarding/steps/FTUEScenario.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

struct TutorialScenario;

// Shows how a hero is upgraded. While none can be, it waits and locks nothing.
class FTUEUpgradeFirstCharacter : public FTUELockingScenario {
  DESCRIBED(FTUEUpgradeFirstCharacter, FTUELockingScenario)

 public:
  FIELD(scenario, Shared<TutorialScenario>);
  FIELD(beforeUpgradeMonolog, List<LocalizedKey>) = {"#dg_lets_upgrade"};

  int Index() const override { return 9; }
  bool IsFinished() const override;
  void OnBegin() override;
  void OnFinish() override;

  void OnCreate() override;

 private:
  void Announce();
  void OnUITutorialStarted() { ShowHome(); }
  void OnUITutorialFinished();
};

}  // namespace game
