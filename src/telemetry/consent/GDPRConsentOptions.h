#pragma once

#include "engine/world/Component.h"
#include "telemetry/consent/ConsentChoices.h"

namespace game {

class UINotification;
class UIToggle;

// A switch for each advertising network. They count while the player hasn't given his consent.
class GDPRConsentOptions : public Component {
  DESCRIBED(GDPRConsentOptions, Component)

 public:
  FIELD(optionTemplate, Ref<UIToggle>);
  FIELD(notification, Ref<UINotification>);  // after one was switched off

  static uint64_t Options() { return ConsentChoices::Options; }
  static void SetOptions(uint64_t options) { ConsentChoices::Options.SetValue(options); }

  void OnFirstFrame() override;

 private:
  void AddSwitch(const Text& name, uint64_t bit);
  void OnSwitched(const Ref<UIToggle>& toggle, uint64_t bit);
};

}  // namespace game
