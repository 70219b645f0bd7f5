#pragma once

#include "engine/world/Component.h"
#include "menu/social/Social.h"

namespace game {

namespace tessel {
class Group;
}

// Beside a button: asks for the code of a team or a room, and again until the player is in it or gives up.
class JoinWithCodeButton : public Component {
  DESCRIBED(JoinWithCodeButton, Component)

 public:
  void OnClick();
  void JoinWithCode(const Text& code, const Callback<>& onRefused = {});

  void OnCreate() override;

 protected:
  virtual Social::CodeQuestion Question() const = 0;
  virtual Shared<tessel::Group> CurrentGroup() const = 0;
  virtual void Join(const Text& code, const Callback<Shared<tessel::Group>>& onJoined,
                    const Callback<tessel::ErrorResponse>& onError) = 0;
  virtual void OnJoined() { inputText = {}; }

 private:
  void AskAgain();  // since there is no such code
  void OnFailed();

  Text inputText;
};

}  // namespace game
