#pragma once

#include "engine/world/Routine.h"
#include "onboarding/steps/FTUEScenario.h"

namespace game {

class InventoryHero;

class FTUEScenarioPickHero : public FTUELockingScenario {
  DESCRIBED(FTUEScenarioPickHero, FTUELockingScenario)

 public:
  static Shared<InventoryHero> FirstHero();  // that the player has; else absent

  int Index() const override { return 1; }
  bool IsFinished() const override { return bool(FirstHero()); }
  void OnBegin() override;
  void OnUpdate() override;
  void OnFinish() override;

  void OnPicked(const Text& heroId);
  void TakeAnyHero();  // outside the chain, and unless he has one: the first on offer

 protected:
  bool HidesTeam() const override { return true; }

 private:
  void OnAnswered();
  Routine ClaimUntilOwned();
};

// Leaves for the tutorial's match, which comes back by itself. Friends who have asked him meanwhile go first.
class FTUEScenarioTutorial : public FTUELockingScenario {
  DESCRIBED(FTUEScenarioTutorial, FTUELockingScenario)

 public:
  int Index() const override { return 2; }
  bool IsFinished() const override;
  void OnBegin() override;
  void OnUpdate() override;
  void OnFinish() override { ShowUI(); }

 protected:
  bool HidesTeam() const override { return true; }

 private:
  Routine LeaveOnceAlone();
};

// The hero whom he has picked comes out of a present.
class FTUEUnlockFirstHero : public FTUEScenario {
  DESCRIBED(FTUEUnlockFirstHero, FTUEScenario)

 public:
  int Index() const override { return 3; }
  bool IsFinished() const override { return isFinished || IsSkippedAbove(0); }
  void OnBegin() override;
  void OnUpdate() override;
  void OnFinish() override;

 private:
  void OnRevealed();

  bool isFinished = false;
};

}  // namespace game
