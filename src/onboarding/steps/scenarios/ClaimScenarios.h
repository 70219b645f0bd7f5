#pragma once

#include "engine/world/Routine.h"
#include "onboarding/steps/FTUEScenario.h"

namespace game {

class ClaimableVisualizer;
struct TutorialScenario;

// Until its reward is claimed, the buttons that would start a match lead to that instead.
class FTUEClaimScenario : public FTUELockingScenario {
  DESCRIBED(FTUEClaimScenario, FTUELockingScenario)

 public:
  void OnFinish() override;

  void OverridePlayButtonClick();
  void OverrideEventsButtonClick();

 protected:
  virtual const Shared<TutorialScenario>& Walk() const = 0;
  void LeadTo(const ClaimableVisualizer& cell);
  bool AwaitsReward();  // it begins anew when the match's has come
  void Skip(int& progress, int asIfClaimed);

 private:
  Routine BeginWithReward();
  bool LetsPass();
};

class FTUEClaimFirstTrophyRoadItem : public FTUEClaimScenario {
  DESCRIBED(FTUEClaimFirstTrophyRoadItem, FTUEClaimScenario)

 public:
  FIELD(claimTrophyRoadItemScenario, Shared<TutorialScenario>);

  int Index() const override { return 6; }
  bool IsFinished() const override;
  void OnBegin() override;

 protected:
  const Shared<TutorialScenario>& Walk() const override { return claimTrophyRoadItemScenario; }
};

// It locks what the road's scenario does.
class FTUEClaimFirstBattlePassItem : public FTUEClaimScenario {
  DESCRIBED(FTUEClaimFirstBattlePassItem, FTUEClaimScenario)

 public:
  FIELD(claimBattlePassItemScenario, Shared<TutorialScenario>);

  static std::optional<int> KeysOfFirstTire();  // none without a season

  int Index() const override { return 8; }
  bool IsFinished() const override;
  void OnBegin() override;
  void OnUpdate() override;

 protected:
  const Shared<TutorialScenario>& Walk() const override { return claimBattlePassItemScenario; }
};

}  // namespace game
