#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// What the buttons of the languages call.
class SettingsChangeLanguage : public Component {
  DESCRIBED(SettingsChangeLanguage, Component)

 public:
  CALLABLE(SetLanguage, Text) void SetLanguage(const Text& isoCode);
};

// Shows something while its language is the current one.
class LanguageMark : public Component {
  DESCRIBED(LanguageMark, Component)

 public:
  FIELD(isoCode, Text);
  FIELD(mark, Ref<Object>);

  void OnCreate() override;

 private:
  void Show();
};

}  // namespace game
