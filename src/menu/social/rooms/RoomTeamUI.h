#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Image;
class UiRect;
}  // namespace engine

namespace game {

class LocalizedText;

// The name and the colour behind a side's row of seats.
class RoomTeamUI : public Component {
  DESCRIBED(RoomTeamUI, Component)

 public:
  FIELD(rectTrans, Ref<UiRect>);
  FIELD(teamBg, Ref<Image>);
  FIELD(teamText, Ref<LocalizedText>);
  FIELD(teamColors, List<Color>) = {Color::White(), Color::White()};  // further sides begin again with the first
  int TeamIndex = 0;

  void SetTeamIndex(int index);
};

}  // namespace game
