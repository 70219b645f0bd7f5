#pragma once

#include "backend/client/modules/Price.h"
#include "engine/canvas/UiRect.h"
#include "menu/shared/widgets/TimeVisualizer.h"
#include "ui/core/UIButton.h"
#include "ui/widgets/UIMaterialSwapper.h"

namespace game {

// Something for so many rewarded advertisements, each of which takes a token. Its callback gives the views to a
// request, which holds them until it is answered; refused, or without any, they are left, and the button says "Claim".
//   button->SetCallback({this, &Cell::Claim}).SetCount(3).SetPlacementKey(ToText(storeId));
class UIWatchAdButton : public UIButton {
  DESCRIBED(UIWatchAdButton, UIButton)

 public:
  FIELD(placement, Text);  // one of GD::IDs::AD_PLACEMENTS
  FIELD(watchedAds, Ref<LocalizedTextMesh>);
  FIELD(materialSwaper, Ref<UIMaterialSwapper>);
  FIELD(adLimitTimer, Ref<TimeVisualizer>);  // until the next token
  FIELD(enableOnAdLimit, List<Ref<UiRect>>);
  FIELD(enableOnAdLoading, List<Ref<UiRect>>);
  FIELD(enableOnClaim, List<Ref<UiRect>>);
  FIELD(disableOnClaim, List<Ref<UiRect>>);

  UIWatchAdButton& SetCallback(const Callback<tessel::HeldPrice>& action);
  UIWatchAdButton& SetCount(int value);
  UIWatchAdButton& SetWatched(int value);
  UIWatchAdButton& SetPlacementKey(const Text& id);     // of what is for sale; else the placement's views count
  UIWatchAdButton& SetPurpose(const Text& preference);  // the same, as AdViews has it
  int Watched() const;                                  // and not paid for
  bool IsOwed() const { return Watched() >= count; }

  // A reason goes by its key, whatever the language. A tap tells the first: its text, or else its key's translation.
  UIWatchAdButton& AddUnclickableReason(const LocalizedKey& key, const Text& text = {});
  UIWatchAdButton& RemoveUnclickableReason(const LocalizedKey& key);
  bool IsClickable() const { return unclickableReasons.IsEmpty(); }

  void Refresh();
  void DoWatchAD();
  void OnAdWatched();
  void OnRewardedAdIsAvailable(bool isAvailable);
  void OnConsumedAdTokensUpdated();
  void AdLimitCheck();
  static float GetDelayUntilNextADToken();  // seconds

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  struct Reason {
    LocalizedKey key;
    Text text;
  };
  Text Purpose() const;
  bool IsComing() const;  // what was paid for
  bool IsOutOfTokens() const;
  void Claim();
  void SetBlocked(const LocalizedKey& key, bool isBlocked);
  UIWatchAdButton& OnReasonsChanged();

  FIELD(count, int) = 1;
  Callback<tessel::HeldPrice> onAdRewardedCallback;
  List<Reason> unclickableReasons;
  Text placementKey;
  bool adLimitReached = false;
  int m_SeenChanges = -1;  // of AdViews
};

}  // namespace game
