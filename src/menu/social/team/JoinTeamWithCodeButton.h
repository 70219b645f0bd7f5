/*
 * Ties the general join-with-code button to teams by overriding its question, its current group
 * and its join call; it adds no state of its own.
 */
#pragma once

#include "menu/social/JoinWithCodeButton.h"

namespace game {

class JoinTeamWithCodeButton : public JoinWithCodeButton {
  DESCRIBED(JoinTeamWithCodeButton, JoinWithCodeButton)

 protected:
  Social::CodeQuestion Question() const override;
  Shared<tessel::Group> CurrentGroup() const override;
  void Join(const Text& code, const Callback<Shared<tessel::Group>>& onJoined,
            const Callback<tessel::ErrorResponse>& onError) override;
};

}  // namespace game
