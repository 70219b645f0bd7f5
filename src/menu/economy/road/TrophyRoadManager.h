#pragma once

#include "engine/base/Color.h"
#include "engine/video/VideoClip.h"
#include "foundation/core/ModuleBase.h"
#include "foundation/core/ResourceReference.h"
#include "ui/localization/LocalizedKey.h"

namespace engine {
class Image;
class Slider;
class Sprite;
class UiRect;
}  // namespace engine

namespace game {

class LocalizedText;
class MenuManager;
class ScrollRectTween;
class SpriteContainer;
class TrophyRoadFriend;
class TrophyRoadItemVisualizer;
class TrophyRoadPoint;
class UIElement;
struct TrophyRoadRewardItem;

struct TrophyRoadItemInfo {
  DESCRIBED(TrophyRoadItemInfo)
  FIELD(itemId, Text);
  FIELD(itemName, LocalizedKey);
  FIELD(title, LocalizedKey);
  FIELD(description, LocalizedKey);
  FIELD(videoClip, VideoClipResource);  // without a path the step only has a name
};

// The road of rewards for trophies. Its cells are made and brought up to date by Refresh, as the screen shows.
class TrophyRoadManager : public MonoModuleBase<MenuManager> {
  DESCRIBED(TrophyRoadManager, Component)

 public:
  static inline const LocalizedKey unlockedKey = "Unlocked";

  FIELD(uiElement, Ref<UIElement>);
  FIELD(progressSlider, Ref<Slider>);
  FIELD(progressSliderRect, Ref<UiRect>);
  FIELD(rankSliderFill, Ref<Image>);
  FIELD(scrollRectTween, Ref<ScrollRectTween>);
  FIELD(totalTrophyText, Ref<LocalizedText>);
  FIELD(viewRankLabel, Ref<LocalizedText>);  // of the step that has passed it last
  FIELD(viewRankBackground, Ref<Image>);
  FIELD(smallItemTemplate, Ref<TrophyRoadItemVisualizer>);
  FIELD(bigItemTemplate, Ref<TrophyRoadItemVisualizer>);
  FIELD(friendTemplate, Ref<TrophyRoadFriend>);
  FIELD(sliderPointTemplate, Ref<TrophyRoadPoint>);
  FIELD(rankPointRankSprites, List<Ref<Sprite>>);  // these four by rank
  FIELD(rankProgressSprites, List<Ref<Sprite>>);
  FIELD(rankTextKeys, List<LocalizedKey>) = {"Beginner", "Capable", "Skilled", "Expert", "Legend"};
  FIELD(viewRankColors, List<Color>);
  FIELD(Infos, List<TrophyRoadItemInfo>);
  FIELD(stills, Ref<SpriteContainer>);  // in place of films that are missing
  FIELD(maxFriendCount, int) = 24;

  List<Ref<TrophyRoadItemVisualizer>> Visualizers;  // both by step
  List<Ref<TrophyRoadPoint>> Points;
  List<Ref<TrophyRoadFriend>> Friends;

  const TrophyRoadItemInfo* FindInfo(const Text& itemId) const;
  static float GetSliderPosition(int trophyCount);

  void Refresh();
  bool RebuildIfRequired();
  void UpdateFriends();
  void OnClicked(const TrophyRoadItemVisualizer& cell);
  void ClaimTrophyRoadItem();
  void OnRewardClaimed(const TrophyRoadRewardItem& step);  // one that unlocks something

 protected:
  void OnInitialize() override;

 private:
  void OnShow();
  void OnScroll(Vector2 = {});
  void WriteSteps();  // anew, in another language
  Ref<TrophyRoadItemVisualizer> GetTemplate(const TrophyRoadRewardItem& step) const;
  Ref<TrophyRoadItemVisualizer> FirstClaimable() const;
  int RankOf(int index) const;
  void ShowSteps(int claimedTrophies);
  void LineUpFriends();
  void Explain(const TrophyRoadItemVisualizer& cell);
  void ExplainMode(const Text& stepId);

  int viewRank = -1;
};

}  // namespace game
