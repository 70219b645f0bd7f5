#pragma once

#include "menu/social/boards/LeaderboardVisualizer.h"
#include "ui/sound/SoundClipAction.h"

namespace engine {
class CanvasGroup;
class Image;
}  // namespace engine

namespace game {

class LeaderboardHeroTab : public Component {
  DESCRIBED(LeaderboardHeroTab, Component)

 public:
  FIELD(canvasGroup, Ref<CanvasGroup>);
  FIELD(portrait, Ref<Image>);
  FIELD(toggle, Ref<UIToggle>);

  void SetUp(const Text& heroId);  // which becomes its name

 private:
  void OnToggleChange();
};

// A board for each hero, and tabs to choose one.
class HeroLeaderboardVisualizer : public LeaderboardVisualizer {
  DESCRIBED(HeroLeaderboardVisualizer, LeaderboardVisualizer)

 public:
  FIELD(templateHeroTab, Ref<LeaderboardHeroTab>);
  FIELD(onSelectedSfx, SoundClipAction);
  List<Ref<LeaderboardHeroTab>> SpawnedTabs;  // the common heroes first

  void Select(const Text& heroId);

  void OnSceneReady() override;
};

}  // namespace game
