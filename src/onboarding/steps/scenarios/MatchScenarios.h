#pragma once

#include "onboarding/steps/FTUEDisableElements.h"
#include "onboarding/steps/FTUEScenario.h"
#include "online/data/FirstSteps.h"

namespace game {

struct MatchResultMessage;
struct TutorialScenario;

// Against bots, without a search. However it ends, it pays for the road's first step.
class FTUEPlayFirstMatch : public FTUEScenario {
  DESCRIBED(FTUEPlayFirstMatch, FTUEScenario)

 public:
  static inline const LocalizedKey& playPracticeMatchToUnlockGame = FTUEDisableElements::reason;

  FIELD(disableUIElements, bool) = true;
  FIELD(playFirstMatchScnario, Shared<TutorialScenario>);

  // Static, because the match ends long after the menu.
  static void ModifyEnoughToUnlockTheFirstItemInTrophyRoad(MatchResultMessage* message);

  int Index() const override { return FirstSteps::kFirstMatch; }
  bool IsFinished() const override;
  void OnBegin() override;
  void OnUpdate() override { HideUI(); }
  void OnFinish() override;

  void HideUI();

 private:
  void Announce();
};

// If this device comes to host it, it pays for the pass's first tier.
class FTUEPlaySecondMatch : public FTUEScenario {
  DESCRIBED(FTUEPlaySecondMatch, FTUEScenario)

 public:
  static void ModifyEnoughToUnlockTheFirstItemInBattlePass(MatchResultMessage* message);

  int Index() const override { return 7; }
  bool IsFinished() const override;
  void OnBegin() override;
  void OnUpdate() override;
  void OnFinish() override;
};

class FTUEPlayThirdMatch : public FTUEScenario {
  DESCRIBED(FTUEPlayThirdMatch, FTUEScenario)

 public:
  int Index() const override { return 12; }
  bool IsFinished() const override;
  void OnBegin() override;
};

}  // namespace game
