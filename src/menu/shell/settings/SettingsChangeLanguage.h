#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

// What the buttons of the languages call.
class SettingsChangeLanguage : public AutorefMono {
  DESCRIBED(SettingsChangeLanguage, AutorefMono)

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
