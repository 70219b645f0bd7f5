#pragma once

#include "engine/world/Object.h"
#include "foundation/core/Engine.h"

namespace game {

class UIButtonBase;

// The player ticks his consent and confirms it, or chooses among the networks and goes on without it.
class PrivacyConsentForm : public Component {
  DESCRIBED(PrivacyConsentForm, Component)

 public:
  FIELD(acceptButton, Ref<UIButtonBase>);  // the empty box
  FIELD(rejectButton, Ref<UIButtonBase>);  // the ticked one
  FIELD(okButton, Ref<UIButtonBase>);
  FIELD(optionsButton, Ref<UIButtonBase>);  // to the networks

  CALLABLE(Decline) void Decline();

  void OnCreate() override;

 private:
  void Toggle();
  void Refresh();
  void Confirm();

  bool isAccepted = false;
};

}  // namespace game
