#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Beside a button: asks for a team's code, and again until the player is in it or gives up.
class JoinTeamWithCodeButton : public Component {
  DESCRIBED(JoinTeamWithCodeButton, Component)

 public:
  void OnClick();
  void JoinWithCode(const Text& code);

  void OnCreate() override;

 private:
  Text inputText;
};

}  // namespace game
