#pragma once

#include "engine/world/Component.h"
#include "engine/world/Routine.h"
#include "foundation/core/Engine.h"

namespace game {

// Until there is a menu: signed in, the player goes straight into his next match, at home or on the "-join" server.
class NextMatch : public Component {
  DESCRIBED(NextMatch, Component)

 public:
  FIELD(modeId, Text) = "brawl";  // unless "-mode" names another one

  void OnFirstFrame() override;

 private:
  Routine Begin();
  void PickHero();
};

}  // namespace game
