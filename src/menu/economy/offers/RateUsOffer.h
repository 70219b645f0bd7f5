#pragma once

#include "foundation/scene/SceneCallbacks.h"
#include "menu/economy/offers/OfferBase.h"

namespace game {

class UIButton;

// Asks who has played some matches for a rating in the store.
class RateUsOffer : public OfferBase, public ISceneStartListener {
  DESCRIBED(RateUsOffer, OfferBase)

 public:
  static inline const PersistentLong RateUsDisabledUntil{"rate_us_next_timestamp"};

  FIELD(neverButton, Ref<UIButton>);
  FIELD(laterButton, Ref<UIButton>);
  FIELD(yesButton, Ref<UIButton>);
  FIELD(storePage, Text);  // its address, up to the identifier of the application; nobody is asked without one

  bool IsAvaliable() const override;
  void OnShowNeverClicked();
  void OnShowLaterClicked();
  void OnYesClicked();

  void OnSceneStart() override;

 private:
  void Answer(bool accepted, int64_t disabledUntil);
};

}  // namespace game
