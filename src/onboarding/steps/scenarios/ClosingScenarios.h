#pragma once

#include "onboarding/steps/FTUEScenario.h"

namespace game {

class OfferBase;

// The whole menu is his.
class FTUEUnlockUI : public FTUEScenario {
  DESCRIBED(FTUEUnlockUI, FTUEScenario)

 public:
  int Index() const override { return 10; }
  bool IsFinished() const override { return isFinished; }
  void OnBegin() override;
  void OnFinish() override;

 private:
  bool isFinished = false;
};

// Any answer to the offer ends it.
class FTUEShowInviteFriendOffer : public FTUEScenario {
  DESCRIBED(FTUEShowInviteFriendOffer, FTUEScenario)

 public:
  int Index() const override { return 11; }
  bool IsFinished() const override;
  void OnBegin() override;

  void ShowFriendsOffer();
  void OnOfferShown(OfferBase* offer, bool accepted);
};

}  // namespace game
