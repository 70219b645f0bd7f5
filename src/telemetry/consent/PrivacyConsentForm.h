#pragma once

#include "engine/canvas/UiRect.h"
#include "foundation/core/Engine.h"

namespace game {

class UIButtonBase;

// The player ticks his consent and confirms it, goes on without it, or chooses among the networks. A consent that was
// given is only shown.
class PrivacyConsentForm : public Component {
  DESCRIBED(PrivacyConsentForm, Component)

 public:
  FIELD(acceptButton, Ref<UIButtonBase>);  // the empty box
  FIELD(rejectButton, Ref<UIButtonBase>);  // the ticked one
  FIELD(okButton, Ref<UIButtonBase>);
  FIELD(refuseButton, Ref<UIButtonBase>);
  FIELD(optionsButton, Ref<UIButtonBase>);  // to the networks
  FIELD(enableIfClosable, List<Ref<UiRect>>);

  CALLABLE(Decline) void Decline();  // with those networks that are still on
  CALLABLE(Close) void Close();
  void MakeClosable();  // nobody waits for his answer

  void OnCreate() override;

 private:
  void Toggle();
  void Refuse();
  void Refresh();
  void Confirm();

  bool isAccepted = false;
};

}  // namespace game
