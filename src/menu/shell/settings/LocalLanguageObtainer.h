#pragma once

#include "engine/world/Component.h"
#include "foundation/prefs/PersistentValue.h"

namespace game {

// Chooses the language once in an installation: by the account's country, else by the device.
class LocalLanguageObtainer : public Component {
  DESCRIBED(LocalLanguageObtainer, Component)

 public:
  static inline const PersistentBool IsLocalLanguageSet{"local_language_set"};

  void OnMenuReady(bool ready);
  void OnFirstFrame() override;
};

}  // namespace game
