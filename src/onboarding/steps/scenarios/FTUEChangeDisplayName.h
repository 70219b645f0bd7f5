#pragma once

#include "engine/world/Routine.h"
#include "onboarding/steps/FTUEScenario.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

// Asks for the player's name, and suggests one to him who hesitates.
class FTUEChangeDisplayName : public FTUEScenario {
  DESCRIBED(FTUEChangeDisplayName, FTUEScenario)

 public:
  static inline const LocalizedKey whatIsYourName = "What is your name?";

  int Index() const override { return 4; }
  bool IsFinished() const override;
  void OnBegin() override;
  void OnUpdate() override;
  void OnFinish() override;

 private:
  void OnDsiplayNameUpdated();
  void AskAgainIfTakenBack();
  Routine SuggestName();
};

}  // namespace game
