/*
 * Adapts JoinWithCodeButton to rooms by overriding four of its methods. It adds no state of its
 * own.
 */
#pragma once

#include "menu/social/JoinWithCodeButton.h"

namespace game {

class JoinRoomWithCodeButton : public JoinWithCodeButton {
  DESCRIBED(JoinRoomWithCodeButton, JoinWithCodeButton)

 protected:
  Social::CodeQuestion Question() const override;
  Shared<tessel::Group> CurrentGroup() const override;
  void Join(const Text& code, const Callback<Shared<tessel::Group>>& onJoined,
            const Callback<tessel::ErrorResponse>& onError) override;
  void OnJoined() override;
};

}  // namespace game
