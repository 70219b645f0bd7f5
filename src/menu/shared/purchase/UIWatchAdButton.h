#pragma once

#include "engine/canvas/UiRect.h"
#include "menu/shared/widgets/TimeVisualizer.h"
#include "ui/core/UIButton.h"
#include "ui/widgets/UIMaterialSwapper.h"

namespace game {

// Pays out after so many rewarded advertisements, each of which takes a token.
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

  // Each of the last three pays out at once if enough have been watched.
  UIWatchAdButton& SetCallback(const Callback<>& action);
  UIWatchAdButton& SetCount(int value);
  UIWatchAdButton& SetWatched(int value);
  UIWatchAdButton& SetPlacementKey(const Text& id);  // under which the views are kept for 72 hours
  int Watched() const;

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

 private:
  struct Reason {
    LocalizedKey key;
    Text text;
  };
  void StoreWatched(int value);
  void SetBlocked(const LocalizedKey& key, bool isBlocked);
  UIWatchAdButton& OnReasonsChanged();

  FIELD(count, int) = 1;
  Callback<> onAdRewardedCallback;
  List<Reason> unclickableReasons;
  int watched = 0;
  Text placementKey;
  bool adLimitReached = false;
};

}  // namespace game
