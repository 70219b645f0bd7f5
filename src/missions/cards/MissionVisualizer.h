#pragma once

#include "backend/protocol/Missions.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "menu/shared/items/UniversalTheoreticalItemVisualizer.h"

namespace game {

// One mission: what it asks, how far it is and what it gives. Content may leave out any part.
class MissionVisualizer : public Component {
  DESCRIBED(MissionVisualizer, Component)

 public:
  FIELD(missionImage, Ref<Image>);
  FIELD(descriptionText, Ref<LocalizedText>);
  FIELD(progressText, Ref<LocalizedText>);
  FIELD(progressSliderBg, Ref<UiRect>);
  FIELD(progressSlider, Ref<Image>);
  FIELD(sprites, Ref<SpriteContainer>);
  FIELD(rewardTemplate, Ref<UniversalTheoreticalItemVisualizer>);
  FIELD(rewardSpacing, Vector2) = Vector2(215, 0);

  const Shared<tessel::Mission>& Mission() const { return m_Mission; }
  virtual void Visualize(const Shared<tessel::Mission>& mission);
  bool RequiredHeroesAreLocked() const;  // all of them
  bool RequiredModesAreLocked() const;

 protected:
  virtual bool DescriptionAppendModeIcons() const { return true; }
  virtual bool KeepVisibleProgressUI() const { return false; }  // also for a mission of one step

 private:
  Text Description() const;
  Text PictureId() const;
  void ShowRewards();
  void ShowProgress();

  Shared<tessel::Mission> m_Mission;
  std::optional<UniversalTheoreticalItemVisualizerPool> rewardTemplatePool;
};

// After a match, with what that has added.
class MissionProgressVisualizer : public MissionVisualizer {
  DESCRIBED(MissionProgressVisualizer, MissionVisualizer)

 public:
  FIELD(progressDeltaText, Ref<LocalizedText>);

  using MissionVisualizer::Visualize;
  void Visualize(const Shared<tessel::Mission>& mission, int deltaChange);

 protected:
  bool DescriptionAppendModeIcons() const override { return false; }
  bool KeepVisibleProgressUI() const override { return true; }
};

}  // namespace game
