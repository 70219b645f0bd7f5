#pragma once

#include "engine/base/PerWorld.h"
#include "foundation/core/Engine.h"

namespace game {

// Guards the setters of replicated values: they change on the host only, except while a client takes over what the host
// sent. Such a setter begins with AssignError; the hook of its variable ends in Apply, so that host and clients raise
// the same events:
//   void SetEnergy(float value) { if (Hook::AssignError()) return; ... }
//   void OnEnergySync(uint8_t value) { Hook::Apply([&] { SetEnergy(value); }); }
class Hook {
 public:
  static inline PerWorld<bool> ClientAssignAllowed;

  static bool AssignError();  // true: refused, and logged
  static bool AllowClient();  // false on a host, which ran the setter already
  static void DisallowClient();

  template <class Assign>
  static void Apply(Assign assign) {
    if (!AllowClient()) return;
    struct Window {
      ~Window() { DisallowClient(); }
    } window;
    assign();
  }
};

}  // namespace game
