#pragma once

#include "engine/world/Routine.h"
#include "menu/shell/settings/ChangeNameButton.h"
#include "onboarding/steps/FTUEScenario.h"

namespace game {

// Asks for the player's name, and suggests one to him who hesitates.
class FTUEChangeDisplayName : public FTUEScenario {
  DESCRIBED(FTUEChangeDisplayName, FTUEScenario)

 public:
  static inline const LocalizedKey& whatIsYourName = ChangeNameButton::whatIsYourName;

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
