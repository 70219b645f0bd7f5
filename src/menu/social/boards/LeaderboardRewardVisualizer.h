#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "models/TitleSettings.h"

namespace engine {
class Image;
}

namespace game {

class LocalizedText;

// What a part of a board's players win.
class LeaderboardRewardVisualizer : public Component {
  DESCRIBED(LeaderboardRewardVisualizer, Component)

 public:
  FIELD(image, Ref<Image>);
  FIELD(text, Ref<LocalizedText>);

  static Text PictureOf(const LeaderboardSettings::LeaderboardReward& tier);  // the id of its first drop

  void Visualize(const LeaderboardSettings::LeaderboardReward* tier);  // null hides it

  void OnEnabled() override { ShowShare(); }  // in the present language's order

 private:
  void ShowShare();

  MinMaxFloat m_Share;
};

}  // namespace game
