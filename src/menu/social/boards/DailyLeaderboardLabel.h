#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

class LocalizedText;

// How the player stands today, anywhere in the menu. The daily board lists it among its `labels`.
class DailyLeaderboardLabel : public AutorefMono {
  DESCRIBED(DailyLeaderboardLabel, AutorefMono)

 public:
  FIELD(text, Ref<LocalizedText>);

  void Refresh();

  void OnEnabled() override { Refresh(); }  // in the present language's order
};

}  // namespace game
