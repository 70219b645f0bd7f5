#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class UiRect;
}

namespace game {

class LocalizedText;

// How the player stands today, anywhere in the menu. The daily board lists it among its `labels`.
class DailyLeaderboardLabel : public Component {
  DESCRIBED(DailyLeaderboardLabel, Component)

 public:
  FIELD(text, Ref<LocalizedText>);
  FIELD(plate, Ref<UiRect>);  // hidden while he has no rank

  void Refresh();

  void OnEnabled() override { Refresh(); }  // in the present language's order
};

}  // namespace game
